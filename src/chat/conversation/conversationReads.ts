import { quietly } from '../../device/localStore';
import { getMatchSummary } from '../../people/matchesStore';
import type { MatchSummaryPatch } from '../../services/api/matchesApi';
import { markRead } from '../../services/api/messagesApi';
import { inTurn } from '../../services/inTurn';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { isRefusal } from '../../services/requests/apiErrors';
import { whileSameMember } from '../../services/session/sameMember';
import { getErrorStatus } from './chatErrors';
import { tellLists } from './chatSummary';
import type { DisplayMessage } from './chatTypes';
import { takePage } from './conversationPages';
import {
  beginChatWork,
  type ChatWork,
  changeChatMessages,
  getHeldMessages,
  isChatWorkCurrent,
  readChatMessages,
} from './conversations';
import { toTs } from './messageRules';
import { listUntoldReads, loadUntoldReads, markReadsTold, noteReads } from './messagesStore';
import { shouldApplyConversationReadReceipt } from './socketMessage';

const isUnseen = ({ sender, read_at }: DisplayMessage): boolean => sender === 'them' && !read_at;

/** Chats whose reads the disk refused: they are told while the app lives. */
const unsavedReads = new Set<number>();
/** Chats with untold reads in which the service has given something unseen: it hears of all once that is read, too. */
const waitingForReader = new Set<number>();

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
  waitingForReader.delete(matchId);
  // Others that the list counts may have yet to come.
  tellUnread(matchId, withoutReads(findRow(matchId), unseen.size).unread);
}

/** Tells the lists how many messages of the conversation the member hasn't seen. */
function tellUnread(matchId: number, unread: number): void {
  tellLists(matchId, { type: 'messages_seen', unread });
  emitMatchmakingEvent({ type: 'unread_changed', matchId });
}

/**
 * Tells the service that the member has read the conversation, if they have. To be called while the phone has all of it.
 * Rejects when the service didn't hear of it.
 */
export async function tellConversationSeen(matchId: number): Promise<void> {
  const work = beginChatWork(matchId);
  const isUntold = unsavedReads.has(matchId) || quietly(() => loadUntoldReads(matchId))?.length;
  if (work && isUntold && countUnseen(matchId) === 0) await tellRead(work);
}

const findRow = (matchId: number) => quietly(() => getMatchSummary(matchId)) ?? { match_id: matchId, unread: 0 };

export const countUnseen = (matchId: number): number => readChatMessages(matchId).filter(isUnseen).length;

/** Whether the last message that a list tells of has yet to come. */
const lacksLast = ({ match_id, last_message_at }: MatchSummaryPatch): boolean =>
  toTs(last_message_at) > toTs(readChatMessages(match_id).at(-1)?.created_at);

/**
 * A row of the service without messages that were read here. It may not count these any more, as it has heard of them
 * after all, or they were deleted: what the member hasn't seen keeps a mark all the same.
 */
export function withoutReads<Row extends MatchSummaryPatch>(row: Row, read = 0): Row {
  if (!read || !row.unread) return row;
  const least = Math.max(countUnseen(row.match_id), Number(lacksLast(row)));
  return { ...row, unread: Math.max(row.unread - read, Math.min(row.unread, least)) };
}

/** The service counts only what the member hasn't seen: it has heard of their reads, from another phone. */
export function dropToldReads({ match_id: matchId, unread = Infinity }: MatchSummaryPatch): void {
  if (unread > countUnseen(matchId)) return;
  quietly(() => {
    markReadsTold(matchId, loadUntoldReads(matchId));
    // Only now: with a full disk, the refresh that follows would bring it here again, and so on for ever.
    emitMatchmakingEvent({ type: 'unread_changed', matchId });
  });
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
  // Also when the number stays: a list that is on its way may still count them.
  tellUnread(matchId, findRow(matchId).unread);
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
 * it hears of all when the member opens the chat. Such a message may stand before an own one that was sent late, so the
 * news since the last one wouldn't tell.
 */
async function tellWaitingRead(work: ChatWork): Promise<void> {
  const { matchId } = work;
  const page = waitingForReader.has(matchId) ? null : await takePage(work);
  if (!page) return;
  if (countUnseen(matchId) === 0) return tellRead(work);
  waitingForReader.add(matchId);
  // The others it has heard of after all, or they were deleted.
  const counted = new Set(page.messages.flatMap(({ id, read_at }) => (read_at ? [] : [id])));
  markReadsTold(
    matchId,
    loadUntoldReads(matchId).filter((id) => !counted.has(id)),
  );
  tellUnread(matchId, countUnseen(matchId));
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
