import { getCurrentAuthSessionScope, sessionAccountKey } from '../../services/session/authScope';
import { decodeJwtPayload } from '../../services/session/jwt';
import { getSession } from '../../services/session/sessionStore';

let known: { accountKey: string; userId: number } | null = null;

export const decodeUserId = (accessToken: string): number | null => Number(decodeJwtPayload(accessToken)?.sub) || null;

/** The member's id, by which own messages are told from the other person's. Null without a readable session. */
export async function readOwnUserId(): Promise<number | null> {
  const session = await getSession();
  const userId = session && decodeUserId(session.accessToken);
  if (userId) known = { accountKey: sessionAccountKey(session), userId };
  return userId;
}

/** What `readOwnUserId` last found, for a live frame that can't wait; null when it was another account's. */
export const getKnownOwnUserId = (): number | null =>
  known && known.accountKey === getCurrentAuthSessionScope()?.accountKey ? known.userId : null;
