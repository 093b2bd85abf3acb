import { textOrEmpty } from '../requests/replyShapes';
import type { AuthSession } from './session';

/** The stamp of work that belongs to an account: its result counts only while the stamp is current. */
export interface AuthSessionScope {
  accountKey: string;
  generation: number;
}

export const toAccountKey = (value: string | null | undefined): string => textOrEmpty(value).trim().toLowerCase();

export interface AuthSessionGenerationTracker {
  initialize(accountKey: string): void;
  recordSessionSave(accountKey: string): void;
  invalidate(): void;
  capture(accountKey: string): AuthSessionScope | null;
  current(): AuthSessionScope | null;
  isCurrent(scope: AuthSessionScope, accountKey: string): boolean;
}

export function createAuthSessionGenerationTracker(): AuthSessionGenerationTracker {
  let recorded = '';
  let generation = 0;

  const initialize = (accountKey: string) => {
    recorded ||= toAccountKey(accountKey);
  };
  return {
    initialize,
    recordSessionSave(accountKey) {
      const key = toAccountKey(accountKey);
      if (!key) return;
      if (recorded && recorded !== key) generation += 1;
      recorded = key;
    },
    invalidate() {
      generation += 1;
      recorded = '';
    },
    capture(accountKey) {
      const key = toAccountKey(accountKey);
      if (!key) return null;
      initialize(key);
      return { accountKey: key, generation };
    },
    current: () => (recorded ? { accountKey: recorded, generation } : null),
    isCurrent(scope, accountKey) {
      const key = toAccountKey(accountKey);
      return key !== '' && key === recorded && scope.accountKey === key && scope.generation === generation;
    },
  };
}

/** The one tracker of the app; the session store keeps it in step with what is stored. */
export const authSessionTracker = createAuthSessionGenerationTracker();

export const sessionAccountKey = (session: AuthSession | null): string =>
  toAccountKey(session?.accountKey || session?.email);

export const captureAuthSessionScope = (session: AuthSession | null): AuthSessionScope | null =>
  authSessionTracker.capture(sessionAccountKey(session));

export const getCurrentAuthSessionScope = (): AuthSessionScope | null => authSessionTracker.current();

export const invalidateAuthSessionScope = (): void => authSessionTracker.invalidate();

/** Asks about the given session, be it null for none; left out, about whoever is signed in. */
export function isAuthSessionScopeCurrent(scope: AuthSessionScope, session?: AuthSession | null): boolean {
  const accountKey =
    session === undefined ? (authSessionTracker.current()?.accountKey ?? '') : sessionAccountKey(session);
  return authSessionTracker.isCurrent(scope, accountKey);
}

/** The stamp of a profile write made by the shell, which counts sign-in attempts as well. */
export interface ProfileAccountScope {
  accountKey: string;
  authGeneration: number;
}

export function isProfileAccountScopeCurrent(
  scope: ProfileAccountScope | null,
  now: { accountKey: string; authGeneration: number; signingOut: boolean },
): boolean {
  return (
    scope !== null &&
    scope.accountKey !== '' &&
    !now.signingOut &&
    scope.accountKey === now.accountKey &&
    scope.authGeneration === now.authGeneration
  );
}
