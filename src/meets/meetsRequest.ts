import { ApiError } from '../services/requests/apiErrors';
import { type Reader, recordOrEmpty, textOrEmpty } from '../services/requests/replyShapes';
import { type AuthFetchInit, authFetch } from '../services/requests/requestRoad';
import { readReply } from '../services/requests/serviceCalls';
import { isJsonRecord } from '../services/session/session';

/** The service refused a call about events. The message can be shown as it stands. */
export class MeetApiError extends ApiError {
  override readonly name = 'MeetApiError';
  /** The refusal's body; null when it had none to read. */
  readonly payload: unknown;

  constructor(message: string, status: number, payload: unknown = null) {
    super(message, status);
    this.payload = payload;
  }
}

function responseError(status: number, body: unknown, fallback: string): MeetApiError {
  const { detail, message } = recordOrEmpty(body);
  const words = (value: unknown) => textOrEmpty(value).trim();
  const field = (value: unknown, name: string) => words(recordOrEmpty(value)[name]);
  const told = Array.isArray(detail)
    ? detail
        .map((entry) => field(entry, 'msg'))
        .filter(Boolean)
        .join(' ')
    : isJsonRecord(detail) && (typeof detail.msg === 'string' || typeof detail.message === 'string')
      ? words(detail.msg ?? detail.message)
      : words(detail) || words(message);
  return new MeetApiError(told || fallback, status, isJsonRecord(body) ? body : null);
}

interface MeetCall<Reply> {
  /** The account for which the screen works: another one's sign-in refuses the call. */
  owner: string;
  method?: 'POST' | 'DELETE';
  body?: object;
  timeoutMs?: number;
  fallback: string;
  read: Reader<Reply>;
}

/** For the account alone for which the screen works. */
export async function askAboutMeets<Reply>(path: string, call: MeetCall<Reply>): Promise<Reply> {
  const request: AuthFetchInit = { method: call.method ?? 'GET', accountScope: call.owner, timeoutMs: call.timeoutMs };
  if (call.body) request.body = JSON.stringify(call.body);
  const response = await authFetch(path, request);
  const body: unknown = await response.json().catch(() => undefined);
  if (!response.ok) throw responseError(response.status, body, call.fallback);
  return readReply(body, call.read, call.fallback);
}
