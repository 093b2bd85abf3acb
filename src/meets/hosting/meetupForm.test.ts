/*
 * Checks first the pure functions that change and read the form, then how a suggestion is sent,
 * kept and repeated. The second half runs against a held service: a request stays open until the
 * test takes it with next and answers it. That lets a test act between the request and its answer,
 * which is where doubled or lost suggestions would arise.
 */
import { type HeldService, holdService, makeSession } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import {
  isReady,
  type MeetupForm,
  newMeetupForm,
  peopleOf,
  toSuggestion,
  withEnd,
  withPeopleStep,
  withStart,
} from './meetupForm';
import { changeSuggestedTimes, changeSuggestion, openSuggestion, sendSuggestion } from './meetupSuggestion';
import { DEFAULT_MEETUP_LIMITS as LIMITS } from './meetupsApi';

/**
 * A text with a time but no zone is read as local time, and the checks below print local time too,
 * so the results hold in every time zone.
 */
const at = (text: string): Date => new Date(text);
const form = (start: string, end: string, given: Partial<MeetupForm> = {}): MeetupForm => ({
  ...newMeetupForm(),
  startsAt: at(start).getTime(),
  endsAt: at(end).getTime(),
  ...given,
});
/**
 * The spaces around the title are there to show that they are dropped before sending.
 */
const written = { title: ' Hike ', description: 'Up the rock, then tea and scones', city: 'Harare', place: 'The gate' };

const usual = form('2026-03-14T10:00', '2026-03-14T13:00');
/**
 * The end is now two hours before the start, which the form allows for the moment.
 */
const backwards = withEnd(usual, 'time', at('2026-01-01T08:00'));

// The picked dates carry a misleading other half, such as 1 January beside 15:30, to show that
// only the named part is taken. Moving the start keeps the length of three hours: 10:00 to 13:00
// becomes 15:30 to 18:30. An end before the start has no length to keep, so a start at 11:00 puts
// it at 12:00.
test.each([
  {
    name: 'a later time takes the end along',
    form: withStart(usual, 'time', at('2026-01-01T15:30')),
    times: ['14 15:30', '14 18:30'],
  },
  {
    name: 'so does another day',
    form: withStart(usual, 'date', at('2026-03-31T23:00')),
    times: ['31 10:00', '31 13:00'],
  },
  { name: 'the end may lie before the start', form: backwards, times: ['14 10:00', '14 08:00'] },
  {
    name: 'until the start moves',
    form: withStart(backwards, 'time', at('2026-01-01T11:00')),
    times: ['14 11:00', '14 12:00'],
  },
  {
    name: 'the end moves alone',
    form: withEnd(usual, 'date', at('2026-03-15T23:00')),
    times: ['14 10:00', '15 13:00'],
  },
])('$name', ({ form: { startsAt, endsAt }, times }) => {
  const shown = (time: number) => new Date(time).toTimeString().slice(0, 5);
  expect([startsAt, endsAt].map((time) => `${new Date(time).getDate()} ${shown(time)}`)).toEqual(times);
});

test('people are counted from the number that the member sees', () => {
  // Ten to ten the next day is overnight, where 4 is the least. The form says 3, yet one more
  // gives 5, since the member sees 4; one fewer stays at 4.
  const night = form('2026-03-14T10:00', '2026-03-15T10:00', { people: 3 });
  expect(peopleOf(night, LIMITS)).toBe(4);
  expect([withPeopleStep(night, LIMITS, 1).people, withPeopleStep(night, LIMITS, -1).people]).toEqual([5, 4]);
  const steps = (people: number, step: 1 | -1) => withPeopleStep({ ...usual, people }, LIMITS, step).people;
  expect([steps(3, -1), steps(3, 1), steps(20, 1), steps(20, -1)]).toEqual([3, 4, 20, 19]);
});

