import { prefetchImages } from '../../media/imageCache';
import {
  fetchHistoryPage,
  fetchMessage,
  fetchMessages,
  type HistoryPage,
  type ServerChatMessage,
} from '../../services/api/messagesApi';
import { endChatConversation, takeHistoryPage, takeServerPage } from './chatEngine';
import { isConversationEndedError } from './conversationEnded';
import { type ChatWork, isChatWorkCurrent, readChatMessages } from './conversations';
import {
  collectRemoteImageUrls,
  getLatestServerMessageId,
  getOldestServerMessageId,
  latestReactionsChangedAt,
} from './messageRules';
import { readOwnUserId } from './ownUserId';

const PAGE_SIZE = 200;
const MAX_NEWS_PAGES = 5;

interface Answer {
  messages: readonly ServerChatMessage[];
}

/**
 * Takes messages of the service into the conversation. Null when the answer counts for nothing any more: the member
 * signed out meanwhile, or the conversation has ended.
 */
async function take<Given extends Answer>(
  work: ChatWork,
  fetch: () => Promise<Given>,
  put = ({ messages }: Given, ownUserId: number) => takeServerPage(work, messages, ownUserId),
): Promise<Given | null> {
  const ownUserId = await readOwnUserId();
  if (!ownUserId || !isChatWorkCurrent(work)) return null;
  try {
    const given = await fetch();
    if (!isChatWorkCurrent(work)) return null;
    put(given, ownUserId);
    const pictures = collectRemoteImageUrls(given.messages).reverse();
    void prefetchImages(pictures, { limit: 4, concurrency: 2 }).catch(() => {});
    return given;
  } catch (error) {
    if (!isChatWorkCurrent(work)) return null;
    if (!isConversationEndedError(error)) throw error;
    endChatConversation(work.matchId);
    return null;
  }
}

/** The newest page, or the one before a message. */
export function takePage(work: ChatWork, beforeId?: number): Promise<HistoryPage | null> {
  const known = readChatMessages(work.matchId);
  return take(
    work,
    () => fetchHistoryPage(work.matchId, beforeId),
    (page, ownUserId) => takeHistoryPage(work, { page, known, beforeId }, ownUserId),
  );
}

export const takeMessage = (work: ChatWork, messageId: number) =>
  take(work, async () => ({ messages: [await fetchMessage(work.matchId, messageId)] }));

/** What came after the newest message that the phone has, with the reactions that changed since. */
export async function takeNews(work: ChatWork): Promise<void> {
  const known = readChatMessages(work.matchId);
  const reactionsSince = latestReactionsChangedAt(known);
  const oldestId = getOldestServerMessageId(known) ?? 0;
  let sinceId = getLatestServerMessageId(known);
  for (let count = 0; count < MAX_NEWS_PAGES; count += 1) {
    const query = { sinceId, reactionsSince, limit: PAGE_SIZE };
    const news = await take(
      work,
      async () => ({ messages: await fetchMessages(work.matchId, query) }),
      // An older one with a new reaction would stand there without its neighbours.
      ({ messages }, ownUserId) =>
        takeServerPage(
          work,
          messages.filter(({ id }) => id >= oldestId),
          ownUserId,
        ),
    );
    const last = news?.messages.at(-1)?.id ?? 0;
    if (!news || news.messages.length < PAGE_SIZE || last <= sinceId) return;
    sinceId = last;
  }
}
