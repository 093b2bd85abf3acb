import { quietly } from '../../device/localStore';
import { removeMatch } from '../../people/matchesStore';
import { fetchHistoryPage, type HistoryPage, type ServerChatMessage } from '../../services/api/messagesApi';
import type { JsonRecord } from '../../services/jsonRecord';
import { emitMatchmakingEvent, onMatchmakingEvent } from '../../services/matchmakingBus';
import { clearQueuedChatMessagesForMatch, removeQueuedChatMessages } from '../outbox/outboxStore';
import { replaceLastWord } from './chatSummary';
import type { DisplayMessage } from './chatTypes';
import { isConversationEndedError } from './conversationEnded';
import {
  beginChatWork,
  type ChatWork,
  changeChatMessages,
  dropAllConversations,
  endConversation,
  getHeldMessages,
  isChatWorkCurrent,
  markChatConversationActive,
  readChatMessages,
  releaseOlderMessages,
} from './conversations';
import { withdrawArrived } from './messageDeletion';
import { getLatestServerMessageId, getOldestServerMessageId, toDisplayMessage } from './messageRules';
import {
  clearMatchMessages,
  getHiddenMessageIds,
  noteHistoryGap,
  noteHistoryPage,
  removeMessages,
} from './messagesStore';
import { isChatOpen, tellOpenChats } from './openChats';
import { getKnownOwnUserId, readOwnUserId } from './ownUserId';
import { normalizeReactions } from './reactionRules';
import { isSameMessage, mergeChatMessages, normalizeChatSocketMessage, positiveInteger } from './socketMessage';

onMatchmakingEvent(({ type, matchId }) => {
  if (type === 'match_created' && matchId !== undefined) markChatConversationActive(matchId);
});

/**
 * One that comes by itself may lack its neighbours: while the phone was out of reach, others may have been written. What
 * lies between is still to be asked for.
 */
function noteApart(matchId: number, messages: readonly DisplayMessage[], copies: readonly DisplayMessage[]): void {
  const oldestId = getOldestServerMessageId(messages) ?? 0;
  for (const { id } of copies) {
    if (id < oldestId) quietly(() => noteHistoryGap(matchId, oldestId));
    // An open chat knows itself whether it has missed any.
    else if (!isChatOpen(matchId) && !messages.some((held) => held.id === id)) {
      quietly(() => noteHistoryGap(matchId, id));
    }
  }
}

/**
 * Every copy of the service comes in here, whether as a reply, a live frame or part of a page: it replaces the copies
 * that the conversation holds and takes the member's own messages out of the outbox.
 */
export function takeServiceMessages(work: ChatWork, copies: readonly DisplayMessage[], adjoin = false): number {
  const { matchId } = work;
  quietly(() => withdrawArrived(matchId, copies));
  const hidden = quietly(() => getHiddenMessageIds(matchId)) ?? new Set<number>();
  const shown = copies.filter(({ id }) => !hidden.has(id));
  const delivered = new Set(
    copies.flatMap(({ sender, client_id }) => (sender === 'me' && client_id ? [client_id] : [])),
  );
  const unsent = getHeldMessages(matchId)?.findLast(({ id, client_id }) => id < 0 && delivered.has(client_id ?? ''));
  const isTaken = changeChatMessages(work, (messages) => {
    if (!adjoin) noteApart(matchId, messages, shown);
    return mergeChatMessages(messages, shown);
  });
  if (!isTaken) return 0;
  if (delivered.size > 0) void removeQueuedChatMessages(matchId, delivered);
  if (unsent) replaceLastWord(matchId, unsent, 'message_sent');
  return shown.length;
}

const toMessages = (messages: readonly ServerChatMessage[], ownUserId: number): DisplayMessage[] =>
  messages.map((message) => toDisplayMessage(message, message.sender_id === ownUserId ? 'me' : 'them'));

/** News, which adjoin what the phone has, or a single message. */
export const takeServerMessages = (
  work: ChatWork,
  given: readonly ServerChatMessage[],
  ownUserId: number,
  adjoin = false,
): number => takeServiceMessages(work, toMessages(given, ownUserId), adjoin);

export interface HistoryAnswer extends HistoryPage {
  /** What the phone had when it asked: a later message may be missing from the answer. */
  known: readonly DisplayMessage[];
  /** The message before which the page ends; without it, the page is the newest. */
  beforeId?: number;
  /**
   * The phone has messages that are older than this short page. Only the page before this id tells whether they are
   * gone or the page was cut.
   */
  doubtedId: number | null;
}

/** The newest messages, or those before a given one. */
export async function askHistory(matchId: number, beforeId?: number): Promise<HistoryAnswer> {
  const known = readChatMessages(matchId);
  const page = await fetchHistoryPage(matchId, beforeId);
  const firstId = getOldestServerMessageId(page.messages) ?? beforeId ?? getLatestServerMessageId(known) + 1;
  const isProven = page.messages.length === 0 && beforeId !== undefined;
  const isDoubted = page.isLast && !isProven && known.some(({ id }) => id > 0 && id < firstId);
  return { ...page, isLast: page.isLast && !isDoubted, known, beforeId, doubtedId: isDoubted ? firstId : null };
}

