import { prefetchImages } from '../../media/imageCache';
import { fetchMessage, fetchMessages, type MessagePage, type ServerChatMessage } from '../../services/api/messagesApi';
import { endChatConversation, takeServerPage } from './chatEngine';
import { isConversationEndedError } from './conversationEnded';
import { type ChatWork, isChatWorkCurrent, readChatMessages } from './conversations';
import { collectRemoteImageUrls, getLatestServerMessageId, latestReactionsChangedAt } from './messageRules';
import { readOwnUserId } from './ownUserId';

export const PAGE_SIZE = 200;

const MAX_NEWS_PAGES = 5;

/**
 * Takes messages of the service into the conversation. Null when the answer counts for nothing any more: the member
 * signed out meanwhile, or the conversation has ended.
 */
async function take(
  work: ChatWork,
  fetch: () => Promise<readonly ServerChatMessage[]>,
): Promise<readonly ServerChatMessage[] | null> {
  const ownUserId = await readOwnUserId();
  if (!ownUserId || !isChatWorkCurrent(work)) return null;
  try {
    const page = await fetch();
    if (!isChatWorkCurrent(work)) return null;
    takeServerPage(work, page, ownUserId);
    const pictures = collectRemoteImageUrls(page).reverse();
    void prefetchImages(pictures, { limit: 4, concurrency: 2 }).catch(() => {});
    return page;
  } catch (error) {
    if (!isChatWorkCurrent(work)) return null;
    if (!isConversationEndedError(error)) throw error;
    endChatConversation(work.matchId);
    return null;
  }
}

/** The newest page, or the one before a message; oldest first. */
export const takePage = (work: ChatWork, query: Pick<MessagePage, 'beforeId'> = {}) =>
  take(work, () => fetchMessages(work.matchId, { ...query, limit: PAGE_SIZE }));

export const takeMessage = (work: ChatWork, messageId: number) =>
  take(work, async () => [await fetchMessage(work.matchId, messageId)]);

/** What came after the newest message that the phone has, with the reactions that changed since. */
export async function takeNews(work: ChatWork): Promise<void> {
  const known = readChatMessages(work.matchId);
  const reactionsSince = latestReactionsChangedAt(known);
  let sinceId = getLatestServerMessageId(known);
  for (let count = 0; count < MAX_NEWS_PAGES; count += 1) {
    const query = { sinceId, reactionsSince, limit: PAGE_SIZE };
    const page = await take(work, () => fetchMessages(work.matchId, query));
    const last = page?.at(-1)?.id ?? 0;
    if (!page || page.length < PAGE_SIZE || last <= sinceId) return;
    sinceId = last;
  }
}
