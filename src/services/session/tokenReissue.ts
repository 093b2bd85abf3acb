import { isJsonRecord } from '../jsonRecord';
import { createListeners } from '../listeners';
import { pause } from '../pause';
import { isNotTaken, isUnclear } from '../requests/apiErrors';
import { isDisconnected } from '../requests/askWhatHolds';
import { UNREACHABLE } from '../requests/errorText';
import { getUsableSession } from '../requests/requestRoad';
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

/** The tokens of a sign-in, as the reply to a new password would have brought them. */
async function signInAgain({ username, email, authMethod }: AuthSession, password: string): Promise<Response> {
  const { accessToken, refreshToken } = await (authMethod === 'username' && username
    ? loginUsername(username, password)
    : loginUser(email, password));
  return new Response(JSON.stringify({ access_token: accessToken, refresh_token: refreshToken }));
}

const SIGN_IN_EVERY_MS = 2_000;
/** A network that loses one answer is often gone for a while. */
const SIGN_IN_FOR_MS = 45_000;

/** Until it knows whether the new password holds, other calls don't take the old tokens' end for that of the session. */
async function signInWhenReached(session: AuthSession, password: string, endsAt: number): Promise<Response> {
  const isSame = whileSameMember();
  for (;;) {
    try {
      return await signInAgain(session, password);
    } catch (error) {
      if (!isSignInUnheard(error)) throw error;
      // Asked again, a service that takes no more attempts would only take longer.
      if (isNotTaken(error) || Date.now() >= endsAt) {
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
 * that got lost, or the phone sent the call twice, only a sign-in with the new password can tell whether it holds.
 */
export const sendNewPassword = (password: string, send: () => Promise<Response>): Promise<Response> =>
  runSessionTokenReissue(async () => {
    const session = await getSessionRaw();
    const endsAt = Date.now() + ((await isDisconnected()) ? 0 : SIGN_IN_FOR_MS);
    const response = await send()
      .then((answer) => {
        if (isUnclear(answer.status)) throw new Error(UNREACHABLE);
        return answer;
      })
      .catch((error: unknown) => {
        if (!session) throw error;
        return signInWhenReached(session, password, endsAt).catch(() => {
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
