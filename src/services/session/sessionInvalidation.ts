import { SessionInvalidatedError } from './accountErrors';
import { requestSignOut } from './accountHandlers';
import { type AuthSessionScope, isAuthSessionScopeCurrent } from './authScope';
import { markLeaving } from './dataOwner';
import { takeReissueDoubt, waitForSessionTokenReissue } from './reissueState';
import type { AuthSession } from './session';
import { clearSession, getSessionRaw, lapseSession } from './sessionStore';

interface RefusedSession {
  session: AuthSession;
  /** The sign-in that the refused call was made for. */
  scope: AuthSessionScope | null;
  verdict: 'account' | 'token';
}

/**
 * The service called this session dead: the phone forgets it, the shell signs the member out, and the call fails.
 * Returns only when another sign-in, or a newer token of the same one, has taken the session's place meanwhile.
 */
export async function invalidateSessionAndNotify({ session, scope, verdict }: RefusedSession): Promise<void> {
  // A password change revokes the old tokens before the phone has the new ones.
  if (verdict === 'token') await waitForSessionTokenReissue();
  const stored = await getSessionRaw();
  if (stored) {
    const isSameSignIn = scope !== null && isAuthSessionScopeCurrent(scope);
    if (!isSameSignIn || (verdict === 'token' && stored.accessToken !== session.accessToken)) return;
    if (takeReissueDoubt() && verdict === 'token') await lapseSession();
    else {
      await markLeaving();
      await clearSession();
      await requestSignOut(verdict === 'account');
    }
  }
  throw new SessionInvalidatedError();
}
