import { isJsonRecord } from '../jsonRecord';
import { isInactiveUserDetail } from '../session/authRefusals';
import { getErrorMessage, getResponseDetail, TIMED_OUT, UNREACHABLE } from './errorText';

/** The service refused a call, or its reply can't be read. The message can be shown as it stands. */
export class ApiError extends Error {
  /** The status of a refusal; none when no answer came. */
  readonly status: number | undefined;
  /** The service's own words; empty when there are none to show. */
  readonly detail: string;

  constructor(message: string, status?: number, detail = '') {
    super(message);
    this.status = status;
    this.detail = detail;
  }
}

const PASSING_STATUSES = [401, 408, 425, 429];

/** The service takes nothing from the account for now; the call itself has not been judged. */
export const isForInactiveAccount = (error: unknown): boolean =>
  error instanceof ApiError && error.status === 403 && isInactiveUserDetail(error.detail);

/** No word of the service itself: a gateway says so when the answer is lost behind it. */
export const isUnclear = (status: number): boolean => status >= 500 || status === 408;

/**
 * The service has answered that it didn't take a call, be it only for now: nothing has changed there. After any other
 * failure, 408 among them, it may be only the answer that was lost.
 */
export const isNotTaken = (error: unknown): error is ApiError & { status: number } =>
  error instanceof ApiError && error.status !== undefined && !isUnclear(error.status);

/** The service has judged a call and wants none of it: the same call would fare no better later. */
export const isRefusal = (error: unknown): boolean =>
  isNotTaken(error) && !PASSING_STATUSES.includes(error.status) && !isForInactiveAccount(error);

/** No answer came to a photo's last step: it may be in the profile, so its file must not be sent anew. */
export class UnsettledUploadError extends Error {}

/** The member took the photo out before its last step, which was therefore never taken. */
export class WithdrawnUploadError extends Error {
  override readonly message = 'The photo was removed.';
}

/** What a call says when it fails. */
export interface FailureText {
  /** Said when the service has no words for it, and when its reply can't be read. */
  fallback: string;
  words?: (response: Response) => Promise<string>;
}

export const fixedText = (fallback: string): FailureText => ({ fallback });
export const detailOr = (fallback: string): FailureText => ({ fallback, words: getResponseDetail });
/** The service's text as it was sent. */
export const rawDetailOr = (fallback: string): FailureText => ({
  fallback,
  words: (response) => getRawDetail(response),
});

export async function getRawDetail(response: Response, notJson = ''): Promise<string> {
  try {
    const body: unknown = await response.clone().json();
    const detail = isJsonRecord(body) ? body.detail : null;
    return typeof detail === 'string' && detail.trim() ? detail : '';
  } catch {
    return notJson;
  }
}

export async function toApiError(response: Response, { fallback, words }: FailureText): Promise<ApiError> {
  const message = (await words?.(response)) || fallback;
  return new ApiError(message, response.status, await getResponseDetail(response));
}

/** Lets the removal of something pass that is gone already. */
export function ignoreNotFound(error: unknown): void {
  if (!(error instanceof ApiError && error.status === 404)) throw error;
}

const TRANSPORT_TEXTS = [UNREACHABLE, TIMED_OUT].map((text) => text.toLowerCase());

/** Tells that it is an image which didn't get through, and not only that the server is out of reach. */
function toImageError(error: unknown, fallback: string): Error {
  const message = getErrorMessage(error);
  const words = message.trim().toLowerCase();
  if (!words || TRANSPORT_TEXTS.includes(words)) return new Error(fallback);
  return error instanceof Error ? error : new Error(message);
}

const PHOTO_TEXTS = {
  upload: 'Cannot upload photo right now. Check your connection and try again.',
  update: 'Cannot update your photos right now. Check your connection and try again.',
  delete: 'Cannot delete photo right now. Check your connection and try again.',
};

const CHAT_IMAGE_TEXTS = {
  upload: 'Cannot send image right now. Check your connection and try again.',
  delete: 'Cannot clean up the image right now. Check your connection and try again.',
};

export type PhotoAction = keyof typeof PHOTO_TEXTS;

export function toPhotoError(error: unknown, action: PhotoAction): Error {
  return getErrorMessage(error).toLowerCase().includes('photo update already in progress')
    ? new Error('Another photo update is still finishing. Please try again in a moment.')
    : toImageError(error, PHOTO_TEXTS[action]);
}

export const toChatImageError = (error: unknown, action: keyof typeof CHAT_IMAGE_TEXTS): Error =>
  toImageError(error, CHAT_IMAGE_TEXTS[action]);