// 'Tea  ' has five characters but only three that count, and that is too few for a title. The
// capacity of 6 is that of a new form, as none of the texts touch it.
test('spaces are no words', () => {
  expect(
    [written, { ...written, title: 'Tea  ' }, { ...written, city: ' ' }].map((texts) =>
      isReady({ ...usual, ...texts }),
    ),
  ).toEqual([true, false, false]);
  expect(toSuggestion({ ...usual, ...written }, LIMITS)).toMatchObject({ title: 'Hike', capacity: 6 });
});

describe('a suggestion', () => {
  const SEND = 'POST /events/meetups';
  let service: HeldService;
  // The old session and storage go first, so that no suggestion kept by an earlier test is found
  // and the new session survives the clearing.
  beforeEach(async () => {
    await clearSession();
    localStorage.clear();
    await saveSession(makeSession('rudo'));
    service = holdService();
  });
  // Called again within a test, it plays the member who comes back to the form.
  const open = async () => {
    const view = openSuggestion('rudo', LIMITS);
    await service.waiting();
    return view;
  };

  test('that the service refused stays over a restart, and another time takes the refusal away', async () => {
    const view = await open();
    changeSuggestion(view, written);
    // Not awaited here: the promise settles only after the answer given below, so waiting at this
    // point would never end.
    const sending = sendSuggestion(view);
    // The first attempt is still open, so this one gives up at once and adds no request.
    expect(await sendSuggestion(view)).toBe(false);
    await (await service.next(SEND)).answer(422, { detail: 'Choose a later start.' });
    expect([await sending, view.state.getState().problem]).toEqual([false, 'Choose a later start.']);
    const { form: kept } = view.state.getState();
    changeSuggestedTimes(view, withStart(kept, 'time', at('2026-01-01T15:00')));
    expect(view.state.getState().problem).toBeNull();

    const again = await open();
    expect(again.state.getState().form).toEqual(view.state.getState().form);
    const retry = sendSuggestion(again);
    await (await service.next(SEND)).answer(200);
    // Once a suggestion has arrived, nothing of it is kept: the next opening starts with an empty
    // title.
    expect([await retry, (await open()).state.getState().form.title]).toEqual([true, '']);
  });

  test('that is still on its way when the member comes back is not sent beside it', async () => {
    const view = await open();
    changeSuggestion(view, written);
    const sending = sendSuggestion(view);
    const call = await service.next(SEND);
    // This attempt starts from a reopened form and has to wait for the first one. It then asks for
    // the member's own meetups, finds the same title and start there, and counts as sent without a
    // second POST.
    const repeating = sendSuggestion(await open());
    expect(await service.waiting()).toEqual([]);
    await call.answer(200);
    await sending;
    const meetups = [{ id: 1, title: 'Hike', starts_at: call.body.starts_at, state: 'waiting' }];
    await (await service.next('GET /events/meetups/mine')).answer(200, { meetups });
    expect(await repeating).toBe(true);
  });

  // A 503 leaves open whether the suggestion arrived, so the next attempt looks at the member's
  // own meetups first. One that is waiting there needs no repeat; one that was not approved
  // doesn't count, and the suggestion is sent anew.
  test.each([
    { state: 'waiting', calls: [] },
    { state: 'not_approved', calls: [SEND] },
  ])('whose answer was lost, and which is $state at the service, is repeated by $calls', async ({ state, calls }) => {
    const view = await open();
    changeSuggestion(view, written);
    const sending = sendSuggestion(view);
    const call = await service.next(SEND);
    await call.answer(503);
    await sending;
    const again = await open();
    // Left unawaited because in the second case its POST is never answered.
    void sendSuggestion(again);
    // The title is the trimmed one and the start is copied from the request, so that the meetup is
    // recognised as the one that was sent.
    const meetups = [{ id: 1, title: 'Hike', starts_at: call.body.starts_at, state }];
    await (await service.next('GET /events/meetups/mine')).answer(200, { meetups });
    expect(await service.waiting()).toEqual(calls);
  });
});
