/*
 * Stores the messages of a match and shapes them for those who read them: API replies, previews,
 * unread counts and live frames. What a member sees depends on who asks, so the readers take a
 * member's id. Writing has two levels: addMessage changes the world silently, and deliverMessage
 * builds on it and tells both members' phones.
 */
import type { ServerChatMessage } from '../src/services/api/messagesApi';
import { isConnected, tell } from './live';
import { otherIn } from './relations';
import { type Match, type Message, timeNow, type World } from './world';

/**
 * Fits addresses such as /stickers/mazita/sadza.webp and /chat-images/12/st-a1.webp. An image with
 * any other address counts as a photo.
 */
const IMAGE_STICKER = /\/stickers\/[a-z0-9-]+\/[\w-]+\.webp$|\/chat-images\/\d+\/st-[\w-]+\.webp$/;

/**
 * Messages stay in the match when one member deletes them; hiddenFor takes them out of that
 * member's view alone.
 */
export const messagesFor = (match: Match, memberId: number): Message[] =>
  match.messages.filter(({ hiddenFor }) => !hiddenFor.includes(memberId));

export const unreadOf = (match: Match, memberId: number): number =>
  messagesFor(match, memberId).filter(({ from, readAt }) => from !== memberId && !readAt).length;

/** The emojis with their counts, as one of the two members sees them. */
export const reactionsFor = (message: Message, memberId: number) =>
  [...new Set(message.reactions.map(({ emoji }) => emoji))].map((emoji) => {
    // Two of the same emoji, one of them by this member, give a count of 2 and mine: true. The
    // emojis keep the order in which they first appeared.
    const same = message.reactions.filter((reaction) => reaction.emoji === emoji);
    return { emoji, count: same.length, mine: same.some(({ by }) => by === memberId) };
  });

export const messageReply = (message: Message, memberId: number): ServerChatMessage => ({
  id: message.id,
  sender_id: message.from,
  client_id: message.clientId,
  body: message.body,
  message_type: message.type,
  media_width: message.width,
  media_height: message.height,
  reply_to_id: message.replyTo?.id ?? null,
  reply_preview: message.replyTo,
  reactions: reactionsFor(message, memberId),
  reactions_changed_at: message.reactionsChangedAt,
  delivered_at: message.deliveredAt,
  read_at: message.readAt,
  created_at: message.at,
});

/** The line that stands for a conversation in the list of matches. */
export function previewOf(message: Message | undefined, memberId: number): string {
  if (!message) return '';
  if (message.type !== 'image') return message.body;
  const what = IMAGE_STICKER.test(message.body) ? 'a sticker' : 'a photo';
  return message.from === memberId ? `You sent ${what}` : `Sent ${what}`;
}

type MessageGiven = Pick<Message, 'from' | 'body'> & Partial<Message>;

/** Puts a message at the end of a conversation without telling anybody. */
export function addMessage(world: World, match: Match, given: MessageGiven): Message {
  const message: Message = {
    id: world.nextId(),
    clientId: null,
    type: 'text',
    width: null,
    height: null,
    replyTo: null,
    reactions: [],
    reactionsChangedAt: null,
    deliveredAt: null,
    readAt: null,
    at: timeNow(),
    hiddenFor: [],
    ...given,
  };
  match.messages.push(message);
  // Follows the message's own time, so a message given an earlier `at` sets the match to that time
  // too.
  match.changedAt = message.at;
  return message;
}

/** Sends a message: the other member's phones show it, the sender's own phones confirm it. */
export function deliverMessage(world: World, match: Match, given: MessageGiven): Message {
  const recipient = otherIn(match, given.from);
  // Stands after the spread, so it overrides a deliveredAt that the caller gave. It stays null
  // while the recipient has no connection.
  const message = addMessage(world, match, {
    ...given,
    deliveredAt: isConnected(world, recipient) ? timeNow() : null,
  });
  // Frames name the message message_id and the sender from, unlike the API reply. Both phones get
  // the sender's view, which is the same for both as long as there are no reactions.
  const { id, sender_id: from, ...content } = messageReply(message, given.from);
  const frame = { ...content, match_id: match.id, message_id: id, from };
  tell(world, recipient, { type: 'message', ...frame });
  tell(world, given.from, { type: 'message_sent', ...frame });
  return message;
}
