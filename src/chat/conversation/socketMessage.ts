import { replyPreview } from '../../services/api/messagesApi';
import type { JsonRecord } from '../../services/jsonRecord';
import { readServiceTime } from '../../services/serviceTime';
import type { DisplayMessage } from './chatTypes';
import { sortedList, timeBelow, toTs } from './messageRules';

const MESSAGE_TYPES = ['text', 'image', 'voice', 'system'];

export function positiveInteger(value: unknown): number | null {
  const number = Number(value);
  return Number.isInteger(number) && number > 0 ? number : null;
}

const filledText = (value: unknown): string | null => (typeof value === 'string' && value ? value : null);

/** Reads a live frame; null when it holds no usable message. */
export function normalizeChatSocketMessage(frame: JsonRecord): { matchId: number; message: DisplayMessage } | null {
  if (frame.type !== 'message' && frame.type !== 'message_sent') return null;
  const matchId = positiveInteger(frame.match_id);
  const id = positiveInteger(frame.message_id);
  if (!matchId || !id) return null;
  const message: DisplayMessage = {
    id,
    client_id: filledText(frame.client_id),
    sender: frame.type === 'message_sent' ? 'me' : 'them',
    body: filledText(frame.body) ?? '',
    message_type: MESSAGE_TYPES.find((type) => type === frame.message_type) ?? 'text',
    media_width: positiveInteger(frame.media_width),
    media_height: positiveInteger(frame.media_height),
    // Left out, they don't take the quote off a message that has one.
    reply_to_id: positiveInteger(frame.reply_to_id) ?? undefined,
    reply_preview: replyPreview(frame.reply_preview),
    delivered_at: filledText(frame.delivered_at),
    read_at: filledText(frame.read_at),
    created_at: filledText(frame.created_at),
    pending: false,
    failed: false,
    queued: false,
  };
  return { matchId, message };
}

/** The ids by which two copies of one message know each other. The other person's client ids are not to be trusted. */
function marksOf({ id, sender, client_id }: DisplayMessage): (number | string)[] {
  const ownName = sender === 'me' ? client_id : null;
  if (id > 0) return ownName ? [id, ownName] : [id];
  return ownName ? [ownName] : [];
}

export function isSameMessage(one: DisplayMessage, other: DisplayMessage): boolean {
  const marks = marksOf(other);
  return marksOf(one).some((mark) => marks.includes(mark));
}

/** A news-free copy gives back the held message itself, so that nothing is drawn or stored again. */
function foldInto(held: DisplayMessage, news: DisplayMessage): DisplayMessage {
  const keepsReactions = !news.reactions || isOlder(news.reactions_changed_at, held.reactions_changed_at);
  const { reactions, reactions_changed_at } = keepsReactions ? held : news;
  const { reply_to_id = held.reply_to_id, reply_preview = held.reply_preview } = news;
  const body = news.body || held.body;
  const folded: DisplayMessage = {
    ...held,
    ...news,
    id: news.id > 0 ? news.id : held.id,
    client_id: news.client_id ?? held.client_id ?? null,
    body,
    // "text" also stands for a type that wasn't told, unless there are words in the place of a photo.
    message_type: news.message_type === 'text' && body === held.body ? held.message_type : news.message_type,
    reply_to_id: reply_to_id ?? null,
    reply_preview: reply_preview ?? null,
    media_width: news.media_width ?? held.media_width,
    media_height: news.media_height ?? held.media_height,
    reactions: reactions ?? null,
    reactions_changed_at: reactions_changed_at ?? null,
    delivered_at: news.delivered_at ?? held.delivered_at ?? null,
    read_at: news.read_at ?? held.read_at ?? null,
    created_at: news.created_at ?? held.created_at ?? null,
    pending: false,
    failed: false,
    queued: false,
  };
  return isEqual(held, folded) ? held : folded;
}

/** A page that was asked for before a live change must not undo it. Times of the service compare as texts. */
const isOlder = (time: string | null | undefined, than: string | null | undefined): boolean =>
  Boolean(than) && (time ?? '') < (than ?? '');

const isEqual = (one: DisplayMessage, other: DisplayMessage): boolean =>
  (Object.keys(other) as (keyof DisplayMessage)[]).every(
    (field) => one[field] === other[field] || asStored(one[field]) === asStored(other[field]),
  );

/** No reactions are an empty list in a reply and nothing in the store. */
const asStored = (value: unknown): string =>
  JSON.stringify(Array.isArray(value) && value.length === 0 ? null : (value ?? null));

/** Over a slow network a message may arrive after the next one was written. Those that still wait stay below it. */
function keepBelow(sent: DisplayMessage, unsentId: number, messages: (DisplayMessage | null)[]): void {
  messages.forEach((message, index) => {
    // Ids of the phone fall with time.
    if (!message || message.id >= unsentId || message.failed) return;
    const created_at = timeBelow(sent.created_at, toTs(message.created_at));
    if (created_at !== message.created_at) messages[index] = { ...message, created_at };
  });
}

/** Puts messages of the service into a conversation, each once, however many copies are there already. */
export function mergeChatMessages(
  messages: readonly DisplayMessage[],
  incoming: readonly DisplayMessage[],
): DisplayMessage[] {
  const merged: (DisplayMessage | null)[] = [];
  const places = new Map<number | string, number>();
  const add = (message: DisplayMessage) => {
    for (const mark of marksOf(message)) places.set(mark, merged.length);
    merged.push(message);
  };
  messages.forEach(add);
  for (const message of incoming) {
    const copies = new Set(marksOf(message).flatMap((mark) => places.get(mark) ?? []));
    let result = message;
    for (const place of [...copies].sort((one, other) => one - other)) {
      const copy = merged[place];
      if (copy) result = foldInto(copy, result);
      merged[place] = null;
      if (copy && copy.id < 0) keepBelow(result, copy.id, merged);
    }
    add(result);
  }
  return sortedList(merged.filter((message) => message !== null));
}

export type ReceiptState = 'read' | 'delivered' | 'failed' | 'sending' | 'sent';

/** The mark beside an own message. */
export function resolveOutgoingReceiptState(message: DisplayMessage): ReceiptState | null {
  if (message.sender !== 'me' || message.message_type === 'system') return null;
  if (message.read_at) return 'read';
  if (message.delivered_at) return 'delivered';
  if (message.failed) return 'failed';
  return message.pending || message.queued ? 'sending' : 'sent';
}

/** Does "the conversation was read at this time" cover the message? */
export function shouldApplyConversationReadReceipt(message: DisplayMessage, readAt: string | null): boolean {
  const { sender, id, pending, queued, failed, read_at, created_at } = message;
  if (sender !== 'me' || id <= 0 || pending || queued || failed || read_at) return false;
  const created = readServiceTime(created_at);
  const read = readServiceTime(readAt);
  return created !== null && read !== null && created <= read;
}
