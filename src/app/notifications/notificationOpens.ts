import { keyValueStore } from '../../device/keyValueStore';
import { inTurn } from '../../services/inTurn';
import { fetchApiAttempt } from '../../services/requests/apiAttempt';
import { sessionAccountKey } from '../../services/session/authScope';
import type { AuthSession } from '../../services/session/session';
import { getSessionRaw } from '../../services/session/sessionStore';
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

/** What a guest opened stays. */
export const forgetNotificationOpens = (): Promise<unknown> =>
  changeQueue(({ pending, done }) => ({ pending: pending.filter(({ account }) => !account), done }));

export const moveNotificationOpens = (oldKey: string, newKey: string): Promise<unknown> =>
  changeQueue(({ pending, done }) => ({
    pending: pending.map((open) => (open.account === oldKey ? { ...open, account: newKey } : open)),
    done,
  }));

const readSession = (): Promise<AuthSession | null> => getSessionRaw().catch(() => null);

/** Tells the service that the member opened a notification, if not now then later. Returns at once. */
export function reportNotificationOpen(data: unknown, launch: LaunchKind): void {
  const nid = readNotificationOpenNid(data);
  if (!nid) return;
  const at = Date.now();
  void readSession()
    .then((session) =>
      changeQueue((state) => enqueueNotificationOpen(state, { nid, launch, account: sessionAccountKey(session), at })),
    )
    .then(flushNotificationOpens);
}

async function send({ nid, launch }: PendingOpen, session: AuthSession | null): Promise<'sent' | 'retry' | 'drop'> {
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

/** Sends what waits for whoever is signed in, or for nobody, oldest first. Never rejects. */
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
    const session = await readSession();
    const isSendable = ({ account }: PendingOpen) => !account || account === sessionAccountKey(session);
    const open = pending.find((one) => isSendable(one) && !tried.has(one.nid));
    if (!open) return true;
    tried.add(open.nid);
    if ((await send(open, session)) === 'retry') return false;
    await changeQueue((state) => settleNotificationOpen(state, open.nid, Date.now()));
  }
}
