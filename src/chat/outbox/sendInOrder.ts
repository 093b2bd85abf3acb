import { getNetworkState } from '../../device/network';
import { isOffline } from '../../device/networkTypes';
import { type AuthSessionScope, isAuthSessionScopeCurrent } from '../../services/session/authScope';
import type { OutboxItem } from '../conversation/chatTypes';
import { isChatOpen } from '../conversation/openChats';
import { sendQueuedChatMessage } from './messageSender';
import { isOutboxItemOwnedBy } from './outboxOwner';
import { isDue, isOutboxRetryExhausted } from './outboxRetry';
import { loadQueuedChatMessages } from './outboxStore';
import { uploadQueuedPhoto } from './photoUpload';

/**
 * The message that is next: the oldest one that nobody gave up. What was written after it leaves after it, or it would
 * stand in the wrong place on both phones for good. Without an owner also what an earlier version left without one.
 */
export const nextToSend = (items: readonly OutboxItem[], owner?: string): OutboxItem | undefined =>
  items.find(
    (item) =>
      (owner === undefined || isOutboxItemOwnedBy(item, owner)) &&
      item.status !== 'failed' &&
      !isOutboxRetryExhausted(item),
  );

export const isReachable = (): Promise<boolean> =>
  getNetworkState().then(
    (state) => !isOffline(state),
    () => false,
  );

/**
 * Sends what waits in a conversation, one after the other, up to the first message whose time hasn't come. An open chat
 * and the background each work on their own side: when the chat opens or closes meanwhile, the other one goes on. The
 * background uploads photos beside it. "stop" when no other conversation needs to be tried.
 */
export async function sendInOrder(
  matchId: number,
  scope: AuthSessionScope,
  side: 'open chat' | 'background',
): Promise<'next_chat' | 'stop'> {
  const isOpenSide = side === 'open chat';
  for (;;) {
    // Read again each time: the member may have deleted or retried a message.
    const item = nextToSend(await loadQueuedChatMessages(matchId), isOpenSide ? undefined : scope.accountKey);
    if (!isAuthSessionScopeCurrent(scope)) return 'stop';
    if (isChatOpen(matchId) !== isOpenSide || !item || !isDue(item)) return 'next_chat';
    const needsUpload = item.status === 'uploading';
    if (needsUpload && !isOpenSide) return 'next_chat';

    const outcome = await (needsUpload ? uploadQueuedPhoto(matchId, item) : sendQueuedChatMessage(matchId, item));
    if (outcome === 'uploaded' || outcome === 'sent' || outcome === 'refused') continue;
    if (outcome === 'unreached' && !(await isReachable())) return 'stop';
    return isAuthSessionScopeCurrent(scope) ? 'next_chat' : 'stop';
  }
}
