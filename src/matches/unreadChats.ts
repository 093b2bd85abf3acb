import { prewarmChatMessageCache } from '../chat/conversation/chatEngine';
import { getHeldMessages } from '../chat/conversation/conversations';
import { inTurn } from '../services/inTurn';
import { whileSameMember } from '../services/session/sameMember';

interface UnreadChat {
  match_id: number;
  last_message_at?: string | null;
  unread?: number;
}

const hasNews = ({ match_id, last_message_at, unread = 0 }: UnreadChat): boolean => {
  if (unread <= 0) return false;
  const newest = getHeldMessages(match_id)?.at(-1)?.created_at;
  // A live message is there already.
  return !newest || !last_message_at || newest < last_message_at;
};

/** Fetches unread messages, so that their chats open with them: one chat after the other, in the order of the list. */
export function fetchUnreadChats(chats: readonly UnreadChat[]): void {
  const isSame = whileSameMember();
  for (const chat of chats.filter(hasNews)) {
    void inTurn('unread chats', async () => {
      if (isSame() && hasNews(chat)) await prewarmChatMessageCache(chat.match_id);
    }).catch(() => {});
  }
}
