import { getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from './authScope';

/**
 * Taken before a request; what follows from the reply on the phone happens only for the member who asked.
 * It never fails the call: the service has the change, and the next sync puts the phone right.
 */
export function forSameMember(): (follow: () => void) => void {
  const scope = getCurrentAuthSessionScope();
  return (follow) => {
    if (scope && !isAuthSessionScopeCurrent(scope)) return;
    try {
      follow();
    } catch (error) {
      console.warn('[local-store] a change was not stored', error);
    }
  };
}
