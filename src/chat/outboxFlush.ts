import { subscribeToAppLifecycle } from '../app/lifecycleBus';
import { subscribeToNetwork } from '../device/network';
import { getCurrentAuthSessionScope } from '../services/authScope';
import { addWsHandler, removeWsHandler } from '../services/webSocket';
import { isOnline } from './chatErrors';
import { type Flush, type FlushOptions, oneRunAtATime } from './flushRuns';
import { isChatOpen, listOpenChats } from './openChats';
import { isOutboxItemOwnedBy } from './outboxOwner';
import { getNextOutboxRetry, isOutboxRetryExhausted, withFreshRetries } from './outboxRetry';
import { listQueuedChatMatchIds, loadQueuedChatMessages, updateQueuedChatMessages } from './outboxStore';
import { showQueuedMessages } from './ownMessages';
import { readOwnUserId } from './ownUserId';
import { isReachable, nextToSend, sendInOrder } from './sendInOrder';

const SHORTEST_RETRY_MS = 1000;

/** Sends what waits in the outboxes, now and whenever there is new hope. Gives the stop function. */
export function startChatOutboxBackgroundFlush(): () => void {
  const flushAll = (options?: FlushOptions) => {
    for (const matchId of listOpenChats()) void flushOpenChat(matchId, options);
    void flushQueuedChatMessagesInBackground(options);
  };
  const onFrame = ({ type }: { type: string }) => {
    if (type === 'ws_open') flushAll();
  };
  let wasOnline: boolean | null = null;
  const stopNetwork = subscribeToNetwork((state) => {
    const online = isOnline(state);
    if (online && wasOnline === false) flushAll({ resetBackoff: true });
    wasOnline = online;
  });
  const stopLifecycle = subscribeToAppLifecycle({ onForeground: () => flushAll() });
  addWsHandler(onFrame);
  isStarted = true;
  // Live frames can't wait for it.
  void readOwnUserId().catch(() => null);
  flushAll();
  return () => {
    isStarted = false;
    clearTimeout(backgroundTimer);
    removeWsHandler(onFrame);
    stopNetwork();
    stopLifecycle();
  };
}

let isStarted = false;
let backgroundTimer: ReturnType<typeof setTimeout> | undefined;

/** Sends the queues of all closed chats. */
export const flushQueuedChatMessagesInBackground: Flush = oneRunAtATime(async ({ resetBackoff }) => {
  const scope = getCurrentAuthSessionScope();
  if (!scope || !(await isReachable())) return;
  const retries: number[] = [];
  for (const matchId of await listQueuedChatMatchIds()) {
    if (isChatOpen(matchId)) continue;
    try {
      if (resetBackoff) await resetRetries(matchId, scope.accountKey);
      if ((await sendInOrder(matchId, scope, 'background')) === 'stop') return;
      retries.push(await nextRetryInBackground(matchId, scope.accountKey));
    } catch {
      // The disk didn't give the queue.
      retries.push(Date.now());
    }
  }
  clearTimeout(backgroundTimer);
  // A message that failed in passing would otherwise wait until the member does something.
  if (isStarted) backgroundTimer = flushAt(Math.min(...retries), flushQueuedChatMessagesInBackground);
});

/**
 * When the message is due that the conversation waits for; never when that is a photo. The last try is kept for the
 * next sign of hope: a service that is away for a minute would use up all of them.
 */
async function nextRetryInBackground(matchId: number, owner: string): Promise<number> {
  const item = nextToSend(await loadQueuedChatMessages(matchId), owner);
  const waitsForChat = !item || item.status === 'uploading' || isOutboxRetryExhausted(getNextOutboxRetry(item));
  return waitsForChat ? Number.POSITIVE_INFINITY : (item.next_retry_at ?? Date.now());
}

function flushAt(time: number, flush: Flush): ReturnType<typeof setTimeout> | undefined {
  if (!Number.isFinite(time)) return undefined;
  return setTimeout(() => void flush(), Math.max(time - Date.now(), SHORTEST_RETRY_MS));
}

const openChatFlushes = new Map<number, Flush>();

/** Sends the queue of an open chat, photos included, and goes on by itself while the chat stays open. */
export function flushOpenChat(matchId: number, options?: FlushOptions): Promise<void> {
  const flush = openChatFlushes.get(matchId) ?? openChatFlush(matchId);
  openChatFlushes.set(matchId, flush);
  return flush(options);
}

function openChatFlush(matchId: number): Flush {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const flush = oneRunAtATime(async ({ resetBackoff }) => {
    clearTimeout(timer);
    const scope = getCurrentAuthSessionScope();
    if (!scope || !isChatOpen(matchId) || !(await isReachable())) return;
    let nextRetry = Date.now();
    try {
      if (resetBackoff) {
        await resetRetries(matchId, scope.accountKey);
        await showQueuedMessages(matchId);
      }
      await sendInOrder(matchId, scope, 'open chat');
      const item = nextToSend(await loadQueuedChatMessages(matchId), scope.accountKey);
      nextRetry = item ? (item.next_retry_at ?? nextRetry) : Number.POSITIVE_INFINITY;
    } finally {
      if (isChatOpen(matchId)) timer = flushAt(nextRetry, flush);
      // It closed during a send or an upload, and the background passed it by.
      else void flushQueuedChatMessagesInBackground();
    }
  });
  return flush;
}

const resetRetries = (matchId: number, owner: string): Promise<void> =>
  updateQueuedChatMessages(matchId, (items) =>
    items.map((item) => (item.status !== 'failed' && isOutboxItemOwnedBy(item, owner) ? withFreshRetries(item) : item)),
  );
