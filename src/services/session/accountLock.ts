import { isJsonRecord } from '../jsonRecord';
import { getErrorMessage } from '../requests/errorText';
import { sessionAccountKey } from './authScope';
import type { AuthSession } from './session';

/** The service's record of an account's standing. */
export interface AccountStatus {
  /** "active", "suspended" or "banned"; "unavailable" for a lock that the phone found itself. */
  status: string;
  suspension_reason: string | null;
  ban_reason: string | null;
  suspended_at: string | null;
  banned_at: string | null;
  suspension_count: number;
  has_pending_appeal: boolean;
  appeal_history: AccountAppeal[];
  support_email: string;
  reason_category?: string | null;
  expected_review_window?: string | null;
  next_action?: string | null;
  email_verified?: boolean;
  phone_verified?: boolean;
  account_verified?: boolean;
  requires_email_verification?: boolean;
  username_recovery_setup_completed?: boolean;
  /** Made by the phone for a lock that it met; never sent by the service. */
  local_lock?: boolean;
}

export interface AccountAppeal {
  id: number | string;
  status: string;
  reason: string;
  admin_response?: string | null;
}

export type AccountLockKind = 'banned' | 'suspended' | 'unavailable';

export class AccountLockedError extends Error {
  override readonly name = 'AccountLockedError';
  readonly kind: AccountLockKind;

  constructor(kind: AccountLockKind) {
    super('Your account is unavailable.');
    this.kind = kind;
  }
}

export class SessionInvalidatedError extends Error {
  override readonly name = 'SessionInvalidatedError';
}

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

/** Not awaited: the handler's own status call may meet the verdict that it was called for. */
export function requestStatusRecheck(): void {
  void (async () => handlers.accountStatusRecheck?.())().catch(() => {});
}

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
    try {
      handlers.accountLock?.(kind);
    } catch (error) {
      console.warn('[auth] the account lock was not shown', error);
    }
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

/** Reads a refused token refresh. */
export function resolveAccountLockFromAuthResponse(status: number, body: unknown): AccountLockKind | null {
  if (status !== 403 || !isJsonRecord(body)) return null;
  const detail = isJsonRecord(body.detail) ? body.detail : {};
  for (const standing of [detail.status, body.status, body.account_status]) {
    const words = lowerWords(standing);
    if (words === 'banned' || words === 'suspended') return words;
  }
  const text = lowerWords([body.detail, detail.msg, detail.message].find((value) => typeof value === 'string'));
  if (text.startsWith('account disabled')) return 'unavailable';
  if (/\bbanned\b/.test(text)) return 'banned';
  return /\bsuspended\b/.test(text) ? 'suspended' : null;
}

const lowerWords = (value: unknown): string => (typeof value === 'string' ? value.trim().toLowerCase() : '');

/** The session is dead on the service. */
export function isFatalAuthResponse(status: number, detail: string): boolean {
  const words = lowerWords(detail);
  return (status === 403 && words === 'user not found') || (status === 401 && words === 'token revoked');
}

export const isInactiveUserDetail = (detail: string): boolean => lowerWords(detail) === 'user inactive';

const UNAVAILABLE_TEXTS = new Set(['your account is unavailable', 'your account is no longer available']);

/** Screens say nothing about such an error: the shell is already taking the member elsewhere. */
export function isAccountUnavailableError(error: unknown): boolean {
  if (typeof error === 'object' && error !== null && 'name' in error && error.name === 'SessionInvalidatedError') {
    return true;
  }
  return UNAVAILABLE_TEXTS.has(lowerWords(getErrorMessage(error)).replace(/\.$/, ''));
}
