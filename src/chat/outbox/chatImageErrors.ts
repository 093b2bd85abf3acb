import { getErrorMessage } from '../../services/requests/errorText';
import { getErrorStatus } from '../conversation/chatErrors';

const says = (error: unknown, ...texts: string[]): boolean => {
  const message = getErrorMessage(error).toLowerCase();
  return texts.some((text) => message.includes(text));
};

export const isNoLongerPendingChatImageSessionError = (error: unknown): boolean => says(error, 'no longer pending');

/** The service has given up the upload that the photo was sent by. */
export const isExpiredChatImageSessionError = (error: unknown): boolean =>
  says(error, 'upload session expired', 'upload session not found') || isNoLongerPendingChatImageSessionError(error);

/** The file may still be on its way inside the service. */
export const isChatImageStoragePendingError = (error: unknown): boolean =>
  says(error, 'not found in storage yet', 'upload metadata unavailable');

export function isRetryableChatImageFinalizeError(error: unknown): boolean {
  const status = getErrorStatus(error) ?? 0;
  return (
    status >= 500 ||
    [408, 409, 425, 429].includes(status) ||
    says(error, 'not found in storage yet', 'metadata unavailable')
  );
}
