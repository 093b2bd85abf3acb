import { getErrorStatus, isNetworkIssue } from './chatErrors';
import { isRetryableChatImageFinalizeError } from './chatImageErrors';
import type { OutboxItem } from './chatTypes';
import { isOutboxItemOwnedBy } from './outboxOwner';

const RETRY_DELAYS_MS = [1000, 3000, 7000, 15_000];

type Retry = Required<Pick<OutboxItem, 'retry_count'>> & Pick<OutboxItem, 'next_retry_at'>;

/** After the last delay there is no next time: the item waits for the network to return, or for the member. */
export function getNextOutboxRetry({ retry_count = 0 }: Pick<OutboxItem, 'retry_count'>): Retry {
  const count = Math.max(retry_count, 0) + 1;
  const delay = RETRY_DELAYS_MS[count - 1];
  return { retry_count: count, next_retry_at: delay === undefined ? undefined : Date.now() + delay };
}

export const isOutboxRetryExhausted = ({ retry_count = 0 }: Pick<OutboxItem, 'retry_count'>): boolean =>
  retry_count > RETRY_DELAYS_MS.length;

/** A photo goes through an upload; a sticker is an image too, but its address is known. */
export const isUploadImage = ({ message_type, sticker_id }: OutboxItem): boolean =>
  message_type === 'image' && !sticker_id;

export const isDue = ({ next_retry_at }: Pick<OutboxItem, 'next_retry_at'>): boolean =>
  !next_retry_at || next_retry_at <= Date.now();

export const backgroundOutboxItemIsDue = (item: OutboxItem, owner: string): boolean =>
  isOutboxItemOwnedBy(item, owner) &&
  !isUploadImage(item) &&
  item.status === 'sending' &&
  !isOutboxRetryExhausted(item) &&
  isDue(item);

/** Only the open chat can upload a photo or replace an upload that lapsed; what was written after it waits too. */
export const isPendingBackgroundImage = (item: OutboxItem, owner: string): boolean =>
  isUploadImage(item) && item.status !== 'failed' && isOutboxItemOwnedBy(item, owner);

/** The item as if it had never been tried. */
export const withFreshRetries = (item: OutboxItem): OutboxItem => ({
  ...item,
  retry_count: 0,
  next_retry_at: undefined,
  updatedAt: Date.now(),
});

/** "unreached": no answer came; "busy": the service can't take it now; "refused": only the member can decide. */
export type SendFailure = 'unreached' | 'busy' | 'refused';

export function judgeSendFailure(error: unknown, { message_type }: OutboxItem, chatIsOpen: boolean): SendFailure {
  const status = getErrorStatus(error);
  if (status === null || isNetworkIssue(error)) return 'unreached';
  // In an open chat the member is there to retry a text that met a limit.
  const passes = chatIsOpen
    ? message_type === 'image' && isRetryableChatImageFinalizeError(error)
    : status === 408 || status === 429;
  return passes || status >= 500 ? 'busy' : 'refused';
}
