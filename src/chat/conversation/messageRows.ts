import { parseJson } from '../../device/localStore';
import { replyPreview } from '../../services/api/messagesApi';
import type { DisplayMessage } from './chatTypes';
import { normalizeReactions } from './reactionRules';

/** A message as a row of the messages store. */
export interface LocalChatMessage {
  id: number;
  match_id: number;
  client_id: string | null;
  sender: 'me' | 'them';
  body: string;
  message_type: string;
  media_width: number | null;
  media_height: number | null;
  reply_to_id: number | null;
  reply_preview_json: string | null;
  reactions_json: string | null;
  reactions_changed_at: string | null;
  delivered_at: string | null;
  read_at: string | null;
  created_at: string | null;
  pending: boolean;
  failed: boolean;
  queued: boolean;
}

export const displayToLocal = (matchId: number, message: DisplayMessage): LocalChatMessage => ({
  id: message.id,
  match_id: matchId,
  client_id: message.client_id ?? null,
  sender: message.sender,
  body: message.body,
  message_type: message.message_type,
  media_width: message.media_width ?? null,
  media_height: message.media_height ?? null,
  reply_to_id: message.reply_to_id ?? null,
  reply_preview_json: message.reply_preview ? JSON.stringify(message.reply_preview) : null,
  reactions_json: message.reactions?.length ? JSON.stringify(message.reactions) : null,
  reactions_changed_at: message.reactions_changed_at ?? null,
  delivered_at: message.delivered_at ?? null,
  read_at: message.read_at ?? null,
  created_at: message.created_at ?? null,
  pending: message.pending ?? false,
  failed: message.failed ?? false,
  queued: message.queued ?? false,
});

/** A damaged quote or reaction list is left out; the message itself still shows. */
export function localToDisplay({
  match_id: _matchId,
  reply_preview_json,
  reactions_json,
  ...row
}: LocalChatMessage): DisplayMessage {
  return {
    ...row,
    reply_preview: replyPreview(parseJson(reply_preview_json)) ?? null,
    reactions: reactions_json === null ? null : normalizeReactions(parseJson(reactions_json)),
  };
}
