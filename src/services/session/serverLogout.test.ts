import { steering } from '../../device/steering.web';
import { makeSession, makeToken, playService, reply, silence } from '../requests/scriptedService';
import { logoutOnServer, sendWaitingLogouts, whenLogoutsTold } from './serverLogout';
import { clearSession, saveSession } from './sessionStore';
import { refreshSessionShared } from './tokenRefresh';

const EXPIRING = 10;

const rudo = makeSession('rudo');

const leave = (pushToken: string | null = 't') => clearSession((session) => logoutOnServer(session, pushToken));

/** Whatever the phone would still tell after a restart. */
const waiting = () => Object.keys(localStorage).filter((key) => key.includes('server_logout'));

const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  localStorage.clear();
  await saveSession(rudo);
});

afterEach(async () => {
  await pass(60_000);
  steering.failures.secureWrites = false;
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('the service hears of a sign-out at once, and of the push address beside it', async () => {
  const asked = playService(({ path }) => (path.endsWith('/remove') ? silence() : reply(200)));
  await leave();
  expect(asked.map(({ path, body }) => [path, JSON.parse(String(body))])).toEqual([
    ['/auth/logout', { refresh_token: 'refresh-1', push_token: 't', device_id: 'phone' }],
    ['/auth/push-token/remove', { push_token: 't', device_platform: 'android' }],
  ]);
  await pass(20_000);
  expect(waiting()).toEqual([]);
});

test.each([
  { name: 'no network', answer: () => Promise.reject(new Error('offline')) },
  { name: 'no answer', answer: silence },
  { name: 'a service that is down', answer: () => reply(503) },
])('a sign-out that met $name is told later, in the name of the member who left', async ({ answer }) => {
  playService(answer);
  await leave();
  await pass(20_000);
  expect(waiting()).toHaveLength(1);

  await saveSession(makeSession('farai'));
  const asked = playService(() => reply(200));
  await Promise.all([sendWaitingLogouts(), sendWaitingLogouts()]);
  expect(asked.map(({ path, headers }) => [path, headers.Authorization])).toEqual([
    ['/auth/logout', `Bearer ${rudo.accessToken}`],
    ['/auth/push-token/remove', `Bearer ${rudo.accessToken}`],
  ]);
  expect(waiting()).toEqual([]);
});

test('a member who is back keeps the new session, and the phone’s push address', async () => {
  playService(() => reply(503));
  await leave();
  await whenLogoutsTold();
  await saveSession(makeSession('rudo', makeToken(), 'refresh-2'));
  const asked = playService(() => reply(200));
  await sendWaitingLogouts();
  expect(asked.map(({ path, body }) => [path, JSON.parse(String(body))])).toEqual([
    ['/auth/logout', { refresh_token: 'refresh-1' }],
  ]);
});

test.each([
  { name: 'renewed for it', isRefreshing: false },
  { name: 'just being renewed', isRefreshing: true },
])('the tokens that end are those that hold, also when they are $name', async ({ isRefreshing }) => {
  const session = makeSession('rudo', makeToken(EXPIRING));
  await saveSession(session);
  const asked = playService(async ({ path }) => {
    if (path !== '/auth/refresh') return reply(200);
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return reply(200, { access_token: makeToken(), refresh_token: 'refresh-2' });
  });
  if (isRefreshing) void refreshSessionShared(session);
  await leave(null);
  await pass(2000);
  expect(asked.map(({ path, body }) => [path, JSON.parse(String(body)).refresh_token])).toEqual([
    ['/auth/refresh', 'refresh-1'],
    ['/auth/logout', 'refresh-2'],
  ]);
  expect(waiting()).toEqual([]);
});

test('a session that the service has ended itself needs no more words', async () => {
  const asked = playService(() => reply(401, { detail: 'Token revoked' }));
  await leave(null);
  await pass(100);
  expect([asked.map(({ path }) => path), waiting()]).toEqual([['/auth/logout', '/auth/refresh'], []]);
});

test('the phone remembers the last three, for 30 days; without a place it still tells the service now', async () => {
  playService(() => reply(503));
  for (const name of ['a', 'b', 'c', 'd']) {
    await saveSession(makeSession(name, makeToken(), name));
    await leave(null);
    await pass(1000);
  }
  const asked = playService(() => reply(503));
  await sendWaitingLogouts();
  expect(asked.map(({ body }) => JSON.parse(String(body)).refresh_token).sort()).toEqual(['b', 'c', 'd']);
  jest.setSystemTime(Date.now() + 30 * 24 * 60 * 60 * 1000);
  asked.length = 0;
  await sendWaitingLogouts();
  expect(asked).toEqual([]);

  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await saveSession(makeSession('e', makeToken(), 'e'));
  steering.failures.secureWrites = true;
  await leave(null);
  expect(asked.map(({ path }) => path)).toEqual(['/auth/logout']);
});
