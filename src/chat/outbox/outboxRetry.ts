import { isForInactiveAccount } from '../../services/requests/apiErrors';
import { getErrorStatus, isNetworkIssue } from '../conversation/chatErrors';
import type { OutboxItem } from '../conversation/chatTypes';
import { isRetryableChatImageFinalizeError } from './chatImageErrors';

const RETRY_DELAYS_MS = [1000, 3000, 7000, 15_000];
const LONGEST_DELAY_MS = 15_000;

type Retry = Required<Pick<OutboxItem, 'retry_count'>> & Pick<OutboxItem, 'next_retry_at'>;

/** After the last delay there is no next time: the item waits for the network to return, or for the member. */
export function getNextOutboxRetry({ retry_count = 0 }: Pick<OutboxItem, 'retry_count'>): Retry {
  const count = Math.max(retry_count, 0) + 1;
  const delay = RETRY_DELAYS_MS[count - 1];
  return { retry_count: count, next_retry_at: delay === undefined ? undefined : Date.now() + delay };
}

/**
 * The retry after a failed send. Only answers of the service use up the tries: a network that swallows everything says
 * nothing against this message, and giving it up would let later ones overtake it.
 */
export function getRetryAfter(failure: SendFailure | 'upload_again', item: OutboxItem): Partial<OutboxItem> {
  if (failure !== 'unreached') return getNextOutboxRetry(item);
  const unreached_count = (item.unreached_count ?? 0) + 1;
  const delay = RETRY_DELAYS_MS[unreached_count - 1] ?? LONGEST_DELAY_MS;
  return { unreached_count, next_retry_at: Date.now() + delay };
}

export const isOutboxRetryExhausted = ({ retry_count = 0 }: Pick<OutboxItem, 'retry_count'>): boolean =>
  retry_count > RETRY_DELAYS_MS.length;

/** A time further away than any delay was set by a clock that has been put right since. */
export const isDue = ({ next_retry_at = 0 }: Pick<OutboxItem, 'next_retry_at'>): boolean =>
  next_retry_at <= Date.now() || next_retry_at > Date.now() + LONGEST_DELAY_MS;

/** The item as if it had never been tried. */
export const withFreshRetries = (item: OutboxItem): OutboxItem => ({
  ...item,
  retry_count: 0,
  unreached_count: undefined,
  lost_uploads: undefined,
  next_retry_at: undefined,
  updatedAt: Date.now(),
});

/** "unreached": no answer came; "busy": the service can't take it now; "refused": only the member can decide. */
export type SendFailure = 'unreached' | 'busy' | 'refused';

export function judgeSendFailure(error: unknown, { message_type }: OutboxItem, chatIsOpen: boolean): SendFailure {
  const status = getErrorStatus(error);
  if (status === null || isNetworkIssue(error) || isForInactiveAccount(error)) return 'unreached';
  // In an open chat the member is there to retry a text that met a limit.
  const passes =
    (message_type === 'image' && isRetryableChatImageFinalizeError(error)) ||
    (!chatIsOpen && (status === 408 || status === 429));
  return passes || status >= 500 ? 'busy' : 'refused';
}
