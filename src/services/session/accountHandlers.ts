import type { AccountLockKind } from './accountErrors';

interface AccountHandlers {
  /** Signs the member out, of an account that may be no more; the call that met the verdict waits for it. */
  sessionInvalidation: ((isAccountGone: boolean) => void | Promise<void>) | null;
  accountLock: ((kind: AccountLockKind) => void) | null;
  accountStatusRecheck: (() => void | Promise<void>) | null;
}

const handlers: AccountHandlers = { sessionInvalidation: null, accountLock: null, accountStatusRecheck: null };

export function setSessionInvalidationHandler(handler: AccountHandlers['sessionInvalidation']): void {
  handlers.sessionInvalidation = handler;
}

export function setAccountLockHandler(handler: AccountHandlers['accountLock']): void {
  handlers.accountLock = handler;
}

export function setAccountStatusRecheckHandler(handler: AccountHandlers['accountStatusRecheck']): void {
  handlers.accountStatusRecheck = handler;
}

export async function requestSignOut(isAccountGone = false): Promise<void> {
  await handlers.sessionInvalidation?.(isAccountGone);
}

export function showAccountLock(kind: AccountLockKind): void {
  try {
    handlers.accountLock?.(kind);
  } catch (error) {
    console.warn('[auth] the account lock was not shown', error);
  }
}

/** Nobody waits for the recheck: its own status call may meet the verdict that it was called for. */
export function requestStatusRecheck(): void {
  void (async () => handlers.accountStatusRecheck?.())().catch(() => {});
}
