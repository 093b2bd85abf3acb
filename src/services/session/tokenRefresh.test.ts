import { authFetch } from '../requests/requestRoad';
import { makeSession, makeToken, playService, reply } from '../requests/scriptedService';
import { AccountLockedError } from './accountErrors';
import { setAccountLockHandler } from './accountHandlers';
import { clearAccountLock, getAccountLock } from './accountLock';
import { invalidateAuthSessionScope } from './authScope';
import { decodeJwtPayload, shouldRefreshAccessToken } from './jwt';
import { clearSession, getSessionRaw, saveSession, updateStoredSession } from './sessionStore';
import { getRefreshInFlight, refreshSessionOnAppStart, refreshSessionShared } from './tokenRefresh';
import {
  adoptReissuedSessionTokens,
  readReissuedSessionTokens,
  runSessionTokenReissue,
  subscribeSessionTokensReissued,
} from './tokenReissue';

const EXPIRING = 30;

const newPair = (refreshToken = 'refresh-2') => ({ access_token: makeToken(), refresh_token: refreshToken });
const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

beforeEach(async () => {
  jest.useFakeTimers();
  await clearSession();
  clearAccountLock();
});

afterEach(() => {
  setAccountLockHandler(null);
  jest.restoreAllMocks();
  jest.useRealTimers();
});

async function settled<Result>(work: Promise<Result>): Promise<Result> {
  // Awaited below; until then a rejection is no news.
  work.catch(() => {});
  await jest.advanceTimersByTimeAsync(60_000);
  return work;
}

