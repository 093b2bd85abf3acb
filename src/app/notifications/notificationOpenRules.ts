import { isJsonRecord, parseJsonRecord } from '../../services/jsonRecord';

/** Whether the tap started the app, or found it running. */
export type LaunchKind = 'cold' | 'warm';

export interface PendingOpen {
  /** The service's name for the notification. */
  nid: string;
  launch: LaunchKind | null;
  /** The key of the account that was signed in; empty for nobody. */
  account: string;
  at: number;
}

export interface NotificationOpenState {
  /** Still to be reported, oldest first. */
  pending: readonly PendingOpen[];
  /** Reported, or refused for good. */
  done: readonly { nid: string; at: number }[];
}

const NOTIFICATION_OPEN_MAX_PENDING = 20;
const NOTIFICATION_OPEN_MAX_DONE = 100;
const NOTIFICATION_OPEN_MAX_AGE_MS = 7 * 24 * 60 * 60 * 1000;

export const readNotificationOpenNid = (data: unknown): string | null =>
  isJsonRecord(data) && typeof data.nid === 'string' && /^[0-9a-f]{32}$/.test(data.nid) ? data.nid : null;

const toLaunchKind = (launch: unknown): LaunchKind | null => (launch === 'cold' || launch === 'warm' ? launch : null);

const capped = ({ pending, done }: NotificationOpenState): NotificationOpenState => ({
  pending: pending.slice(-NOTIFICATION_OPEN_MAX_PENDING),
  done: done.slice(-NOTIFICATION_OPEN_MAX_DONE),
});

export function pruneNotificationOpens(state: NotificationOpenState, now: number): NotificationOpenState {
  const isYoung = ({ at }: { at: number }) => now - at <= NOTIFICATION_OPEN_MAX_AGE_MS;
  return { pending: state.pending.filter(isYoung), done: state.done.filter(isYoung) };
}

/** Each notification is reported once, however often it is tapped. */
export function enqueueNotificationOpen(state: NotificationOpenState, open: PendingOpen): NotificationOpenState {
  const { pending, done } = pruneNotificationOpens(state, open.at);
  const isKnown = [...pending, ...done].some(({ nid }) => nid === open.nid);
  return isKnown ? { pending, done } : capped({ pending: [...pending, open], done });
}

export function settleNotificationOpen(state: NotificationOpenState, nid: string, at: number): NotificationOpenState {
  const isOther = (entry: { nid: string }) => entry.nid !== nid;
  return capped({ pending: state.pending.filter(isOther), done: [...state.done.filter(isOther), { nid, at }] });
}

/** "drop": the service will never take it. */
export function classifyNotificationOpenStatus(status: number): 'sent' | 'retry' | 'drop' {
  if (status >= 200 && status < 300) return 'sent';
  return status >= 500 || [401, 403, 408, 429].includes(status) ? 'retry' : 'drop';
}

const entriesOf = (list: unknown): PendingOpen[] =>
  (Array.isArray(list) ? list : []).flatMap((entry: unknown) => {
    const nid = readNotificationOpenNid(entry);
    if (!nid || !isJsonRecord(entry) || typeof entry.at !== 'number') return [];
    const account = typeof entry.account === 'string' ? entry.account : '';
    return [{ nid, launch: toLaunchKind(entry.launch), account, at: entry.at }];
  });

export function parseNotificationOpenState(text: string | null): NotificationOpenState {
  const stored = parseJsonRecord(text ?? '');
  return capped({
    pending: entriesOf(stored?.pending),
    done: entriesOf(stored?.done).map(({ nid, at }) => ({ nid, at })),
  });
}
