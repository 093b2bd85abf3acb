import { getSteadyTime } from '../../device/steadyClock';
import { noteAnswerTime } from '../serviceClock';
import { getApiBaseUrl } from './apiOrigin';
import { TIMED_OUT } from './errorText';

export const API_TIMEOUT_MS = 15_000;

export interface RequestFields {
  method?: string;
  headers?: Readonly<Record<string, string>>;
  /** A JSON text, or a form. */
  body?: string | FormData;
}

/** Otherwise Android writes each answer to a file of its own, where it outlives the sign-out. */
const LEAVE_NO_COPY = { 'Cache-Control': 'no-store' };

export class RequestTimeout extends Error {
  constructor() {
    super(TIMED_OUT);
  }
}

/**
 * Gives a whole reply or fails: one that stops half-way ends with the attempt, too. A caller with a signal and no
 * time-out decides alone when that is.
 */
export async function fetchApiAttempt(
  path: string,
  request: RequestFields,
  signal: AbortSignal | null,
  timeoutMs?: number,
): Promise<Response> {
  const attempt = new AbortController();
  const abort = () => attempt.abort();
  if (signal?.aborted) abort();
  signal?.addEventListener('abort', abort, { once: true });
  const limit = timeoutMs ?? (signal ? null : API_TIMEOUT_MS);
  const timer = limit === null ? undefined : setTimeout(abort, limit);
  try {
    const headers = { ...request.headers, ...LEAVE_NO_COPY };
    const askedAt = getSteadyTime();
    const response = await fetch(`${getApiBaseUrl()}${path}`, { ...request, headers, signal: attempt.signal });
    noteAnswerTime(response.headers.get('Date'), askedAt);
    return new Response((await response.text()) || null, response);
  } catch (error) {
    // The platforms word an abort differently, and some like a lost network.
    throw attempt.signal.aborted ? new RequestTimeout() : error;
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}
