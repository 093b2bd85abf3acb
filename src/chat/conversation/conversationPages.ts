import { quietly } from '../../device/localStore';
import { prefetchImages } from '../../media/imageCache';
import { fetchMessage, fetchMessages, type ServerChatMessage } from '../../services/api/messagesApi';
import { askHistory, endChatConversation, type HistoryAnswer, takeHistoryPage, takeServerMessages } from './chatEngine';
import { isStickerUrl } from './chatPreview';
import { isConversationEndedError } from './conversationEnded';
import { type ChatWork, isChatWorkCurrent, readChatMessages } from './conversations';
import {
  collectRemoteImageUrls,
  getLatestServerMessageId,
  getOldestServerMessageId,
  latestReactionsChangedAt,
} from './messageRules';
import { noteHistoryGap } from './messagesStore';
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
  put: (given: Given, ownUserId: number) => void = ({ messages }, ownUserId) =>
    takeServerMessages(work, messages, ownUserId),
): Promise<Given | null> {
  const ownUserId = await readOwnUserId();
  if (!ownUserId || !isChatWorkCurrent(work)) return null;
  try {
    const given = await fetch();
    if (!isChatWorkCurrent(work)) return null;
    put(given, ownUserId);
    // The image view has the member's own stickers already, from the panel.
    const unseen = given.messages.filter(({ sender_id, body }) => sender_id !== ownUserId || !isStickerUrl(body));
    void prefetchImages(collectRemoteImageUrls(unseen).reverse(), { limit: 4, concurrency: 2 }).catch(() => {});
    return given;
  } catch (error) {
    if (!isChatWorkCurrent(work)) return null;
    if (!isConversationEndedError(error)) throw error;
    endChatConversation(work.matchId);
    return null;
  }
}

/** The newest page, or the one before a message. */
export const takePage = (work: ChatWork, beforeId?: number): Promise<HistoryAnswer | null> =>
  take(
    work,
    () => askHistory(work.matchId, beforeId),
    (answer, ownUserId) => takeHistoryPage(work, answer, ownUserId),
  );

export const takeMessage = (work: ChatWork, messageId: number) =>
  take(work, async () => ({ messages: [await fetchMessage(work.matchId, messageId)] }));

/** What came after the newest message that the phone has, with the reactions that changed since. */
export async function takeNews(work: ChatWork): Promise<void> {
  const known = readChatMessages(work.matchId);
  const reactionsSince = latestReactionsChangedAt(known);
  let sinceId = getLatestServerMessageId(known);
  for (let count = 0; count < MAX_NEWS_PAGES; count += 1) {
    const query = { sinceId, reactionsSince, limit: PAGE_SIZE };
    const news = await take(
      work,
      async () => ({ messages: await fetchMessages(work.matchId, query) }),
      ({ messages }, ownUserId) => {
        const held = readChatMessages(work.matchId);
        const oldestId = getOldestServerMessageId(held) ?? 0;
        // An older one with a new reaction would stand there without its neighbours.
        const adjoining = messages.filter(({ id }) => id >= oldestId);
        takeServerMessages(work, adjoining, ownUserId, true);
        // Should the next page fail, nobody would look for what lies before a live message that came meanwhile.
        const lastId = getLatestServerMessageId(messages);
        const nextId = getOldestServerMessageId(held.filter(({ id }) => id > lastId));
        if (messages.length === PAGE_SIZE && nextId) quietly(() => noteHistoryGap(work.matchId, nextId));
      },
    );
    const last = news?.messages.at(-1)?.id ?? 0;
    if (!news || news.messages.length < PAGE_SIZE || last <= sinceId) return;
    sinceId = last;
  }
}
