import type { PickedAsset } from '../device/photoLibraryTypes';
import { STICKER_SIZE, type Sticker } from '../services/api/stickers';
import { getReplyPreviewText } from './conversation/chatPreview';
import type { ChatPartner } from './conversation/chatSummary';
import type { DisplayMessage } from './conversation/chatTypes';
import { sendOwnMessage } from './conversation/openChat';
import { getKnownOwnUserId } from './conversation/ownUserId';
import type { OwnMessageDraft } from './outbox/ownMessages';

export interface Sending {
  matchId: number;
  partner: ChatPartner;
  replyTo: DisplayMessage | null;
}

function send({ matchId, partner, replyTo }: Sending, draft: OwnMessageDraft): Promise<void> {
  const reply = replyTo && {
    reply_to_id: replyTo.id,
    reply_preview: {
      id: replyTo.id,
      sender_id: (replyTo.sender === 'me' ? getKnownOwnUserId() : partner.userId) ?? 0,
      body: getReplyPreviewText(replyTo.body, replyTo.message_type),
    },
  };
  return sendOwnMessage(matchId, { ...draft, ...reply }, partner);
}

export const sendText = (sending: Sending, body: string, openerId?: number): Promise<void> =>
  send(sending, { body, opener_id: openerId ?? null });

export const sendSticker = (sending: Sending, { id, url, width, height }: Sticker): Promise<void> =>
  send(sending, {
    body: url,
    message_type: 'image',
    sticker_id: id,
    media_width: width ?? STICKER_SIZE,
    media_height: height ?? STICKER_SIZE,
  });

const pixels = (side: number | undefined): number | null => (side && side > 0 ? Math.round(side) : null);

export const sendPhoto = (sending: Sending, { uri, mimeType, width, height }: PickedAsset): Promise<void> =>
  send(sending, {
    body: uri,
    message_type: 'image',
    mime_type: mimeType ?? 'image/jpeg',
    media_width: pixels(width),
    media_height: pixels(height),
  });
