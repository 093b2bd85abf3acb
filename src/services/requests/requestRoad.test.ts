/*
 * Drives the signed-in call path against a scripted fetch under fake timers, and checks how often
 * and when the service is asked and what the caller gets back. A test scripts the answers first,
 * starts its calls, then moves the clock on and reads the list of recorded calls. The session
 * store and the two handlers are state shared by all tests, so they are set before and reset after
 * each one. Answers that change the store before they resolve stand for a sign-in or a token
 * change while a request is under way.
 */
import { fetchDailyToday } from '../api/dailyApi';
import { SessionInvalidatedError } from '../session/accountErrors';
import { setAccountStatusRecheckHandler, setSessionInvalidationHandler } from '../session/accountHandlers';
import { clearSession, getSessionRaw, saveSession } from '../session/sessionStore';
import { adoptReissuedSessionTokens, runSessionTokenReissue } from '../session/tokenReissue';
import { authFetch } from './requestRoad';
import { makeSession, makeToken, playService, reply, silence } from './scriptedService';

const TIMED_OUT = 'The request timed out. Check your connection and try again.';
const CHANGED = 'The signed-in account changed. Please try again.';

// Fake timers go in first, so that token expiry and the recorded times come from the same clock.
// The store outlives a test, so it is cleared before the new sign-in.
beforeEach(async () => {
  jest.useFakeTimers();
  // A draw of 0.5 makes the jitter factor 0.75 + 0.5 × 0.5 = 1, so the waits are exactly 400, 1000
  // and 2000 ms.
  jest.spyOn(Math, 'random').mockReturnValue(0.5);
  await clearSession();
  await saveSession(makeSession('rudo'));
});

afterEach(() => {
  setSessionInvalidationHandler(null);
  setAccountStatusRecheckHandler(null);
  jest.restoreAllMocks();
  jest.useRealTimers();
});

/** What becomes of a call, once all time that it may take has gone by. */
async function settled<Result>(call: Promise<Result>): Promise<Result | string> {
  // The catch is attached before the clock moves; a call that fails while the timers run would
  // otherwise count as an unhandled rejection.
  const outcome = call.catch((error: Error) => error.message || error.name);
  // A minute outlasts the 15 seconds of an attempt and the waits between attempts. The async
  // variant also lets promises go on between timers, which a chain of fetch, wait and fetch needs.
  await jest.advanceTimersByTimeAsync(60_000);
  return outcome;
}

const offline = () => Promise.reject(new TypeError('Network request failed'));

// Waits are the gaps between attempts, so three of them mean four requests. A Retry-After of 2
// gives 2000 ms, which beats the back-off of 400 and 1000; 10 is held to 3000. A date is not all
// digits, so the back-off stands. With a budget of 1000 ms the first repeat fits (0 + 400), but
// the second would begin at 400 + 1000 = 1400, so the call ends there.
test.each([
  { name: 'a lost network', method: 'GET', answer: offline, waits: [400, 1000, 2000] },
  { name: 'the service asks for patience', method: 'GET', answer: 503, after: '2', waits: [2000, 2000, 2000] },
  { name: 'for too much of it', method: 'GET', answer: 503, after: '10', waits: [3000, 3000, 3000] },
  {
    name: 'until a date',
    method: 'GET',
    answer: 503,
    after: 'Wed, 01 Jan 2031 00:00:00 GMT',
    waits: [400, 1000, 2000],
  },
  { name: 'the budget is spent', method: 'GET', answer: 503, timeoutMs: 1000, waits: [400] },
  { name: 'a server fault', method: 'GET', answer: 500, waits: [] },
  { name: 'a write that may have arrived', method: 'POST', answer: 503, waits: [] },
  { name: 'a write that met a lost network', method: 'POST', answer: offline, waits: [] },
  { name: 'a write that never arrived', method: 'POST', answer: 522, waits: [400, 1000, 2000] },
  {
    name: 'a swipe, which the service knows again',
    method: 'POST',
    path: '/matching/swipe',
    answer: offline,
    waits: [400],
  },
])('repeats: $name', async ({ method, path = '/x', answer, after, timeoutMs, waits }) => {
  const asked = playService(() =>
    typeof answer === 'number' ? reply(answer, {}, after ? { 'Retry-After': after } : {}) : answer(),
  );
  const outcome = await settled(authFetch(path, { method, timeoutMs }));
  // Without its first item, the list pairs each call with the one before it, which sits at the
  // same index in the full list.
  expect(asked.slice(1).map(({ at }, index) => at - (asked[index]?.at ?? 0))).toEqual(waits);
  // When the repeats run out, the last reply goes to the caller whatever its status; a lost
  // network has no reply to give and becomes an error with a text to show.
  if (typeof answer === 'number') expect(outcome).toHaveProperty('status', answer);
  else expect(outcome).toBe('Cannot reach the server right now. Check your connection and try again.');
});

