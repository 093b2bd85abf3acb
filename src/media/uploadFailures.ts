import { ApiError, isRefusal, UnsettledUploadError } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';

export const normalizeProfilePhotoUploadErrorMessage = (error: unknown): string =>
  getErrorMessage(error).trim() || 'Cannot upload photo right now. Check your connection and try again.';

export const saysOneOf = (error: unknown, texts: readonly string[]): boolean => {
  const message = normalizeProfilePhotoUploadErrorMessage(error).toLowerCase();
  return texts.some((text) => message.includes(text));
};

/** Of an upload's last step: the service hasn't said that there is no photo, so one that must go may be there. */
export const mayHaveMadePhoto = (error: unknown): boolean =>
  error instanceof UnsettledUploadError || (error instanceof ApiError && !isRefusal(error));

export const isPhotoLimitUploadError = (error: unknown): boolean => saysOneOf(error, ['photo limit reached']);

/** Whether every further try would end in the same way. */
export const isPermanentProfilePhotoUploadError = (error: unknown): boolean =>
  saysOneOf(error, [
    'photo limit reached',
    'unsupported file type',
    'file too large',
    'empty file',
    'only https urls',
    'approved livoza storage domains',
    'photo registration failed',
    'cannot convert heic/heif image',
    'cannot prepare image',
  ]);

/** Whether the storage is out of reach for now, so that the service itself should take the file. */
export const callsForUploadThroughService = (error: unknown): boolean =>
  saysOneOf(error, [
    'failed to create upload session',
    'upload session failed',
    'upload session rejected',
    'supabase storage is not configured',
    'cannot reach',
    'timed out',
  ]);
