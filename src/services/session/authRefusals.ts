import { isJsonRecord } from '../jsonRecord';
import type { AccountLockKind } from './accountErrors';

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
