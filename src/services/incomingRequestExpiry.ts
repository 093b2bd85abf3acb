/*
 * Works out when an incoming request ends and what to tell the member about it. The deadline comes
 * from expires_at or, failing that, from reached_out_at plus a fixed life. The expiry check, the
 * check for an answerable request and the status with its label all build on that one deadline,
 * and callers can pass the same now to keep their results in step.
 */
import { recordOrEmpty, text } from './requests/replyShapes';
import { readServiceTime } from './serviceTime';

/** Life of a request for which the service names no deadline. */
export const DAILY_INCOMING_REQUEST_EXPIRY_MS = 20 * 60 * 60 * 1000;
/** The time left from which on a request is urgent. */
export const DAILY_INCOMING_REQUEST_EXPIRY_WARNING_MS = 2 * 60 * 60 * 1000;

interface RequestTimes {
  reached_out_at?: string | null;
  expires_at?: string | null;
}

interface AnswerableRequest extends RequestTimes {
  status: string;
  match_id?: number | null;
}

interface IncomingDailyRequestExpiryStatus {
  expiresAtMs: number | null;
  /** Negative once the deadline has passed. */
  msRemaining: number | null;
  expired: boolean;
  urgent: boolean;
  label: string | null;
}

const readTime = (value: unknown): number | null => readServiceTime(text(value))?.getTime() ?? null;

/** Null for a request that never expires on the phone. */
export function getIncomingDailyRequestExpiresAtMs(request: RequestTimes): number | null {
  const { expires_at, reached_out_at } = recordOrEmpty(request);
  // A text that can't be read as a time, such as "tomorrow", counts as no deadline and leads on to
  // reached_out_at.
  const deadline = readTime(expires_at);
  if (deadline !== null) return deadline;
  const reachedOutAt = readTime(reached_out_at);
  return reachedOutAt === null ? null : reachedOutAt + DAILY_INCOMING_REQUEST_EXPIRY_MS;
}

export function isIncomingDailyRequestExpired(request: RequestTimes, now = Date.now()): boolean {
  const deadline = getIncomingDailyRequestExpiresAtMs(request);
  // The deadline itself is already too late: with 0 ms left the request has expired.
  return deadline !== null && deadline <= now;
}

/** The member can still answer it. */
export function isActiveIncomingDailyRequest(request: AnswerableRequest, now = Date.now()): boolean {
  const { status, match_id } = recordOrEmpty(request);
  // The negation lets null, undefined and 0 all pass as "no match yet".
  return status === 'reached_out' && !match_id && !isIncomingDailyRequestExpired(request, now);
}

export function getIncomingDailyRequestExpiryStatus(
  request: RequestTimes,
  now = Date.now(),
): IncomingDailyRequestExpiryStatus {
  const expiresAtMs = getIncomingDailyRequestExpiresAtMs(request);
  if (expiresAtMs === null) {
    // Without a deadline nothing can run out, so there is no label and neither flag is set.
    return { expiresAtMs, msRemaining: null, expired: false, urgent: false, label: null };
  }
  const msRemaining = expiresAtMs - now;
  const expired = msRemaining <= 0;
  return {
    expiresAtMs,
    msRemaining,
    expired,
    urgent: msRemaining <= DAILY_INCOMING_REQUEST_EXPIRY_WARNING_MS,
    label: expired ? 'Expired' : `Expires in ${remainingTimeText(msRemaining)}`,
  };
}

function remainingTimeText(msRemaining: number): string {
  // Rounding up keeps the last moments from reading "0m": 1 ms gives "1m". From 120 minutes on,
  // the hours are rounded down, so 479 minutes read "7h".
  const minutes = Math.ceil(msRemaining / 60_000);
  if (minutes >= 120) return `${Math.floor(minutes / 60)}h`;
  if (minutes < 60) return `${minutes}m`;
  return minutes === 60 ? '1h' : `1h ${minutes - 60}m`;
}
