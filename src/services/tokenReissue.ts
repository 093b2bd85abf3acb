import { readJwtSubject } from './jwt';
import { countTokenReissue, raiseTokenReissueGeneration } from './reissueState';
import { getUsableSession } from './requestRoad';
import { isJsonRecord } from './session';
import { changeStoredSession } from './sessionStore';

/** A pair that the service sent with the reply to a password change or reset. */
export interface ReissuedSessionTokens {
  accessToken: string;
  refreshToken: string;
}

const listeners = new Set<() => void>();

/** The listener is called after reissued tokens were stored. */
export function subscribeSessionTokensReissued(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/**
 * Runs a password change. Its tokens are refreshed first, so that none runs out on the way; a refresh that the change
 * makes invalid waits for its end.
 */
export async function runSessionTokenReissue<Result>(operation: () => Promise<Result>): Promise<Result> {
  await getUsableSession().catch(() => null);
  return countTokenReissue(operation);
}

/** Sends a new password. It ends every session of the account; this phone's goes on with the tokens of the reply. */
export const sendNewPassword = (send: () => Promise<Response>): Promise<Response> =>
  runSessionTokenReissue(async () => {
    const response = await send();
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
  for (const listener of [...listeners]) {
    try {
      listener();
    } catch (error) {
      console.warn('[auth] a listener of reissued tokens failed', error);
    }
  }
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
