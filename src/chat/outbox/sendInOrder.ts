import { getNetworkState } from '../../device/network';
import { isOffline } from '../../device/networkTypes';
import { type AuthSessionScope, isAuthSessionScopeCurrent } from '../../services/session/authScope';
import type { OutboxItem } from '../conversation/chatTypes';
import { isChatOpen } from '../conversation/openChats';
import { sendQueuedChatMessage } from './messageSender';
import { isOutboxItemOwnedBy } from './outboxOwner';
import { isDue, isOutboxRetryExhausted } from './outboxRetry';
import { loadQueuedChatMessages } from './outboxStore';

/** Whether a message still waits: it was neither refused nor given up. */
const isWaiting = (item: OutboxItem): boolean => item.status !== 'failed' && !isOutboxRetryExhausted(item);

/** What a closed chat sends next: the oldest message, be it a photo, which holds back all that was written after it. */
export const nextInBackground = (items: readonly OutboxItem[], owner: string): OutboxItem | undefined =>
  items.find((item) => isOutboxItemOwnedBy(item, owner) && isWaiting(item));

/**
 * Of an open chat: the oldest message that is ready. "I am downstairs" doesn't wait for the photo before it; only what
 * answers the photo does, or it would arrive without its quote. Also what an earlier version left without an owner.
 */
export function nextInOpenChat(items: readonly OutboxItem[]): OutboxItem | undefined {
  const notReady = new Set<string | null | undefined>();
  return items.filter(isWaiting).find(({ clientId, status, reply_to_client_id }) => {
    const isReady = status !== 'uploading' && !notReady.has(reply_to_client_id);
    if (!isReady) notReady.add(clientId);
    return isReady;
  });
}

/** Photos are uploaded in their order, too. */
export const nextPhoto = (items: readonly OutboxItem[]): OutboxItem | undefined =>
  items.find((item) => item.status === 'uploading' && isWaiting(item));

export const isReachable = (): Promise<boolean> =>
  getNetworkState().then(
    (state) => !isOffline(state),
    () => false,
  );

export type ChatSide = 'open chat' | 'background';

/**
 * Sends what is ready in a conversation, one after the other, up to the first message whose time hasn't come: what was
 * written after it would stand in the wrong place on both phones for good. Photos are uploaded beside it. An open chat
 * and the background each work on their own side: when the chat opens or closes meanwhile, the other one goes on.
 * "stop" when no other conversation needs to be tried.
 */
export async function sendInOrder(
  matchId: number,
  scope: AuthSessionScope,
  side: ChatSide,
): Promise<'next_chat' | 'stop'> {
  const isOpenSide = side === 'open chat';
  for (;;) {
    // Read again each time: the member may have deleted or retried a message.
    const items = await loadQueuedChatMessages(matchId);
    const item = isOpenSide ? nextInOpenChat(items) : nextInBackground(items, scope.accountKey);
    if (!isAuthSessionScopeCurrent(scope)) return 'stop';
    const isReady = item && item.status !== 'uploading' && isDue(item);
    if (!isReady || isChatOpen(matchId) !== isOpenSide) return 'next_chat';

    const outcome = await sendQueuedChatMessage(matchId, item);
    if (outcome === 'sent' || outcome === 'refused') continue;
    if (outcome === 'unreached' && !(await isReachable())) return 'stop';
    return isAuthSessionScopeCurrent(scope) ? 'next_chat' : 'stop';
  }
}
