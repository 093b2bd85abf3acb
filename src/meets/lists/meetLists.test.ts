import { showAlert } from '../../device/alert';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import type { DateTimeOption } from '../../services/api/dateRecords';
import { leaveDateTime, pickDateTime } from '../../services/api/datesApi';
import { type HeldService, holdService, makeSession } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import { changeSuggestion, openSuggestion, sendSuggestion } from '../hosting/meetupSuggestion';
import { DEFAULT_MEETUP_LIMITS } from '../hosting/meetupsApi';
import type { MeetEvent } from '../meetEvent';
import { bumpMeetDataGeneration } from '../meetGenerations';
import { loadMeetEvents, loadMyMeetEvents, saveMeetEvents, saveMyMeetEvents, upsertMeetEvent } from '../meetsStore';
import {
  cancelHostedMeetup,
  hostedMeetups,
  type MeetLists,
  noteDatesChange,
  openMeetLists,
  refreshMeetLists,
  showDates,
  showMeetsTab,
  stayOnMeetsTab,
  visitMeetLists,
} from './meetLists';

jest.mock('../../device/alert');

const OWNER = 'rudo';
const event = (id: number, status?: string) =>
  ({ id, title: `Event ${id}`, registration: status ? { status } : null }) as MeetEvent;
const MEETUP = { id: 9, title: 'Hike', state: 'waiting', can_cancel: true };
const MEETUPS = { enabled: true, can_suggest: true, meetups: [MEETUP] };

let service: HeldService;
let lists: MeetLists;
let leave = () => {};

beforeEach(async () => {
  await startPhoneWith();
  await saveSession(makeSession(OWNER));
  service = holdService();
});
afterEach(() => {
  leave();
  jest.clearAllMocks();
});

function open(): void {
  lists = openMeetLists(OWNER);
  leave = visitMeetLists(lists, OWNER);
}

/** The calls of one load. */
const asked = () =>
  Promise.all(['/events', '/events/mine', '/events/meetups/mine', '/dates'].map((path) => service.next(`GET ${path}`)));

interface Answers {
  upcoming?: MeetEvent[];
  mine?: MeetEvent[];
  meetups?: object;
  dates?: object;
}

async function answer({ upcoming = [], mine = [], meetups = MEETUPS, dates = {} }: Answers = {}) {
  const bodies = [{ events: upcoming }, mine, meetups, dates];
  for (const [index, call] of (await asked()).entries()) await call.answer(200, bodies[index]);
}

const shown = (tab: 'upcoming' | 'mine') => {
  const { events, hasLoaded, problem } = lists.state.getState()[tab];
  return { ids: events.map(({ id }) => id), hasLoaded, problem };
};

test('what is saved shows at once, stays when a load fails, and is replaced by what the service has', async () => {
  saveMeetEvents(OWNER, [event(1), event(2, 'expired')]);
  open();
  expect([shown('upcoming'), shown('mine')]).toEqual([
    { ids: [1, 2], hasLoaded: true, problem: null },
    { ids: [], hasLoaded: false, problem: null },
  ]);
  expect(lists.state.getState().upcoming.events[1]?.registration).toBeNull();

  for (const call of await asked()) await call.answer(400, { detail: 'Not today.' });
  const failed = { hasLoaded: true, problem: 'Not today.' };
  expect([shown('upcoming'), shown('mine')]).toEqual([
    { ids: [1, 2], ...failed },
    { ids: [], ...failed },
  ]);
  // An empty list that is asked for again must not claim meanwhile that there is nothing.
  void refreshMeetLists(lists);
  void refreshMeetLists(lists);
  expect(shown('mine').problem).toBe('Not today.');
  expect(await service.waiting()).toHaveLength(4);
  expect(lists.state.getState().isRefreshing).toBe(true);

  await answer({ upcoming: [event(3)], mine: [event(4, 'confirmed'), event(5, 'payment_failed')] });
  expect([shown('upcoming'), shown('mine')]).toEqual([
    { ids: [3], hasLoaded: true, problem: null },
    { ids: [4], hasLoaded: true, problem: null },
  ]);
  expect(lists.state.getState().isRefreshing).toBe(false);
  expect([loadMeetEvents(OWNER)?.events[0]?.id, loadMyMeetEvents(OWNER)?.events[0]?.id]).toEqual([3, 4]);
});

test('events whose refresh failed are asked for again over the next network', async () => {
  open();
  for (const call of await asked()) await call.answer(400);
  window.dispatchEvent(new Event('online'));
  await answer({ upcoming: [event(3)] });
  expect(shown('upcoming')).toEqual({ ids: [3], hasLoaded: true, problem: null });
});

