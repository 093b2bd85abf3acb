import { logToPhone, subscribeToPhone } from './steering';
import { isAlertOpen } from './systemAlert';

const listeners: (() => boolean)[] = [];

/** True as soon as a sheet begins to appear, without a role yet. One that fades away takes no touches any more. */
const isSheetOpen = (): boolean =>
  [...document.querySelectorAll('[aria-modal="true"]')].some(
    (sheet) => getComputedStyle(sheet).pointerEvents !== 'none',
  );

/** Presses the phone's back button. What lies over the app has it first; an alert stays. False when nothing took it. */
export function pressBack(): boolean {
  if (isAlertOpen()) return true;
  if (isSheetOpen()) {
    document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
    return true;
  }
  const handled = [...listeners].reverse().some((listener) => listener());
  if (!handled) logToPhone('leave');
  return handled;
}

subscribeToPhone('hardwareBack', pressBack);
// Before anything else hears the key: a text field keeps it to itself.
globalThis.document?.addEventListener(
  'keydown',
  ({ key, isComposing }) => {
    // A sheet closes when the key comes up again.
    if (key === 'Escape' && !isComposing && !isSheetOpen()) pressBack();
  },
  { capture: true },
);

export function subscribeToHardwareBack(listener: () => boolean): () => void {
  listeners.push(listener);
  return () => {
    const index = listeners.lastIndexOf(listener);
    if (index >= 0) listeners.splice(index, 1);
  };
}
