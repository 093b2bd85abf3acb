import { type JsonRecord, parseJsonRecord } from '../jsonRecord';

const REFRESH_MARGIN_MS = 60_000;
const BASE64 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/** One character for each byte; characters outside the alphabet don't count. */
function decodeBase64(text: string): string {
  let bits = 0;
  let bitCount = 0;
  let bytes = '';
  for (const character of text) {
    const value = BASE64.indexOf(character);
    if (value < 0) continue;
    bits = ((bits << 6) | value) & 0xffff;
    bitCount += 6;
    if (bitCount < 8) continue;
    bitCount -= 8;
    bytes += String.fromCharCode((bits >> bitCount) & 0xff);
  }
  return bytes;
}

/** Each request reads the same token again. */
let decoded: { token: string; payload: Readonly<JsonRecord> | null } = { token: '', payload: null };

/** What a token says of itself. The service alone checks whether it is true. */
export function decodeJwtPayload(token: string): Readonly<JsonRecord> | null {
  if (token !== decoded.token) {
    const encoded = token.split('.')[1] ?? '';
    decoded = { token, payload: parseJsonRecord(decodeBase64(encoded.replace(/-/g, '+').replace(/_/g, '/'))) };
  }
  return decoded.payload;
}

const readTime = (value: unknown): number =>
  typeof value === 'number' || (typeof value === 'string' && value.trim()) ? Number(value) * 1000 : Number.NaN;

/** The token that came last, and when it ends by the phone's own clock. */
let newest = { accessToken: '', endsAt: 0 };

/** Measures a token's life from its arrival: by a clock that is hours ahead, each new one would have expired. */
export function noteNewAccessToken(accessToken: string): void {
  const { iat, exp } = decodeJwtPayload(accessToken) ?? {};
  const lifetime = readTime(exp) - readTime(iat);
  newest = lifetime > 0 ? { accessToken, endsAt: Date.now() + lifetime } : { accessToken: '', endsAt: 0 };
}

/** A token without a readable expiry is used until the service refuses it. */
export function shouldRefreshAccessToken(accessToken: string): boolean {
  const isNewest = accessToken !== '' && accessToken === newest.accessToken;
  const endsAt = isNewest ? newest.endsAt : readTime(decodeJwtPayload(accessToken)?.exp);
  return endsAt <= Date.now() + REFRESH_MARGIN_MS;
}

export function readJwtSubject(token: string): string | null {
  const subject = decodeJwtPayload(token)?.sub;
  if (typeof subject === 'string') return subject.trim() || null;
  return Number.isFinite(subject) ? String(subject) : null;
}
