/*
 * Starts the app on a phone prepared by takeUsedPhone, against a service whose answers playRoutes
 * scripts, and checks which gate the member ends up at. The list that playRoutes returns fills as
 * requests go out, so comparing it also proves which requests were made and in what order. Several
 * tests hold a reply back and release it later, to see what the app does before and after it. The
 * shell, the storage and the biometrics are shared by the tests, so each test is followed by a
 * sign-out and a reset.
 */
import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { saveDailyToday } from '../../daily/dailyStore';
import { settle } from '../../device/scriptedSettle';
import { steering } from '../../device/steering.web';
import { getProfileStatusBundleSnapshot, isProfileStatusBundleStale } from '../../services/api/statusBundle';
import { makeSession, makeToken, playService, reply } from '../../services/requests/scriptedService';
import { setSessionInvalidationHandler } from '../../services/session/accountHandlers';
import { saveDataOwner } from '../../services/session/dataOwner';
import { getSessionRaw } from '../../services/session/sessionStore';
import { getUserProfile } from '../../services/userProfileStore';
import { logOutFromLock, unlockApp } from '../account/appLock';
import { setBiometricLockEnabled } from '../account/biometricUnlock';
import { selectGate } from '../account/gates';
import { signOut } from '../account/signOut';
import { startDuties } from '../duties/duties';
import { onDraftChange, onStepChange } from '../ownProfile/onboardingHandlers';
import { getShell, restartShell } from '../shellState';
import { bootstrap } from './bootstrap';
import { BUNDLE, playRoutes, setOnline, takeUsedPhone } from './scriptedStart';

const START = 'GET /app/bootstrap';
const STATUS = 'GET /auth/me/status';
const PROFILE = 'GET /profiles/me';
const ACTIVE = { status: 'active', account_verified: true };
const QUIZ = { quiz_version: '1', questions: [], answers: {}, completed: false };
/**
 * The name differs from the one in the phone's own profile, so the name on show tells whose copy
 * won.
 */
const SERVED_PROFILE = { name: 'Rudo M', status: 'active', has_profile: true, onboarding_draft_active: false };
/**
 * Carries account, profile and status bundle together, so a start that gets it needs no request
 * besides START.
 */
const REPLY = { auth: ACTIVE, profile: SERVED_PROFILE, profile_status: BUNDLE };

const gate = () => selectGate(getShell()).kind;

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  // Tests switch the network off and don't switch it back on themselves.
  setOnline(true);
});

afterEach(async () => {
  // Clears the member out of shell and storage before the next test fills them.
  await signOut({ skipServerLogout: true });
  steering.biometrics.unlocks = true;
  setSessionInvalidationHandler(null);
  jest.restoreAllMocks();
});

const stored = finishedProfile({ accountVerified: true });
/**
 * wasFullyIn leaves the note that lets saved data open the app before the service answers. With
 * the profile alone the start goes through enterWithService.
 */
const usedPhone = { profile: stored, wasFullyIn: true };