test('dates that alone failed are known as saved ones, and are asked for again over the next network', async () => {
  open();
  for (const call of await asked()) await call.answer(call.route === 'GET /dates' ? 400 : 200, { events: [] });
  expect(lists.state.getState()).toMatchObject({
    haveDatesFailed: true,
    upcoming: { problem: null },
    mine: { problem: null },
  });
  window.dispatchEvent(new Event('online'));
  await answer();
  expect(lists.state.getState().haveDatesFailed).toBe(false);
});

test('events show as soon as they are there, however long the dates take', async () => {
  open();
  const calls = await asked();
  await calls[0]?.answer(200, [event(3)]);
  expect([shown('upcoming').ids, shown('mine').hasLoaded]).toEqual([[3], false]);
  await calls[1]?.answer(200, [event(4, 'confirmed')]);
  expect(shown('mine').ids).toEqual([4]);
  await calls[3]?.answer(200, { enabled: true });
  expect(lists.state.getState()).toMatchObject({ dates: { enabled: true }, tab: 'dates' });
});

test('dates that come late leave the list in front that the member looks through', async () => {
  open();
  const calls = await asked();
  await calls[0]?.answer(200, [event(3)]);
  stayOnMeetsTab(lists);
  await calls[3]?.answer(200, { enabled: true });
  expect(lists.state.getState()).toMatchObject({ dates: { enabled: true }, tab: 'upcoming' });
});

test('a pull during a load that fails is a new try', async () => {
  open();
  const calls = await asked();
  void refreshMeetLists(lists);
  for (const call of calls) await call.answer(400, { detail: 'Not today.' });
  expect(lists.state.getState().isRefreshing).toBe(true);
  await answer({ upcoming: [event(3)] });
  expect([shown('upcoming'), lists.state.getState().isRefreshing]).toEqual([
    { ids: [3], hasLoaded: true, problem: null },
    false,
  ]);
});

test('a list asked for before a reservation is neither shown nor stored', async () => {
  saveMeetEvents(OWNER, [event(1)]);
  saveMyMeetEvents(OWNER, []);
  open();
  const old = await asked();
  leave();
  bumpMeetDataGeneration(OWNER, 1);
  upsertMeetEvent(OWNER, event(1, 'confirmed'));
  leave = visitMeetLists(lists, OWNER);
  expect(shown('mine').ids).toEqual([1]);

  for (const call of old) await call.answer(200, []);
  expect([shown('upcoming').ids, shown('mine').ids]).toEqual([[1], [1]]);
  expect(loadMyMeetEvents(OWNER)?.events).toHaveLength(1);
  await answer({ upcoming: [event(1, 'confirmed'), event(2)], mine: [event(1, 'confirmed')] });
  expect(shown('upcoming').ids).toEqual([1, 2]);
});

test('a reservation that is taken while the tab is open has the lists asked for again', async () => {
  open();
  const old = await asked();
  bumpMeetDataGeneration(OWNER, 1);
  for (const call of old) await call.answer(200, [event(1)]);
  expect(shown('upcoming').hasLoaded).toBe(false);
  await answer({ upcoming: [event(2)] });
  expect(shown('upcoming').ids).toEqual([2]);
});

test('a ticket that is paid while only the dates are on their way is among the events of the member', async () => {
  open();
  const calls = await asked();
  const dates = calls.pop();
  for (const call of calls) await call.answer(200, {});
  bumpMeetDataGeneration(OWNER, 1);
  await dates?.answer(200, {});
  await answer({ mine: [event(1, 'confirmed')] });
  expect(shown('mine').ids).toEqual([1]);
});

test('another account sees its own events, and nothing of an answer for the last one', async () => {
  saveMeetEvents('tendai', [event(7)]);
  open();
  showMeetsTab(lists, 'mine');
  const late = await asked();
  leave();
  await saveSession(makeSession('tendai'));
  leave = visitMeetLists(lists, 'Tendai ');
  expect(lists.state.getState()).toMatchObject({ tab: 'upcoming', meetups: null });
  for (const call of late) await call.answer(200, call.route.endsWith('meetups/mine') ? MEETUPS : [event(1)]);
  expect([shown('upcoming').ids, lists.state.getState().meetups]).toEqual([[7], null]);
  expect(loadMeetEvents(OWNER)).toBeNull();
  await answer();
});

