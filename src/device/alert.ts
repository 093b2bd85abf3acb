import { tellAlertEnd } from './alertEnd';
import type { AlertButton, AlertRequest } from './alertTypes';
import { getAppState, subscribeToAppState } from './appState';
import { coverSystemAlerts, isAlertOpen, showSystemAlert } from './systemAlert';

let isCovered = false;
let waiting: AlertRequest[] = [];

/** The open alert came since the member is back. An older one was seen, and may have gone with the app's window. */
let isUnread = false;

/** Waits for the member. Android loses an alert that is asked for while the app isn't in front. */
export function showAlert(request: AlertRequest): void {
  waiting.push(request);
  showWaiting();
}

/** What it covered comes under the finger when it goes. */
function untilEnd({ buttons, onDismiss, ...request }: AlertRequest): AlertRequest {
  const ending = (then?: () => void) => () => {
    tellAlertEnd();
    then?.();
    showWaiting();
  };
  const shown: readonly AlertButton[] = buttons?.length ? buttons : [{ text: 'OK' }];
  return {
    ...request,
    buttons: shown.map((button) => ({ ...button, onPress: ending(button.onPress) })),
    onDismiss: ending(onDismiss),
  };
}

/** One after the other: on a phone, a newer alert takes the place of one that nobody has read yet. */
function showWaiting(): void {
  if (isCovered || getAppState() !== 'active' || (isUnread && isAlertOpen())) return;
  const next = waiting.shift();
  if (!next) return;
  isUnread = true;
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

/** Drops the alerts of a member who is gone: the next one must not read them. */
export const dropWaitingAlerts = (): void => {
  waiting = [];
};
