import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { getPendingReferralCode, storePendingReferralCode } from '../../auth/referralCode';
import { settle } from '../../device/scriptedSettle';
import { secureStore } from '../../device/secureStore';
import { steering } from '../../device/steering.web';
import { makeToken } from '../../services/requests/scriptedService';
import { SESSION_KEY } from '../../services/session/sessionKeys';
import { getSessionRaw, saveSession } from '../../services/session/sessionStore';
import { getUserProfile } from '../../services/userProfileStore';
import { getShell, setShell } from '../shellState';
import { BUNDLE, playRoutes, takeUsedPhone } from '../start/scriptedStart';
import { selectGate } from './gates';
import { followRecoverySetup, onPrecheckAccepted, onRecoverySetupSubmit } from './recoveryHandlers';
import { onEmailLogin, onEmailSignup, onGoogleLogin, onUsernameLogin, onUsernameSignup } from './signIn';
import { signOut } from './signOut';

jest.mock('../../config', () => ({
  ...jest.requireActual('../../config'),
  GOOGLE_WEB_CLIENT_ID: 'web',
  GOOGLE_ANDROID_CLIENT_ID: 'android',
}));

const LOGIN = 'POST /auth/login';
const STATUS = 'GET /auth/me/status';
const PROFILE = 'GET /profiles/me';
const BUNDLE_ROUTE = 'GET /profiles/me/status-bundle';
const QUIZ = 'GET /daily/quiz';
const CREDENTIALS = { email: RUDO, password: 'x' };

const tokens = (accountKey = RUDO) => ({
  account_key: accountKey,
  access_token: makeToken(),
  refresh_token: 'refresh',
});
const SERVED = {
  [STATUS]: { status: 'active', account_verified: true },
  [PROFILE]: { ...finishedProfile(), has_profile: true, status: 'active' },
  [BUNDLE_ROUTE]: BUNDLE,
  [QUIZ]: { quiz_version: '1', questions: [], answers: {}, completed: false },
};

/** The service holds no profile of the member yet. */
const SERVED_NEW = { ...SERVED, [PROFILE]: { has_profile: false }, [BUNDLE_ROUTE]: { profile: {}, auth: {} } };

const gate = () => selectGate(getShell()).kind;
const messageOf = (signIn: Promise<unknown>) =>
  signIn.then(
    () => 'in',
    (error: Error) => error.message,
  );

/** An answer that the test gives when it wants to. */
function held<Reply>() {
  let give = (_: Reply) => {};
  const reply = new Promise<Reply>((resolve) => {
    give = resolve;
  });
  return { reply: () => reply, give: (answer: Reply) => give(answer) };
}

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await takeUsedPhone({ session: null });
  setShell({ booting: false });
});

afterEach(async () => {
  await signOut({ skipServerLogout: true });
  jest.restoreAllMocks();
});

test('a login brings all that the service knows, and only then opens the app', async () => {
  const quiz = held<object>();
  const routes = playRoutes({ ...SERVED, [LOGIN]: tokens(), [QUIZ]: quiz.reply });
  const login = onEmailLogin(CREDENTIALS);
  await settle();
  expect([gate(), getShell().signInAttempt]).toEqual(['signedOut', expect.any(Number)]);
  expect(await messageOf(onEmailLogin(CREDENTIALS))).toBe('Another sign-in is already in progress.');
  quiz.give(SERVED[QUIZ] ?? {});
  await login;
  expect(routes).toEqual([LOGIN, STATUS, PROFILE, BUNDLE_ROUTE, QUIZ]);
  expect([gate(), getShell().landingTab, getShell().signInAttempt]).toEqual(['main', 'Daily', null]);
  expect((await getUserProfile(RUDO))?.name).toBe('Rudo');
});

const STORED = finishedProfile({ accountVerified: true });

