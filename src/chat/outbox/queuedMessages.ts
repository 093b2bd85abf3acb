import { shallow } from 'zustand/shallow';
import { isRemoteImageUri } from '../../media/missingUrls';
import type { DisplayMessage, OutboxItem } from '../conversation/chatTypes';
import { isOutboxRetryExhausted } from './outboxRetry';

/** What is sent with an own message but not shown. */
export type SendExtras = Pick<OutboxItem, 'opener_id' | 'sticker_id' | 'mime_type' | 'reply_to_client_id'>;

/** Makes a message's item of the queue. One that was lost can be made again: the client id stays the same. */
export function toOutboxItem(
  message: DisplayMessage & { client_id: string },
  ownerKey: string,
  extras: SendExtras = {},
): OutboxItem {
  const { id, client_id, body, created_at, message_type, media_width, media_height, reply_to_id, reply_preview } =
    message;
  const needsUpload = message_type === 'image' && !isRemoteImageUri(body);
  return {
    localId: id,
    clientId: client_id,
    body,
    createdAt: created_at ?? new Date().toISOString(),
    updatedAt: Date.now(),
    message_type,
    media_width,
    media_height,
    reply_to_id,
    reply_preview,
    ...extras,
    status: needsUpload ? 'uploading' : 'sending',
    ownerKey,
  };
}

/** "failed" is for what only the member can bring on its way again; what is tried again by itself just waits. */
export function flagsOf(item: OutboxItem): Pick<DisplayMessage, 'pending' | 'failed' | 'queued'> {
  const failed = item.status === 'failed' || isOutboxRetryExhausted(item);
  return { pending: !failed && !item.next_retry_at, failed, queued: true };
}

const toMessage = (item: OutboxItem): DisplayMessage => ({
  id: item.localId,
  client_id: item.clientId,
  sender: 'me',
  body: item.body,
  message_type: item.message_type || 'text',
  media_width: item.media_width ?? null,
  media_height: item.media_height ?? null,
  reply_to_id: item.reply_to_id ?? null,
  reply_preview: item.reply_preview ?? null,
  delivered_at: null,
  read_at: null,
  created_at: item.createdAt,
  ...flagsOf(item),
});

/** One that stays as it is needn't be stored again. */
function withFlags(message: DisplayMessage, flags: ReturnType<typeof flagsOf>): DisplayMessage {
  const changed = { ...message, ...flags };
  return shallow(message, changed) ? message : changed;
}

/**
 * The conversation with its queue. An unsent message of `unsent` that no item stands behind will never leave by
 * itself (the app was killed between two writes, or a week went by): it shows as failed, so that the member can retry.
 */
export function withQueuedMessages(
  messages: readonly DisplayMessage[],
  items: readonly OutboxItem[],
  unsent: ReadonlySet<number>,
): DisplayMessage[] {
  const itemOf = new Map(items.map((item) => [item.clientId, item]));
  const held = new Set(messages.map((message) => (message.sender === 'me' ? message.client_id : null)));
  const shown = messages.map((message) => {
    if (message.sender !== 'me' || message.id > 0) return message;
    const item = itemOf.get(message.client_id ?? '');
    if (item) return withFlags(message, flagsOf(item));
    return unsent.has(message.id) ? withFlags(message, { pending: false, failed: true, queued: false }) : message;
  });
  return [...shown, ...items.filter(({ clientId }) => !held.has(clientId)).map(toMessage)];
}