test('a meetup is cancelled at once, whatever an older list says, and is back when the service refuses', async () => {
  open();
  await answer();
  const stateOf = () => hostedMeetups(lists.state.getState())[0]?.state;
  const cancel = 'POST /events/meetups/9/cancel';

  void cancelHostedMeetup(lists, 9);
  expect(stateOf()).toBe('cancelled');
  await (await service.next(cancel)).answer(400, { detail: 'Too late.' });
  expect(showAlert).toHaveBeenCalledWith({ title: 'Meetup', message: 'Too late.' });
  expect(stateOf()).toBe('waiting');
  await answer();

  void refreshMeetLists(lists);
  const old = await asked();
  void cancelHostedMeetup(lists, 9);
  await (await service.next(cancel)).answer(200);
  for (const call of old) await call.answer(200, call.route.endsWith('meetups/mine') ? MEETUPS : []);
  expect(stateOf()).toBe('cancelled');
  // The answer that counts was asked for after the cancellation.
  await answer({ meetups: { ...MEETUPS, meetups: [{ ...MEETUP, state: 'cancelled', can_cancel: false }] } });
  expect(lists.state.getState().meetups?.meetups[0]?.state).toBe('cancelled');
});

test('a host hears nothing of an answer that got lost when the meetup is off', async () => {
  open();
  await answer();
  void cancelHostedMeetup(lists, 9);
  await (await service.next('POST /events/meetups/9/cancel')).answer(502);
  const meetups = [{ ...MEETUP, state: 'cancelled', can_cancel: false }];
  await (await service.next('GET /events/meetups/mine')).answer(200, { ...MEETUPS, meetups });
  await answer({ meetups: { ...MEETUPS, meetups } });
  expect(showAlert).not.toHaveBeenCalled();
});

test('dates come to the front until the member chooses a tab, and again when they are asked for', async () => {
  const tab = () => lists.state.getState().tab;
  const reload = async (dates: object) => {
    void refreshMeetLists(lists);
    await answer({ dates });
    return tab();
  };
  const enabled = { enabled: true };
  open();
  showDates(lists);
  expect(tab()).toBe('upcoming');
  await answer({ dates: enabled });
  expect(tab()).toBe('dates');
  expect(await reload({ enabled: false })).toBe('upcoming');
  expect(await reload(enabled)).toBe('dates');
  showMeetsTab(lists, 'mine');
  expect(await reload(enabled)).toBe('mine');
  showDates(lists);
  expect(tab()).toBe('dates');
  leave();
  open();
  expect(tab()).toBe('dates');
});

test('an answer about dates that was on its way before the member changed them is asked for again', async () => {
  const time = { entry_id: 5, slot_label: 'Sat 4 Jul, 6:00 pm', city: 'Harare', status: 'waiting' };
  const [before, after] = [{ enabled: true, waiting: [time] }, { enabled: true }];
  const waiting = () => lists.state.getState().dates?.waiting.length;
  open();
  const old = await asked();
  const taken = leaveDateTime(5, OWNER).then((dates) => noteDatesChange(lists, dates));
  await (await service.next('DELETE /dates/entries/5')).answer(200, after);
  await taken;
  for (const call of old) await call.answer(200, call.route.endsWith('/dates') ? before : []);
  expect(waiting()).toBe(0);
  // No event is asked for again.
  expect(await service.waiting()).toEqual(['GET /dates']);
  await (await service.next('GET /dates')).answer(200, after);

  // The service did not say how they stand now.
  noteDatesChange(lists, null);
  await answer({ dates: before });
  expect(waiting()).toBe(1);
});

test('whoever comes back from picking a free time sees it, although an older list of events is still on its way', async () => {
  open();
  const [events, ...others] = await asked();
  for (const call of others) await call.answer(200, {});
  leave();
  const picked = pickDateTime('Harare', { at: '2027-01-02T16:00:00Z' } as DateTimeOption, OWNER);
  await (await service.next('POST /dates/entries')).answer(200);
  await picked;
  leave = visitMeetLists(lists, OWNER);
  await (await service.next('GET /dates')).answer(200, { enabled: true });
  expect(lists.state.getState().dates?.enabled).toBe(true);
  await events?.answer(200, [event(3)]);
  expect(shown('upcoming').ids).toEqual([3]);
  expect(await service.waiting()).toEqual([]);
});

test('whoever comes back from suggesting a meetup sees it, although an older list of events is still on its way', async () => {
  open();
  const [, ...others] = await asked();
  for (const call of others) await call.answer(200, {});
  leave();
  const form = openSuggestion(OWNER, DEFAULT_MEETUP_LIMITS);
  changeSuggestion(form, { title: 'Hike', description: 'Up the rock, then tea below.', city: 'Harare', place: 'Gate' });
  const sent = sendSuggestion(form);
  await (await service.next('POST /events/meetups')).answer(200);
  await sent;
  leave = visitMeetLists(lists, OWNER);
  expect(await service.waiting()).toContain('GET /events/meetups/mine');
});
