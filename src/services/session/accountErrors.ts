import { getErrorMessage } from '../requests/errorText';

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

const UNAVAILABLE_TEXTS = new Set(['your account is unavailable', 'your account is no longer available']);

/** Screens say nothing about such an error: the shell is already taking the member elsewhere. */
export function isAccountUnavailableError(error: unknown): boolean {
  if (typeof error === 'object' && error !== null && 'name' in error && error.name === 'SessionInvalidatedError') {
    return true;
  }
  return UNAVAILABLE_TEXTS.has(getErrorMessage(error).trim().toLowerCase().replace(/\.$/, ''));
}
