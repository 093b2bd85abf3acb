import { quietly } from '../../device/localStore';
import { markRead } from '../../services/api/messagesApi';
import { inTurn } from '../../services/inTurn';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { isRefusal } from '../../services/requests/apiErrors';
import { whileSameMember } from '../../services/session/sameMember';
import { getErrorStatus } from './chatErrors';
import { patchMatchSummary } from './chatSummary';
import type { DisplayMessage } from './chatTypes';
import { takeNews } from './conversationPages';
import {
  beginChatWork,
  type ChatWork,
  changeChatMessages,
  getHeldMessages,
  isChatWorkCurrent,
  readChatMessages,
} from './conversations';
import { listUntoldReads, loadUntoldReads, markReadsTold, noteReads } from './messagesStore';
import { shouldApplyConversationReadReceipt } from './socketMessage';

const isUnseen = ({ sender, read_at }: DisplayMessage): boolean => sender === 'them' && !read_at;

/** Chats whose reads the disk refused: they are told while the app lives. */
const unsavedReads = new Set<number>();

/** The member sees what the phone has of the conversation, which counts as read from then on. */
export function noteConversationSeen(matchId: number): void {
  const work = beginChatWork(matchId);
  const unseen = new Set(getHeldMessages(matchId)?.flatMap((message) => (isUnseen(message) ? [message.id] : [])));
  if (!work || unseen.size === 0) return;
  try {
    noteReads(matchId, unseen);
  } catch {
    unsavedReads.add(matchId);
  }
  const seenAt = new Date().toISOString();
  changeChatMessages(work, (messages) =>
    messages.map((message) =>
      unseen.has(message.id) ? { ...message, read_at: seenAt, delivered_at: message.delivered_at ?? seenAt } : message,
    ),
  );
  patchMatchSummary(matchId, { unread: 0 });
  emitMatchmakingEvent({ type: 'unread_changed', matchId });
}

/** Tells the service that the member has read the conversation. Rejects when it didn't hear of it. */
export async function tellConversationSeen(matchId: number): Promise<void> {
  const work = beginChatWork(matchId);
  const isUntold = unsavedReads.has(matchId) || quietly(() => loadUntoldReads(matchId))?.length;
  if (work && isUntold) await tellRead(work);
}

async function tellRead(work: ChatWork): Promise<void> {
  const { matchId } = work;
  const told = quietly(() => loadUntoldReads(matchId)) ?? [];
  await markRead(matchId).catch((error: unknown) => {
    if (!isRefusal(error)) throw error;
  });
  if (!isChatWorkCurrent(work)) return;
  unsavedReads.delete(matchId);
  quietly(() => markReadsTold(matchId, told));
  emitMatchmakingEvent({ type: 'unread_changed', matchId });
}

/** What was read without a network, also in chats that are closed by now. Never rejects. */
export const tellWaitingReads = (): Promise<void> =>
  inTurn('untold reads', async () => {
    const isSame = whileSameMember();
    for (const { match_id } of listUntoldReads()) {
      const work = beginChatWork(match_id);
      if (!work || !isSame()) return;
      await tellWaitingRead(work).catch((error: unknown) => {
        // One that the service fails on must not hold back the others.
        if (getErrorStatus(error) === null) throw error;
      });
    }
  }).catch(() => {});

/**
 * The service only knows whole conversations as read. What came meanwhile would lose its mark before anybody saw it: then
 * it hears of all when the member opens the chat.
 */
async function tellWaitingRead(work: ChatWork): Promise<void> {
  const { matchId } = work;
  await takeNews(work);
  if (!isChatWorkCurrent(work)) return;
  if (!readChatMessages(matchId).some(isUnseen)) return tellRead(work);
  markReadsTold(matchId, loadUntoldReads(matchId));
  emitMatchmakingEvent({ type: 'unread_changed', matchId });
}

/** The other person has seen everything that was written up to this time. */
export function applyReadReceipt(matchId: number, readAt: string): void {
  const work = beginChatWork(matchId);
  if (!work || !getHeldMessages(matchId)) return;
  changeChatMessages(work, (messages) =>
    messages.map((message) =>
      shouldApplyConversationReadReceipt(message, readAt)
        ? { ...message, read_at: readAt, delivered_at: message.delivered_at ?? readAt }
        : message,
    ),
  );
}
