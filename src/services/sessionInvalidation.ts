import { isServerLogoutInProgress, requestSignOut, SessionInvalidatedError } from './accountLock';
import { getCurrentAuthSessionScope, sessionAccountKey } from './authScope';
import type { AuthSession } from './session';
import { clearSession, getSessionRaw } from './sessionStore';

/**
 * The service called this session dead: the phone forgets it, the shell signs the member out, and the call fails.
 * Returns only when another account, or a newer token of the same one, has taken the session's place meanwhile.
 */
export async function invalidateSessionAndNotify(refused: AuthSession, verdict: 'account' | 'token'): Promise<void> {
  const stored = await getSessionRaw();
  if (stored) {
    const accountKey = sessionAccountKey(refused);
    // The scope names a new account already while its session is still being written.
    const isSameAccount =
      sessionAccountKey(stored) === accountKey && getCurrentAuthSessionScope()?.accountKey === accountKey;
    if (!isSameAccount || (verdict === 'token' && stored.accessToken !== refused.accessToken)) return;
    await clearSession();
    if (!isServerLogoutInProgress()) await requestSignOut();
  }
  throw new SessionInvalidatedError();
}
