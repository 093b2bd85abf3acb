import { fetchApiAttempt, type RequestFields } from '../services/requests/apiAttempt';
import { getResponseAuthError } from './authMessages';

/** How long a form waits: a slow network may still get through, and a stalled one gives the form back. */
export const ACCESS_TIMEOUT_MS = 30_000;

export interface AccessRequest extends RequestFields {
  timeoutMs?: number;
  signal?: AbortSignal;
}

/** A call of a member who can't sign in: it carries no token. */
export async function askForAccess(
  path: string,
  { signal, timeoutMs, ...request }: AccessRequest,
  refusal: string,
): Promise<Response> {
  const response = await fetchApiAttempt(path, request, signal ?? null, timeoutMs);
  if (response.ok) return response;
  const body: unknown = await response.json().catch(() => null);
  throw new Error(getResponseAuthError(body, refusal));
}
