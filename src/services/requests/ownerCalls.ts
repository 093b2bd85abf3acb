import type { ApiError } from './apiErrors';
import type { Reader } from './replyShapes';
import { type AuthFetchInit, authFetch } from './requestRoad';
import { readReply } from './serviceCalls';

export interface OwnerCall<Reply> {
  /** The account for which the screen works: another one's sign-in refuses the call. Empty for whoever is signed in. */
  owner: string;
  method?: 'POST' | 'DELETE';
  body?: object;
  timeoutMs?: number;
  /** Said when the service has no words for a refusal, and when its reply can't be read. */
  fallback: string;
  read: Reader<Reply>;
}

/** What a refusal becomes that tells more than words. */
type RefusalReader = (status: number, body: unknown, fallback: string) => ApiError;

export async function askForOwner<Reply>(
  path: string,
  { owner, method, body, timeoutMs, fallback, read }: OwnerCall<Reply>,
  toError: RefusalReader,
): Promise<Reply> {
  const request: AuthFetchInit = { method: method ?? 'GET', accountScope: owner, timeoutMs };
  if (body) request.body = JSON.stringify(body);
  const response = await authFetch(path, request);
  const reply: unknown = await response.json().catch(() => undefined);
  if (!response.ok) throw toError(response.status, reply, fallback);
  return readReply(reply, read, fallback);
}
