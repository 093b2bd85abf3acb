import type { DisplayMessage } from './chatTypes';

const STICKER_URL = /(?:stickers\/[a-z0-9-]+\/[a-zA-Z0-9_-]+|chat-images\/\d+\/st-[a-zA-Z0-9_-]+)\.webp(?:$|[?#])/;

/** A sticker is sent as an image: only its address tells it from a photo. */
export const isStickerUrl = (value: unknown): boolean => typeof value === 'string' && STICKER_URL.test(value);

export const isStickerMessage = ({ message_type, body }: Pick<DisplayMessage, 'message_type' | 'body'>): boolean =>
  message_type === 'image' && isStickerUrl(body);

const trimmed = (body: unknown): string => (typeof body === 'string' ? body.trim() : '');

/** The one line that stands for a message in a list. */
export function getChatPreviewText(body: unknown, messageType: string | null | undefined, sender: string): string {
  if (messageType !== 'image') return trimmed(body);
  const picture = isStickerUrl(body) ? 'a sticker' : 'a photo';
  return sender === 'me' ? `You sent ${picture}` : `Sent ${picture}`;
}

/** The message as it is quoted above its answer. */
export function getReplyPreviewText(body: unknown, messageType: string | null | undefined): string {
  if (messageType !== 'image') return trimmed(body);
  return isStickerUrl(body) ? 'Sticker' : 'Photo';
}