// A route without an answer fails: with empty answers START is tried, then STATUS as its fallback.
// If the phone has no profile either, the session is ended, which adds the logout request. The row
// that is offline without a profile still expects START, because enterWithService then asks
// whatever the network looks like.
test.each([
  { name: 'nobody is signed in', phone: { session: null }, answers: {}, gate: 'signedOut', asked: [] },
  {
    name: 'the service knows the member',
    phone: { profile: stored },
    answers: { [START]: REPLY },
    gate: 'main',
    asked: [START],
    shell: { userProfile: { name: 'Rudo M' }, landingTab: 'Explore' },
  },
  {
    name: 'a member new to this phone, with the quiz still to do',
    phone: {},
    answers: { [START]: { auth: ACTIVE, daily_quiz: QUIZ }, [PROFILE]: { ...SERVED_PROFILE, gender: 'Woman' } },
    gate: 'main',
    asked: [START, PROFILE, 'GET /profiles/me/status-bundle'],
    shell: { landingTab: 'Daily' },
  },
  {
    name: 'the start-up reply fails, and the account is suspended',
    phone: { profile: stored },
    answers: { [STATUS]: { status: 'suspended', suspension_reason: 'Reports' } },
    gate: 'suspended',
    asked: [START, STATUS],
    shell: { identityRepairFields: null },
  },
  {
    name: 'the service says nothing, and the phone knows the member',
    phone: { profile: stored },
    answers: {},
    gate: 'main',
    asked: [START, STATUS],
    shell: { userProfile: { name: 'Rudo' } },
  },
  {
    name: 'the service says nothing, and the phone knows nobody',
    phone: {},
    answers: {},
    gate: 'signedOut',
    asked: [START, STATUS, 'POST /auth/logout'],
    isForgotten: true,
  },
  {
    name: 'the profile can’t be had, but the service has closed the email gate',
    phone: { profile: finishedProfile({ accountVerified: false }) },
    answers: { [START]: { auth: { status: 'active', account_verified: false } } },
    gate: 'emailVerification',
    asked: [START, PROFILE, 'GET /profiles/me/status-bundle'],
  },
  {
    name: 'offline, with a profile but no note that the member was in',
    phone: { profile: stored },
    isOffline: true,
    answers: { [START]: REPLY },
    gate: 'main',
    asked: [],
    shell: { userProfile: { name: 'Rudo' } },
  },
  {
    name: 'offline, without a profile: the network may look worse than it is',
    phone: {},
    isOffline: true,
    answers: { [START]: REPLY },
    gate: 'main',
    asked: [START],
  },
])('$name', async ({ phone, answers, asked, isOffline, gate: expected, shell = {}, isForgotten = false }) => {
  await takeUsedPhone(phone);
  if (isOffline) setOnline(false);
  const routes = playRoutes(answers);
  await bootstrap();
  // Compared as one pair, so a failure shows the gate and the requests side by side.
  expect([gate(), routes]).toEqual([expected, asked]);
  // Matches only the fields that a row names; the default empty object accepts any state.
  expect(getShell()).toMatchObject(shell);
  if (isForgotten) expect(await getSessionRaw()).toBeNull();
});

test('saved data opens the app before any answer, on the tab of the day, and the answer follows', async () => {
  await takeUsedPhone(usedPhone);
  setOnline(false);
  saveDailyToday(RUDO, { enabled: true, quiz_completed: false, profile_ready: true, introductions: [] } as never);
  // Does nothing until START is asked; the route then puts the promise's resolver here, and the
  // test decides when the reply comes.
  let answer = (_: object) => {};
  const routes = playRoutes({
    [START]: () =>
      new Promise<object>((resolve) => {
        answer = resolve;
      }),
  });
  await bootstrap();
  await settle();
  // START is still unanswered here, so the gate and the tab can only come from what the phone had
  // saved.
  expect([gate(), routes, getShell().landingTab]).toEqual(['main', [START], 'Daily']);
  // The bundle restored from the saved entry can be shown at once but counts as stale.
  expect([getProfileStatusBundleSnapshot(), isProfileStatusBundleStale()]).toEqual([BUNDLE, true]);
  expect(getShell().savedDataEntryFinishing).toBe(true);

  answer({ ...REPLY, auth: { status: 'banned' } });
  // bootstrap has long returned and nothing hands out the promise of finishSavedDataEntry, so the
  // test has to let it run out.
  await settle();
  expect([gate(), getShell().savedDataEntryFinishing]).toEqual(['suspended', false]);
});

test('a locked account of which the phone knows nothing more is not asked for a code that it can’t use', async () => {
  await takeUsedPhone({ session: { accessToken: makeToken(-10) } });
  // Every request gets this refusal, which holds no account status: the 'unavailable' expected
  // below is the phone's own word for it.
  playService(() => reply(403, { detail: 'Account disabled' }));
  await bootstrap();
  expect([gate(), getShell().accountStatus?.status]).toEqual(['suspended', 'unavailable']);
});

