import { tellAlertEnd } from './alertEnd';
import type { AlertButton, AlertRequest } from './alertTypes';
import { getAppState, subscribeToAppState } from './appState';
import { coverSystemAlerts, isAlertOpen, showSystemAlert } from './systemAlert';

/** What the member is told once, with everybody who asked for it and hears the answer. */
interface SharedAlert {
  request: AlertRequest;
  callers: AlertRequest[];
}

let isCovered = false;
let waiting: SharedAlert[] = [];

/** The newest; it may be closed by now. */
let shown: SharedAlert | null = null;

/** The open alert came since the member is back. An older one was seen, and may have gone with the app's window. */
let isUnread = false;

let lastRead: { request: AlertRequest; at: number } | null = null;

/** Whether the member sees what opens now, and nobody else: the app is in front, and unlocked. */
export const isMemberThere = (): boolean => !isCovered && getAppState() === 'active';

const wordsOf = ({ title, message, buttons = [] }: AlertRequest): string =>
  JSON.stringify([title, message, buttons.map(({ text }) => text)]);

/** A question is never the same as another one: its answer belongs to whoever asked. */
const isSame = (one: AlertRequest, other: AlertRequest): boolean =>
  (one.buttons?.length ?? 0) <= 1 && wordsOf(one) === wordsOf(other);

/** Waits for the member. Android loses an alert that is asked for while the app isn't in front. */
export function showAlert(request: AlertRequest): void {
  const { since } = request;
  if (since !== undefined && lastRead && lastRead.at >= since && isSame(lastRead.request, request)) return;
  const unread = shown && isUnread && isAlertOpen() ? [shown, ...waiting] : waiting;
  const known = unread.find((alert) => isSame(alert.request, request));
  if (known) known.callers.push(request);
  else waiting.push({ request, callers: [request] });
  showWaiting();
}

function untilEnd({ request, callers }: SharedAlert): AlertRequest {
  const ending = (answer: (caller: AlertRequest) => void) => () => {
    lastRead = { request, at: Date.now() };
    // What it covered comes under the finger.
    tellAlertEnd();
    callers.splice(0).forEach(answer);
    showWaiting();
  };
  const buttons: readonly AlertButton[] = request.buttons?.length ? request.buttons : [{ text: 'OK' }];
  return {
    ...request,
    buttons: buttons.map((button, index) => ({
      ...button,
      onPress: ending((caller) => caller.buttons?.[index]?.onPress?.()),
    })),
    onDismiss: ending((caller) => caller.onDismiss?.()),
  };
}

/** One after the other: on a phone, a newer alert takes the place of one that nobody has read yet. */
function showWaiting(): void {
  if (!isMemberThere() || (isUnread && isAlertOpen())) return;
  const next = waiting.shift();
  if (!next) return;
  isUnread = true;
  shown = next;
  showSystemAlert(untilEnd(next));
}

// Not before everybody has heard that the member is back: the app may be locked then.
subscribeToAppState((state) => {
  if (state === 'background') isUnread = false;
  void Promise.resolve().then(showWaiting);
});

/** What lies over the whole app lies over its alerts too. Those that come meanwhile wait. */
export function coverAlerts(covered: boolean): void {
  isCovered = covered;
  coverSystemAlerts(covered);
  showWaiting();
}

/**
 * Drops the alerts of a member who is gone: the next one must neither read nor answer them. One that is open under the
 * lock would come to light with it. A phone can't close it, but puts a newer one in its place.
 */
export function dropAlerts(): void {
  waiting = [];
  if (!isCovered || !isAlertOpen()) return;
  shown?.callers.splice(0);
  isUnread = false;
  showAlert({ title: "You're logged out" });
}
