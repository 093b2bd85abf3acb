import { API_ORIGIN, APPROVED_API_ORIGINS, PRODUCTION_API_ORIGIN } from '../../config';

const normalizeApiBase = (origin: string): string => origin.trim().replace(/\/+$/, '');

export const PRODUCTION_API_BASE_URL = normalizeApiBase(PRODUCTION_API_ORIGIN);

const approved = new Set([PRODUCTION_API_BASE_URL, ...APPROVED_API_ORIGINS.map(normalizeApiBase)]);

let warned = false;

/** The origin of every call; a path that begins with "/" follows it. */
export function getApiBaseUrl(configured: string = API_ORIGIN): string {
  const origin = normalizeApiBase(configured);
  if (origin && approved.has(origin)) return origin;
  if (!warned) {
    warned = true;
    const reason = origin ? `unapproved API origin ${origin}` : 'missing API origin';
    console.warn(`[config] ${reason} — using ${PRODUCTION_API_BASE_URL}.`);
  }
  return PRODUCTION_API_BASE_URL;
}

export const getWsBaseUrl = (): string => getApiBaseUrl().replace(/^http/, 'ws');
