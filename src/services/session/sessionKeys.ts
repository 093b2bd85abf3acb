import { EARLIER_API_ORIGINS } from '../../config';
import { getApiBaseUrl, PRODUCTION_API_BASE_URL } from '../requests/apiOrigin';

export const SESSION_KEY = 'livoza_mobile_session';
export const LAST_AUTH_KEY = 'livoza_last_auth_at';
export const DEVICE_ID_KEY = 'livoza_device_id';
/** The oldest place of a session, in the secure store only. */
export const OLDEST_SESSION_KEY = 'livoza_meets_session_v1';

/** A short name for a text: equal texts have equal names, on every phone and in every version. */
export function stringHash(text: string): string {
  let hash = 0;
  for (let index = 0; index < text.length; index += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  return Math.abs(hash).toString(36);
}

/** Earlier versions kept one session for each origin, under the origin's short name. */
export const SESSION_NAMESPACES: readonly string[] = [
  ...new Set(
    [getApiBaseUrl(), PRODUCTION_API_BASE_URL, ...EARLIER_API_ORIGINS].map((origin) =>
      stringHash(origin.trim().replace(/\/+$/, '').toLowerCase()),
    ),
  ),
];

export const NAMESPACED_SESSION_KEYS = SESSION_NAMESPACES.map((namespace) => `${SESSION_KEY}_${namespace}`);
export const NAMESPACED_LAST_AUTH_KEYS = SESSION_NAMESPACES.map((namespace) => `${LAST_AUTH_KEY}_${namespace}`);
