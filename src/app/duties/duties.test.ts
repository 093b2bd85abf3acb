import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { keyValueStore } from '../../device/keyValueStore';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { steerPhone } from '../../device/steering';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { FOREGROUND_SETTLE_MS } from '../../services/lifecycleBus';
import { authFetch } from '../../services/requests/requestRoad';
import { type AskedCall, makeSession, makeToken, playService, reply } from '../../services/requests/scriptedService';
import { clearAccountLock, lockAccount } from '../../services/session/accountLock';
import type { AccountStatus } from '../../services/session/accountStatus';
import { getSessionRaw } from '../../services/session/sessionStore';
import { adoptReissuedSessionTokens } from '../../services/session/tokenReissue';
import { getUserProfile } from '../../services/userProfileStore';
import { isForegroundPresenceOnSocket, pauseWebSocket } from '../../services/webSocket';
import { handleAccountStatusChanged, recheckAccountStatus } from '../account/accountStatusCheck';
import { selectGate } from '../account/gates';
import { commitProfile, profileToChange } from '../ownProfile/profileCommit';
import { buildLockedAccountStatus } from '../ownProfile/profileRules';
import { onSaveProfile } from '../ownProfile/profileSaves';
import { signInMember } from '../scriptedMember';
import { getShell, NO_BADGES, restartShell, setShell } from '../shellState';
import { startDuties } from './duties';

jest.mock('../../services/webSocket');

const ACTIVE = { status: 'active' };
const SUSPENDED: AccountStatus = {
  ...buildLockedAccountStatus('suspended'),
  suspension_reason: 'Spam',
  local_lock: undefined,
};
const BUNDLE = { profile: { status: 'active' }, auth: {} };
const BADGES = { likes_count: 4, unread_count: 0, pending_daily_count: 0, communications_unread_count: 0 };

let answers: Record<string, () => Response | Promise<Response>>;
let asked: AskedCall[];
let stop = () => {};

const gate = () => selectGate(getShell()).kind;

const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
const countOf = (route: string) => asked.filter(({ method, path }) => `${method} ${path}` === route).length;

beforeEach(async () => {
  await startPhoneWith();
  jest.useFakeTimers();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  answers = {
    'GET /auth/me/status': () => reply(200, ACTIVE),
    'GET /matching/badge-counts': () => reply(200, BADGES),
    'GET /profiles/me/status-bundle': () => reply(200, BUNDLE),
  };
  asked = playService(({ method, path }) => answers[`${method} ${path}`]?.() ?? reply(404));
  await signInMember(finishedProfile());
});

