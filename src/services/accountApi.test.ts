import { steering, steerPhone } from '../device/steering.web';
import {
  getAccountStatus,
  logoutOnServer,
  sendClientBuildReport,
  sendForegroundHeartbeat,
  updateCurrentLocation,
} from './accountApi';
import { clearAccountLock, isServerLogoutInProgress, lockAccount } from './accountLock';
import { makeSession, makeToken, playService, reply, silence } from './scriptedService';
import { clearSession, saveSession } from './sessionStore';
import { getRefreshInFlight } from './tokenRefresh';

const session = makeSession('rudo');

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  await saveSession(session);
});

afterEach(() => {
  clearAccountLock();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('a sign-out takes the push token back first, whether or not that works', async () => {
  const asked = playService(({ path }) => reply(path.endsWith('/remove') ? 500 : 200));
  await logoutOnServer({ pushToken: ' t ' });
  expect(asked.map(({ path, body }) => [path, JSON.parse(String(body))])).toEqual([
    ['/auth/push-token/remove', { push_token: 't', device_platform: 'android' }],
    ['/auth/logout', { refresh_token: 'refresh-1', push_token: 't', device_id: 'phone' }],
  ]);
  await logoutOnServer({ pushToken: '  ' });
  expect(JSON.parse(String(asked[2]?.body))).toEqual({ refresh_token: 'refresh-1', device_id: 'phone' });
});

test('a sign-out names the refresh token that holds, also when the tokens had to be renewed for it', async () => {
  await saveSession({ ...session, accessToken: makeToken(10) });
  const renewed = { access_token: makeToken(), refresh_token: 'refresh-2', account_key: 'rudo' };
  const asked = playService(({ path }) => reply(200, path === '/auth/refresh' ? renewed : {}));
  await logoutOnServer();
  expect(asked.map(({ path }) => path)).toEqual(['/auth/refresh', '/auth/logout']);
  expect(JSON.parse(String(asked[1]?.body))).toHaveProperty('refresh_token', 'refresh-2');
});

test('a sign-out waits five seconds at most, and lets go of a refresh that hangs', async () => {
  await saveSession({ ...session, accessToken: makeToken(10) });
  const asked = playService(silence);
  const startedAt = Date.now();
  const done = logoutOnServer().then(() => Date.now() - startedAt);
  await jest.advanceTimersByTimeAsync(1_000);
  expect(isServerLogoutInProgress()).toBe(true);
  expect(getRefreshInFlight()).not.toBeNull();
  await jest.advanceTimersByTimeAsync(10_000);
  expect(await done).toBe(5_000);
  expect(getRefreshInFlight()).toBeNull();
  expect(isServerLogoutInProgress()).toBe(false);
  expect(asked.map(({ path }) => path)).toEqual(['/auth/refresh']);
});

test('a sign-out that took too long never ends the session that came after it', async () => {
  const asked = playService(({ path }) => (path.endsWith('/remove') ? silence() : reply(200)));
  const done = logoutOnServer({ pushToken: 't' });
  await jest.advanceTimersByTimeAsync(4_999);
  await saveSession(makeSession('rudo', makeToken(), 'refresh-2'));
  await jest.advanceTimersByTimeAsync(20_000);
  await done;
  expect(asked.map(({ path }) => path)).toEqual(['/auth/push-token/remove']);
});

test('nothing is said for a locked account, nor to the service while the app is not in front', async () => {
  const asked = playService(() => reply(200));
  steerPhone('appState', 'background');
  await expect(sendForegroundHeartbeat()).resolves.toBeNull();
  steerPhone('appState', 'active');
  expect(() => lockAccount('banned', session)).toThrow();
  await logoutOnServer({ pushToken: 't' });
  expect(asked).toEqual([]);
});

const bulawayo = { lat: -20.1, lng: 28.6, city: 'Bulawayo', state: null, country: 'Zimbabwe' };
const harare = { lat: -17.8, lng: 31, city: 'Harare', state: 'Harare Province', country: 'Zimbabwe' };

test.each([
  { name: "the service's place wins", status: 200, body: { location: bulawayo }, gives: bulawayo },
  { name: "else the phone's", status: 200, body: { location: { lat: 'x' } }, gives: harare },
  { name: 'else the phone has it alone', status: 200, body: '<html>', gives: harare },
  { name: 'a refusal says nothing', status: 500, body: {}, gives: undefined },
])('a position is told: $name', async ({ status, body, gives }) => {
  const asked = playService(() => reply(status, body));
  await expect(updateCurrentLocation(-17.8, 31, 'rudo')).resolves.toEqual(gives);
  const { city, state, country } = harare;
  expect(JSON.parse(String(asked[0]?.body))).toEqual({ latitude: -17.8, longitude: 31, city, state, country });
});

test('a position that the phone has no name for is told all the same; nobody is told for another account', async () => {
  const { place } = steering.location;
  steering.location.place = null;
  const asked = playService(() => reply(200, {}));
  await expect(updateCurrentLocation(-17.8, 31)).resolves.toBeNull();
  steering.location.place = place;
  expect(JSON.parse(String(asked[0]?.body))).toEqual({ latitude: -17.8, longitude: 31 });
  await expect(updateCurrentLocation(-17.8, 31, 'tariro')).resolves.toBeUndefined();
  expect(asked).toHaveLength(1);
});

test.each([
  { status: 200, body: { recorded: true }, recorded: true },
  { status: 200, body: { recorded: 'yes' }, recorded: false },
  { status: 200, body: '<html>', recorded: false },
  { status: 422, body: { recorded: true }, recorded: false },
])('a build report counts only when the service says so: $status $body', async ({ status, body, recorded }) => {
  playService(() => reply(status, body));
  const report = { surface: 'android_apk', version: '1.0', build: 1, update_id: null, runtime: null } as const;
  await expect(sendClientBuildReport({ ...report, device_maker: null, device_model: null })).resolves.toBe(recorded);
});

test('a refusal that is no JSON has its own text', async () => {
  playService(() => reply(400, '<html>'));
  await expect(getAccountStatus()).rejects.toThrow('Failed to get status');
});
