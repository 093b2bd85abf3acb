const DELAYS_MS = [15_000, 45_000, 120_000, 300_000, 600_000];
const JITTER_MS = 5000;
const LONGEST_WAIT_MS = Math.max(...DELAYS_MS) + JITTER_MS;

/** The time at which to send again what waits on the phone, after that many failures. */
export function calculateNextRetryAt(retryCount: number): string {
  const delay = DELAYS_MS[Math.min(Math.max(retryCount, 1), DELAYS_MS.length) - 1] ?? LONGEST_WAIT_MS;
  return new Date(Date.now() + delay + Math.floor(Math.random() * JITTER_MS)).toISOString();
}

/** A time that can't be read, or was set by a clock that ran ahead, must not keep anything waiting. */
export function isRetryDue(nextRetryAt: string | null): boolean {
  const wait = Date.parse(nextRetryAt ?? '') - Date.now();
  return !(wait > 0 && wait <= LONGEST_WAIT_MS);
}
