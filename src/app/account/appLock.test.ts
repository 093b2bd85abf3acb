/*
 * Tests when the app locks, how an unlock ends and how the lock's switch is stored. The steering
 * object plays the phone: live moves the app between background and foreground under fake timers,
 * biometrics says how a prompt answers, and the results are read from shellState. followAppLock
 * has to run before the first move, so beforeEach starts it last and afterEach stops it first.
 */
import { finishedProfile } from '../../answers/scriptedProfile';
import { showAlert } from '../../device/alert';
import { keyValueStore } from '../../device/keyValueStore';
import * as phoneLock from '../../device/localAuthentication';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { steering, steerPhone } from '../../device/steering.web';
import { signInMember } from '../scriptedMember';
import { getShell, setShell, shellState } from '../shellState';
import { playRoutes } from '../start/scriptedStart';
import { followAppLock, logOutFromLock, onBiometricLockChange, unlockApp } from './appLock';
import { getBiometricLockEnabled, setBiometricLockEnabled } from './biometricUnlock';

jest.mock('../../device/alert');

const { biometrics } = steering;
/**
 * A copy taken before a test changes the answers. biometrics itself is changed in place, so
 * whoever reads it through steering sees the new ones.
 */
const usual = { ...biometrics };
let stop = () => {};

/**
 * The async form also lets promises settle between timers, which a flow that awaits the phone
 * needs to get on.
 */
const pass = (seconds: number) => jest.advanceTimersByTimeAsync(seconds * 1000);

/** The app's ways, each with the seconds that it stays there. */
async function live(...stays: ['background' | 'inactive' | 'active', number][]): Promise<void> {
  for (const [state, seconds] of stays) {
    steerPhone('appState', state);
    await pass(seconds);
  }
}

beforeAll(() => startPhoneWith());

beforeEach(async () => {
  jest.useFakeTimers();
  await signInMember(finishedProfile());
  setShell({ biometricLockEnabled: true });
  // Prompts fail unless a test says otherwise. A return to the app asks by itself, and a prompt
  // that passed would lift the lock before the test could see it.
  Object.assign(biometrics, usual, { unlocks: false });
  stop = followAppLock();
});

afterEach(() => {
  stop();
  Object.assign(biometrics, usual);
  steering.answerAfterMs = 0;
  steerPhone('appState', 'active');
  jest.useRealTimers();
  jest.restoreAllMocks();
  jest.mocked(showAlert).mockClear();
});

// 300 seconds leave the app open and 301 lock it. An inactive moment within an absence counts
// towards the limit (200 + 101 = 301), a return to the app starts the count afresh (200 and 240
// aren't added up), and inactive time without any background doesn't count.
test.each<{ name: string; stays: Parameters<typeof live>; shell?: object; isLocked: boolean }>([
  {
    name: 'just short of five minutes away',
    stays: [
      ['background', 300],
      ['active', 1],
    ],
    isLocked: false,
  },
  {
    name: 'more than five minutes away',
    stays: [
      ['background', 301],
      ['active', 1],
    ],
    isLocked: true,
  },
  {
    name: 'away through an inactive moment',
    stays: [
      ['background', 200],
      ['inactive', 101],
      ['active', 1],
    ],
    isLocked: true,
  },
  {
    name: 'two shorter absences',
    stays: [
      ['background', 200],
      ['active', 1],
      ['background', 240],
      ['active', 1],
    ],
    isLocked: false,
  },
  {
    name: 'under the notification shade',
    stays: [
      ['inactive', 600],
      ['active', 1],
    ],
    isLocked: false,
  },
  {
    name: 'the lock is off',
    stays: [
      ['background', 600],
      ['active', 1],
    ],
    shell: { biometricLockEnabled: false },
    isLocked: false,
  },
  {
    name: 'nobody is signed in',
    stays: [
      ['background', 600],
      ['active', 1],
    ],
    shell: { signedIn: false },
    isLocked: false,
  },
])('back in the app: $name', async ({ stays, shell = {}, isLocked }) => {
  setShell(shell);
  await live(...stays);
  expect(getShell().appLocked).toBe(isLocked);
});

// The lock must go by the time that really passed. After 1800 seconds away, a clock set back by
// 1680 shows just 120, yet the app locks; after 60 seconds, one set forward by a day shows 86,460,
// yet it stays open.
test.each([
  { name: 'to two minutes after the member left', away: 1800, setBy: -1680, isLocked: true },
  { name: 'to the day before', away: 600, setBy: -86_400, isLocked: true },
  { name: 'forward, during a short absence', away: 60, setBy: 86_400, isLocked: false },
])('a clock that is set $name changes nothing about the lock', async ({ away, setBy, isLocked }) => {
  await live(['background', away]);
  jest.setSystemTime(Date.now() + setBy * 1000);
  await live(['active', 1]);
  expect(getShell().appLocked).toBe(isLocked);
});

