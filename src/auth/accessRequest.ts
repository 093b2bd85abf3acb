import { getApiBaseUrl } from '../services/apiOrigin';
import { getResponseAuthError } from './authMessages';

/** A call of a member who can't sign in: it carries no token, and takes as long as the network does. */
export async function askForAccess(path: string, init: RequestInit, refusal: string): Promise<Response> {
  const response = await fetch(`${getApiBaseUrl()}${path}`, init);
  if (response.ok) return response;
  const body: unknown = await response.json().catch(() => null);
  throw new Error(getResponseAuthError(body, refusal));
}