afterEach(async () => {
  stop();
  await pass(60_000);
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('a session that lapses ends at the service too, and leads out of the app with nothing lost', async () => {
  await keyValueStore.setItem('livoza_last_push_token', 'address');
  stop = startDuties();
  await pass();
  setShell({ maxDistance: 50 });
  localStorage.setItem('secure:livoza_last_auth_at', '1');
  await expect(authFetch('/likes')).rejects.toThrow();
  await pass();
  expect(getShell().maxDistance).toBe(0);
  expect(await keyValueStore.getItem('livoza_user_prefs')).toContain('"maxDistance":50');
  expect([gate(), await getSessionRaw(), (await getUserProfile(RUDO))?.name]).toEqual(['signedOut', null, 'Rudo']);
  expect([countOf('POST /auth/logout'), countOf('POST /auth/push-token/remove')]).toEqual([1, 1]);
});

test('the work goes on by its timers, rests with the app, ends with the shell, and begins anew after a crash', async () => {
  stop = startDuties();
  await pass();
  expect([countOf('POST /app/foreground-heartbeat'), getShell().tabBadges.likes]).toEqual([1, 4]);
  await pass(180_000);
  expect([countOf('POST /app/foreground-heartbeat'), countOf('GET /auth/me/status')]).toEqual([7, 2]);
  steerPhone('appState', 'inactive');
  asked.length = 0;
  await pass(600_000);
  expect(asked).toEqual([]);
  steerPhone('appState', 'active');

  stop();
  await pass(600_000);
  expect(asked).toEqual([]);
  const { session } = getShell();
  restartShell();
  stop = startDuties();
  await pass(60_000);
  expect(asked).toEqual([]);
  setShell({
    booting: false,
    signedIn: true,
    session,
    userProfile: finishedProfile(),
    latestProfile: finishedProfile(),
  });
  await pass();
  expect([countOf('POST /app/foreground-heartbeat'), getShell().tabBadges.likes]).toEqual([1, 4]);
});

test('a member whom the live connection shows as present needs no heartbeat, but on coming back', async () => {
  jest.mocked(isForegroundPresenceOnSocket).mockReturnValue(true);
  stop = startDuties();
  await pass(120_000);
  expect(countOf('POST /app/foreground-heartbeat')).toBe(1);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await pass(FOREGROUND_SETTLE_MS);
  expect(countOf('POST /app/foreground-heartbeat')).toBe(2);
  jest.mocked(isForegroundPresenceOnSocket).mockReturnValue(false);
});

test('words that were thanked for are sent on coming back, when the start found a service out of reach', async () => {
  const words = { id: 7, occasion: { trigger: 'match', store: 'play' }, feedback: 'Larger letters' };
  await keyValueStore.setItem(`livoza_rating_words:${encodeURIComponent(RUDO)}`, JSON.stringify([words]));
  answers['POST /app-rating/answer'] = () => reply(503);
  stop = startDuties();
  await pass(1000);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await pass(FOREGROUND_SETTLE_MS);
  expect(countOf('POST /app-rating/answer')).toBe(2);
});

test('a suspended account blocks the app until the service says otherwise', async () => {
  answers['GET /auth/me/status'] = () => reply(200, SUSPENDED);
  stop = startDuties();
  await pass();
  expect(selectGate(getShell()).kind).toBe('suspended');
  expect([getShell().tabBadges, jest.mocked(pauseWebSocket).mock.calls.length]).toEqual([NO_BADGES, 1]);
  asked.length = 0;
  await pass(600_000);
  expect(asked).toEqual([]);

  answers['GET /auth/me/status'] = () => reply(200, ACTIVE);
  handleAccountStatusChanged({ ...SUSPENDED, status: 'active' });
  await pass();
  expect([selectGate(getShell()).kind, getShell().tabBadges.likes]).toEqual(['main', 4]);
  expect([countOf('POST /app/foreground-heartbeat'), countOf('GET /matching/badge-counts')]).toEqual([1, 1]);
});

test('words for which the service first wants a selfie check wait for it, and go as soon as it is passed', async () => {
  answers['GET /profiles/me'] = () => reply(200, { has_profile: true, status: 'active' });
  answers['PUT /profiles/me'] = () => reply(400, { detail: 'A selfie check is required before you can finish.' });
  await signInMember(finishedProfile({ usernameRecoverySetupCompleted: true }));
  stop = startDuties();
  await pass();
  const save = onSaveProfile({ bio: 'Reader' }, { keepUnheard: true });
  await pass();
  expect([await save, gate()]).toEqual(['kept', 'selfieCheck']);
  await pass(120_000);
  expect(countOf('PUT /profiles/me')).toBe(1);

  answers['PUT /profiles/me'] = () => reply(200, { status: 'active' });
  await commitProfile({ ...profileToChange(), profileVerificationPrechecked: true });
  await pass();
  expect([countOf('PUT /profiles/me'), profileToChange()]).toMatchObject([2, { bio: 'Reader', unsent: undefined }]);
});

test('a verified member stays at the selfie check that the service wants all the same, also on coming back', async () => {
  const bundleWith = (isPassed: boolean) => () =>
    reply(200, { ...BUNDLE, verification_status: 'approved', auth: { profile_verification_prechecked: isPassed } });
  answers['GET /profiles/me'] = () => reply(200, { has_profile: true, status: 'active', is_verified: true });
  answers['GET /profiles/me/status-bundle'] = bundleWith(true);
  await signInMember(finishedProfile({ usernameRecoverySetupCompleted: true, isVerified: true }));
  stop = startDuties();
  await pass(20_000);
  await getProfileStatusBundle(true);

  answers['GET /profiles/me/status-bundle'] = bundleWith(false);
  answers['PUT /profiles/me'] = () => reply(400, { detail: 'A selfie check is required before you can finish.' });
  for (const changes of [{ bio: 'Reader' }, { religion: 'None' }]) void onSaveProfile(changes, { keepUnheard: true });
  await pass(20_000);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await pass(FOREGROUND_SETTLE_MS + 1000);
  expect([countOf('PUT /profiles/me'), gate()]).toEqual([2, 'selfieCheck']);

  answers['PUT /profiles/me'] = () => reply(200, { status: 'active' });
  await commitProfile({ ...profileToChange(), profileVerificationPrechecked: true });
  await pass(1000);
  expect(profileToChange()).toMatchObject({ bio: 'Reader', religion: 'None', unsent: undefined });
  // From now on, the badge counts again.
  await commitProfile({ ...profileToChange(), profileVerificationPrechecked: false });
  expect([countOf('PUT /profiles/me'), gate()]).toEqual([3, 'main']);
});

test('whoever asks for the status during a check has one more follow', async () => {
  stop = startDuties();
  void recheckAccountStatus();
  void recheckAccountStatus({ force: true });
  await pass(1000);
  expect(countOf('GET /auth/me/status')).toBe(2);
});

test('what any call learns of the account reaches the shell: its status, new tokens, and its end', async () => {
  stop = startDuties();
  await pass();
  answers['GET /profiles/me/status-bundle'] = () => reply(200, { ...BUNDLE, verification_status: 'approved' });
  await getProfileStatusBundle(true);
  expect(getShell().userProfile?.isVerified).toBe(true);

  await adoptReissuedSessionTokens({ access_token: makeToken(), refresh_token: 'refresh-2' });
  await pass();
  expect(getShell().session?.refreshToken).toBe('refresh-2');

  answers['GET /privacy/status'] = () => reply(403, { detail: 'User not found' });
  const call = authFetch('/privacy/status').catch(({ name }: Error) => name);
  await pass(10_000);
  expect([await call, getShell().signedIn, getShell().session]).toEqual(['SessionInvalidatedError', false, null]);
  asked.length = 0;
  await pass(600_000);
  expect(asked).toEqual([]);
});

test('a lock that a call meets keeps what the service said of the account', async () => {
  stop = startDuties();
  await pass();
  const lock = () => {
    try {
      lockAccount('banned', makeSession('rudo@x.example'));
    } catch {
      clearAccountLock();
    }
  };
  lock();
  expect(getShell().accountStatus).toMatchObject({ status: 'banned', local_lock: true, suspension_reason: null });
  setShell({ accountStatus: SUSPENDED });
  lock();
  expect(getShell().accountStatus).toMatchObject({ ...SUSPENDED, local_lock: true });
});
