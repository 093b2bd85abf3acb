import { getNetworkState } from '../../device/network';
import { isOffline } from '../../device/networkTypes';
import { isJsonRecord } from '../jsonRecord';
import { createListeners } from '../listeners';
import { pause } from '../pause';
import { ApiError, isNotTaken, isUnclear } from '../requests/apiErrors';
import { normalizeTransportError, TIMED_OUT, UNREACHABLE } from '../requests/errorText';
import { getUsableSession, NO_SESSION } from '../requests/requestRoad';
import { readJwtSubject } from './jwt';
import { countTokenReissue, leaveReissueInDoubt, raiseTokenReissueGeneration, takeReissueDoubt } from './reissueState';
import { whileSameMember } from './sameMember';
import type { AuthSession } from './session';
import { changeStoredSession, getSessionRaw, onSessionCleared } from './sessionStore';
import { isSignInUnheard, loginUser, loginUsername } from './signInCalls';

/** A pair that the service sent with the reply to a password change or reset. */
export interface ReissuedSessionTokens {
  accessToken: string;
  refreshToken: string;
}

const listeners = createListeners<[]>();

onSessionCleared(() => void takeReissueDoubt());

/** The listener is called after reissued tokens were stored. */
export const subscribeSessionTokensReissued = listeners.add;

/**
 * Runs a password change. Its tokens are refreshed first, so that none runs out on the way; a refresh that the change
 * makes invalid waits for its end.
 */
export async function runSessionTokenReissue<Result>(operation: () => Promise<Result>): Promise<Result> {
  await getUsableSession().catch(() => null);
  return countTokenReissue(operation);
}

/** The service may have the new password. An earlier try that got through has ended the session of this one. */
const mayHaveArrived = (error: unknown): boolean =>
  error instanceof ApiError
    ? !isNotTaken(error)
    : [UNREACHABLE, TIMED_OUT, NO_SESSION].includes(normalizeTransportError(error, UNREACHABLE).message);

/** The tokens of a sign-in, as the reply to a new password would have brought them. */
async function signInAgain({ username, email, authMethod }: AuthSession, password: string): Promise<Response> {
  const { accessToken, refreshToken } = await (authMethod === 'username' && username
    ? loginUsername(username, password)
    : loginUser(email, password));
  return new Response(JSON.stringify({ access_token: accessToken, refresh_token: refreshToken }));
}

async function sendClearly(send: () => Promise<Response>): Promise<Response> {
  const response = await send();
  if (isUnclear(response.status)) throw new ApiError(UNREACHABLE, response.status);
  return response;
}

const SIGN_IN_EVERY_MS = 2_000;
/** A network that loses one answer is often gone for a while. */
const SIGN_IN_FOR_MS = 45_000;

/** Until it knows whether the new password holds, other calls don't take the old tokens' end for that of the session. */
async function signInWhenReached(session: AuthSession, password: string, limitMs: number): Promise<Response> {
  const isSame = whileSameMember();
  const endsAt = Date.now() + limitMs;
  for (;;) {
    try {
      return await signInAgain(session, password);
    } catch (error) {
      if (!isSignInUnheard(error)) throw error;
      if (Date.now() >= endsAt) {
        leaveReissueInDoubt();
        throw error;
      }
      await pause(SIGN_IN_EVERY_MS);
      if (!isSame()) throw error;
    }
  }
}

/**
 * Sends a new password. It ends every session of the account; this phone's goes on with the tokens of the reply. When
 * that got lost, only a sign-in with the new password can tell whether it holds.
 */
export const sendNewPassword = (password: string, send: () => Promise<Response>): Promise<Response> =>
  runSessionTokenReissue(async () => {
    const session = await getSessionRaw();
    const isNetworkLost = await getNetworkState().then(isOffline, () => false);
    const response = await sendClearly(send).catch((error: unknown) => {
      if (!session || !mayHaveArrived(error)) throw error;
      return signInWhenReached(session, password, isNetworkLost ? 0 : SIGN_IN_FOR_MS).catch(() => {
        throw error;
      });
    });
    if (response.ok) {
      const reply: unknown = await response
        .clone()
        .json()
        .catch(() => null);
      await adoptReissuedSessionTokens(reply).catch(() => false);
    }
    return response;
  });

/** True when the reply held new tokens of the signed-in account, which are then stored. */
export async function adoptReissuedSessionTokens(replyBody: unknown): Promise<boolean> {
  const adopted = await changeStoredSession(async (stored, save) => {
    const tokens = stored && readReissuedSessionTokens(replyBody, stored.accessToken);
    if (!tokens) return false;
    raiseTokenReissueGeneration();
    await save({ ...stored, ...tokens });
    return true;
  });
  if (!adopted) return false;
  listeners.tell();
  return true;
}

export function readReissuedSessionTokens(
  replyBody: unknown,
  currentAccessToken: string,
): ReissuedSessionTokens | null {
  if (!isJsonRecord(replyBody)) return null;
  const { access_token, refresh_token, token_type } = replyBody;
  const accessToken = typeof access_token === 'string' ? access_token.trim() : '';
  const refreshToken = typeof refresh_token === 'string' ? refresh_token.trim() : '';
  const isBearer =
    String(token_type ?? 'bearer')
      .trim()
      .toLowerCase() === 'bearer';
  const subject = readJwtSubject(accessToken);
  // Another account's tokens must never end up in this one's session.
  const isOwn = subject !== null && subject === readJwtSubject(currentAccessToken);
  return accessToken && refreshToken && isBearer && isOwn ? { accessToken, refreshToken } : null;
}