test('a token is due 60 seconds before its end, and never when it names none', () => {
  const encode = (payload: string) => `x.${btoa(payload)}.x`;
  expect([61, 60, -9].map((seconds) => shouldRefreshAccessToken(makeToken(seconds)))).toEqual([false, true, true]);
  for (const token of ['', 'opaque', 'a.b.c', encode('{}'), encode('{"exp":null}'), encode('{"exp":""}')]) {
    expect(shouldRefreshAccessToken(token)).toBe(false);
  }
  expect(decodeJwtPayload(encode('{"name":"a?b>c~~"}').replace(/\+/g, '-').replace(/\//g, '_'))).toEqual({
    name: 'a?b>c~~',
  });
});

test('ten calls at once share one refresh, and a flag that is saved meanwhile stays', async () => {
  await saveSession(makeSession('rudo', makeToken(EXPIRING)));
  const asked = playService(async ({ path }) => {
    if (path !== '/auth/refresh') return reply(200);
    await updateStoredSession('rudo', { usernameRecoverySetupCompleted: true });
    await later(500);
    return reply(200, { ...newPair(), account_face_verified: true, requires_email_verification: true });
  });
  await settled(Promise.all(Array.from({ length: 10 }, (_, index) => authFetch(`/${index}`))));
  expect(asked.filter(({ path }) => path === '/auth/refresh')).toHaveLength(1);
  const stored = await getSessionRaw();
  expect(new Set(asked.slice(1).map(({ headers }) => headers.Authorization))).toEqual(
    new Set([`Bearer ${stored?.accessToken}`]),
  );
  expect(stored).toMatchObject({
    email: 'rudo',
    refreshToken: 'refresh-2',
    usernameRecoverySetupCompleted: true,
    accountFaceVerified: true,
    requiresEmailVerification: false,
  });
});

test('a phone whose clock is ahead refreshes as rarely as any other', async () => {
  await saveSession(makeSession('rudo'));
  const pairs = [newPair(), newPair('refresh-3')];
  jest.setSystemTime(Date.now() + 5 * 3_600_000);
  const asked = playService(({ path }) => reply(200, path === '/auth/refresh' ? pairs.shift() : {}));
  const refreshes = () => asked.filter(({ path }) => path === '/auth/refresh').length;
  for (let call = 0; call < 3; call += 1) await settled(authFetch('/one'));
  expect(refreshes()).toBe(1);
  await jest.advanceTimersByTimeAsync(3_600_000);
  await settled(authFetch('/one'));
  expect(refreshes()).toBe(2);
});

test.each([
  { name: 'no JSON', answer: () => reply(200, '<html>') },
  { name: 'no refresh token', answer: () => reply(200, { access_token: makeToken() }) },
  { name: 'a blank token', answer: () => reply(200, { ...newPair(), access_token: ' ' }) },
  { name: 'no network', answer: () => Promise.reject(new Error('offline')) },
  { name: 'no answer', answer: () => new Promise<Response>(() => {}) },
])('a refresh that brings nothing leaves the session alone: $name', async ({ answer }) => {
  const session = makeSession('rudo', makeToken(EXPIRING));
  await saveSession(session);
  playService(answer);
  expect(await settled(refreshSessionShared(session))).toBeNull();
  expect(await settled(refreshSessionOnAppStart())).toEqual(session);
  expect(await getSessionRaw()).toEqual(session);
});

test('a refresh token that stays refused has lost its successor on the way: the member signs in again', async () => {
  const session = makeSession('rudo', makeToken(EXPIRING), 'used-up');
  await saveSession(session);
  playService(() => reply(401, { detail: 'Invalid refresh token' }));
  const refresh = () => refreshSessionShared(session).catch((error: Error) => error.name);
  expect([await refresh(), await getSessionRaw()]).toEqual([null, session]);
  await jest.advanceTimersByTimeAsync(19_000);
  expect([await refresh(), await getSessionRaw()]).toEqual([null, session]);
  await jest.advanceTimersByTimeAsync(1_000);
  expect([await refresh(), await getSessionRaw()]).toEqual(['SessionInvalidatedError', null]);
});

test.each([
  { name: 'begun: the new tokens are kept, for the service to hear which ones end', end: () => {}, left: 'refresh-2' },
  { name: 'over', end: clearSession, left: undefined },
  { name: 'followed by a sign-in', end: () => saveSession(makeSession('farai', makeToken(), 'other')), left: 'other' },
])('nobody gets the tokens of a refresh that a sign-out overtakes, $name', async ({ end, left }) => {
  const session = makeSession('rudo', makeToken(EXPIRING));
  await saveSession(session);
  playService(async () => {
    invalidateAuthSessionScope();
    await end();
    return reply(200, newPair());
  });
  expect(await settled(refreshSessionShared(session))).toBeNull();
  expect((await getSessionRaw())?.refreshToken).toBe(left);
});

test('the next member never gets the refresh of the one who left, which ends late', async () => {
  const asked = playService(async (_, count) => {
    await later(count === 1 ? 1000 : 5000);
    return reply(500);
  });
  const rudo = makeSession('rudo', makeToken(EXPIRING));
  await saveSession(rudo);
  void refreshSessionShared(rudo);
  await clearSession();
  expect(getRefreshInFlight()).toBeNull();
  const farai = makeSession('farai', makeToken(EXPIRING), 'refresh-farai');
  await saveSession(farai);
  const successor = refreshSessionShared(farai);
  await jest.advanceTimersByTimeAsync(2000);
  expect(getRefreshInFlight()).toBe(successor);
  await settled(successor);
  expect(getRefreshInFlight()).toBeNull();
  expect(asked.map(({ body }) => JSON.parse(String(body)).refresh_token)).toEqual(['refresh-1', 'refresh-farai']);
});

describe('a password change while a refresh runs', () => {
  test.each([
    { name: 'refused, it waits for the change', refreshReply: () => reply(401, { detail: 'Token revoked' }) },
    { name: 'successful, it stores nothing', refreshReply: () => reply(200, newPair('refresh-late')) },
  ])('$name and gives the new tokens', async ({ refreshReply }) => {
    const session = makeSession('rudo');
    await saveSession(session);
    playService(async () => {
      await later(refreshReply().ok ? 5000 : 100);
      return refreshReply();
    });
    const heard = jest.fn();
    const stop = subscribeSessionTokensReissued(heard);
    const change = runSessionTokenReissue(async () => {
      await later(3000);
      return adoptReissuedSessionTokens({ ...newPair('reissued'), token_type: 'Bearer' });
    });
    const refresh = refreshSessionShared(session);
    expect((await settled(refresh))?.refreshToken).toBe('reissued');
    expect(await change).toBe(true);
    expect((await getSessionRaw())?.refreshToken).toBe('reissued');
    expect(heard).toHaveBeenCalledTimes(1);
    stop();
  });

  test('a change that fails releases the refresh at once', async () => {
    const session = makeSession('rudo');
    await saveSession(session);
    playService(() => reply(401, { detail: 'Invalid refresh token' }));
    const change = runSessionTokenReissue(async () => {
      await later(1000);
      throw new Error('Wrong password');
    }).catch((error: Error) => error.message);
    let refreshed: unknown = 'waiting';
    void refreshSessionShared(session).then((result) => {
      refreshed = result;
    });
    await jest.advanceTimersByTimeAsync(999);
    expect(refreshed).toBe('waiting');
    await jest.advanceTimersByTimeAsync(2);
    expect([await change, refreshed]).toEqual(['Wrong password', null]);
  });

  test.each([
    { name: 'another account', body: { access_token: makeToken(99, '2'), refresh_token: 'r' } },
    { name: 'another kind', body: { access_token: makeToken(), refresh_token: 'r', token_type: 'mac' } },
    { name: 'a blank token', body: { access_token: makeToken(), refresh_token: ' ' } },
    { name: 'an unreadable token', body: { access_token: 'opaque', refresh_token: 'r' } },
    { name: 'no record', body: null },
  ])('tokens are refused: $name', ({ body }) => {
    expect(readReissuedSessionTokens(body, makeToken())).toBeNull();
  });
});

test('a banned member is locked out once, until another account signs in', async () => {
  const session = makeSession('rudo', makeToken(EXPIRING));
  await saveSession(session);
  const asked = playService(({ path }) =>
    path === '/auth/refresh' ? reply(403, { detail: { status: 'Banned', msg: 'suspended' } }) : reply(200),
  );
  const shown = jest.fn();
  setAccountLockHandler(shown);
  await expect(settled(Promise.all([authFetch('/x'), authFetch('/y')]))).rejects.toBeInstanceOf(AccountLockedError);
  await expect(settled(authFetch('/z'))).rejects.toThrow('Your account is unavailable.');
  expect(await settled(refreshSessionOnAppStart())).toEqual(session);
  expect([asked.length, shown.mock.calls]).toEqual([1, [['banned']]]);
  await clearSession();
  await expect(settled(authFetch('/x'))).rejects.toBeInstanceOf(AccountLockedError);
  await saveSession(makeSession('farai'));
  expect((await settled(authFetch('/x'))).status).toBe(200);
  expect(getAccountLock()).toBeNull();
});
