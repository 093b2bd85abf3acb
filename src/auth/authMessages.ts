import { isJsonRecord } from '../services/jsonRecord';

const WORDED_FIELDS = ['detail', 'message', 'msg', 'error'];

/** What an error or the body of a reply says to the member; empty when it says nothing. */
export function getReadableAuthMessage(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return value.message;
  if (Array.isArray(value)) return value.map(getReadableAuthMessage).filter(Boolean).join(' ');
  if (!isJsonRecord(value)) return '';
  for (const field of WORDED_FIELDS) {
    const message = getReadableAuthMessage(value[field]);
    if (message) return message;
  }
  return '';
}

export const getResponseAuthError = (body: unknown, fallback: string): string =>
  getReadableAuthMessage(body) || fallback;

/** What the platforms say of any network failure; it tells a member nothing. */
const VAGUE_TEXTS = new Set(['', 'load failed', 'failed to fetch', 'network request failed', 'something went wrong']);

export function getFriendlyAuthError(error: unknown, fallback: string): string {
  const message = getReadableAuthMessage(error);
  return VAGUE_TEXTS.has(message.trim().toLowerCase()) ? fallback : message;
}

const RETAKE_PHRASES = ['no face detected', 'could not verify that selfie', 'retake'];

/** Whether another selfie may help. */
export const isRetakeSelfieError = (message: string): boolean =>
  RETAKE_PHRASES.some((phrase) => message.toLowerCase().includes(phrase));
