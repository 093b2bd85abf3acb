import { UNREACHABLE } from '../services/requests/errorText';
import { authFetch } from '../services/requests/requestRoad';
import { makeSession, makeToken, playService, reply } from '../services/requests/scriptedService';
import { SessionInvalidatedError } from '../services/session/accountErrors';
import { setSessionInvalidationHandler } from '../services/session/accountHandlers';
import { clearSession, getSessionRaw, saveSession } from '../services/session/sessionStore';
import { canChangePassword, changePassword, newPasswordProblem } from './changePassword';

const PASSWORDS = { current: 'old', next: 'Sunrise26', confirmation: 'Sunrise26' };

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  await saveSession({ ...makeSession('rudo'), deviceId: 'phone-1' });
});

afterEach(() => {
  setSessionInvalidationHandler(null);
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test.each([
  { name: 'all is there', change: {}, can: true },
  { name: 'no current one', change: { current: '' }, can: false },
  { name: 'seven characters', change: { next: 'Sunris2', confirmation: 'Sunris2' }, can: false },
  { name: 'another confirmation', change: { confirmation: 'Sunrise27' }, can: false },
])('$name: $can', ({ change, can }) => expect(canChangePassword({ ...PASSWORDS, ...change })).toBe(can));

test.each([
  ['sunrise26', 'Password must contain at least one uppercase letter.'],
  // The service knows no other capitals.
  ['Émeraude26', 'Password must contain at least one uppercase letter.'],
  ['SunriseSun', 'Password must contain at least one digit.'],
  ['SUNRISE26', null],
])('%s: %s', (password, problem) => expect(newPasswordProblem(password)).toBe(problem));

test.each([
  { body: { detail: 'This account uses Social Login.' }, outcome: { kind: 'noPassword' } },
  { body: { detail: 'Too common.' }, outcome: { kind: 'refused', message: 'Too common.' } },
  { body: '<html>', outcome: { kind: 'refused', message: 'Failed to change password.' } },
])('a refusal with $body is $outcome.kind', async ({ body, outcome }) => {
  const asked = playService(() => reply(400, body));
  expect(await changePassword(PASSWORDS)).toEqual(outcome);
  expect(JSON.parse(String(asked[0]?.body))).toEqual({
    current_password: 'old',
    new_password: 'Sunrise26',
    device_id: 'phone-1',
  });
});

test('the tokens of the reply take the place of the old ones; a reply without any is a change all the same', async () => {
  const tokens = { access_token: makeToken(), refresh_token: 'reissued' };
  playService((_call, count) => reply(200, count === 1 ? tokens : 'done'));
  expect(await changePassword(PASSWORDS)).toEqual({ kind: 'changed' });
  expect(await changePassword(PASSWORDS)).toEqual({ kind: 'changed' });
  expect((await getSessionRaw())?.refreshToken).toBe('reissued');
});

test.each([
  { name: 'made', status: 200, outcome: { kind: 'changed' }, token: 'signed-in' },
  { name: 'made', isGateway: true, status: 200, outcome: { kind: 'changed' }, token: 'signed-in' },
  { name: 'not made', status: 401, outcome: UNREACHABLE, token: 'refresh-1' },
])('a change whose answer got lost, and that was $name', async ({ isGateway, status, outcome, token }) => {
  const asked = playService(({ path }) => {
    if (path === '/auth/login') return reply(status, { access_token: makeToken(), refresh_token: 'signed-in' });
    return isGateway ? reply(504, '<html>') : Promise.reject(new TypeError('Network request failed'));
  });
  expect(await changePassword(PASSWORDS).catch((error: Error) => error.message)).toEqual(outcome);
  expect((await getSessionRaw())?.refreshToken).toBe(token);
  expect(JSON.parse(String(asked[1]?.body))).toMatchObject({ email: 'rudo', password: 'Sunrise26' });
});

test('a change whose answer got lost waits for the network to learn whether it was made', async () => {
  let isBack = false;
  playService(({ path }) =>
    path === '/auth/login' && isBack
      ? reply(200, { access_token: makeToken(), refresh_token: 'signed-in' })
      : Promise.reject(new TypeError('Network request failed')),
  );
  const change = changePassword(PASSWORDS);
  await jest.advanceTimersByTimeAsync(30_000);
  isBack = true;
  await jest.advanceTimersByTimeAsync(2_000);
  expect([await change, (await getSessionRaw())?.refreshToken]).toEqual([{ kind: 'changed' }, 'signed-in']);
});

test.each([
  { name: 'without a network: nothing has left the phone', isThere: false, outcome: 'refused' },
  { name: 'over a network that the phone doesn’t know of', isThere: true, outcome: 'changed' },
])('a change $name', async ({ isThere, outcome }) => {
  jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  playService(() => (isThere ? reply(200) : Promise.reject(new TypeError('Network request failed'))));
  expect((await changePassword(PASSWORDS)).kind).toBe(outcome);
});

test.each([
  { name: 'unheard', isLimited: false },
  { name: 'while the service took no more sign-ins', isLimited: true },
])('a session that a new password ended $name leaves everything on the phone', async ({ isLimited }) => {
  const asked = playService(({ path }) =>
    isLimited && path === '/auth/login' ? reply(429) : Promise.reject(new TypeError('Network request failed')),
  );
  const signOut = jest.fn();
  setSessionInvalidationHandler(signOut);
  const change = changePassword(PASSWORDS).catch(() => 'unheard');
  await jest.advanceTimersByTimeAsync(60_000);
  expect(await change).toBe('unheard');
  expect(asked.filter(({ path }) => path === '/auth/login').length === 1).toBe(isLimited);
  playService(() => reply(401, { detail: 'Token revoked' }));
  await expect(authFetch('/likes')).rejects.toBeInstanceOf(SessionInvalidatedError);
  expect([await getSessionRaw(), signOut.mock.calls]).toEqual([null, []]);
});

test('a change whose own tokens are refused ends after ten seconds, and signs nobody out', async () => {
  playService(() => reply(401, { detail: 'Could not validate credentials' }));
  const signOut = jest.fn();
  setSessionInvalidationHandler(signOut);
  const change = changePassword(PASSWORDS).catch((error: Error) => error.message);
  await jest.advanceTimersByTimeAsync(10_000);
  expect(await Promise.race([change, 'still waiting'])).toBe('Unable to refresh session right now');
  expect([(await getSessionRaw())?.refreshToken, signOut.mock.calls]).toEqual(['refresh-1', []]);
});
