import { getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from './authScope';

/** Taken when work begins: its result counts only for the member who asked. */
export function whileSameMember(): () => boolean {
  const scope = getCurrentAuthSessionScope();
  return () => scope === null || isAuthSessionScopeCurrent(scope);
}

/**
 * Taken before a request; what follows from the reply on the phone happens only for the member who asked.
 * It never fails the call: the service has the change, and the next sync puts the phone right.
 */
export function forSameMember(): (follow: () => void) => void {
  const isSame = whileSameMember();
  return (follow) => {
    if (!isSame()) return;
    try {
      follow();
    } catch (error) {
      console.warn('[local-store] a change was not stored', error);
    }
  };
}

/** Waits for the service; what follows happens only for the member who asked. */
export async function settle<Reply>(
  request: Promise<Reply>,
  { done, failed }: { done: (reply: Reply) => void; failed: (error: unknown) => void },
): Promise<void> {
  const isSame = whileSameMember();
  const follow = await request.then(
    (reply) => () => done(reply),
    (error: unknown) => () => failed(error),
  );
  if (isSame()) follow();
}