test('with an expired token and a silent service the phone’s own profile opens the app', async () => {
  await takeUsedPhone({ profile: stored, session: { accessToken: makeToken(-10) } });
  // The refresh never settles. hearInTime waits for the service 4,000 ms at most, then the stored
  // profile has to do.
  const routes = playRoutes({ 'POST /auth/refresh': () => new Promise<object>(() => {}) });
  await bootstrap();
  expect([gate(), getShell().userProfile?.name, routes]).toEqual(['main', 'Rudo', ['POST /auth/refresh']]);
  // The app didn't wait until the request ran out of time.
  expect(jest.mocked(fetch).mock.lastCall?.[1]?.signal?.aborted).toBe(false);
});

const FINISHED = { ...SERVED_PROFILE, bio: 'Baker', drinking: 'Never' };

test.each([
  { answer: 'the late answer tells of it', late: { ...REPLY, profile: FINISHED }, asked: [] },
  {
    answer: 'no answer came, but the profile can be had',
    late: 400,
    asked: [PROFILE, 'GET /profiles/me/status-bundle'],
  },
])('who finished the profile on another phone leaves the wizard when $answer', async ({ late, asked }) => {
  // Laid over the finished profile, this makes a draft at step 21 that lacks one answer, which
  // only the service can supply.
  const draft = { hasCompletedOnboarding: false, profileStatus: 'draft', onboardingStep: 21, drinking: undefined };
  await takeUsedPhone({ profile: { ...stored, ...draft } });
  let answer = (_: object | number) => {};
  const routes = playRoutes({
    [START]: () =>
      new Promise<object | number>((resolve) => {
        answer = resolve;
      }),
    [PROFILE]: FINISHED,
  });
  await bootstrap();
  // START is held back, so the wizard was opened from the draft on the phone once the wait for the
  // service ended.
  expect(gate()).toBe('onboarding');
  await onDraftChange({ religion: 'Muslim' }, 9);
  await onStepChange(12);
  // Typed in the step that is still open. Unlike the religion it doesn't end up in unsent, so the
  // service's bio replaces it below.
  await onDraftChange({ bio: 'Half a sen' }, 12);
  answer(late);
  await settle();
  // START is listed once although enterUnheard calls fetchAppBootstrap again after hearInTime gave
  // up. Only the failed reply leads to more requests: finishSavedDataEntry then refreshes the
  // profile, because the wizard is still open.
  expect([gate(), routes]).toEqual(['main', [START, ...asked]]);
  expect(getShell().userProfile?.unsent).toEqual(['religion']);
  expect(getShell().userProfile).toMatchObject({ religion: 'Muslim', bio: 'Baker', drinking: 'Never' });
});

test('a start that hears nothing at all of the open wizard leaves the next network free to ask', async () => {
  await takeUsedPhone({ profile: { ...stored, hasCompletedOnboarding: false, profileStatus: 'draft' } });
  let fail = (_: number) => {};
  const silent = new Promise<number>((resolve) => {
    fail = resolve;
  });
  // PROFILE has no answer here, so the refresh that follows the failed START fails as well and the
  // wizard stays.
  playRoutes({ [START]: () => silent });
  await bootstrap();
  const stop = startDuties();
  fail(400);
  await settle();
  expect(gate()).toBe('onboarding');
  // From here on the profile can be had, and the online event is the prompt to ask for it.
  playRoutes({ [PROFILE]: FINISHED });
  window.dispatchEvent(new Event('online'));
  await settle();
  expect(gate()).toBe('main');
  stop();
});

test('a session beside somebody else’s data opens nothing, and both go', async () => {
  await takeUsedPhone(usedPhone);
  // Overwrites the owner note with another account. start compares it with the session before it
  // looks at saved data, and finishes a sign-out instead of opening.
  await saveDataOwner(makeSession('farai', makeToken(3600, 'farai')));
  playRoutes({});
  await bootstrap();
  expect([gate(), await getSessionRaw(), await getUserProfile(RUDO)]).toEqual(['signedOut', null, null]);
});

