import { showAlert } from '../device/alert';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { getSwipedUserIds, markSwiped } from '../people/feedStore';
import { type HeldService, holdService, makeSession } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import {
  changePrivacySettings,
  changeStealth,
  openPrivacy,
  pause,
  privacy,
  refreshPrivacy,
  shownProblem,
  shownStatus,
  visitPrivacy,
} from './privacy';

jest.mock('../device/alert');

const OPEN = { paused_until: null, show_last_active: true, show_location: true };
const HIDDEN = { ...OPEN, show_location: false };
const bundleWith = (enabled: boolean) => ({ profile: {}, auth: {}, stealth: { enabled } });

const STATUS = 'GET /privacy/status';
const SETTINGS = 'PUT /privacy/settings';
const PAUSE = 'POST /privacy/pause';
const STEALTH = 'POST /subscriptions/stealth';
const BUNDLE = 'GET /profiles/me/status-bundle';

let service: HeldService;
let leave = () => {};

beforeAll(() => startPhoneWith());

beforeEach(async () => {
  await clearSession();
  await saveSession(makeSession('rudo'));
  service = holdService();
  jest.mocked(showAlert).mockClear();
});

afterEach(() => jest.restoreAllMocks());

const shown = () => shownStatus(privacy.getState());
const problem = () => shownProblem(privacy.getState());

async function open(): Promise<void> {
  openPrivacy();
  leave = visitPrivacy();
  const loading = refreshPrivacy();
  await (await service.next(BUNDLE)).answer(200, bundleWith(false));
  await (await service.next(STATUS)).answer(200, OPEN);
  await loading;
}

test('what was asked before or during a change never undoes it, however late it comes', async () => {
  openPrivacy();
  const early = refreshPrivacy();
  const old = await service.next(STATUS);
  await (await service.next(BUNDLE)).answer(200, bundleWith(false));
  privacy.setState({ status: OPEN });
  const change = changePrivacySettings({ show_location: false });
  expect(shown()).toEqual(HIDDEN);
  const during = refreshPrivacy();
  await (await service.next(SETTINGS)).answer(200, HIDDEN);
  await change;
  await old.answer(200, OPEN);
  await Promise.all([early, during]);
  expect(shown()).toEqual(HIDDEN);
});

test('a switch that is refused says why, and goes back', async () => {
  await open();
  const change = changePrivacySettings({ show_location: false });
  await (await service.next(SETTINGS)).answer(429, {});
  await change;
  expect([shown(), problem()]).toEqual([OPEN, 'Too many changes too quickly. Wait a minute and try again.']);
});

test('a switch whose change was taken never goes back when only the answer got lost: another try would undo it', async () => {
  await open();
  const seen: unknown[] = [];
  const stop = privacy.subscribe(() => seen.push([shown(), problem()]));
  const change = changePrivacySettings({ show_location: false });
  await (await service.next(SETTINGS)).answer(503, {});
  await (await service.next(STATUS)).answer(200, HIDDEN);
  await change;
  stop();
  expect(new Set(seen.map((state) => JSON.stringify(state)))).toEqual(new Set([JSON.stringify([HIDDEN, ''])]));
});

test('a switch whose answer got lost says why it went back, until the service tells that the change was taken', async () => {
  await open();
  const change = changePrivacySettings({ show_location: false });
  await (await service.next(SETTINGS)).answer(503, {});
  await (await service.next(STATUS)).answer(400, {});
  await change;
  expect([shown(), problem()]).toEqual([OPEN, expect.stringMatching(/\w/)]);
  await (await service.next(STATUS)).answer(200, HIDDEN);
  expect([shown(), problem()]).toEqual([HIDDEN, '']);
});

test('a pause that was taken is told as one when only the answer got lost, and the deck starts anew', async () => {
  await open();
  markSwiped(7);
  const pausing = pause('1w');
  await (await service.next(PAUSE)).answer(503, {});
  await (await service.next(STATUS)).answer(200, { ...OPEN, paused_until: '2031-01-01T00:00:00Z' });
  await pausing;
  expect(jest.mocked(showAlert).mock.calls.map(([{ title }]) => title)).toEqual(['Account Paused']);
  expect(getSwipedUserIds()).toEqual([]);
});

const hideLocation = () => changePrivacySettings({ show_location: false });

test.each([
  { change: hideLocation, route: SETTINGS, status: 400, title: '“Show my location” not saved', message: 'Not now.' },
  { change: () => pause('1w'), route: PAUSE, status: 429, title: '“Pause account” not saved', message: 'Not now.' },
  { change: hideLocation, route: SETTINGS, status: 503, title: '“Show my location” may not be saved' },
  { change: () => pause('1w'), route: PAUSE, status: 503, title: '“Pause account” may not be saved' },
])('a change that fails after the screen was left is named in an alert: $title', async (given) => {
  const { change, route, status, title, message = 'See in Privacy & Security how it is set.' } = given;
  await open();
  const changing = change();
  leave();
  await (await service.next(route)).answer(status, { detail: 'Not now.' });
  if (status === 503) await (await service.next(STATUS)).answer(400);
  await changing;
  expect(jest.mocked(showAlert).mock.calls).toEqual([[{ title, message }]]);
});

test.each([
  { name: 'was taken', isOn: true, isLeft: false, titles: [] },
  { name: 'was not taken', isOn: false, isLeft: false, titles: ['Stealth Mode'] },
  { name: 'nobody knows of', isLeft: true, titles: ['“Incognito mode” may not be saved'] },
])('an incognito change whose answer got lost and that $name is told as $titles', async ({ isOn, isLeft, titles }) => {
  await open();
  const changing = changeStealth(true);
  await (await service.next(STEALTH)).answer(503);
  if (isLeft) leave();
  await (await service.next(BUNDLE)).answer(isOn === undefined ? 400 : 200, bundleWith(isOn ?? false));
  await changing;
  expect(jest.mocked(showAlert).mock.calls.map(([{ title }]) => title)).toEqual(titles);
  expect(privacy.getState()).toMatchObject({ stealth: isOn ?? false, stealthChange: null });
});

test('incognito changes while a pause is on its way, and neither touches the other', async () => {
  await open();
  const pausing = pause('2w');
  const hiding = changeStealth(true);
  // One change of the status at a time.
  await changePrivacySettings({ show_location: false });
  await (await service.next(STEALTH)).answer(200, { enabled: true });
  await hiding;
  const paused = { ...OPEN, paused_until: '2031-01-01T00:00:00Z' };
  const call = await service.next(PAUSE);
  expect(call.body).toEqual({ duration: '2w' });
  await call.answer(200, paused);
  await pausing;
  expect(shown()).toEqual(paused);
  expect(privacy.getState()).toMatchObject({ stealth: true, change: null, stealthChange: null });
});

test('a change that outlives a sign-out says nothing to the next member', async () => {
  await open();
  const late = changePrivacySettings({ show_location: false });
  const call = await service.next(SETTINGS);
  leave();
  await clearSession();
  await saveSession(makeSession('tariro'));
  await call.answer(429, {});
  await late;
  expect(privacy.getState()).toMatchObject({ status: null, change: null, problem: null });
  expect(showAlert).not.toHaveBeenCalled();
});
