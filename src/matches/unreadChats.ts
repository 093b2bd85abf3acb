import { prewarmChatMessageCache } from '../chat/conversation/chatEngine';
import { getHeldMessages, isConversationStored } from '../chat/conversation/conversations';
import { quietly } from '../device/localStore';
import { loadFetchedChats, noteFetchedChat } from '../people/matchesStore';
import { inTurn } from '../services/inTurn';
import { whileSameMember } from '../services/session/sameMember';

interface UnreadChat {
  match_id: number;
  last_message_at?: string | null;
  unread?: number;
}

/**
 * Chats that are on the phone as an earlier start has fetched them. What comes live there may lack others that came while
 * the app was closed.
 */
const fetchedEarlier = new Set<number>();

const hasNews = ({ match_id, last_message_at, unread = 0 }: UnreadChat): boolean => {
  if (unread <= 0) return false;
  const newest = fetchedEarlier.has(match_id) ? null : getHeldMessages(match_id)?.at(-1)?.created_at;
  // A live message is there already.
  return !newest || !last_message_at || newest < last_message_at;
};

/** Fetches unread messages, so that their chats open with them: one chat after the other, in the order of the list. */
export function fetchUnreadChats(chats: readonly UnreadChat[]): void {
  const isSame = whileSameMember();
  const withNews = chats.filter(hasNews);
  const fetched = withNews.length > 0 ? quietly(loadFetchedChats) : undefined;
  for (const chat of withNews) {
    const { match_id, last_message_at } = chat;
    if (last_message_at && fetched?.get(match_id) === last_message_at) {
      fetchedEarlier.add(match_id);
      continue;
    }
    void inTurn('unread chats', async () => {
      if (!isSame() || !hasNews(chat)) return;
      const count = await prewarmChatMessageCache(match_id);
      fetchedEarlier.delete(match_id);
      if (last_message_at && count > 0 && isConversationStored(match_id)) noteFetchedChat(match_id, last_message_at);
    }).catch(() => {});
  }
}