// Each row spoils one condition on a phone that could otherwise open from saved data; entry edits
// the stored note as text, and by default leaves it alone.
test.each([
  { name: 'unfinished onboarding', profile: { hasCompletedOnboarding: false } },
  { name: 'an account without recovery', session: { authMethod: 'username', usernameRecoverySetupCompleted: false } },
  {
    name: 'a selfie check that is still to do',
    session: { requiresProfileVerification: true, usernameRecoverySetupCompleted: true },
  },
  { name: 'a damaged note', entry: (text: string) => text.replace('"profile"', '"perfil"') },
  { name: 'another account’s note', entry: (text: string) => text.replace(RUDO, 'farai@x.example') },
])('saved data does not open the app for $name', async ({ profile, session, entry = (text) => text }) => {
  await takeUsedPhone({ profile: { ...stored, ...profile }, session, wasFullyIn: true });
  // Has to match the key under which the app keeps the note; otherwise the rows with an entry
  // would edit something that nobody reads.
  const key = `livoza_saved_data_entry_v1_${encodeURIComponent(RUDO)}`;
  localStorage.setItem(key, entry(localStorage.getItem(key) ?? ''));
  const routes = playRoutes({});
  await bootstrap();
  // STATUS is the fallback of askService, which the saved-data path doesn't go through, so seeing
  // it proves that the start took the ordinary path.
  expect(routes).toEqual([START, STATUS]);
});

test('a locked app shows nothing of the member until it is unlocked', async () => {
  await takeUsedPhone(usedPhone);
  await setBiometricLockEnabled(true);
  steering.biometrics.unlocks = false;
  const routes = playRoutes({});
  // Not awaited: the start stays pending in unlock until the member gets in, and awaiting it here
  // would hang the test.
  const started = bootstrap();
  await settle();
  await unlockApp();
  // A failed unlock changes nothing: no profile in the shell and no request sent, though saved
  // data was already looked up.
  expect([gate(), getShell().userProfile, routes]).toEqual(['locked', null, []]);
  steering.biometrics.unlocks = true;
  await unlockApp();
  await started;
  expect([gate(), getShell().appLocked]).toEqual(['main', false]);
});

test('logging out of the lock ends the start, and leaves nothing of the account', async () => {
  await takeUsedPhone(usedPhone);
  await setBiometricLockEnabled(true);
  steering.biometrics.unlocks = false;
  playRoutes({});
  const started = bootstrap();
  await settle();
  const leaving = logOutFromLock();
  // Checked before anything is awaited: the lock has to give way to the signed-out screens at
  // once, not when the clearing is done.
  expect(gate()).toBe('signedOut');
  await Promise.all([started, leaving]);
  expect([gate(), await getSessionRaw(), await getUserProfile(RUDO)]).toEqual(['signedOut', null, null]);
  // Searches by the encoded account key, so it also catches leftovers in stores that this test
  // doesn't know by name.
  expect(Object.keys(localStorage).filter((key) => key.includes(encodeURIComponent(RUDO)))).toEqual([]);
});

test('a session that the service has ended leads to the signed-out screens without a complaint', async () => {
  setSessionInvalidationHandler(() => signOut());
  await takeUsedPhone({ profile: stored });
  // The same 403 with 'Account disabled' keeps the account and shows it as suspended; with this
  // detail the session itself goes.
  playService(() => reply(403, { detail: 'User not found' }));
  await bootstrap();
  expect([gate(), await getSessionRaw()]).toEqual(['signedOut', null]);
  expect(console.warn).not.toHaveBeenCalled();
});

test('a start that a fresh one replaced changes nothing any more', async () => {
  await takeUsedPhone({ profile: stored });
  const answers: ((reply: object) => void)[] = [];
  playRoutes({ [START]: () => new Promise<object>((resolve) => answers.push(resolve)) });
  const old = bootstrap();
  // Lets the old start get as far as asking START, so that there is a resolver to call below.
  await settle();
  restartShell();
  answers[0]?.({ auth: { status: 'banned' } });
  await old;
  // The overtaken start returns without setting booting to false, so the fresh shell still waits
  // for a start of its own, and the ban goes unheeded.
  expect(gate()).toBe('starting');
});
