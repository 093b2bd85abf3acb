import { subscribeToAppLifecycle } from '../app/lifecycleBus';
import { getNetworkState, subscribeToNetwork } from '../device/network';
import { type AuthSessionScope, getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from '../services/authScope';
import { addWsHandler, removeWsHandler } from '../services/webSocket';
import { isOnline } from './chatErrors';
import type { OutboxItem } from './chatTypes';
import { sendQueuedChatMessage } from './messageSender';
import { isChatOpen } from './openChats';
import { isOutboxItemOwnedBy } from './outboxOwner';
import {
  backgroundOutboxItemIsDue,
  getNextOutboxRetry,
  isOutboxRetryExhausted,
  isPendingBackgroundImage,
  withFreshRetries,
} from './outboxRetry';
import { listQueuedChatMatchIds, loadQueuedChatMessages, updateQueuedChatMessages } from './outboxStore';
import { readOwnUserId } from './ownUserId';

const SHORTEST_RETRY_MS = 1000;

interface FlushOptions {
  /** What waits for its next attempt is tried at once. */
  resetBackoff?: boolean;
}

/** Sends what waits in the outboxes of closed chats, now and whenever there is new hope. Gives the stop function. */
export function startChatOutboxBackgroundFlush(): () => void {
  const onFrame = ({ type }: { type: string }) => {
    if (type === 'ws_open') void flushQueuedChatMessagesInBackground();
  };
  let wasOnline: boolean | null = null;
  const stopNetwork = subscribeToNetwork((state) => {
    const online = isOnline(state);
    if (online && wasOnline === false) void flushQueuedChatMessagesInBackground({ resetBackoff: true });
    wasOnline = online;
  });
  const stopLifecycle = subscribeToAppLifecycle({ onForeground: () => void flushQueuedChatMessagesInBackground() });
  addWsHandler(onFrame);
  isStarted = true;
  // Live frames can't wait for it.
  void readOwnUserId().catch(() => null);
  void flushQueuedChatMessagesInBackground();
  return () => {
    isStarted = false;
    clearTimeout(retryTimer);
    removeWsHandler(onFrame);
    stopNetwork();
    stopLifecycle();
  };
}

let isStarted = false;
let retryTimer: ReturnType<typeof setTimeout> | undefined;

let running: Promise<void> | null = null;
let nextRun: FlushOptions | null = null;

/** One run at a time; whoever asks meanwhile has one more run follow. Never rejects. */
export function flushQueuedChatMessagesInBackground({ resetBackoff = false }: FlushOptions = {}): Promise<void> {
  if (running) {
    nextRun = { resetBackoff: resetBackoff || nextRun?.resetBackoff };
    return running;
  }
  running = runBackgroundOutboxFlush(resetBackoff)
    .catch(() => {})
    .then(() => {
      running = null;
      const next = nextRun;
      nextRun = null;
      if (next) void flushQueuedChatMessagesInBackground(next);
    });
  return running;
}

const isReachable = (): Promise<boolean> => getNetworkState().then(isOnline, () => false);

async function runBackgroundOutboxFlush(resetBackoff: boolean): Promise<void> {
  const scope = getCurrentAuthSessionScope();
  if (!scope || !(await isReachable())) return;
  const retries: number[] = [];
  for (const matchId of await listQueuedChatMatchIds()) {
    if (isChatOpen(matchId)) continue;
    if (resetBackoff) await resetRetries(matchId, scope.accountKey);
    const result = await sendQueuedChatMessagesForMatch(matchId, scope).catch(() => 'next_chat');
    if (result === 'stop') return;
    retries.push(...nextRetryOf(await loadQueuedChatMessages(matchId), scope.accountKey));
  }
  clearTimeout(retryTimer);
  // A message that failed in passing would otherwise wait until the member does something.
  if (!isStarted || retries.length === 0) return;
  const delay = Math.max(Math.min(...retries) - Date.now(), SHORTEST_RETRY_MS);
  retryTimer = setTimeout(() => void flushQueuedChatMessagesInBackground(), delay);
}

/**
 * When the message is due that the conversation waits for; none when that is a photo. The last try is kept for the
 * next sign of hope: a service that is away for a minute would use up all of them.
 */
function nextRetryOf(items: readonly OutboxItem[], owner: string): number[] {
  const first = items.find((item) => item.status !== 'failed' && !isOutboxRetryExhausted(item));
  if (!first?.next_retry_at || isPendingBackgroundImage(first, owner)) return [];
  return isOutboxRetryExhausted(getNextOutboxRetry(first)) ? [] : [first.next_retry_at];
}

const resetRetries = (matchId: number, owner: string): Promise<void> =>
  updateQueuedChatMessages(matchId, (items) =>
    items.map((item) => (item.status !== 'failed' && isOutboxItemOwnedBy(item, owner) ? withFreshRetries(item) : item)),
  );

async function sendQueuedChatMessagesForMatch(matchId: number, scope: AuthSessionScope): Promise<'next_chat' | 'stop'> {
  const owner = scope.accountKey;
  const tried = new Set<string>();
  for (;;) {
    // Read again each time: the member may have opened the chat, and deleted or retried a message there.
    const items = await loadQueuedChatMessages(matchId);
    if (!isAuthSessionScopeCurrent(scope)) return 'stop';
    if (isChatOpen(matchId)) return 'next_chat';
    const item = items.find(
      (candidate) =>
        !tried.has(candidate.clientId) &&
        (isPendingBackgroundImage(candidate, owner) || backgroundOutboxItemIsDue(candidate, owner)),
    );
    if (!item || isPendingBackgroundImage(item, owner)) return 'next_chat';

    tried.add(item.clientId);
    const outcome = await sendQueuedChatMessage(matchId, item);
    if (outcome === 'sent' || outcome === 'refused') continue;
    if (outcome === 'unreached' && !(await isReachable())) return 'stop';
    return isAuthSessionScopeCurrent(scope) ? 'next_chat' : 'stop';
  }
}
