/*
 * Runs the updater against a mocked update module, a scripted service and fake timers, and judges
 * it by how often it calls reloadApp. A test calls start with the service's answer, then moves the
 * clock with pass and changes the situation through go, steerPhone, setShell or noteUpdateTouch.
 * The updater reads routeNames through a callback and leaves its route listener in
 * tellRouteChange, so go works only after start.
 */
import {
  downloadUpdate,
  isUpdateAvailable,
  reloadApp,
  runningUpdate,
  subscribeToPendingUpdate,
} from '../../device/appUpdates';
import { steerPhone } from '../../device/steering';
import { latestServerBuildRequirement } from '../../prompts/serverBuildRequirement';
import type { JsonRecord } from '../../services/jsonRecord';
import { type AskedCall, playService, reply } from '../../services/requests/scriptedService';
import { restartShell, setShell } from '../shellState';
import { keepAppUpdated, noteUpdateTouch } from './appUpdater';

jest.mock('../../device/appUpdates');

const BEHIND = { known: true, behind: true, urgent: false };
const CURRENT = { known: true, behind: false, urgent: false };

let routeNames: string[];
let tellRouteChange = () => {};
let asked: AskedCall[];
let stop = () => {};

/**
 * The async variant also lets promises settle between timers, so even pass(0) carries a started
 * request forward.
 */
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
const reloads = () => jest.mocked(reloadApp).mock.calls.length;

/**
 * The names change before the listener hears of it, because the updater reads them during that
 * call.
 */
function go(...next: string[]): void {
  routeNames = next;
  tellRouteChange();
}

/** The answer of the service, and how long the new code takes to arrive. */
function start(status: JsonRecord | null, downloadMs = 0): void {
  // Null becomes a 500, which the updater reads as no status at all; it then asks the update
  // service directly.
  asked = playService(() => (status ? reply(200, status) : reply(500)));
  jest.mocked(subscribeToPendingUpdate).mockReturnValue(() => {});
  jest.mocked(isUpdateAvailable).mockResolvedValue(true);
  // The download ends on a fake timer, so an update is pending only once pass has covered
  // downloadMs.
  jest
    .mocked(downloadUpdate)
    .mockImplementation(() => new Promise((resolve) => setTimeout(() => resolve(true), downloadMs)));
  stop = keepAppUpdated({
    getRouteNames: () => routeNames,
    subscribeToRouteChanges(listener) {
      tellRouteChange = listener;
      return () => {};
    },
  });
}

beforeEach(() => {
  jest.useFakeTimers();
  // The last test switches this shared object off, so each test begins by switching it on.
  runningUpdate.enabled = true;
  restartShell();
  setShell({ booting: false });
  routeNames = ['Daily'];
  // The updater chains catch onto the result, so after the reset the mock must give a promise
  // again.
  jest.mocked(reloadApp).mockReset().mockResolvedValue();
});

afterEach(() => {
  // Ends this test's subscriptions, or its updater would go on answering app state changes in the
  // next one.
  stop();
  jest.useRealTimers();
  jest.restoreAllMocks();
});

// An update that isn't urgent has 12,000 ms from the opening: a download of 5,000 fits, one of
// 12,001 misses by a millisecond. Urgency lifts that limit and the rule about touching.
test.each<{ name: string; status: JsonRecord | null; downloadMs?: number; act?: () => void; reloads: number }>([
  { name: 'just opened, untouched, on a tab', status: BEHIND, downloadMs: 5000, reloads: 1 },
  { name: 'too late', status: BEHIND, downloadMs: 12_001, reloads: 0 },
  { name: 'touched', status: BEHIND, downloadMs: 5000, act: noteUpdateTouch, reloads: 0 },
  { name: 'on a screen with a form', status: BEHIND, downloadMs: 5000, act: () => go('Settings'), reloads: 0 },
  { name: 'nothing new', status: CURRENT, reloads: 0 },
  { name: 'the service is silent: the update service knows', status: null, reloads: 1 },
  {
    name: 'urgent: also late and in use',
    status: { ...BEHIND, urgent: true },
    downloadMs: 20_000,
    act: noteUpdateTouch,
    reloads: 1,
  },
])('$name', async ({ status, downloadMs, act, reloads: expected }) => {
  start(status, downloadMs);
  // Must follow start, which clears the touch mark when the updater begins.
  act?.();
  await pass(30_000);
  expect(reloads()).toBe(expected);
});

