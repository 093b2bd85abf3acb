import { getSteadyTime } from '../../device/steadyClock';
import { isJsonRecord } from '../jsonRecord';
import { fetchApiAttempt } from '../requests/apiAttempt';
import { getResponseDetail } from '../requests/errorText';
import { AccountLockedError, SessionInvalidatedError } from './accountErrors';
import { activeAccountLock, lockAccount, throwIfAccountLocked } from './accountLock';
import { isFatalAuthResponse, resolveAccountLockFromAuthResponse } from './authRefusals';
import {
  type AuthSessionScope,
  captureAuthSessionScope,
  isAuthSessionScopeCurrent,
  sessionAccountKey,
} from './authScope';
import { getOrCreateDeviceId } from './deviceId';
import { noteNewAccessToken, shouldRefreshAccessToken } from './jwt';
import { getTokenReissueGeneration, isTokenReissueRunning, waitForSessionTokenReissue } from './reissueState';
import { shareSeenMarks } from './seenMarks';
import { type AuthSession, refreshAuthSession } from './session';
import { invalidateSessionAndNotify } from './sessionInvalidation';
import { changeStoredSession, getSession, getSessionRaw, lapseSession } from './sessionStore';

const TIMEOUT_MS = 20_000;

interface SharedRefresh {
  scope: AuthSessionScope | null;
  result: Promise<AuthSession | null>;
}

let shared: SharedRefresh | null = null;

/** The refresh that runs for the signed-in member. One that a sign-out left behind is nobody's. */
export const getRefreshInFlight = (): Promise<AuthSession | null> | null =>
  shared?.scope && isAuthSessionScopeCurrent(shared.scope) ? shared.result : null;

type RenameListener = (before: AuthSession, now: AuthSession) => void;

let renameListener: RenameListener | null = null;

/** New tokens may come with another email address: it was changed on another phone, or the answer got lost here. */
export function onAccountRenamed(listener: RenameListener): () => void {
  renameListener = listener;
  return () => {
    renameListener = null;
  };
}

/** One refresh for the whole app: a refresh token works once, so a second request would end the session. */
export function refreshSessionShared(session: AuthSession): Promise<AuthSession | null> {
  const scope = captureAuthSessionScope(session);
  const inFlight = getRefreshInFlight();
  if (inFlight) return inFlight;
  const own: SharedRefresh = {
    scope,
    result: refreshTokens(session).finally(() => {
      // A refresh that was left behind and ends late must leave its successor alone.
      if (shared === own) shared = null;
    }),
  };
  shared = own;
  return own.result;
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

type RefreshableTokens = Pick<AuthSession, 'refreshToken' | 'deviceId'>;

/** The service's answers that are still being dealt with, by the refresh token that each has used up. */
const answers = new Map<string, Promise<Response>>();

export const isRefreshTokenInUse = (refreshToken: string): boolean => answers.has(refreshToken);

/** Changes a refresh token for new ones. Whoever comes with the same token meanwhile gets the same answer. */
export async function exchangeRefreshToken<Result>(
  { refreshToken, deviceId }: RefreshableTokens,
  use: (response: Response) => Promise<Result>,
): Promise<Result> {
  const given = answers.get(refreshToken);
  if (given) return use((await given).clone());
  const answer = sendRefresh(refreshToken, deviceId);
  answers.set(refreshToken, answer);
  try {
    return await use((await answer).clone());
  } finally {
    answers.delete(refreshToken);
  }
}

async function requestRefresh(session: AuthSession): Promise<AuthSession | null> {
  const scope = captureAuthSessionScope(session);
  const reissueGeneration = getTokenReissueGeneration();
  const isWanted = () => scope !== null && isAuthSessionScopeCurrent(scope);

  throwIfAccountLocked(session);
  const deviceId = session.deviceId || (await getOrCreateDeviceId());
  return exchangeRefreshToken({ ...session, deviceId }, async (response) => {
    if (!response.ok) return handleRefusal({ session, scope, deviceId, reissueGeneration, response, isWanted });
    const reply: unknown = await response.json();
    return changeStoredSession(async (stored, save) => {
      const isHeld = isSameAccount(stored, session) && stored?.refreshToken === session.refreshToken;
      const isResultWanted = isWanted();
      // A sign-out that has just begun still needs the tokens that hold, to end them.
      if (!isResultWanted && !isHeld) return null;
      const isSuperseded = getTokenReissueGeneration() !== reissueGeneration || (stored && !isHeld);
      if (isSuperseded) return isResultWanted && isSameAccount(stored, session) ? stored : null;
      const before = stored ?? session;
      const next = isJsonRecord(reply) ? refreshAuthSession(before, reply, deviceId) : null;
      if (next) noteNewAccessToken(next.accessToken);
      if (next) await save(next);
      if (next && isResultWanted && next.email !== before.email) {
        // The app looks for them as soon as it hears of the new key.
        await shareSeenMarks(sessionAccountKey(before), sessionAccountKey(next)).catch(() => {});
        renameListener?.(before, next);
      }
      return isResultWanted ? next : null;
    });
  });
}

function sendRefresh(refreshToken: string, deviceId: string): Promise<Response> {
  const body = JSON.stringify({ refresh_token: refreshToken, device_id: deviceId, device_platform: 'android' });
  const request = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body };
  return fetchApiAttempt('/auth/refresh', request, null, TIMEOUT_MS);
}

/** A service that has trouble of its own may refuse a good token for a moment. */
const REFUSAL_DOUBT_MS = 20_000;

/** The refresh token that was refused last, and when first. */
let lastRefusal = { refreshToken: '', at: 0 };

/** For how long the service has refused it, this time included. */
function noteRefusal({ refreshToken }: AuthSession): number {
  if (lastRefusal.refreshToken !== refreshToken) lastRefusal = { refreshToken, at: getSteadyTime() };
  return getSteadyTime() - lastRefusal.at;
}

interface RefusedRefresh {
  session: AuthSession;
  scope: AuthSessionScope | null;
  deviceId: string;
  reissueGeneration: number;
  response: Response;
  isWanted: () => boolean;
}

async function handleRefusal(refused: RefusedRefresh): Promise<AuthSession | null> {
  const { session, scope, deviceId, reissueGeneration, response, isWanted } = refused;
  const { status } = response;
  const detail = await getResponseDetail(response);
  const body: unknown = await response.json().catch(() => null);
  if (!isWanted()) return null;

  const lock = resolveAccountLockFromAuthResponse(status, body);
  if (lock) lockAccount(lock, session);
  if (status === 401) {
    const newer = await recoverNewerStoredSession(session, deviceId);
    if (newer) return newer;
    if (isTokenReissueRunning()) {
      await waitForSessionTokenReissue();
      return isWanted() ? recoverNewerStoredSession(session, deviceId) : null;
    }
    if (getTokenReissueGeneration() !== reissueGeneration) return recoverNewerStoredSession(session, deviceId);
  }
  if (isFatalAuthResponse(status, detail) && isWanted()) {
    await invalidateSessionAndNotify({ session, scope, verdict: status === 401 ? 'token' : 'account' });
  }
  if (status === 401 && isWanted() && noteRefusal(session) >= REFUSAL_DOUBT_MS) {
    // The answer that brought its successor was lost: no call of this session will ever get through again.
    await lapseSession();
    throw new SessionInvalidatedError();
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
