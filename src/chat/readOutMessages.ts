import { announce } from '../device/accessibility';
import { getReplyPreviewText } from './conversation/chatPreview';
import type { OpenConversation } from './conversation/conversation';
import { conversations, getHeldMessages } from './conversation/conversations';

/** Has a screen reader say what the match writes, until the returned function is called. */
export function readOutMessages(matchId: number, name: string, { state }: OpenConversation): () => void {
  const newest = () => getHeldMessages(matchId)?.findLast(({ id, sender }) => id > 0 && sender !== 'me');
  let heardId = newest()?.id;
  return conversations.subscribe(() => {
    const message = newest();
    if (!message || message.id <= (heardId ?? 0)) return;
    // What the chat opens with is no news.
    if (heardId !== undefined || state.getState().hasLoaded)
      announce(`${name}: ${getReplyPreviewText(message.body, message.message_type)}`);
    heardId = message.id;
  });
}
