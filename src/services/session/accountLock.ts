import { AccountLockedError, type AccountLockKind } from './accountErrors';
import { showAccountLock } from './accountHandlers';
import { sessionAccountKey } from './authScope';
import type { AuthSession } from './session';

let lock: { kind: AccountLockKind; accountKey: string } | null = null;
let clearCount = 0;

export const getAccountLock = (): AccountLockKind | null => lock?.kind ?? null;

export function clearAccountLock(): void {
  lock = null;
  clearCount += 1;
}

/** Rises with each `clearAccountLock`: what was learned about an account before no longer counts. */
export const getAccountLockClearCount = (): number => clearCount;

/** The first kind that was found stays. */
export function lockAccount(kind: AccountLockKind, session: AuthSession): never {
  if (!lock) {
    lock = { kind, accountKey: sessionAccountKey(session) };
    showAccountLock(kind);
  }
  throw new AccountLockedError(lock.kind);
}

/** Signing in to another account frees the phone of the lock. */
export function activeAccountLock(session: AuthSession | null): AccountLockKind | null {
  if (lock && session && sessionAccountKey(session) !== lock.accountKey) lock = null;
  return lock?.kind ?? null;
}

export function throwIfAccountLocked(session: AuthSession | null): void {
  const kind = activeAccountLock(session);
  if (kind) throw new AccountLockedError(kind);
}
