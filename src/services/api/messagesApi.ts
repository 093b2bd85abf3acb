import { detailOr, fixedText, ignoreNotFound, rawDetailOr, toChatImageError } from '../requests/apiErrors';
import {
  anything,
  listOf,
  listOrEmpty,
  number,
  numberOrNull,
  or,
  type Read,
  recordOf,
  text,
  textOrNull,
} from '../requests/replyShapes';
import { askService, imageForm, queryOf, tellService } from '../requests/serviceCalls';
import { type UploadSession, uploadSession } from './photoApi';

export const replyPreview = recordOf({ id: number, sender_id: number, body: or(text, '') });

/** The message that another one answers, as shown above it. */
export type ReplyPreview = Read<typeof replyPreview>;

const serverChatMessage = recordOf(
  {
    /** Grows with time within a conversation. */
    id: number,
    sender_id: or(number, 0),
    /** The name that the sender's app gave the message. */
    client_id: textOrNull,
    /** The text; the address of the picture for a photo or sticker. */
    body: or(text, ''),
    message_type: or(text, 'text'),
    media_width: numberOrNull,
    media_height: numberOrNull,
    reply_to_id: numberOrNull,
    reply_preview: or(replyPreview, null),
    reactions_changed_at: textOrNull,
    delivered_at: textOrNull,
    read_at: textOrNull,
    created_at: or(text, ''),
  },
  /** Untrusted entries: read them with `normalizeReactions`. */
  { reactions: anything },
);

/** A chat message as the service sends it. */
export type ServerChatMessage = Read<typeof serverChatMessage>;

interface MessagePage {
  limit?: number;
  beforeId?: number;
  sinceId?: number;
  /** Brings older messages too, if their reactions changed since this time; only together with `sinceId`. */
  reactionsSince?: string | null;
}

export const fetchMessages = (
  matchId: number,
  { limit = 200, beforeId, sinceId, reactionsSince }: MessagePage = {},
): Promise<ServerChatMessage[]> => {
  const query = queryOf({
    limit,
    before_id: beforeId,
    since_id: sinceId,
    reactions_since: sinceId === undefined ? null : reactionsSince || null,
  });
  return askService(`/messages/${matchId}${query}`, {
    failure: fixedText('Failed to load messages'),
    read: listOf(serverChatMessage),
  });
};

/** The most that the service gives at once. */
const HISTORY_PAGE_SIZE = 200;

const historyPage = (value: unknown) => {
  const messages = listOf(serverChatMessage)(value);
  const count = Array.isArray(value) ? value.length : 0;
  return messages && { messages, isReadable: messages.length === count, isLast: count < HISTORY_PAGE_SIZE };
};

/** Messages without a hole between them; the last page ends with the very first message. */
export type HistoryPage = Read<typeof historyPage>;

/** The newest messages, or those before a given one. */
export const fetchHistoryPage = (matchId: number, beforeId?: number): Promise<HistoryPage> =>
  askService(`/messages/${matchId}${queryOf({ limit: HISTORY_PAGE_SIZE, before_id: beforeId })}`, {
    failure: fixedText('Failed to load messages'),
    read: historyPage,
  });

export const fetchMessage = (matchId: number, messageId: number): Promise<ServerChatMessage> =>
  askService(`/messages/${matchId}/${messageId}`, {
    failure: fixedText('Failed to load message'),
    read: serverChatMessage,
  });

interface MessageExtras {
  /** The phone's name for the message, by which the service knows one that is sent again. */
  client_id?: string;
  reply_to_id?: number;
  message_type?: string;
  image_upload_id?: number;
  sticker_id?: number | string;
  media_width?: number;
  media_height?: number;
  opener_id?: number;
}

export const sendMessageRest = (
  matchId: number,
  body: string,
  extra: { [Name in keyof MessageExtras]: MessageExtras[Name] | null } = {},
  accountScope?: string,
): Promise<ServerChatMessage> => {
  const given = Object.entries(extra).filter(([, value]) => value !== null);
  return askService(`/messages/${matchId}`, {
    method: 'POST',
    body: { body, ...Object.fromEntries(given) },
    timeoutMs: 45_000,
    accountScope,
    failure: rawDetailOr('Send failed'),
    read: serverChatMessage,
  });
};

export const markRead = (matchId: number): Promise<void> =>
  tellService(`/messages/${matchId}/read`, { method: 'PATCH', failure: detailOr('Mark read failed') });

export const deleteMessageRest = (matchId: number, messageId: number): Promise<void> =>
  tellService(`/messages/${matchId}/${messageId}`, { method: 'DELETE', failure: rawDetailOr('Delete failed') });

const messageReactions = recordOf({ reactions_changed_at: textOrNull }, { reactions: anything });

/** A message's reactions after a change. Untrusted entries, as with a message. */
type MessageReactions = Read<typeof messageReactions>;

export const setMessageReactionRest = (matchId: number, messageId: number, emoji: string): Promise<MessageReactions> =>
  askService(`/messages/${matchId}/${messageId}/reaction`, {
    method: 'PUT',
    body: { emoji },
    failure: detailOr("We couldn't add your reaction. Please try again."),
    read: messageReactions,
  });

export const clearMessageReactionRest = (matchId: number, messageId: number): Promise<MessageReactions> =>
  askService(`/messages/${matchId}/${messageId}/reaction`, {
    method: 'DELETE',
    failure: detailOr("We couldn't remove your reaction. Please try again."),
    read: messageReactions,
  });

const conversationOpeners = recordOf({
  /** `tone` is "playful", "curious", "flirty" or a later one. */
  openers: listOrEmpty(recordOf({ id: number, text, tone: or(text, '') })),
});

export type ConversationOpeners = Read<typeof conversationOpeners>;

export const fetchConversationOpeners = (matchId: number): Promise<ConversationOpeners> =>
  askService(`/messages/${matchId}/openers`, {
    failure: fixedText('Failed to load openers'),
    read: conversationOpeners,
  });

const chatImageFailure = (action: 'upload' | 'delete') => (error: unknown) => {
  throw toChatImageError(error, action);
};

export const createChatImageUpload = (mimeType = 'image/jpeg'): Promise<UploadSession> =>
  askService('/messages/image-uploads', {
    method: 'POST',
    body: { mime_type: mimeType },
    failure: rawDetailOr('Failed to create upload session'),
    read: uploadSession,
  }).catch(chatImageFailure('upload'));

/** An upload that the service no longer knows counts as cancelled. */
export const cancelChatImageUpload = (uploadId: number): Promise<void> =>
  tellService(`/messages/image-uploads/${uploadId}`, {
    method: 'DELETE',
    failure: rawDetailOr('Image upload cleanup failed'),
  })
    .catch(ignoreNotFound)
    .catch(chatImageFailure('delete'));

const sentImage = recordOf({ url: text });

export const uploadChatImageFile = (uri: string, mimeType = 'image/jpeg'): Promise<Read<typeof sentImage>> =>
  imageForm({ uri, mimeType, prefix: 'chat' })
    .then((body) =>
      askService('/messages/upload-image', {
        method: 'POST',
        body,
        failure: rawDetailOr('Chat image upload failed'),
        read: sentImage,
      }),
    )
    .catch(chatImageFailure('upload'));