test.each([
  { name: 'refused', answers: { [LOGIN]: 401 }, says: 'No.', gate: 'signedOut', asked: [LOGIN] },
  {
    name: 'the service falls silent, and the phone knows nothing of the member',
    answers: { [LOGIN]: tokens() },
    says: 'No.',
    gate: 'signedOut',
    asked: [LOGIN, STATUS, 'POST /auth/logout'],
  },
  {
    name: 'the service falls silent, and the phone knows the member',
    profile: STORED,
    answers: { [LOGIN]: tokens() },
    says: 'in',
    gate: 'main',
    asked: [LOGIN, STATUS],
  },
  {
    name: 'a suspended member',
    answers: { ...SERVED, [LOGIN]: tokens(), [STATUS]: { ...SERVED[STATUS], status: 'suspended' } },
    says: 'in',
    gate: 'suspended',
    asked: [LOGIN, STATUS],
  },
  {
    name: 'without the day’s quiz',
    answers: { ...SERVED, [LOGIN]: tokens(), [QUIZ]: 400 },
    says: 'in',
    gate: 'main',
    asked: [LOGIN, STATUS, PROFILE, BUNDLE_ROUTE, QUIZ],
  },
])('a login, $name', async ({ profile, answers, says, asked, gate: expected }) => {
  await takeUsedPhone({ session: null, profile });
  setShell({ booting: false });
  const routes = playRoutes(answers);
  expect([await messageOf(onEmailLogin(CREDENTIALS)), gate(), routes]).toEqual([says, expected, asked]);
  expect((await getSessionRaw())?.accountKey).toBe(says === 'in' ? RUDO : undefined);
});

test.each([
  { name: 'its first answer', route: LOGIN, answer: tokens() },
  { name: 'the profile', route: PROFILE, answer: SERVED[PROFILE] ?? {} },
])('a login that a sign-out overtakes while it waits for $name ends quietly', async ({ route, answer }) => {
  const late = held<object>();
  playRoutes({ ...SERVED, [LOGIN]: tokens(), [route]: late.reply });
  const login = messageOf(onEmailLogin(CREDENTIALS));
  await settle();
  await signOut({ skipServerLogout: true });
  expect(getShell().signInAttempt).toBeNull();
  late.give(answer);
  expect([await login, gate(), await getSessionRaw()]).toEqual(['in', 'signedOut', null]);
  expect(await getUserProfile(RUDO)).toBeNull();
});

test('whoever signs in while another account is still leaving keeps the new session', async () => {
  playRoutes({ ...SERVED, [LOGIN]: tokens(), 'POST /auth/login/username': tokens('username:farai') });
  await onEmailLogin(CREDENTIALS);
  const steps: string[] = [];
  const leaving = signOut().then(() => steps.push('left'));
  const login = onUsernameLogin({ username: 'Farai', password: 'x' }).then(() => steps.push('in'));
  await Promise.all([leaving, login]);
  expect(steps).toEqual(['left', 'in']);
  expect([getShell().session?.accountKey, (await getSessionRaw())?.accountKey]).toEqual([
    'username:farai',
    'username:farai',
  ]);
  expect([getShell().signedIn, getShell().signingOut]).toEqual([true, false]);
});

test('a Google sign-in begins with the provider’s name, and gets past an invitation that is not good', async () => {
  await storePendingReferralCode('WRONG');
  const names: unknown[] = [];
  const routes = playRoutes({
    ...SERVED_NEW,
    'POST /auth/social': ({ referral_code, accepted_terms, full_name }) => {
      names.push(full_name);
      if (referral_code === 'WRONG' || !accepted_terms) return 'Invalid referral code.';
      return { ...tokens(steering.google.account?.email), display_name: ' ' };
    },
  });
  expect(await messageOf(onGoogleLogin({ acceptedTerms: true }))).toMatch(/^Your invite link's code isn't valid/);
  expect(gate()).toBe('signedOut');
  await storePendingReferralCode('GOOD');
  expect(await messageOf(onGoogleLogin({ acceptedTerms: true }))).toBe('in');
  expect([gate(), getShell().userProfile?.name, names]).toEqual(['onboarding', 'Chipo', ['Chipo Dube', 'Chipo Dube']]);
  expect(await getPendingReferralCode()).toBeNull();
  expect(routes).not.toContain(QUIZ);
});

test('a Google sign-in without the service’s word on the member ends where it began', async () => {
  playRoutes({ 'POST /auth/social': tokens() });
  expect([await messageOf(onGoogleLogin({ acceptedTerms: true })), gate()]).toEqual(['No.', 'signedOut']);
  expect([await getSessionRaw(), await getUserProfile(RUDO)]).toEqual([null, null]);
});

