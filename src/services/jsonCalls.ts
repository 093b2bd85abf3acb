/*
 * Makes service calls and turns their replies into parsed JSON or an Error with a text. Both kinds
 * of call end in readJson, which prefers the reply's own detail to the given failure text.
 */
import { dedupeRequest } from './apiCache';
import { sessionAccountKey } from './authScope';
import { getResponseDetail, normalizeTransportError } from './errorText';
import { type AuthFetchInit, authFetch } from './requestRoad';
import { getSessionRaw } from './sessionStore';

export const DAILY_UNAVAILABLE = 'Daily introductions are unavailable right now.';
const DAILY_SIGNED_OUT = 'Unable to load Daily without a signed-in account.';

/** A Daily call, bound to the account that is signed in when it begins. */
export async function dailyJson(path: string, init: AuthFetchInit = {}, accountKey?: string): Promise<unknown> {
  // An empty accountKey also falls back to the account of the stored session.
  const accountScope = accountKey || sessionAccountKey(await getSessionRaw());
  if (!accountScope) throw new Error(DAILY_SIGNED_OUT);
  // accountScope comes after the spread, so one inside init can't replace the account chosen here.
  const response = await authFetch(path, { ...init, accountScope });
  return readJson(response, DAILY_UNAVAILABLE);
}

/** A read that all who ask for it at the same time share. */
export const dedupedGetJson = (path: string, fallback: string, parseFallback = fallback): Promise<unknown> =>
  dedupeRequest(path, 'GET', async () => {
    // A rejected call is reworded with fallback; a reply that did arrive is judged by readJson
    // with parseFallback.
    const response = await authFetch(path).catch((error: unknown) => {
      throw normalizeTransportError(error, fallback);
    });
    return readJson(response, parseFallback);
  });

async function readJson(response: Response, failure: string): Promise<unknown> {
  if (!response.ok) throw new Error((await getResponseDetail(response)) || failure);
  // A successful status with a body that isn't JSON fails with the same text.
  return response.json().catch(() => {
    throw new Error(failure);
  });
}
