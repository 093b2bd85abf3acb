import { prewarmChatMessageCache } from '../chat/conversation/chatEngine';
import { countUnseen } from '../chat/conversation/conversationReads';
import { getHeldMessages, isConversationStored, NEWEST_COUNT } from '../chat/conversation/conversations';
import { quietly } from '../device/localStore';
import { loadFetchedChats, noteFetchedChat } from '../people/matchesStore';
import { inTurn } from '../services/inTurn';
import { whileSameMember } from '../services/session/sameMember';

interface UnreadChat {
  match_id: number;
  last_message_at?: string | null;
  unread?: number;
}

function hasNews({ match_id, last_message_at, unread = 0 }: UnreadChat): boolean {
  if (unread <= 0) return false;
  const newest = getHeldMessages(match_id)?.at(-1)?.created_at;
  if (!newest || !last_message_at || newest < last_message_at) return true;
  // A live message is there already, but others may have come before it while the app was closed.
  return countUnseen(match_id) < Math.min(unread, NEWEST_COUNT);
}

/** Fetches unread messages, so that their chats open with them: one chat after the other, in the order of the list. */
export function fetchUnreadChats(chats: readonly UnreadChat[]): void {
  const isSame = whileSameMember();
  const withNews = chats.filter(hasNews);
  const fetched = withNews.length > 0 ? quietly(loadFetchedChats) : undefined;
  for (const chat of withNews) {
    const { match_id, last_message_at } = chat;
    if (last_message_at && fetched?.get(match_id) === last_message_at) continue;
    void inTurn('unread chats', async () => {
      if (!isSame() || !hasNews(chat)) return;
      const count = await prewarmChatMessageCache(match_id);
      if (last_message_at && count > 0 && isConversationStored(match_id)) noteFetchedChat(match_id, last_message_at);
    }).catch(() => {});
  }
}
