import { ApiError } from '../../services/requests/apiErrors';
import { isChatImageStoragePendingError, isRetryableChatImageFinalizeError } from './chatImageErrors';

test.each([
  { thrown: new Error('Upload not found in storage yet'), pending: true, retryable: true },
  { thrown: 'Upload metadata unavailable', pending: true, retryable: true },
  { thrown: { message: 'upload metadata unavailable' }, pending: true, retryable: true },
  { thrown: { status: 425 }, pending: false, retryable: true },
  { thrown: new ApiError('Too large', 413), pending: false, retryable: false },
  { thrown: Object.create(null), pending: false, retryable: false },
  { thrown: Symbol('odd'), pending: false, retryable: false },
  { thrown: undefined, pending: false, retryable: false },
])('whatever is thrown has an answer (case %#)', ({ thrown, pending, retryable }) => {
  expect(isChatImageStoragePendingError(thrown)).toBe(pending);
  expect(isRetryableChatImageFinalizeError(thrown)).toBe(retryable);
});
