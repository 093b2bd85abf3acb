import type { ReplyPreview } from '../services/messagesApi';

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
  /** For the member's own photo before its upload, the file on the phone. */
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
