/*
 * Keeps who is signed in, in a store the screens can follow. It stays at 'starting' until
 * restoreSession has read the stored session. After that, signIn and signOut move it between the
 * other two phases and keep storage in step.
 */
import { createStore } from 'zustand/vanilla';
import { getApiBaseUrl } from '../services/apiOrigin';
import type { AuthSession } from '../services/session';
import { clearSession, getSession, saveSession } from '../services/sessionStore';
import { loginUser, loginUsername } from '../services/signInCalls';

export type MemberSession =
  { phase: 'starting' } | { phase: 'signedOut' } | { phase: 'signedIn'; session: AuthSession };

export const memberSession = createStore<MemberSession>(() => ({ phase: 'starting' }));

function show(session: AuthSession | null): void {
  // The true replaces the whole state. Merged instead, a signed-out state would still carry the
  // old session.
  memberSession.setState(session ? { phase: 'signedIn', session } : { phase: 'signedOut' }, true);
}

export async function restoreSession(): Promise<void> {
  show(await getSession());
}

/** Rejects with a message that can be shown. */
export async function signIn(identifier: string, password: string): Promise<void> {
  const session = await (identifier.includes('@') ? loginUser : loginUsername)(identifier, password);
  // Saved before it is shown: if saving fails, the caller gets the rejection and nobody appears
  // signed in.
  await saveSession(session);
  show(session);
}

export async function signOut(session: AuthSession): Promise<void> {
  // Comes first, so that a slow network holds nobody in. The request below uses the session passed
  // in.
  show(null);
  // The member is out whether or not the service hears of it.
  await fetch(`${getApiBaseUrl()}/auth/logout`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${session.accessToken}` },
    body: JSON.stringify({ refresh_token: session.refreshToken, device_id: session.deviceId }),
  }).catch(() => {});
  await clearSession();
}
