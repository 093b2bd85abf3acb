import { onBackOnline } from '../../device/backOnline';
import { allTurnsEnded, inTurn } from '../../services/inTurn';
import { subscribeToAppLifecycle } from '../../services/lifecycleBus';
import { getCurrentAuthSessionScope } from '../../services/session/authScope';
import { addWsHandler, removeWsHandler } from '../../services/webSocket';
import { tellWaitingReads } from '../conversation/conversationReads';
import { tellWaitingDeletions } from '../conversation/messageDeletion';
import { isChatOpen, listOpenChats } from '../conversation/openChats';
import { readOwnUserId } from '../conversation/ownUserId';
import { type Flush, type FlushOptions, oneRunAtATime } from './flushRuns';
import { isOutboxItemOwnedBy } from './outboxOwner';
import { getNextOutboxRetry, isDue, isOutboxRetryExhausted, withFreshRetries } from './outboxRetry';
import { listQueuedChatMatchIds, loadQueuedChatMessages, updateQueuedChatMessages } from './outboxStore';
import { showQueuedMessages } from './ownMessages';
import { uploadQueuedPhoto } from './photoUpload';
import { type ChatSide, isReachable, nextInBackground, nextInOpenChat, nextPhoto, sendInOrder } from './sendInOrder';

const SHORTEST_RETRY_MS = 1000;

const flushAll = async (options?: FlushOptions): Promise<void> => {
  const openChats = listOpenChats().map((matchId) => flushOpenChat(matchId, options));
  await Promise.all([
    ...openChats,
    flushQueuedChatMessagesInBackground(options),
    tellWaitingDeletions(),
    tellWaitingReads(),
  ]);
};

/** Sends what waits in the outboxes, now and whenever there is new hope. Gives the stop function. */
export function startChatOutboxBackgroundFlush(): () => void {
  const onFrame = ({ type }: { type: string }) => {
    if (type === 'ws_open') void flushAll();
  };
  const stopNetwork = onBackOnline(() => void flushAll({ resetBackoff: true }));
  const stopLifecycle = subscribeToAppLifecycle({ onForeground: () => void flushAll() });
  addWsHandler(onFrame);
  isStarted = true;
  // Live frames can't wait for it.
  void readOwnUserId().catch(() => null);
  void flushAll();
  return () => {
    isStarted = false;
    clearTimeout(backgroundTimer);
    removeWsHandler(onFrame);
    stopNetwork();
    stopLifecycle();
  };
}

/** How many of the member's messages nobody has yet, with those that the service refused: they may be tried again. */
export async function countUnsentMessages(): Promise<number> {
  const queues = await Promise.all((await listQueuedChatMatchIds()).map(loadQueuedChatMessages));
  return queues.flat().length;
}

/** Sends what is left before the member leaves. Ends when no more messages get through. */
export async function sendLastMessages(): Promise<void> {
  let left = Number.POSITIVE_INFINITY;
  for (let unsent = await countUnsentMessages(); unsent > 0 && unsent < left; unsent = await countUnsentMessages()) {
    left = unsent;
    await flushAll({ resetBackoff: true });
    await allTurnsEnded(PHOTO_TURN);
    // The first may have been a run that had begun before, and a photo's message follows its upload.
    await flushAll({ resetBackoff: true });
  }
}

let isStarted = false;
let backgroundTimer: ReturnType<typeof setTimeout> | undefined;

/** Sends the queues of all closed chats. */
export const flushQueuedChatMessagesInBackground: Flush = oneRunAtATime(async ({ resetBackoff }) => {
  const scope = getCurrentAuthSessionScope();
  if (!scope) return;
  const matchIds = await listQueuedChatMatchIds();
  // What has waited for a week is out of the queue, and shows as failed.
  for (const matchId of matchIds) if (!isChatOpen(matchId)) await showQueuedMessages(matchId);
  if (!(await isReachable())) return;
  const retries: number[] = [];
  for (const matchId of matchIds) {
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
 * When the message is due that the conversation waits for; never while that is a photo on its way. The last try is kept
 * for the next sign of hope: a service that is away for a minute would use up all of them.
 */
async function nextRetryInBackground(matchId: number, owner: string): Promise<number> {
  const item = nextInBackground(await loadQueuedChatMessages(matchId), owner);
  if (item?.status === 'uploading' && isDue(item)) {
    uploadBeside(matchId, 'background');
    return Number.POSITIVE_INFINITY;
  }
  const waitsForHope = !item || isOutboxRetryExhausted(getNextOutboxRetry(item));
  return waitsForHope ? Number.POSITIVE_INFINITY : (item.next_retry_at ?? Date.now());
}

const PHOTO_TURN = 'chat photos';
const waitingForPhoto = new Set<string>();

/**
 * Uploads the next photo beside the flush, which then sends it. Those of closed chats come one after another; an open
 * chat waits for no other.
 */
function uploadBeside(matchId: number, side: ChatSide): void {
  const isOpenSide = side === 'open chat';
  const name = `${PHOTO_TURN}, ${side} ${matchId}`;
  if (waitingForPhoto.has(name)) return;
  waitingForPhoto.add(name);
  void inTurn(isOpenSide ? name : PHOTO_TURN, async () => {
    const scope = getCurrentAuthSessionScope();
    const items = scope ? await loadQueuedChatMessages(matchId) : [];
    const item = isOpenSide ? nextPhoto(items) : nextInBackground(items, scope?.accountKey ?? '');
    const isWanted = item?.status === 'uploading' && isDue(item) && isChatOpen(matchId) === isOpenSide;
    if (isWanted) await uploadQueuedPhoto(matchId, item);
  })
    .catch(() => {})
    .then(() => {
      waitingForPhoto.delete(name);
      // Also when there was nothing to upload: the other side may have done it.
      return isOpenSide ? flushOpenChat(matchId) : flushQueuedChatMessagesInBackground();
    });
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
      await uploadWhenDue(matchId);
      await sendInOrder(matchId, scope, 'open chat');
      const nextUpload = await uploadWhenDue(matchId);
      const item = nextInOpenChat(await loadQueuedChatMessages(matchId));
      nextRetry = Math.min(nextUpload, item ? (item.next_retry_at ?? nextRetry) : Number.POSITIVE_INFINITY);
    } finally {
      if (isChatOpen(matchId)) timer = flushAt(nextRetry, flush);
      // It closed during a send, and the background passed it by.
      else void flushQueuedChatMessagesInBackground();
    }
  });
  return flush;
}

/** Gives the time of an open chat's next upload; never while one is under way, which calls the flush by itself. */
async function uploadWhenDue(matchId: number): Promise<number> {
  const photo = nextPhoto(await loadQueuedChatMessages(matchId));
  if (photo && !isDue(photo)) return photo.next_retry_at ?? Date.now();
  if (photo) uploadBeside(matchId, 'open chat');
  return Number.POSITIVE_INFINITY;
}

const resetRetries = (matchId: number, owner: string): Promise<void> =>
  updateQueuedChatMessages(matchId, (items) =>
    items.map((item) => (item.status !== 'failed' && isOutboxItemOwnedBy(item, owner) ? withFreshRetries(item) : item)),
  );
