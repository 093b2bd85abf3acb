import { quietly } from '../../device/localStore';
import { forgetNewestUpdate, getMatchSummary } from '../../people/matchesStore';
import { cancelChatImageUpload, deleteMessageRest } from '../../services/api/messagesApi';
import { inTurn } from '../../services/inTurn';
import { isRefusal } from '../../services/requests/apiErrors';
import { whileSameMember } from '../../services/session/sameMember';
import { updateQueuedChatMessages } from '../outbox/outboxStore';
import { getErrorStatus } from './chatErrors';
import { replaceLastWord } from './chatSummary';
import type { DisplayMessage } from './chatTypes';
import { beginChatWork, changeChatMessages, readChatMessages } from './conversations';
import { toTs } from './messageRules';
import {
  type Deletion,
  getHiddenMessageIds,
  getWithdrawnClientIds,
  hideMessage,
  loadUntoldDeletions,
  markDeletionTold,
  removeMessage,
  withdrawMessage,
} from './messagesStore';

/** Deletes a message for the member. Never rejects. */
export async function deleteMessage(matchId: number, messageId: number): Promise<void> {
  const work = beginChatWork(matchId);
  const message = readChatMessages(matchId).find(({ id }) => id === messageId);
  if (!work || !message) return;
  const { id, client_id, created_at } = message;
  // When that fails, it is gone from the screen, and after a restart it can be deleted again.
  quietly(() => {
    if (id > 0) hideMessage(matchId, id, created_at);
    else removeMessage(matchId, id);
    if (id < 0 && client_id) withdrawMessage(matchId, client_id);
  });
  changeChatMessages(work, (messages) => messages.filter((other) => other !== message));
  replaceLastWord(matchId, message, 'message_deleted');
  if (id > 0) return tellDeletion({ match_id: matchId, message_id: id, created_at }).catch(() => {});
  await updateQueuedChatMessages(matchId, (items) => {
    const item = items.find(({ localId }) => localId === id);
    if (item?.upload_id) void cancelChatImageUpload(item.upload_id).catch(() => {});
    return items.filter((other) => other !== item);
  });
}

/** Takes back what arrived at the service although the member had deleted it. */
export function withdrawArrived(matchId: number, copies: readonly DisplayMessage[]): void {
  const withdrawn = getWithdrawnClientIds(matchId);
  if (withdrawn.size === 0) return;
  const hidden = getHiddenMessageIds(matchId);
  for (const { id, sender, client_id, created_at } of copies) {
    if (sender !== 'me' || !client_id || !withdrawn.has(client_id) || hidden.has(id)) continue;
    hideMessage(matchId, id, created_at);
    void tellDeletion({ match_id: matchId, message_id: id, created_at }).catch(() => {});
  }
}

/** Rejects when the service didn't hear of it: then it waits on the phone. A refusal says that the message is gone. */
async function tellDeletion(deletion: Deletion): Promise<void> {
  const isSame = whileSameMember();
  await deleteMessageRest(deletion.match_id, deletion.message_id).catch((error: unknown) => {
    if (!isRefusal(error)) throw error;
  });
  if (!isSame()) return;
  markDeletionTold(deletion);
  const row = quietly(() => getMatchSummary(deletion.match_id));
  const toldAt = toTs(row?.last_message_at);
  const goneAt = toTs(deletion.created_at);
  if (!row || toldAt > goneAt) return;
  // A list that was asked for before has brought it back; the next one would bring only what is newer than that.
  if (toldAt === goneAt) quietly(forgetNewestUpdate);
  // The service knows what the row says now: what came right before the message may not be on this phone.
  replaceLastWord(deletion.match_id, deletion, 'message_deleted');
}

/** What the member deleted without network would be back on their next phone. Never rejects. */
export const tellWaitingDeletions = (): Promise<void> =>
  inTurn('untold deletions', async () => {
    const isSame = whileSameMember();
    for (const deletion of loadUntoldDeletions()) {
      if (!isSame()) return;
      await tellDeletion(deletion).catch((error: unknown) => {
        // One that the service fails on must not hold back the others.
        if (getErrorStatus(error) === null) throw error;
      });
    }
  }).catch(() => {});
