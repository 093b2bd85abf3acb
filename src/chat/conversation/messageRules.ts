import { isRemoteImageUri } from '../../media/missingUrls';
import type { ServerChatMessage } from '../../services/api/messagesApi';
import { readServiceTime, type ServiceTime } from '../../services/serviceTime';
import type { DisplayMessage } from './chatTypes';
import { normalizeReactions } from './reactionRules';

type Messages = readonly DisplayMessage[];

/** A time in milliseconds; 0 when there is none or it can't be read. */
export const toTs = (text: ServiceTime): number => readServiceTime(text)?.getTime() ?? 0;

/** This time, or right after the message above, should that be later by another clock. */
export const timeBelow = (above: ServiceTime, time: number): string =>
  new Date(Math.max(time, toTs(above) + 1)).toISOString();

// A long conversation is sorted at every change, and reading a time costs more than comparing it.
const times = new WeakMap<DisplayMessage, number>();

function timeOf(message: DisplayMessage): number {
  const known = times.get(message);
  if (known !== undefined) return known;
  const time = toTs(message.created_at);
  times.set(message, time);
  return time;
}

/** Oldest first. At the same moment the message that is only on this phone comes before the service's. */
export const sortedList = (messages: Iterable<DisplayMessage>): DisplayMessage[] =>
  [...messages].sort((one, other) => timeOf(one) - timeOf(other) || compareIds(one.id, other.id));

/** Ids of the phone fall with time, those of the service rise. */
const compareIds = (one: number, other: number): number => (one < 0 && other < 0 ? other - one : one - other);

/** An own message keeps its key when the service gives it an id, so that its row on the screen stays the same one. */
export function renderKeyForMessage({ id, sender, client_id }: DisplayMessage): string {
  // The other person's client id is no key: whoever repeats mine would replace my message.
  if (sender === 'me' && client_id) return client_id;
  return id > 0 ? `s:${id}` : `local:${id}`;
}

export function dedupeMessagesForRender(messages: Messages): DisplayMessage[] {
  const byKey = new Map<string, DisplayMessage>();
  for (const message of messages) {
    const key = renderKeyForMessage(message);
    const kept = byKey.get(key);
    byKey.set(key, kept ? mergeDuplicateMessages(kept, message) : message);
  }
  return [...byKey.values()];
}

export function mergeDuplicateMessages(kept: DisplayMessage, other: DisplayMessage): DisplayMessage {
  // With a phone clock that runs ahead, the unsent copy is the later one; it must not undo what the service confirmed.
  const [under, over] = kept.id > 0 && other.id <= 0 ? [other, kept] : [kept, other];
  return {
    ...under,
    ...over,
    id: over.id > 0 ? over.id : under.id,
    client_id: over.client_id ?? under.client_id,
    created_at: kept.created_at ?? other.created_at,
    delivered_at: over.delivered_at ?? under.delivered_at,
    read_at: over.read_at ?? under.read_at,
    pending: over.pending ?? under.pending,
    failed: over.failed ?? under.failed,
    queued: over.queued ?? under.queued,
  };
}

type WithId = Pick<DisplayMessage, 'id'>;

const serverIds = (messages: readonly WithId[]): number[] => messages.map(({ id }) => id).filter((id) => id > 0);

export const getLatestServerMessageId = (messages: readonly WithId[]): number =>
  serverIds(messages).reduce((latest, id) => Math.max(latest, id), 0);

export const getOldestServerMessageId = (messages: readonly WithId[]): number | null =>
  serverIds(messages).reduce<number | null>((oldest, id) => Math.min(oldest ?? id, id), null);

/** The time up to which the phone knows the conversation's reactions. Times of the service compare as texts. */
export function latestReactionsChangedAt(messages: Messages): string | null {
  let latest = '';
  for (const { id, created_at, reactions_changed_at } of messages) {
    if (id > 0 && created_at && created_at > latest) latest = created_at;
    if (reactions_changed_at && reactions_changed_at > latest) latest = reactions_changed_at;
  }
  return latest || null;
}

export const collectRemoteImageUrls = (messages: readonly Pick<DisplayMessage, 'message_type' | 'body'>[]): string[] =>
  messages
    .filter(({ message_type, body }) => message_type === 'image' && isRemoteImageUri(body))
    .map(({ body }) => body);

export const toDisplayMessage = (message: ServerChatMessage, sender: DisplayMessage['sender']): DisplayMessage => ({
  id: message.id,
  client_id: message.client_id ?? null,
  sender,
  body: message.body,
  message_type: message.message_type || 'text',
  media_width: message.media_width ?? null,
  media_height: message.media_height ?? null,
  reply_to_id: message.reply_to_id ?? null,
  reply_preview: message.reply_preview ?? null,
  reactions: normalizeReactions(message.reactions),
  reactions_changed_at: message.reactions_changed_at ?? null,
  delivered_at: message.delivered_at ?? null,
  read_at: message.read_at ?? null,
  created_at: message.created_at || null,
  pending: false,
  failed: false,
  queued: false,
});