test('an attempt that takes too long ends the call, and so does its caller, also between attempts', async () => {
  const asked = playService(silence);
  const startedAt = Date.now();
  let endedAt = 0;
  // The end is noted inside the call, because the clock stands a full minute later once settled
  // returns.
  const call = authFetch('/x').finally(() => {
    endedAt = Date.now();
  });
  expect(await settled(call)).toBe(TIMED_OUT);
  expect([asked.length, endedAt - startedAt]).toEqual([1, 15_000]);

  playService(offline);
  const abort = new AbortController();
  // The first attempt fails at once and the next is due after 400 ms, so an abort at 200 falls in
  // the wait, where no request is open to be cancelled.
  setTimeout(() => abort.abort(), 200);
  const aborted = authFetch('/x', { signal: abort.signal }).catch((error: Error) => error.message);
  await jest.advanceTimersByTimeAsync(200);
  expect(await aborted).toBe(TIMED_OUT);
});

test('the headers are the road’s own, but for the type that the caller names', async () => {
  const asked = playService(() => reply(200));
  await authFetch('/x', { method: 'POST', body: '{}', headers: { Authorization: 'mine', Prefer: 'respond-async' } });
  await authFetch('/x', { method: 'POST', body: '{}', headers: { 'Content-Type': 'text/plain' } });
  await authFetch('/x', { method: 'POST', body: new FormData() });
  const token = (await getSessionRaw())?.accessToken;
  // The first entry is compared in full, so an additional header fails the test too. The caller's
  // Authorization loses because the road's own is written after it; a form gets no Content-Type
  // here, since its boundary is not known yet.
  expect(asked.map(({ headers }) => headers)).toEqual([
    {
      Authorization: `Bearer ${token}`,
      'Cache-Control': 'no-store',
      Prefer: 'respond-async',
      'X-Client-State': 'active',
      'Content-Type': 'application/json',
    },
    expect.objectContaining({ 'Content-Type': 'text/plain' }),
    expect.not.objectContaining({ 'Content-Type': expect.anything() }),
  ]);
});

describe('another account', () => {
  test('sends nothing in its name, and hands over no reply of the one before', async () => {
    // The account changes while the request is under way. The first call below is refused before
    // it is sent, so the switch happens during the second, which passes the check beforehand and
    // fails the one after the reply.
    const asked = playService(async () => {
      await saveSession(makeSession('farai'));
      return reply(200);
    });
    expect(await settled(authFetch('/x', { accountScope: 'farai' }))).toBe(CHANGED);
    expect(asked).toHaveLength(0);
    expect(await settled(authFetch('/x', { accountScope: 'rudo' }))).toBe(CHANGED);
    expect(asked).toHaveLength(1);
    expect(await settled(authFetch('/x', { accountScope: '' }))).toHaveProperty('status', 200);
  });

  test('never repeats a write that the one before began', async () => {
    const asked = playService(async () => {
      await saveSession(makeSession('farai'));
      return reply(401);
    });
    // No account scope is given, so the 401 leads to a second pass with the stored tokens. That
    // pass compares the sign-in of the first one with farai's and stops before sending.
    expect(await settled(authFetch('/messages/7', { method: 'POST', body: '{}' }))).toBe(CHANGED);
    expect(asked).toHaveLength(1);
  });

  test('stays signed in when a late reply declares the one before dead', async () => {
    playService(async () => {
      await saveSession(makeSession('farai'));
      return reply(403, { detail: 'User not found' });
    });
    expect(await settled(authFetch('/x'))).toHaveProperty('status', 403);
    expect((await getSessionRaw())?.accountKey).toBe('farai');
  });
});

test('a refused token is renewed once; refused again, the reply goes to the caller', async () => {
  const asked = playService(({ path }) =>
    path === '/auth/refresh'
      ? reply(200, { access_token: makeToken(), refresh_token: 'refresh-2' })
      : reply(401, { detail: 'Could not validate credentials' }),
  );
  expect(await settled(authFetch('/x'))).toHaveProperty('status', 401);
  expect(asked.map(({ path }) => path)).toEqual(['/x', '/auth/refresh', '/x']);
  expect((await getSessionRaw())?.refreshToken).toBe('refresh-2');
});

test('a token that was replaced while the call ran is taken as it is', async () => {
  const asked = playService(async (_, count) => {
    // The count includes the running call, so it is 1 for the first. The stored token then differs
    // from the refused one, and the repeat uses it without a refresh.
    if (count > 1) return reply(200);
    await saveSession(makeSession('rudo', makeToken(), 'refresh-2'));
    return reply(401);
  });
  expect(await settled(authFetch('/x'))).toHaveProperty('status', 200);
  expect(asked.map(({ path }) => path)).toEqual(['/x', '/x']);
});

