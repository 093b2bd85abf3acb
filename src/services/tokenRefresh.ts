import {
  AccountLockedError,
  activeAccountLock,
  isFatalAuthResponse,
  isServerLogoutInProgress,
  lockAccount,
  resolveAccountLockFromAuthResponse,
  SessionInvalidatedError,
  throwIfAccountLocked,
} from './accountLock';
import { fetchApiAttempt } from './apiAttempt';
import { captureAuthSessionScope, isAuthSessionScopeCurrent, sessionAccountKey } from './authScope';
import { getOrCreateDeviceId } from './deviceId';
import { getResponseDetail } from './errorText';
import { shouldRefreshAccessToken } from './jwt';
import { getTokenReissueGeneration, isTokenReissueRunning, waitForSessionTokenReissue } from './reissueState';
import { type AuthSession, isJsonRecord, refreshAuthSession } from './session';
import { invalidateSessionAndNotify } from './sessionInvalidation';
import { changeStoredSession, getSession, getSessionRaw } from './sessionStore';

const TIMEOUT_MS = 20_000;
const REISSUE_WAIT_MS = 10_000;

let inFlight: Promise<AuthSession | null> | null = null;

export const getRefreshInFlight = (): Promise<AuthSession | null> | null => inFlight;

/** One refresh for the whole app: a refresh token works once, so a second request would end the session. */
export function refreshSessionShared(session: AuthSession): Promise<AuthSession | null> {
  if (inFlight) return inFlight;
  const refresh = refreshTokens(session).finally(() => {
    // An abandoned refresh that ends late must leave its successor alone.
    if (inFlight === refresh) inFlight = null;
  });
  inFlight = refresh;
  return refresh;
}

export function abandonInFlightRefresh(): void {
  inFlight = null;
}

/** The new session, or null when there is none now. Throws only the verdicts that end or lock the account. */
export async function refreshTokens(session: AuthSession): Promise<AuthSession | null> {
  try {
    return await requestRefresh(session);
  } catch (error) {
    if (error instanceof SessionInvalidatedError || error instanceof AccountLockedError) throw error;
    return null;
  }
}

async function requestRefresh(session: AuthSession): Promise<AuthSession | null> {
  const scope = captureAuthSessionScope(session);
  const reissueGeneration = getTokenReissueGeneration();
  /** Telling the service of a sign-out needs a working token, after the scope has gone stale. */
  const isWanted = (stored: AuthSession | null): boolean =>
    (scope !== null && isAuthSessionScopeCurrent(scope)) ||
    (isServerLogoutInProgress() && isSameAccount(stored, session) && stored?.refreshToken === session.refreshToken);

  throwIfAccountLocked(session);
  const deviceId = session.deviceId || (await getOrCreateDeviceId());
  const response = await sendRefresh(session.refreshToken, deviceId);
  if (!response.ok) {
    return handleRefusal({ session, deviceId, reissueGeneration, response, isWanted });
  }
  const reply: unknown = await response.json();
  return changeStoredSession(async (stored, save) => {
    if (!isWanted(stored)) return null;
    const isSuperseded =
      getTokenReissueGeneration() !== reissueGeneration || (stored && stored.refreshToken !== session.refreshToken);
    if (isSuperseded) return isSameAccount(stored, session) ? stored : null;
    const next = isJsonRecord(reply) ? refreshAuthSession(stored ?? session, reply, deviceId) : null;
    if (next) await save(next);
    return next;
  });
}

function sendRefresh(refreshToken: string, deviceId: string): Promise<Response> {
  const body = JSON.stringify({ refresh_token: refreshToken, device_id: deviceId, device_platform: 'android' });
  const request = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body };
  return fetchApiAttempt('/auth/refresh', request, null, TIMEOUT_MS);
}

interface RefusedRefresh {
  session: AuthSession;
  deviceId: string;
  reissueGeneration: number;
  response: Response;
  isWanted: (stored: AuthSession | null) => boolean;
}

async function handleRefusal(refused: RefusedRefresh): Promise<AuthSession | null> {
  const { session, deviceId, reissueGeneration, response, isWanted } = refused;
  const { status } = response;
  const detail = await getResponseDetail(response);
  const body: unknown = await response.json().catch(() => null);
  if (!isWanted(await getSessionRaw())) return null;

  const lock = resolveAccountLockFromAuthResponse(status, body);
  if (lock) lockAccount(lock, session);
  if (status === 401) {
    const newer = await recoverNewerStoredSession(session, deviceId);
    if (newer) return newer;
    if (isTokenReissueRunning()) {
      await waitForSessionTokenReissue(REISSUE_WAIT_MS);
      return isWanted(await getSessionRaw()) ? recoverNewerStoredSession(session, deviceId) : null;
    }
    if (getTokenReissueGeneration() !== reissueGeneration) return recoverNewerStoredSession(session, deviceId);
  }
  if (isFatalAuthResponse(status, detail) && isWanted(await getSessionRaw())) {
    await invalidateSessionAndNotify(session, status === 401 ? 'token' : 'account');
  }
  return null;
}

const isSameAccount = (stored: AuthSession | null, session: AuthSession): boolean =>
  stored !== null && sessionAccountKey(stored) === sessionAccountKey(session);

/** What another refresh or a password change stored while this session's refresh token was refused. */
export async function recoverNewerStoredSession(session: AuthSession, deviceId: string): Promise<AuthSession | null> {
  const stored = await getSessionRaw();
  const isNewer =
    stored &&
    isSameAccount(stored, session) &&
    (!stored.deviceId || stored.deviceId === deviceId) &&
    stored.refreshToken !== session.refreshToken;
  if (!isNewer) return null;
  return shouldRefreshAccessToken(stored.accessToken) ? refreshTokens(stored) : stored;
}

/** The session to open the app with: without a network, or with a locked account, the stored one as it is. */
export async function refreshSessionOnAppStart(): Promise<AuthSession | null> {
  const session = await getSession();
  if (!session || activeAccountLock(session) || !shouldRefreshAccessToken(session.accessToken)) return session;
  try {
    return (await refreshSessionShared(session)) ?? session;
  } catch (error) {
    if (error instanceof SessionInvalidatedError) return null;
    if (error instanceof AccountLockedError) return session;
    throw error;
  }
}