test('an urgent update waits until the member has left the chat, also for the profile over it', async () => {
  routeNames = ['Home', 'Chat'];
  start({ ...BEHIND, urgent: true });
  await pass(1000);
  go('Home', 'Chat', 'MatchProfile');
  go('Home', 'MeetCheckout');
  expect(reloads()).toBe(0);
  go('Matches');
  expect(reloads()).toBe(1);
});

test.each([
  { name: 'at the email code', shell: { signedIn: true, emailGateOpen: false } },
  { name: 'in the wizard', shell: { signedIn: true, emailGateOpen: true } },
  { name: 'behind the lock', shell: { appLocked: true } },
])('$name not even an urgent update comes in between', async ({ shell }) => {
  // With no route names, no route can block the switch; only the gate holds it back.
  routeNames = [];
  setShell(shell);
  start({ ...BEHIND, urgent: true });
  await pass(1000);
  expect(reloads()).toBe(0);
  restartShell();
  setShell({ booting: false });
  go('Login');
  expect(reloads()).toBe(1);
});

test('an update that arrives while the member is elsewhere waits for them', async () => {
  start({ ...BEHIND, urgent: true }, 5000);
  await pass(1000);
  steerPhone('appState', 'background');
  await pass(60_000);
  expect(reloads()).toBe(0);
  steerPhone('appState', 'active');
  expect(reloads()).toBe(1);
});

// Both reasons to wait apply here, the touch and the 20 seconds. Reopening clears the touch and
// restarts the clock at 0.
test('what waits is put in place when the member opens the app again', async () => {
  start(BEHIND, 20_000);
  noteUpdateTouch();
  await pass(30_000);
  expect(reloads()).toBe(0);
  steerPhone('appState', 'background');
  await pass(1000);
  steerPhone('appState', 'active');
  expect(reloads()).toBe(1);
});

test('after a journey to another time zone the app starts again, once it is opened', async () => {
  const reopen = async () => {
    steerPhone('appState', 'background');
    await pass(1000);
    steerPhone('appState', 'active');
  };
  start(CURRENT);
  await pass(20_000);
  await reopen();
  expect(reloads()).toBe(0);
  // Built before the spy is set, since a formatter made inside the mock would call the mock again.
  const inTokyo = new Intl.DateTimeFormat(undefined, { timeZone: 'Asia/Tokyo' });
  jest.spyOn(Intl, 'DateTimeFormat').mockImplementation(() => inTokyo);
  await reopen();
  expect(reloads()).toBe(1);
});

test('the service is asked at each opening, but not too often, and its word on old builds is kept', async () => {
  start({ ...CURRENT, check_after_seconds: 30, build_requirement: { below_build: 80, reason: 'songs' } });
  // The service asks for 30 seconds, but the minimum is 60: at 59,000 ms an opening asks nothing,
  // at 60,000 it asks again.
  await pass(59_000);
  const reopen = async () => {
    steerPhone('appState', 'inactive');
    steerPhone('appState', 'active');
    await pass();
  };
  await reopen();
  expect(asked.map(({ path }) => path)).toEqual(['/app/update-status?channel=production-apk-website&runtime=1']);
  await pass(1000);
  await reopen();
  expect(asked).toHaveLength(2);
  expect(latestServerBuildRequirement()).toEqual({ below_build: 80, reason: 'songs' });
});

test('a build without updates over the air asks nobody', async () => {
  runningUpdate.enabled = false;
  start(BEHIND);
  await pass(1000);
  expect([asked, reloads()]).toEqual([[], 0]);
});
