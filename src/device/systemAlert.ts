import { Alert } from 'react-native';
import type { AlertButton, AlertRequest } from './alertTypes';
import { isRecent } from './isRecent';

/** The time before which an answer is no answer, but the second tap of a double tap on what opened the alert. */
const UNREAD_MS = 300;

/** The system shows one at a time: a newer one takes the place of the older. */
let open: AlertRequest | null = null;

export const isAlertOpen = (): boolean => open !== null;

export function showSystemAlert(request: AlertRequest): void {
  const { title, message, buttons, cancelable = false, onDismiss } = request;
  const closing = (then?: () => void) => () => {
    if (open === request) open = null;
    then?.();
  };
  const shownAt = Date.now();
  const answering = (button: AlertButton) => () => {
    if (isRecent(shownAt, UNREAD_MS)) showSystemAlert(request);
    else closing(button.onPress)();
  };
  open = request;
  const shown: readonly AlertButton[] = buttons?.length ? buttons : [{ text: 'OK' }];
  Alert.alert(
    title,
    message,
    shown.map((button) => ({ ...button, onPress: answering(button) })),
    { cancelable, onDismiss: closing(onDismiss) },
  );
}

/** The window that covers the app is the newer one, so that it lies over an open alert by itself. */
export const coverSystemAlerts = (_covered: boolean): void => {};
