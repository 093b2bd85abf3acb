import { cancelChatImageUpload, deleteMessageRest } from '../../services/api/messagesApi';
import { updateQueuedChatMessages } from '../outbox/outboxStore';
import type { DisplayMessage } from './chatTypes';
import { beginChatWork, changeChatMessages, readChatMessages } from './conversations';
import { hideMessage, removeMessage } from './messagesStore';

/** Client ids of messages that were deleted before they were sent: an attempt under way may still arrive. */
const withdrawn = new Set<string>();

/** Deletes a message for the member. Never rejects. */
export async function deleteMessage(matchId: number, messageId: number): Promise<void> {
  const work = beginChatWork(matchId);
  const message = readChatMessages(matchId).find(({ id }) => id === messageId);
  if (!work || !message) return;
  const { id, client_id } = message;
  if (id < 0 && client_id) withdrawn.add(client_id);
  try {
    if (id > 0) hideMessage(matchId, id);
    else removeMessage(matchId, id);
  } catch {
    // It is gone from the screen, and after a restart it can be deleted again.
  }
  changeChatMessages(work, (messages) => messages.filter((other) => other !== message));
  if (id > 0) return deleteMessageRest(matchId, id).catch(() => {});
  await updateQueuedChatMessages(matchId, (items) => {
    const item = items.find(({ localId }) => localId === id);
    if (item?.upload_id) void cancelChatImageUpload(item.upload_id).catch(() => {});
    return items.filter((other) => other !== item);
  });
}

/** Takes back what arrived at the service although the member had deleted it. */
export function withdrawArrived(matchId: number, copies: readonly DisplayMessage[]): void {
  for (const { id, sender, client_id } of copies) {
    if (sender !== 'me' || !client_id || !withdrawn.delete(client_id)) continue;
    hideMessage(matchId, id);
    void deleteMessageRest(matchId, id).catch(() => {});
  }
}