test('a sign-up takes the invitation along and meets its own gates', async () => {
  await storePendingReferralCode('AB12');
  const codes: unknown[] = [];
  playRoutes({
    'POST /auth/signup': ({ referral_code }) => {
      codes.push(referral_code);
      return tokens('new@x.example');
    },
  });
  await onEmailSignup({ email: 'new@x.example', password: 'x' });
  expect([gate(), codes, await getPendingReferralCode()]).toEqual(['emailVerification', ['AB12'], null]);
});

test('a sign-up whose answer got lost goes on as a login at the next press, for who knows the password', async () => {
  const taken = { ...SERVED_NEW, 'POST /auth/signup': 'This email is already registered.' };
  playRoutes({ ...taken, [LOGIN]: 401 });
  expect(await messageOf(onEmailSignup(CREDENTIALS))).toBe('This email is already registered.');
  // Neither says that the address is somebody else's.
  for (const unheard of [{ [LOGIN]: 429 }, { [LOGIN]: 503 }, { [LOGIN]: tokens(), [STATUS]: 400 }]) {
    playRoutes({ ...taken, ...unheard });
    expect(await messageOf(onEmailSignup(CREDENTIALS))).toBe('No.');
  }
  playRoutes({ ...taken, [LOGIN]: tokens() });
  expect([await messageOf(onEmailSignup(CREDENTIALS)), gate()]).toEqual(['in', 'onboarding']);
});

test('a user-name account passes its gates one by one, and keeps tokens that were renewed meanwhile', async () => {
  const key = 'username:farai';
  const standing = { status: 'active', username_recovery_setup_completed: false };
  playRoutes({
    ...SERVED_NEW,
    [STATUS]: standing,
    'POST /auth/signup/username': { ...tokens(key), username: 'farai' },
    'POST /auth/username/recovery-setup': ({ contact }) =>
      contact === 'taken' ? 'That contact is taken.' : { username_recovery_setup_completed: true },
  });
  await onUsernameSignup({ username: 'Farai', password: 'x' });
  expect(gate()).toBe('recoverySetup');
  const session = await getSessionRaw();
  if (session) await saveSession({ ...session, refreshToken: 'renewed' });

  expect(await messageOf(onRecoverySetupSubmit({ contact: 'taken', recoveryPhrase: 'moon' }))).toContain('taken');
  expect(gate()).toBe('recoverySetup');
  await onRecoverySetupSubmit({ contact: 'mother', recoveryPhrase: 'moon' });
  expect(gate()).toBe('selfieCheck');

  const url = 'https://media/selfie.jpg';
  const accepted = { url, faceDetected: true, profileVerificationPrechecked: true, accountFaceVerified: true };
  await onPrecheckAccepted(url, accepted);
  expect([gate(), (await getUserProfile(key))?.preOnboardingSelfieUrl]).toEqual(['onboarding', url]);
  expect(await getSessionRaw()).toMatchObject({
    refreshToken: 'renewed',
    usernameRecoverySetupCompleted: true,
    requiresProfileVerification: true,
    profileVerificationPrechecked: true,
  });
  // The phone's safe takes 2,048 bytes, and the tokens need most of them.
  expect(await secureStore.getItem(SESSION_KEY)).not.toContain(url);
});

test('a recovery setup that the service still reports as open leads to its selfie', async () => {
  playRoutes({
    ...SERVED_NEW,
    'POST /auth/signup/username': { ...tokens('username:farai'), username: 'farai' },
    'POST /auth/username/recovery-setup': { username_recovery_setup_completed: false },
  });
  const stop = followRecoverySetup();
  await onUsernameSignup({ username: 'farai', password: 'x' });
  await onRecoverySetupSubmit({ contact: 'mother', recoveryPhrase: 'moon' });
  expect([getShell().recoverySelfiePending, gate()]).toEqual([true, 'selfieCheck']);
  const { userProfile } = getShell();
  if (userProfile) setShell({ userProfile: { ...userProfile, usernameRecoverySetupCompleted: true } });
  expect(getShell().recoverySelfiePending).toBe(false);
  stop();
});
