import { showAlert } from '../../device/alert';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { steerPhone } from '../../device/steering';
import { type HeldService, holdService, makeSession } from '../../services/requests/scriptedService';
import { saveSession } from '../../services/session/sessionStore';
import type { MeetEvent } from '../meetEvent';
import { refreshChangedMeetEvent } from '../meetEventChange';
import { bumpMeetDataGeneration, captureMeetDataGeneration, isMeetDataGenerationCurrent } from '../meetGenerations';
import { loadMeetEvent, saveMeetEvents } from '../meetsStore';
import {
  cancelMeetReservation,
  cancelMeetup,
  enterMeetEventPage,
  loadMeetEventPage,
  type MeetEventPage,
  openMeetEventPage,
  refreshMeetEventPage,
  registerForMeet,
  visitMeetEventPage,
} from './meetEventPage';

jest.mock('../../device/alert');

const OWNER = 'rudo';
const EVENT = 'GET /events/7';
const CLAIM = 'POST /events/7/registrations';
const CANCEL = 'DELETE /events/7/registration';

const event = (title: string, status?: string): MeetEvent =>
  ({
    id: 7,
    title,
    venue_name: 'Bandstand',
    registration: status ? { status } : null,
    allowed_actions: [status ? 'cancel' : 'claim'],
  }) as unknown as MeetEvent;

let service: HeldService;
beforeEach(async () => {
  await startPhoneWith();
  await saveSession(makeSession(OWNER));
  service = holdService();
});

const open = (): MeetEventPage => openMeetEventPage(OWNER, 7);
const shown = (page: MeetEventPage) => {
  const { event: one, problem } = page.state.getState();
  return [one?.title, one?.registration?.status, problem];
};
const answer = async (route: string, status: number, body?: object) => (await service.next(route)).answer(status, body);

test('the stored event shows at once, and stays when the service is away', async () => {
  saveMeetEvents(OWNER, [event('Stored')]);
  const page = open();
  expect(shown(page)).toEqual(['Stored', undefined, null]);
  const loading = Promise.all([loadMeetEventPage(page), loadMeetEventPage(page)]);
  await answer(EVENT, 400, { detail: 'Closed for today.' });
  await loading;
  expect([shown(page), await service.waiting()]).toEqual([['Stored', undefined, 'Closed for today.'], []]);
});

test('a pull during a load that fails is a new try', async () => {
  const page = open();
  void loadMeetEventPage(page);
  const first = await service.next(EVENT);
  const pull = refreshMeetEventPage(page);
  await first.answer(400, { detail: 'Closed for today.' });
  await answer(EVENT, 200, event('Newest'));
  await pull;
  expect(shown(page)).toEqual(['Newest', undefined, null]);
});

test('an event that failed without a network loads once it is back', async () => {
  const page = open();
  const onLine = jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const leave = enterMeetEventPage(page);
  void loadMeetEventPage(page);
  await answer(EVENT, 400, { detail: 'Out of reach.' });
  onLine.mockRestore();
  window.dispatchEvent(new Event('online'));
  await answer(EVENT, 200, event('Newest'));
  expect(shown(page)).toEqual(['Newest', undefined, null]);
  leave();
});

test('a place that was taken is not undone by an older answer', async () => {
  saveMeetEvents(OWNER, [event('Old')]);
  const page = open();
  const loading = loadMeetEventPage(page);
  const early = await service.next(EVENT);
  const claiming = registerForMeet(page, 'claim');
  void registerForMeet(page, 'event_waitlist');
  await answer(CLAIM, 200, { event: event('Mine', 'confirmed') });
  await claiming;
  await early.answer(200, event('Old'));
  await loading;
  expect([shown(page), loadMeetEvent(OWNER, 7)?.title]).toEqual([['Mine', 'confirmed', null], 'Mine']);
  expect([page.state.getState().busy, await service.waiting()]).toEqual([null, []]);
});

test.each([
  { name: 'refused, it shows why', before: undefined, after: undefined, problem: 'The last place just went.' },
  { name: 'refused to who waits', before: 'waitlisted', after: 'waitlisted', problem: 'The last place just went.' },
  { name: 'taken, only its answer was lost', before: 'cancelled', after: 'confirmed', problem: null },
])('a claim without a good answer loads the newest event: $name', async ({ before, after, problem }) => {
  saveMeetEvents(OWNER, [event('Old', before)]);
  const page = open();
  const claiming = registerForMeet(page, 'claim');
  await answer(CLAIM, 409, { detail: 'The last place just went.' });
  await answer(EVENT, 200, event('New', after));
  await claiming;
  expect(shown(page)).toEqual(['New', after, problem]);
});