test('the lock stays until an unlock passes, and its own prompt never locks again', async () => {
  await live(['background', 301], ['active', 1]);
  expect(getShell()).toMatchObject({ appLocked: true, unlockBusy: false });
  // The prompt stays open until answer is called, so the test can keep the app in the background
  // for 600 seconds, twice the limit, in the middle of an unlock.
  let answer = (_: boolean) => {};
  jest.spyOn(phoneLock, 'authenticateMember').mockImplementation(
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  const unlocking = unlockApp();
  await live(['background', 600]);
  answer(true);
  await unlocking;
  await live(['active', 1]);
  expect(getShell()).toMatchObject({ appLocked: false, unlockBusy: false });
});

// In both rows the first prompt is still unanswered 6 seconds after it was due, when the member
// comes back; that return has to ask anew instead of waiting.
test.each([
  { name: 'that the phone dropped', prompt: 'dropped', answerAfterMs: 0 },
  { name: 'that the member left open', prompt: 'overApp', answerAfterMs: 60_000 },
] as const)('an unlock prompt $name gives way to another one at the next return', async ({ prompt, answerAfterMs }) => {
  Object.assign(biometrics, { unlocks: true, prompt });
  Object.assign(steering, { answerAfterMs });
  await live(['background', 301], ['active', 3], ['background', 3]);
  expect(getShell()).toMatchObject({ appLocked: true, unlockBusy: true });
  // From here a prompt answers at once, while the one left open would need 60 seconds, so the
  // unlock below can't come from the old one.
  Object.assign(biometrics, usual);
  Object.assign(steering, { answerAfterMs: 0 });
  await live(['active', 3]);
  expect(getShell()).toMatchObject({ appLocked: false, unlockBusy: false });
});

test('a phone without a screen lock opens nothing', async () => {
  Object.assign(biometrics, { unlocks: true, screenLock: false });
  await live(['background', 301], ['active', 3]);
  await unlockApp();
  expect(getShell()).toMatchObject({ appLocked: true, unlockBusy: false });
});

test.each([true, false])('a screen lock that asks on a page of its own is asked once: %s', async (unlocks) => {
  Object.assign(biometrics, { unlocks, prompt: 'ownPage' });
  // The answer takes 8 of the 12 seconds, so the prompt is over before the checks. Its end must
  // not lead to a second one, not even after a refusal.
  steering.answerAfterMs = 8000;
  const asked = jest.spyOn(phoneLock, 'authenticateMember');
  await live(['background', 301], ['active', 12]);
  expect(getShell()).toMatchObject({ appLocked: !unlocks, unlockBusy: false });
  expect(asked).toHaveBeenCalledTimes(1);
});

test('whoever unlocks and is away for five minutes has to unlock again', async () => {
  setShell({ appLocked: true });
  biometrics.unlocks = true;
  // The answer comes after 1 second, half a second after the app went to the background. An unlock
  // that passes there must not keep the long absence that follows from locking.
  steering.answerAfterMs = 1000;
  const unlocking = unlockApp();
  await pass(0.5);
  await live(['background', 2]);
  await unlocking;
  biometrics.unlocks = false;
  await live(['background', 301], ['active', 2]);
  expect(getShell().appLocked).toBe(true);
});

test('logging out of the lock shows the member’s app to nobody', async () => {
  playRoutes({});
  setShell({ appLocked: true });
  const seen: boolean[] = [];
  // Records each state on the way and not just the last: if appLocked were cleared while signedIn
  // still held, the member's app would show for a moment.
  const unsubscribe = shellState.subscribe(({ signedIn, appLocked }) => seen.push(signedIn && !appLocked));
  // Fake timers stand still by themselves, so time has to pass alongside the log-out for any wait
  // in it to end.
  await Promise.all([logOutFromLock(), pass(10)]);
  unsubscribe();
  expect(seen).not.toContain(true);
  expect(getShell()).toMatchObject({ signedIn: false, appLocked: false, unlockBusy: false });
});

const UNAVAILABLE = 'Biometric unlock unavailable';

test.each([
  { name: 'on', phone: { unlocks: true }, wish: true, isOn: true },
  { name: 'on, but the member doesn’t pass', phone: {}, wish: true, isOn: false },
  {
    name: 'on, without a fingerprint',
    phone: { enrolled: false, unlocks: true },
    wish: true,
    isOn: false,
    alert: UNAVAILABLE,
  },
  {
    name: 'on, without a sensor',
    phone: { hardware: false, unlocks: true },
    wish: true,
    isOn: false,
    alert: UNAVAILABLE,
  },
  { name: 'off', phone: {}, wish: false, isOn: false },
])('the switch: $name', async ({ phone, wish, isOn, alert }) => {
  Object.assign(biometrics, phone);
  // Stores the opposite of the wish first, so a switch that takes effect really has to write.
  await setBiometricLockEnabled(!wish);
  await onBiometricLockChange(wish);
  expect([getShell().biometricLockEnabled, await getBiometricLockEnabled()]).toEqual([isOn, isOn]);
  // A row without an alert expects undefined here, which means that none was shown. This relies on
  // afterEach clearing the calls of the row before.
  expect(jest.mocked(showAlert).mock.lastCall?.[0].title).toBe(alert);
  expect(getShell().biometricLockSaving).toBe(false);
});

test('a switch that can’t be stored shows what is stored', async () => {
  await setBiometricLockEnabled(true);
  // Set up after the first write, so that the single rejection is left for the switch's own: true
  // stays stored, and the shell has to show it.
  jest.spyOn(keyValueStore, 'setItem').mockRejectedValueOnce(new Error('full'));
  await onBiometricLockChange(false);
  expect(getShell().biometricLockEnabled).toBe(true);
  expect(showAlert).toHaveBeenCalledWith(expect.objectContaining({ title: 'Biometric unlock' }));
});
