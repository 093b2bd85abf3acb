/** The message that another one answers, as shown above it. */
export interface ReplyPreview {
  id: number;
  sender_id: number;
  body: string;
}

/** A chat message as the service sends it. */
export interface ServerChatMessage {
  /** Grows with time within a conversation. */
  id: number;
  sender_id: number;
  /** The name that the sender's app gave the message. */
  client_id: string | null;
  /** The text; the address of the picture for a photo or sticker. */
  body: string;
  message_type: string;
  media_width: number | null;
  media_height: number | null;
  reply_to_id: number | null;
  reply_preview: ReplyPreview | null;
  /** Untrusted entries: read them with `normalizeReactions`. */
  reactions: unknown;
  reactions_changed_at: string | null;
  delivered_at: string | null;
  read_at: string | null;
  created_at: string;
}