test.each([
  { name: 'cancelled', cancel: 200, reload: event('New', 'cancelled'), end: ['New', 'cancelled', null] },
  {
    name: 'cancelled, no news',
    cancel: 200,
    reload: null,
    end: ['Mine', 'cancelled', 'Reservation cancelled. Pull to refresh the latest event details.'],
  },
  { name: 'answer lost', cancel: 400, reload: event('New', 'cancelled'), end: ['New', 'cancelled', null] },
  { name: 'answer lost, paid', cancel: 400, reload: event('New', 'refunded'), end: ['New', 'refunded', null] },
  { name: 'answer lost, place forgotten', cancel: 400, reload: event('New'), end: ['New', undefined, null] },
  { name: 'refused', cancel: 400, reload: event('New', 'confirmed'), end: ['New', 'confirmed', 'No.'] },
  { name: 'nobody knows', cancel: 400, reload: null, end: ['Mine', 'cancellation_pending', 'No.'] },
])('cancelling: $name', async ({ cancel, reload, end }) => {
  saveMeetEvents(OWNER, [event('Mine', 'confirmed')]);
  const page = open();
  const cancelling = cancelMeetReservation(page);
  await answer(CANCEL, cancel, cancel === 200 ? { status: 'cancelled' } : { detail: 'No.' });
  expect(page.state.getState().event).toMatchObject({ venue_name: null, allowed_actions: [] });
  await answer(EVENT, reload ? 200 : 400, reload ?? { detail: 'Later.' });
  await cancelling;
  expect([shown(page), page.state.getState().busy]).toEqual([end, null]);
});

const cancelling = { change: cancelMeetReservation, route: CANCEL, held: 'confirmed', isJustBack: false };
const claiming = {
  change: (page: MeetEventPage) => registerForMeet(page, 'claim'),
  route: CLAIM,
  held: undefined,
  isJustBack: false,
};
const waiting = { ...claiming, change: (page: MeetEventPage) => registerForMeet(page, 'event_waitlist') };

test.each([
  { ...cancelling, isClosed: true, status: 400, title: 'Reservation not cancelled' },
  { ...cancelling, isClosed: false, status: 400, title: 'Reservation not cancelled' },
  { ...cancelling, isClosed: true, status: 500, title: 'Cancellation not confirmed' },
  { ...claiming, isClosed: false, status: 429, title: 'Place not reserved' },
  { ...claiming, isClosed: true, status: 500, title: 'Place not confirmed' },
  { ...waiting, isClosed: true, status: 400, title: 'Waitlist not joined' },
  { ...waiting, isClosed: false, status: 500, title: 'Waitlist not confirmed' },
  { ...claiming, isJustBack: true, isClosed: false, status: 403, title: 'Place not reserved' },
])('what fails out of sight is told in an alert: $title after $status, page closed: $isClosed', async (given) => {
  const { change, route, held, isJustBack, isClosed, status, title } = given;
  jest.mocked(showAlert).mockClear();
  const page = open();
  const close = enterMeetEventPage(page);
  const cover = visitMeetEventPage(page);
  await answer(EVENT, 200, event('Mine', held));
  const changing = change(page);
  if (isJustBack) {
    steerPhone('appState', 'background');
    steerPhone('appState', 'active');
  } else cover();
  if (isClosed) close();
  await answer(route, status, { detail: 'No.' });
  if (!isClosed) await answer(EVENT, 200, event('Mine', held));
  await changing;
  expect(jest.mocked(showAlert).mock.calls).toMatchObject([[{ title, message: expect.stringMatching(/^Mine: /) }]]);
  cover();
});

test('an answer that comes after the member left makes older lists stale, and is neither shown nor stored', async () => {
  saveMeetEvents(OWNER, [event('Old')]);
  const page = open();
  const leave = enterMeetEventPage(page);
  const claiming = registerForMeet(page, 'claim');
  const call = await service.next(CLAIM);
  const list = captureMeetDataGeneration(OWNER);
  leave();
  await call.answer(200, { event: event('Mine', 'confirmed') });
  await claiming;
  expect([shown(page)[0], loadMeetEvent(OWNER, 7)?.title]).toEqual(['Old', 'Old']);
  expect(isMeetDataGenerationCurrent(list)).toBe(false);
});

test("another event's late answer leaves no empty page", async () => {
  const page = open();
  const loading = loadMeetEventPage(page);
  const early = await service.next(EVENT);
  bumpMeetDataGeneration(OWNER, 9);
  await early.answer(200, event('Early'));
  expect(page.state.getState()).toMatchObject({ event: null, isLoading: true });
  await answer(EVENT, 200, event('Late'));
  await loading;
  expect(page.state.getState()).toMatchObject({ event: { title: 'Late' }, isLoading: false });
});

test('a place that was just paid for is stored, although the member suggested a meetup meanwhile', async () => {
  saveMeetEvents(OWNER, [event('Not paid')]);
  const refreshing = refreshChangedMeetEvent(7, OWNER);
  const paid = await service.next(EVENT);
  bumpMeetDataGeneration(OWNER);
  await paid.answer(200, event('Paid', 'confirmed'));
  await refreshing;
  expect(loadMeetEvent(OWNER, 7)?.title).toBe('Paid');
});

test('a meetup is called off once, however often the host taps', async () => {
  const page = open();
  const both = Promise.all([cancelMeetup(page), cancelMeetup(page)]);
  await answer('POST /events/meetups/7/cancel', 200, {});
  await both;
  expect(await service.waiting()).toEqual([EVENT]);
});
