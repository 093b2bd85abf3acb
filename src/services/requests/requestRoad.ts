import { getAppState } from '../../device/appState';
import { throwIfAccountLocked } from '../session/accountLock';
import { isFatalAuthResponse, isInactiveUserDetail } from '../session/authRefusals';
import {
  type AuthSessionScope,
  captureAuthSessionScope,
  isAuthSessionScopeCurrent,
  sessionAccountKey,
} from '../session/authScope';
import { recheckInactiveAccount } from '../session/inactiveRecheck';
import { shouldRefreshAccessToken } from '../session/jwt';
import type { AuthSession } from '../session/session';
import { invalidateSessionAndNotify } from '../session/sessionInvalidation';
import { getSession, onSessionCleared } from '../session/sessionStore';
import { getRefreshInFlight, refreshSessionShared } from '../session/tokenRefresh';
import { API_TIMEOUT_MS, fetchApiAttempt, type RequestFields, RequestTimeout } from './apiAttempt';
import { clearApiCache } from './apiCache';
import { getResponseDetail, normalizeTransportError, UNREACHABLE } from './errorText';
import { type RequestOutcome, retryDelayMs, shouldRetry } from './retryPolicy';

const NO_SESSION = 'Unable to refresh session right now';
export const ACCOUNT_CHANGED = 'The signed-in account changed. Please try again.';

export interface AuthFetchInit extends RequestFields {
  /** Runs the whole call in one of the two start-up slots. */
  startupQueue?: boolean;
  /** The time-out of each attempt, and the time within which a next one may begin. */
  timeoutMs?: number;
  /** The account key that must be signed in, before the request and after the reply; empty for whoever it is. */
  accountScope?: string;
  signal?: AbortSignal;
}

// What the service told one account is never shown to the next.
onSessionCleared(clearApiCache);

/**
 * Every call for the signed-in member. Resolves with the service's reply whatever its status; throws an error whose
 * message can be shown.
 */
export function authFetch(path: string, init: AuthFetchInit = {}): Promise<Response> {
  return init.startupQueue ? withStartupAuthSlot(() => callOnce(path, init, null)) : callOnce(path, init, null);
}

/**
 * `repeatFor` is the sign-in of the first pass, when this one repeats it with new tokens: what one sign-in began is
 * never sent in the name of another.
 */
async function callOnce(path: string, init: AuthFetchInit, repeatFor: AuthSessionScope | null): Promise<Response> {
  const { startupQueue: _slotIsTaken, timeoutMs, accountScope, signal, ...request } = init;
  const session = await getUsableSession();
  if (!session) throw new Error(NO_SESSION);
  const isExpected = !accountScope || sessionAccountKey(session) === accountScope;
  if (!isExpected || (repeatFor && !isAuthSessionScopeCurrent(repeatFor, session))) throw new Error(ACCOUNT_CHANGED);
  const scope = captureAuthSessionScope(session);

  const response = await fetchWithBlipRetries(path, withHeaders(request, session), signal ?? null, timeoutMs);
  const isSameSignIn = scope !== null && isAuthSessionScopeCurrent(scope);
  if (accountScope && !isSameSignIn) throw new Error(ACCOUNT_CHANGED);
  if (response.status === 401 && repeatFor === null) {
    if (!(await renewRefusedSession(session))) throw new Error(NO_SESSION);
    return callOnce(path, init, scope);
  }
  if (response.status === 401 || response.status === 403) await applyVerdict(response, session, scope);
  return response;
}

async function applyVerdict(response: Response, session: AuthSession, scope: AuthSessionScope | null): Promise<void> {
  const detail = await getResponseDetail(response);
  if (isFatalAuthResponse(response.status, detail)) {
    await invalidateSessionAndNotify({ session, scope, verdict: response.status === 401 ? 'token' : 'account' });
  } else if (response.status === 403 && isInactiveUserDetail(detail) && scope && isAuthSessionScopeCurrent(scope)) {
    await recheckInactiveAccount(session);
  }
}

/** Gives a refused call the tokens stored meanwhile, else those of the one refresh that all such calls share. */
async function renewRefusedSession(refused: AuthSession): Promise<AuthSession | null> {
  const refresh = getRefreshInFlight();
  if (refresh) return refresh;
  const stored = await getSession();
  if (!stored) return null;
  const isSpent = stored.accessToken === refused.accessToken || shouldRefreshAccessToken(stored.accessToken);
  return isSpent ? refreshSessionShared(stored) : stored;
}

/** The session to call with, refreshed when its token is about to expire; null when there is none now. */
export async function getUsableSession(): Promise<AuthSession | null> {
  const session = await getSession();
  throwIfAccountLocked(session);
  return session && shouldRefreshAccessToken(session.accessToken) ? refreshSessionShared(session) : session;
}

export const getPresenceClientState = (): string => getAppState();

function withHeaders(request: RequestFields, session: AuthSession): RequestFields {
  const headers: Record<string, string> = {
    ...request.headers,
    Authorization: `Bearer ${session.accessToken}`,
    'X-Client-State': getPresenceClientState(),
  };
  // A form names its own type, with the boundary that only the HTTP client knows.
  if (typeof request.body === 'string') headers['Content-Type'] ??= 'application/json';
  return { ...request, headers };
}

type AttemptResult = { outcome: RequestOutcome; response: Response } | { outcome: 'network'; error: unknown };

/** Repeats what failed in passing, as long as the next attempt can begin within the time-out. */
export async function fetchWithBlipRetries(
  path: string,
  request: RequestFields,
  signal: AbortSignal | null,
  timeoutMs?: number,
): Promise<Response> {
  const startedAt = Date.now();
  for (let attempt = 0; ; attempt += 1) {
    const result = await fetchApiAttempt(path, request, signal, timeoutMs).then(
      (response): AttemptResult => ({ outcome: response.status, response }),
      (error): AttemptResult => {
        if (error instanceof RequestTimeout) throw error;
        return { outcome: 'network', error };
      },
    );
    const response = 'response' in result ? result.response : null;
    const delay = retryDelayMs(attempt, response?.headers.get('Retry-After'));
    const mayRepeat =
      !signal?.aborted &&
      shouldRetry(request.method, result.outcome, attempt, path) &&
      Date.now() - startedAt + delay < (timeoutMs ?? API_TIMEOUT_MS);
    if (mayRepeat) await waitBetweenAttempts(delay, signal);
    else if ('response' in result) return result.response;
    else throw normalizeTransportError(result.error, UNREACHABLE);
  }
}

function waitBetweenAttempts(delayMs: number, signal: AbortSignal | null): Promise<void> {
  return new Promise((resolve, reject) => {
    const abort = () => {
      clearTimeout(timer);
      reject(new RequestTimeout());
    };
    const timer = setTimeout(() => {
      signal?.removeEventListener('abort', abort);
      resolve();
    }, delayMs);
    signal?.addEventListener('abort', abort, { once: true });
  });
}

const STARTUP_SLOTS = 2;
let slotsInUse = 0;
const slotQueue: (() => void)[] = [];

/** Runs at most two of the start's tasks at a time, so that the first screen's data is not held up by the rest. */
export async function withStartupAuthSlot<Result>(task: () => Promise<Result>): Promise<Result> {
  if (slotsInUse < STARTUP_SLOTS) slotsInUse += 1;
  else await new Promise<void>((resolve) => slotQueue.push(resolve));
  try {
    return await task();
  } finally {
    const next = slotQueue.shift();
    if (next) next();
    else slotsInUse -= 1;
  }
}
