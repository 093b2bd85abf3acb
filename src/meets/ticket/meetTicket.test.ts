import { type HeldService, holdService, makeSession } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { refreshLoad, startLoad } from '../../services/sharedLoad';
import { bumpAllMeetDataGenerations, bumpMeetDataGeneration } from '../meetGenerations';
import { openMeetTicket, ticketExpiryLabel } from './meetTicket';

const OWNER = 'rudo';

let service: HeldService;
beforeEach(async () => {
  bumpAllMeetDataGenerations();
  await saveSession(makeSession(OWNER));
  service = holdService();
});

const answer = async (status: number, body: object) =>
  (await service.next('GET /events/7/ticket')).answer(status, body);
const ticket = (registration_id: number) => ({ qr_payload: 'signed', registration_id });

function visit() {
  const page = openMeetTicket(OWNER, 7);
  void startLoad(page);
  return page.state;
}

test('a ticket that came once opens without a good answer, also when its page was left before', async () => {
  visit();
  const again = visit();
  await answer(200, ticket(3));
  expect(again.getState().ticket).toBeNull();
  await answer(500, { detail: 'Not now.' });
  const atDoor = visit();
  expect(atDoor.getState().ticket?.code).toHaveLength(21);
  await answer(500, { detail: 'Not now.' });
  expect(atDoor.getState()).toMatchObject({ ticket: { registration_id: 3 }, isRefreshing: false, problem: 'Not now.' });
});

test('a ticket that the service refuses is none any more, on its page and at the next opening', async () => {
  visit();
  await answer(200, ticket(3));
  const atDoor = visit();
  expect(atDoor.getState().ticket).not.toBeNull();
  await answer(403, { detail: 'Your place was given up.' });
  expect(atDoor.getState()).toEqual({ ticket: null, isRefreshing: false, problem: 'Your place was given up.' });
  expect(visit().getState().ticket).toBeNull();
});

test('a ticket is held until the place at its own event changes, or the member signs out', async () => {
  const page = openMeetTicket(OWNER, 7);
  void startLoad(page);
  await answer(200, ticket(3));
  void refreshLoad(page);
  expect(page.state.getState()).toMatchObject({ isRefreshing: true, problem: null });
  await clearSession();
  await answer(200, ticket(4));
  expect(page.state.getState().ticket?.registration_id).toBe(3);

  const isHeld = (owner = OWNER) => openMeetTicket(owner, 7).state.getState().ticket !== null;
  bumpMeetDataGeneration(OWNER, 8);
  expect([isHeld(), isHeld('tendai')]).toEqual([true, false]);
  bumpMeetDataGeneration(OWNER, 7);
  expect(isHeld()).toBe(false);
});

test('a ticket that is asked for at the door, during a load that fails, is asked for anew', async () => {
  const page = openMeetTicket(OWNER, 7);
  void startLoad(page);
  const refresh = refreshLoad(page);
  expect(page.state.getState().isRefreshing).toBe(true);
  await answer(400, { detail: 'Not now.' });
  await answer(200, ticket(3));
  await refresh;
  expect(page.state.getState()).toMatchObject({ ticket: { registration_id: 3 }, isRefreshing: false, problem: null });
});

test.each([null, '', 'some day'])('a ticket that ends at "%s" is valid for its event', (end) => {
  expect(ticketExpiryLabel(end)).toBe('Valid for this event');
});
