import { flushOpenChat, flushQueuedChatMessagesInBackground } from '../outbox/outboxFlush';
import { withFreshRetries } from '../outbox/outboxRetry';
import { updateQueuedChatMessages } from '../outbox/outboxStore';
import { type OwnMessageDraft, queueOwnMessage, showQueuedMessages } from '../outbox/ownMessages';
import { toOutboxItem } from '../outbox/queuedMessages';
import { type ChatPartner, patchUnsentMessage } from './chatSummary';
import type { DisplayMessage } from './chatTypes';
import { beginChatWork, readChatMessages } from './conversations';
import { type LiveMessage, markChatMounted } from './openChats';

/**
 * While it is open, a chat sends its own queue, photos included, and hears of each live message. Gives the function that
 * closes it.
 */
export function openChat(matchId: number, onLiveMessage?: (live: LiveMessage) => void): () => void {
  const unmark = markChatMounted(matchId, onLiveMessage);
  void showQueuedMessages(matchId).then(() => flushOpenChat(matchId));
  return () => {
    unmark();
    void flushQueuedChatMessagesInBackground();
  };
}

/** Shows the message at once, resolves when it is safe in the queue, and sends it when its turn comes. */
export async function sendOwnMessage(matchId: number, draft: OwnMessageDraft, partner?: ChatPartner): Promise<void> {
  if (await queueOwnMessage(matchId, draft, partner)) void flushOpenChat(matchId);
}

/** Tries a failed message again, also one whose place in the queue was lost. */
export async function retryOwnMessage(matchId: number, clientId: string): Promise<void> {
  const work = beginChatWork(matchId);
  const isWanted = (message: DisplayMessage): message is DisplayMessage & { client_id: string } =>
    message.sender === 'me' && message.client_id === clientId && message.id < 0;
  const message = readChatMessages(matchId).find(isWanted);
  if (!work || !message) return;
  patchUnsentMessage(work, clientId, { pending: true, failed: false, queued: true });
  const anew = toOutboxItem(message, work.scope.accountKey);
  await updateQueuedChatMessages(matchId, (items) => {
    const queued = items.find((item) => item.clientId === clientId);
    if (!queued) return [...items, anew];
    const afterRefusal = queued.upload_id ? 'sending' : anew.status;
    // An upload that gave up goes on: its session is open, but the photo isn't in it.
    const status = queued.status === 'failed' ? afterRefusal : queued.status;
    return items.map((item) => (item === queued ? { ...withFreshRetries(item), status } : item));
  });
  void flushOpenChat(matchId);
}
