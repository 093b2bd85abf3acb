import { isJsonRecord } from '../jsonRecord';

export const TIMED_OUT = 'The request timed out. Check your connection and try again.';
export const UNREACHABLE = 'Cannot reach the server right now. Check your connection and try again.';

const RAW_SERVER_TEXTS = new Set([
  'internal server error',
  'server error',
  'request failed (500)',
  'http 500',
  '500 internal server error',
]);
const RAW_OPERATIONAL_PARTS = ['database unavailable', 'database_url', 'check api url'];

/** What the platforms say of any network failure. */
const VAGUE_TRANSPORT_TEXTS = new Set([
  'load failed',
  'failed to fetch',
  'network request timed out',
  'network request failed',
  'network error',
]);

const plainWords = (text: string): string =>
  text
    .trim()
    .toLowerCase()
    .replace(/[.!]+$/, '');

export const isRawServerErrorMessage = (text: string): boolean => RAW_SERVER_TEXTS.has(plainWords(text));

/** Words of a machine, never shown to a member. */
export const isRawOperationalErrorMessage = (text: string): boolean =>
  isRawServerErrorMessage(text) || RAW_OPERATIONAL_PARTS.some((part) => plainWords(text).includes(part));

export function sanitizeBackendDetail(text: string): string {
  const trimmed = text.trim();
  return isRawServerErrorMessage(trimmed) ? '' : trimmed;
}

export function getErrorMessage(value: unknown): string {
  if (typeof value === 'string') return value;
  if (typeof value === 'object' && value !== null) {
    return 'message' in value && typeof value.message === 'string' ? value.message : '';
  }
  return value ? String(value) : '';
}

/** A new plain error whose message can be shown. */
export function normalizeTransportError(error: unknown, fallback: string): Error {
  const message = getErrorMessage(error);
  const words = message.trim().toLowerCase();
  const isVague = !words || VAGUE_TRANSPORT_TEXTS.has(words) || isRawServerErrorMessage(message);
  return new Error(isVague ? fallback : message);
}

/** The service's own words in an error reply; empty when there are none to show. The body stays readable. */
export async function getResponseDetail(response: Response): Promise<string> {
  try {
    const body: unknown = await response.clone().json();
    return isJsonRecord(body) ? sanitizeBackendDetail(toDetailText(body.detail)) : '';
  } catch {
    return '';
  }
}

function toDetailText(detail: unknown): string {
  if (!Array.isArray(detail)) return toDetailPiece(detail);
  return detail
    .map((entry) => toDetailPiece(entry).trim())
    .filter(Boolean)
    .join(' ');
}

function toDetailPiece(detail: unknown): string {
  const text = isJsonRecord(detail) ? detail.msg : detail;
  return typeof text === 'string' ? text : '';
}
