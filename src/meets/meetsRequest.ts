import { isJsonRecord } from '../services/jsonRecord';
import { ApiError } from '../services/requests/apiErrors';
import { askForOwner, type OwnerCall } from '../services/requests/ownerCalls';
import { recordOrEmpty, textOrEmpty } from '../services/requests/replyShapes';

/** The service refused a call about events. The message can be shown as it stands. */
export class MeetApiError extends ApiError {
  override readonly name = 'MeetApiError';
  /** The refusal's body; null when it had none to read. */
  readonly payload: unknown;

  constructor(message: string, status: number, payload: unknown = null, detail = message) {
    super(message, status, detail);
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
      ? words(typeof detail.msg === 'string' ? detail.msg : detail.message)
      : words(detail) || words(message);
  return new MeetApiError(told || fallback, status, isJsonRecord(body) ? body : null, told);
}

export const askAboutMeets = <Reply>(path: string, call: OwnerCall<Reply>): Promise<Reply> =>
  askForOwner(path, call, responseError);
