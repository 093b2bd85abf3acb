import { logToPhone, subscribeToPhone } from './steering';

const listeners: (() => boolean)[] = [];

function press(): void {
  const handled = [...listeners].reverse().some((listener) => listener());
  if (!handled) logToPhone('leave');
}

subscribeToPhone('hardwareBack', press);
globalThis.document?.addEventListener('keydown', ({ key }) => {
  if (key === 'Escape') press();
});

export function subscribeToHardwareBack(listener: () => boolean): () => void {
  listeners.push(listener);
  return () => {
    const index = listeners.lastIndexOf(listener);
    if (index >= 0) listeners.splice(index, 1);
  };
}
