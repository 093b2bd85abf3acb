import { getServiceNow } from '../../services/serviceClock';
import { type ChatPartner, tellLists, tellUnsentWord, toLastWord } from '../conversation/chatSummary';
import type { DisplayMessage, OutboxItem } from '../conversation/chatTypes';
import { beginChatWork, changeChatMessages, readChatMessages } from '../conversation/conversations';
import { timeBelow } from '../conversation/messageRules';
import { isChatOpen } from '../conversation/openChats';
import { loadQueuedChatMessages, updateQueuedChatMessages } from './outboxStore';
import { type SendExtras, toOutboxItem, withQueuedMessages } from './queuedMessages';

export type OwnMessageDraft = Pick<DisplayMessage, 'body'> &
  Partial<
    Pick<DisplayMessage, 'message_type' | 'media_width' | 'media_height' | 'reply_to_id' | 'reply_preview'> & SendExtras
  >;

const READ_AGAIN_MS = 2000;

/** Lower than any other, so that no message takes an unsent one's place, even when the phone's clock went back. */
const newLocalId = (shown: readonly DisplayMessage[]): number =>
  shown.reduce((lowest, { id }) => Math.min(lowest, id - 1), -Date.now() * 1000);

const newClientId = (matchId: number): string =>
  `local-${matchId}-${Date.now()}-${Math.random().toString(36).slice(2, 10)}`;

/**
 * Shows an own message at once and queues it. Resolves when the queue is on the disk, with the item to send or upload;
 * null when nobody is signed in or the conversation has ended.
 */
export async function queueOwnMessage(
  matchId: number,
  { opener_id, sticker_id, mime_type, ...draft }: OwnMessageDraft,
  partner?: ChatPartner,
): Promise<OutboxItem | null> {
  const work = beginChatWork(matchId);
  const shown = readChatMessages(matchId);
  const createdAt = timeBelow(shown.at(-1)?.created_at, getServiceNow());
  const message = {
    media_width: null,
    media_height: null,
    message_type: 'text',
    ...draft,
    id: newLocalId(shown),
    client_id: newClientId(matchId),
    sender: 'me' as const,
    delivered_at: null,
    read_at: null,
    created_at: createdAt,
    pending: true,
    failed: false,
    queued: true,
  };
  if (!work || !changeChatMessages(work, (messages) => [...messages, message])) return null;

  const item = toOutboxItem(message, work.scope.accountKey, {
    opener_id,
    sticker_id,
    mime_type,
    reply_to_client_id: shown.find(({ id }) => id < 0 && id === draft.reply_to_id)?.client_id,
  });
  const queued = updateQueuedChatMessages(matchId, (items) => [...items, item]);
  tellLists(matchId, { type: 'message_local', ...toLastWord(message) }, partner);
  await queued;
  return item;
}

/** Brings the messages of a chat in step with what waits in the outbox. */
export async function showQueuedMessages(matchId: number): Promise<void> {
  const work = beginChatWork(matchId);
  if (!work) return;
  // A message written while the outbox is being read is in neither, and all is well with it.
  const unsent = new Set(readChatMessages(matchId).map(({ id }) => id));
  const items = await loadQueuedChatMessages(matchId).catch(() => null);
  if (items) {
    changeChatMessages(work, (messages) => withQueuedMessages(messages, items, unsent));
    tellUnsentWord(matchId);
  }
  // Without the queue nobody can say which messages nothing stands behind.
  else if (isChatOpen(matchId)) setTimeout(() => void showQueuedMessages(matchId), READ_AGAIN_MS);
}
