import { logToPhone, subscribeToPhone } from './steering';
import { isAlertOpen } from './systemAlert';

const listeners: (() => boolean)[] = [];

/** One that fades away takes no touches any more. */
const isSheetOpen = (): boolean =>
  [...document.querySelectorAll('[role="dialog"][aria-modal="true"]')].some(
    (sheet) => getComputedStyle(sheet).pointerEvents !== 'none',
  );

/** As on a phone, what lies over the app has it first; an alert waits for its answer. */
export function pressBack(): void {
  if (isAlertOpen()) return;
  if (isSheetOpen()) {
    document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
    return;
  }
  const handled = [...listeners].reverse().some((listener) => listener());
  if (!handled) logToPhone('leave');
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