// The 403 is judged on the first pass. The 401 is judged only after a refresh and a repeat. The
// odd capitals and the space at the end check that the detail is matched regardless of them.
test.each([
  { name: 'the account is gone', status: 403, detail: 'User NOT found ' },
  { name: 'the token was revoked', status: 401, detail: 'Token revoked' },
])('a dead session signs the member out before the call fails: $name', async ({ status, detail }) => {
  playService(({ path }) =>
    path === '/auth/refresh'
      ? reply(200, { access_token: makeToken(), refresh_token: 'refresh-2' })
      : reply(status, { detail }),
  );
  const steps: string[] = [];
  // The handler takes a second, so the order of the steps shows that the store is emptied before
  // it runs and that the call fails only after it has finished.
  setSessionInvalidationHandler(async () => {
    steps.push(`stored: ${await getSessionRaw()}`);
    await new Promise((resolve) => setTimeout(resolve, 1000));
    steps.push('signed out');
  });
  const call = authFetch('/x').catch((error: unknown) => steps.push(String(error instanceof SessionInvalidatedError)));
  await settled(call);
  expect(steps).toEqual(['stored: null', 'signed out', 'true']);
});

test('a late verdict on a deleted account spares the new one under the same address', async () => {
  let answer = (_: Response) => {};
  playService(
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  const signOut = jest.fn();
  setSessionInvalidationHandler(signOut);
  const call = authFetch('/x');
  // Moving the clock by nothing still runs the waiting promises, so the request is out under the
  // old sign-in before the store is cleared.
  await jest.advanceTimersByTimeAsync(0);
  await clearSession();
  // The account key is the same as before; the token's subject and the sign-in are what differ.
  const next = makeSession('rudo', makeToken(3600, 'new'), 'new');
  await saveSession(next);
  answer(reply(403, { detail: 'User not found' }));
  expect(await settled(call)).toMatchObject({ status: 403 });
  expect([await getSessionRaw(), signOut.mock.calls]).toEqual([next, []]);
});

test('what one sign-in began is not repeated in the name of the next, also of the same member', async () => {
  const asked = playService(async () => {
    // Clearing before saving makes this a new sign-in. Saving alone, as in the test of a replaced
    // token, counts as the same one, and there the call is repeated.
    await clearSession();
    await saveSession(makeSession('rudo', makeToken(), 'next'));
    return reply(401);
  });
  expect(await settled(authFetch('/x', { method: 'POST' }))).toBe(CHANGED);
  expect(asked.map(({ path }) => path)).toEqual(['/x']);
});

test('tokens that a running password change revokes sign nobody out', async () => {
  playService(({ path }) =>
    path === '/auth/refresh'
      ? reply(200, { access_token: makeToken(), refresh_token: 'refresh-2' })
      : reply(401, { detail: 'Token revoked' }),
  );
  const signOut = jest.fn();
  setSessionInvalidationHandler(signOut);
  const change = runSessionTokenReissue(async () => {
    await new Promise((resolve) => setTimeout(resolve, 3000));
    return adoptReissuedSessionTokens({ access_token: makeToken(), refresh_token: 'reissued' });
  });
  // Lets the password change get under way before the call meets the revoked token. Its three
  // seconds pass inside settled, so its result is ready below.
  await jest.advanceTimersByTimeAsync(0);
  expect(await settled(authFetch('/x'))).toMatchObject({ status: 401 });
  expect([await change, (await getSessionRaw())?.refreshToken, signOut.mock.calls]).toEqual([true, 'reissued', []]);
});

test('calls of an inactive member bring one refresh and one look at the status a minute', async () => {
  const asked = playService(({ path }) =>
    path === '/auth/refresh'
      ? reply(200, { access_token: makeToken(), refresh_token: 'refresh-2' })
      : reply(403, { detail: 'User inactive' }),
  );
  let rechecks = 0;
  // As the shell does: its own status call meets the same verdict.
  setAccountStatusRecheckHandler(async () => {
    // This call gets the same 403 and comes back to the recheck, so the count of 1 also shows that
    // a recheck does not start another.
    rechecks += 1;
    await authFetch('/auth/me/status');
  });
  const replies = await settled(Promise.all([authFetch('/x'), authFetch('/y')]));
  expect(replies).toMatchObject([{ status: 403 }, { status: 403 }]);
  expect(rechecks).toBe(1);
  expect(asked.filter(({ path }) => path === '/auth/refresh')).toHaveLength(1);
});

test('start-up calls go two at a time, in the order in which they came', async () => {
  const asked = playService(async () => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return reply(200);
  });
  const startedAt = Date.now();
  const paths = ['/1', '/2', '/3', '/4', '/5'];
  await settled(Promise.all(paths.map((path) => authFetch(path, { startupQueue: true }))));
  // A slot is held until the reply is there, a second later, and then passes to the longest
  // waiting call: two start at 0, two at 1000 and the fifth at 2000.
  expect(asked.map(({ path, at }) => [path, at - startedAt])).toEqual([
    ['/1', 0],
    ['/2', 0],
    ['/3', 1000],
    ['/4', 1000],
    ['/5', 2000],
  ]);
});

test('without a session nothing is sent, and Daily says so in its own words', async () => {
  await clearSession();
  const asked = playService(() => reply(200));
  expect(await settled(authFetch('/x'))).toBe('Unable to refresh session right now');
  expect(await settled(fetchDailyToday())).toBe('Unable to load Daily without a signed-in account.');
  expect(asked).toHaveLength(0);
});
