export const MAX_RETRIES = 3;

const BACK_OFF_MS = [400, 1000, 2000];
const MAX_RETRY_AFTER_MS = 3000;
/** A refresh token works once: sent again it could end the session. */
const NEVER_RETRIED = '/auth/refresh';
/** The service takes one answer about a person. It refuses a repeat, and so tells that the first one had arrived. */
const SWIPE = '/matching/swipe';

/** The service never saw the request. */
const UNREACHED = [521, 522, 523, 530];
const PASSING = [502, 503, 520, ...UNREACHED];

export type RequestOutcome = number | 'network';

export function isIdempotentMethod(method: string | undefined): boolean {
  const name = (method ?? 'GET').trim().toUpperCase();
  return name === 'GET' || name === 'HEAD';
}

export function shouldRetry(
  method: string | undefined,
  outcome: RequestOutcome,
  attempt: number,
  path: string,
): boolean {
  if (!Number.isInteger(attempt) || attempt < 0 || attempt >= MAX_RETRIES) return false;
  if (path.split('?')[0] === NEVER_RETRIED) return false;
  const idempotent = isIdempotentMethod(method);
  if (outcome === 'network') return idempotent || (path === SWIPE && attempt === 0);
  return (idempotent ? PASSING : UNREACHED).includes(outcome);
}

export function parseRetryAfterMs(value: string | null | undefined): number | null {
  const text = value?.trim() ?? '';
  return /^\d+$/.test(text) ? Number(text) * 1000 : null;
}

const heldBetween = (low: number, value: number, high: number): number => Math.min(Math.max(value, low), high);

export function retryDelayMs(
  attempt: number,
  retryAfter: string | null | undefined,
  random: () => number = Math.random,
): number {
  const index = Number.isFinite(attempt) ? heldBetween(0, Math.floor(attempt), BACK_OFF_MS.length - 1) : 0;
  const draw = random();
  const spread = Number.isFinite(draw) ? heldBetween(0, draw, 1) : 0.5;
  const jittered = Math.round((BACK_OFF_MS[index] ?? 0) * (0.75 + 0.5 * spread));
  return Math.max(jittered, Math.min(parseRetryAfterMs(retryAfter) ?? 0, MAX_RETRY_AFTER_MS));
}
