import { subscribeToAppLifecycle } from '../app/lifecycleBus';
import { getNetworkState, subscribeToNetwork } from '../device/network';
import { type AuthSessionScope, getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from '../services/authScope';
import { traceFreshness } from '../services/freshnessTrace';
import { addWsHandler, removeWsHandler } from '../services/webSocket';
import { isOnline } from './chatErrors';
import { sendQueuedChatMessage } from './messageSender';
import { isChatOpen } from './openChats';
import { isOutboxItemOwnedBy } from './outboxOwner';
import { backgroundOutboxItemIsDue, isPendingBackgroundImage, withFreshRetries } from './outboxRetry';
import { listQueuedChatMatchIds, loadQueuedChatMessages, updateQueuedChatMessages } from './outboxStore';
import { readOwnUserId } from './ownUserId';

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
  // Live frames can't wait for it.
  void readOwnUserId().catch(() => null);
  void flushQueuedChatMessagesInBackground();
  return () => {
    removeWsHandler(onFrame);
    stopNetwork();
    stopLifecycle();
  };
}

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
  for (const matchId of await listQueuedChatMatchIds()) {
    if (isChatOpen(matchId)) continue;
    if (resetBackoff) await resetRetries(matchId, scope.accountKey);
    const result = await sendQueuedChatMessagesForMatch(matchId, scope).catch(() => 'next_chat');
    if (result === 'stop') return;
  }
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
    const facts = { match_id: matchId, client_id: item.clientId, message_type: item.message_type };
    if (outcome === 'sent') traceFreshness('chat', 'send_ack_background', facts);
    else if (outcome === 'refused') traceFreshness('chat', 'send_failed_background', facts);
    else if (outcome === 'unreached' && !(await isReachable())) return 'stop';
    else return isAuthSessionScopeCurrent(scope) ? 'next_chat' : 'stop';
  }
}
