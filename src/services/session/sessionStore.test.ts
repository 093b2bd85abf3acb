import { keyValueStore } from '../../device/keyValueStore';
import { secureStore } from '../../device/secureStore';
import { steering } from '../../device/steering.web';
import { captureAuthSessionScope, getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from './authScope';
import { type AuthSession, buildAuthSession } from './session';
import { NAMESPACED_SESSION_KEYS, stringHash } from './sessionKeys';
import {
  clearSession,
  getSession,
  getSessionRaw,
  onSessionCleared,
  saveSession,
  updateStoredSession,
} from './sessionStore';

const DAYS_30 = 2_592_000_000;

const session = (accountKey: string, accessToken = 'access'): AuthSession =>
  buildAuthSession({ account_key: accountKey, access_token: accessToken, refresh_token: 'refresh' }, 'phone', '');

beforeEach(async () => {
  steering.failures.secureWrites = false;
  await clearSession();
  localStorage.clear();
});

test('a saved session is read back until 30 days have gone by', async () => {
  await saveSession(session('rudo@x.example'));
  const savedAt = Number(await secureStore.getItem('livoza_last_auth_at'));
  const clock = jest.spyOn(Date, 'now').mockReturnValue(savedAt + DAYS_30);
  expect((await getSession())?.accountKey).toBe('rudo@x.example');
  clock.mockReturnValue(savedAt + DAYS_30 + 1);
  expect(await getSession()).toBeNull();
  expect(await getSessionRaw()).toBeNull();
  clock.mockRestore();
});

test('a session from an earlier version moves to its place today', async () => {
  const earlierKey = NAMESPACED_SESSION_KEYS[0] ?? '';
  await keyValueStore.setItem(earlierKey, JSON.stringify(session('rudo@x.example')));
  await secureStore.setItem('livoza_meets_session_v1', 'older still');
  expect((await getSession())?.accountKey).toBe('rudo@x.example');
  expect(await secureStore.getItem('livoza_mobile_session')).toContain('rudo@x.example');
  expect(await keyValueStore.getItem(earlierKey)).toBeNull();
  expect(await secureStore.getItem('livoza_meets_session_v1')).toBeNull();
});

test.each([true, 'lost'] as const)(
  'a refusing secure store costs neither the new session nor a secret',
  async (refusal) => {
    await saveSession(session('rudo@x.example', 'old-token'));
    steering.failures.secureWrites = refusal;
    await saveSession(session('farai@x.example', 'new-token'));
    expect((await getSession())?.accessToken).toBe('new-token');
    expect((await keyValueStore.getAllKeys()).filter((key) => !key.startsWith('secure:'))).not.toContain(
      'livoza_mobile_session',
    );
  },
);

test('such a session lives on although the one before it had lapsed', async () => {
  await saveSession(session('rudo@x.example'));
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAYS_30 + 1000);
  steering.failures.secureWrites = true;
  await saveSession(session('farai@x.example'));
  expect((await getSession())?.accountKey).toBe('farai@x.example');
  clock.mockRestore();
});

test('changes at the same moment all stay, but for one that belongs to another account', async () => {
  await saveSession(session('rudo'));
  await Promise.all([
    updateStoredSession('rudo', { usernameRecoverySetupCompleted: true }),
    updateStoredSession('Rudo ', { requiresProfileVerification: true }),
    updateStoredSession('farai', { accessToken: 'of farai' }),
  ]);
  expect(await getSessionRaw()).toMatchObject({
    usernameRecoverySetupCompleted: true,
    requiresProfileVerification: true,
    accessToken: 'access',
  });
});

test('a sign-out in the middle of a save that fails leaves nobody signed in', async () => {
  steering.failures.secureWrites = true;
  await Promise.all([saveSession(session('rudo')), clearSession()]);
  expect(await getSessionRaw()).toBeNull();
});

test('a session that the disk keeps is not called gone, though the store reads as if it were', async () => {
  await saveSession(session('rudo'));
  const refused = jest.spyOn(secureStore, 'deleteItem').mockImplementation(async (key) => {
    localStorage.removeItem(`secure:${key}`);
    throw new Error('Could not delete the item');
  });
  const stillRefused = jest.spyOn(secureStore, 'keepItems').mockRejectedValue(new Error('full'));
  expect(await clearSession()).toBe(false);
  stillRefused.mockRestore();
  expect(await clearSession()).toBe(true);
  refused.mockRestore();
});

test('clearing makes running work stale and goes on past a failing listener', async () => {
  await saveSession(session('rudo@x.example'));
  await secureStore.setItem('livoza_device_id', 'phone');
  const scope = captureAuthSessionScope(await getSession());
  const forgotten = jest.fn();
  const stops = [
    onSessionCleared(() => {
      throw new Error('full');
    }),
    onSessionCleared(forgotten),
  ];
  const warning = jest.spyOn(console, 'warn').mockImplementation(() => {});
  await clearSession();
  expect(warning).toHaveBeenCalledTimes(1);
  warning.mockRestore();
  for (const stop of stops) stop();
  expect(forgotten).toHaveBeenCalledTimes(1);
  expect(scope && isAuthSessionScopeCurrent(scope)).toBe(false);
  expect(getCurrentAuthSessionScope()).toBeNull();
  expect(await secureStore.getItem('livoza_device_id')).toBe('phone');
});

test('another account makes the first one stale; the same account does not', async () => {
  await saveSession(session('a'));
  const scope = getCurrentAuthSessionScope();
  await saveSession(session('a', 'refreshed'));
  expect(scope && isAuthSessionScopeCurrent(scope)).toBe(true);
  await saveSession(session('b'));
  expect(scope && isAuthSessionScopeCurrent(scope)).toBe(false);
});

test.each([
  { name: 'the typed name is all there is', reply: {}, key: 'rudo', email: 'rudo', method: 'email' },
  {
    name: 'a user name',
    reply: { username: 'Rudo_M' },
    key: 'username:rudo_m',
    email: 'username:rudo_m',
    method: 'username',
  },
  {
    name: 'the account key wins',
    reply: { account_key: ' K1 ', email: 'R@x.example' },
    key: 'k1',
    email: 'r@x.example',
    method: 'email',
  },
])('account key: $name', ({ reply, key, email, method }) => {
  expect(buildAuthSession(reply, 'phone', ' Rudo ')).toMatchObject({ accountKey: key, email, authMethod: method });
});

test('short names of origins are those of earlier versions', () => {
  expect([stringHash('abc'), stringHash('')]).toEqual(['22ci', '0']);
});
