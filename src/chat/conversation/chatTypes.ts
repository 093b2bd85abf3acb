import type { ReplyPreview } from '../../services/api/messagesApi';

export interface MessageReaction {
  emoji: string;
  count: number;
  /** The member is among those who reacted. */
  mine: boolean;
}

/** A chat message as the phone shows and keeps it. */
export interface DisplayMessage {
  /** The service's id once it is known; negative while the message is only on this phone. */
  id: number;
  client_id?: string | null;
  sender: 'me' | 'them';
  /** The text, or a photo's address; before its upload, that of the file on the phone. */
  body: string;
  message_type: string;
  media_width: number | null;
  media_height: number | null;
  reply_to_id?: number | null;
  reply_preview?: ReplyPreview | null;
  reactions?: MessageReaction[] | null;
  reactions_changed_at?: string | null;
  delivered_at: string | null;
  read_at: string | null;
  created_at: string | null;
  /** A send or an upload is under way. */
  pending?: boolean;
  /** The last attempt failed; another may follow by itself. */
  failed?: boolean;
  /** An entry of the outbox stands behind it. */
  queued?: boolean;
}

/** An own message that the service doesn't have yet. */
export interface OutboxItem {
  /** The negative id under which the conversation shows it. */
  localId: number;
  /** Sent along, so that the service knows a repeat and its copy finds this one. */
  clientId: string;
  /** The text, or a photo's address; until its upload gives one, that of the file on the phone. */
  body: string;
  createdAt: string;
  /** The time of the last change in milliseconds; after a week without one the item is given up. */
  updatedAt: number;
  message_type: string;
  media_width?: number | null;
  media_height?: number | null;
  /** The local id of an own message that was quoted before it was sent; `reply_to_client_id` finds it again. */
  reply_to_id?: number | null;
  reply_to_client_id?: string | null;
  reply_preview?: ReplyPreview | null;
  opener_id?: number | null;
  sticker_id?: number | null;
  mime_type?: string;
  /** "failed" was refused by the service and waits for the member; a passing failure stays "sending". */
  status: 'sending' | 'uploading' | 'failed';
  /** Tries that failed with an answer. */
  retry_count?: number;
  /** Tries that nobody answered. */
  unreached_count?: number;
  /** How often the service had lost the uploaded photo when its message came. */
  lost_uploads?: number;
  next_retry_at?: number;
  upload_id?: number;
  upload_url?: string;
  ownerKey?: string;
}
