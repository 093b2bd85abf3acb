import { keyValueStore } from '../../device/keyValueStore';
import { fetchApiAttempt } from '../../services/apiAttempt';
import { inTurn } from '../../services/inTurn';
import { getSessionRaw } from '../../services/sessionStore';
import {
  classifyNotificationOpenStatus,
  enqueueNotificationOpen,
  type LaunchKind,
  type NotificationOpenState,
  type PendingOpen,
  parseNotificationOpenState,
  pruneNotificationOpens,
  readNotificationOpenNid,
  settleNotificationOpen,
} from './notificationOpenRules';

const KEY = 'livoza_notification_opens_v1';
const TIMEOUT_MS = 8_000;

/** Reads, changes and writes the queue as one step, so that no change is lost to another. Never rejects. */
const changeQueue = (change: (state: NotificationOpenState) => NotificationOpenState): Promise<NotificationOpenState> =>
  inTurn(KEY, async () => {
    const before = parseNotificationOpenState(await keyValueStore.getItem(KEY).catch(() => null));
    const after = change(before);
    const text = JSON.stringify(after);
    if (text !== JSON.stringify(before)) await keyValueStore.setItem(KEY, text).catch(() => {});
    return after;
  });

/** Tells the service that the member opened a notification, if not now then later. Returns at once. */
export function reportNotificationOpen(data: unknown, launch: LaunchKind): void {
  const nid = readNotificationOpenNid(data);
  if (!nid) return;
  const open = { nid, launch, at: Date.now() };
  void changeQueue((state) => enqueueNotificationOpen(state, open)).then(flushNotificationOpens);
}

/** The call says whose open it was where it can, and needs nobody signed in. */
async function send({ nid, launch }: PendingOpen): Promise<'sent' | 'retry' | 'drop'> {
  const session = await getSessionRaw().catch(() => null);
  const request = {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      ...(session && { Authorization: `Bearer ${session.accessToken}` }),
    },
    body: JSON.stringify({ nid, surface: 'android', launch }),
  };
  return fetchApiAttempt('/app/notification-opened', request, null, TIMEOUT_MS).then(
    ({ status }) => classifyNotificationOpenStatus(status),
    () => 'retry',
  );
}

let isRunning = false;
let isWanted = false;

/** Sends what waits, oldest first. Never rejects. */
export async function flushNotificationOpens(): Promise<void> {
  isWanted = true;
  if (isRunning) return;
  isRunning = true;
  let isReachable = true;
  while (isWanted && isReachable) {
    isWanted = false;
    isReachable = await sendPending();
  }
  isRunning = false;
}

/** False when the service couldn't be reached: the rest would fare no better. */
async function sendPending(): Promise<boolean> {
  const tried = new Set<string>();
  for (;;) {
    const { pending } = await changeQueue((state) => pruneNotificationOpens(state, Date.now()));
    const open = pending.find(({ nid }) => !tried.has(nid));
    if (!open) return true;
    tried.add(open.nid);
    if ((await send(open)) === 'retry') return false;
    await changeQueue((state) => settleNotificationOpen(state, open.nid, Date.now()));
  }
}
