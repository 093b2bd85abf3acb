import { quietly } from '../../device/localStore';
import { forgetNewestUpdate, getMatchSummary, upsertMatchSummary } from '../../people/matchesStore';
import { type ChatActivityEvent, emitChatActivity } from './chatActivity';
import { getChatPreviewText, getReplyPreviewText } from './chatPreview';
import type { DisplayMessage } from './chatTypes';
import { type ChatWork, changeChatMessages, getHeldMessages, isChatEnded, readChatMessages } from './conversations';
import { toTs } from './messageRules';

/** Whom the chat was opened with, as far as its opener knew. */
export interface ChatPartner {
  userId?: number | null;
  name?: string | null;
  photoUrl?: string | null;
  isVerified?: boolean;
}

interface ChatNews {
  lastMessage?: string;
  lastMessageAt?: string | null;
  unread?: number | 'one more';
}

/** Brings the stored match, which the list of matches shows, up to date with its conversation. */
function patchMatchSummary(matchId: number, news: ChatNews, partner: ChatPartner = {}): void {
  // A late answer must not put an ended match back into the list.
  if (isChatEnded(matchId)) return;
  // The next refresh of the list brings what can't be stored.
  quietly(() => {
    const { lastMessage, lastMessageAt } = news;
    const unread = news.unread === 'one more' ? (getMatchSummary(matchId)?.unread ?? 0) + 1 : news.unread;
    upsertMatchSummary({
      match_id: matchId,
      ...(typeof partner.userId === 'number' && { user_id: partner.userId }),
      ...(partner.name?.trim() && { name: partner.name }),
      ...(partner.photoUrl && { photo_url: partner.photoUrl }),
      ...(partner.isVerified !== undefined && { is_verified: partner.isVerified }),
      ...(lastMessage !== undefined && { last_message: lastMessage }),
      ...(lastMessageAt !== undefined && { last_message_at: lastMessageAt }),
      ...(unread !== undefined && { unread }),
    });
  });
}

/** Tells the stored match and the lists that show it the same. */
export function tellLists(
  matchId: number,
  { type, ...news }: ChatNews & Pick<ChatActivityEvent, 'type'>,
  partner?: ChatPartner,
): void {
  patchMatchSummary(matchId, news, partner);
  const { lastMessage = '', lastMessageAt: createdAt, unread } = news;
  emitChatActivity({ type, matchId, lastMessage, createdAt, unread });
}

/** What the lists say of a conversation that ends with this message. */
export const toLastWord = ({ body, message_type, sender, failed, created_at }: DisplayMessage) => ({
  lastMessage: failed
    ? `Not sent: ${getReplyPreviewText(body, message_type)}`
    : getChatPreviewText(body, message_type, sender),
  lastMessageAt: created_at,
});

/** The same of a conversation in memory, if it ends with an own message that the service doesn't have. */
export function getUnsentWord(matchId: number): ReturnType<typeof toLastWord> | null {
  const last = getHeldMessages(matchId)?.at(-1);
  return last && last.id < 0 ? toLastWord(last) : null;
}

/** Changes an own message that the service doesn't have yet, and what the lists say of it. */
export function patchUnsentMessage(work: ChatWork, clientId: string, patch: Partial<DisplayMessage>): boolean {
  const isTaken = changeChatMessages(work, (messages) =>
    messages.map((message) =>
      message.sender === 'me' && message.client_id === clientId && message.id < 0 ? { ...message, ...patch } : message,
    ),
  );
  if (isTaken) tellUnsentWord(work.matchId);
  return isTaken;
}

/** An own last message that won't leave by itself any more must not pass for sent in the lists. */
export function tellUnsentWord(matchId: number): void {
  const row = quietly(() => getMatchSummary(matchId));
  const word = getUnsentWord(matchId);
  if (!row || !word || row.last_message_at !== word.lastMessageAt || row.last_message === word.lastMessage) return;
  tellLists(matchId, { type: 'message_local', ...word });
}

/**
 * A message has left its conversation, or stands at another time there since the service has it. Lists that told of it
 * tell what the conversation ends with now.
 */
export function replaceLastWord(
  matchId: number,
  gone: Pick<DisplayMessage, 'created_at'>,
  type: 'message_deleted' | 'message_sent',
): void {
  const row = quietly(() => getMatchSummary(matchId));
  const last = readChatMessages(matchId).at(-1);
  const toldAt = toTs(row?.last_message_at);
  if (!row || (toldAt !== toTs(gone.created_at) && toldAt > toTs(last?.created_at))) return;
  // What was written before may never have been on this phone: the service knows.
  if (!last) quietly(forgetNewestUpdate);
  const word = last ? toLastWord(last) : { lastMessage: '', lastMessageAt: null };
  tellLists(matchId, { type, ...word });
}