/** What the phone had of a page's stretch and the service no longer gives, the member deleted on another phone. */
export function takeHistoryPage(work: ChatWork, answer: HistoryAnswer, ownUserId: number): number {
  const { matchId } = work;
  const { messages, isLast, isReadable, known, beforeId = Number.MAX_SAFE_INTEGER } = answer;
  // The chat was closed meanwhile, and the page's neighbours are no longer in memory.
  if ((getOldestServerMessageId(readChatMessages(matchId)) ?? 0) > beforeId) return 0;
  const given = new Set(messages.map(({ id }) => id));
  const firstId = isLast ? 1 : (answer.doubtedId ?? Math.min(beforeId, ...given));
  const isGone = ({ id }: DisplayMessage) => id >= firstId && id < beforeId && !given.has(id);
  const gone = new Set(isReadable ? known.filter(isGone).map(({ id }) => id) : []);
  quietly(() => noteHistoryPage(matchId, { firstId, beforeId, isLast }));
  if (gone.size > 0) {
    quietly(() => removeMessages(matchId, gone));
    changeChatMessages(work, (held) => held.filter(({ id }) => !gone.has(id)));
  }
  const taken = takeServiceMessages(work, toMessages(messages, ownUserId), true);
  const lastGone = known.findLast(({ id }) => gone.has(id));
  if (lastGone) replaceLastWord(matchId, lastGone, 'message_deleted');
  return taken;
}

/** Takes a live "message" or "message_sent" frame; false when there was nothing to show. */
export function ingestChatSocketEvent(frame: JsonRecord): boolean {
  const live = normalizeChatSocketMessage(frame);
  const work = live && beginChatWork(live.matchId);
  if (!live || !work) return false;
  const { matchId, message } = live;
  markChatConversationActive(matchId);
  const from = positiveInteger(frame.from);
  // An own message that comes as "message" would be stored as the other person's; "message_sent" brings it properly.
  if (frame.type === 'message' && from !== null && from === getKnownOwnUserId()) return false;

  const findHeld = () => getHeldMessages(matchId)?.find((held) => isSameMessage(held, message)) ?? null;
  const before = findHeld();
  if (takeServiceMessages(work, [message]) === 0) return false;
  tellOpenChats(matchId, { message: findHeld() ?? message, before });
  return true;
}

/** Takes a live "message_reaction" frame for a message in memory. */
export function ingestChatReactionEvent(frame: JsonRecord): boolean {
  const matchId = positiveInteger(frame.match_id);
  const messageId = positiveInteger(frame.message_id);
  const work = frame.type === 'message_reaction' && matchId && messageId ? beginChatWork(matchId) : null;
  if (!work || !getHeldMessages(work.matchId)?.some(({ id }) => id === messageId)) return false;
  const changedAt = typeof frame.reactions_changed_at === 'string' ? frame.reactions_changed_at : null;
  return changeChatMessages(work, (messages) =>
    messages.map((message) =>
      message.id === messageId
        ? {
            ...message,
            reactions: normalizeReactions(frame.reactions),
            reactions_changed_at: changedAt ?? message.reactions_changed_at ?? null,
          }
        : message,
    ),
  );
}

const prewarms = new Map<number, Promise<number>>();

/** Loads the newest page so that the chat opens with it. Gives the number of messages taken. */
export function prewarmChatMessageCache(matchId: number): Promise<number> {
  const running = prewarms.get(matchId);
  if (running) return running;
  const prewarm = loadNewestPage(matchId).finally(() => {
    if (prewarms.get(matchId) === prewarm) prewarms.delete(matchId);
  });
  prewarms.set(matchId, prewarm);
  return prewarm;
}

async function loadNewestPage(matchId: number): Promise<number> {
  const work = beginChatWork(matchId);
  const ownUserId = await readOwnUserId();
  if (!work || !ownUserId) return 0;
  try {
    const answer = await askHistory(matchId);
    if (!isChatWorkCurrent(work)) return 0;
    // A conversation whose messages the service still gives goes on, though the news of its return was missed.
    markChatConversationActive(matchId);
    const count = takeHistoryPage(work, answer, ownUserId);
    // Older messages may not adjoin the page.
    if (!isChatOpen(matchId)) releaseOlderMessages(matchId);
    return count;
  } catch (error) {
    if (!isConversationEndedError(error) || !isChatWorkCurrent(work)) throw error;
    forgetChatConversation(matchId);
    return 0;
  }
}

/** Removes all that the phone keeps of a conversation that has ended. */
export function forgetChatConversation(matchId: number): void {
  if (!positiveInteger(matchId)) return;
  endConversation(matchId);
  prewarms.delete(matchId);
  quietly(() => clearMatchMessages(matchId));
  quietly(() => removeMatch(matchId));
  void clearQueuedChatMessagesForMatch(matchId);
}

/** The service said that the conversation is over. */
export function endChatConversation(matchId: number): void {
  forgetChatConversation(matchId);
  emitMatchmakingEvent({ type: 'match_removed', matchId });
}

/** Ends all work of the old account at a sign-out, after the stores are emptied: none of it may write there again. */
export function clearMessageCache(): void {
  prewarms.clear();
  dropAllConversations();
}
