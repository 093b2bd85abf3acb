import { act, useLayoutEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { Keyboard } from 'react-native';
import { useKeyboardVisible } from './useKeyboardVisible';

const listeners = new Map<object, { name: string; listener: () => void }>();
let isUp = false;
Object.assign(Keyboard, {
  isVisible: () => isUp,
  addListener(name: string, listener: () => void) {
    const subscription = { remove: () => listeners.delete(subscription) };
    listeners.set(subscription, { name, listener });
    return subscription;
  },
});

function moveKeyboard(up: boolean): void {
  isUp = up;
  const told = up ? 'keyboardDidShow' : 'keyboardDidHide';
  for (const { name, listener } of listeners.values()) if (name === told) listener();
}

function Step({ keyboardLeaves }: { keyboardLeaves: boolean }) {
  const isTyping = useKeyboardVisible();
  useLayoutEffect(() => {
    if (keyboardLeaves) moveKeyboard(false);
  }, [keyboardLeaves]);
  return isTyping ? 'typing' : 'reading';
}

test('a step that opens over the keyboard knows of it, also when it leaves before the step listens', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  const root = createRoot(document.body);
  const open = (keyboardLeaves: boolean) =>
    act(async () => root.render(<Step key={String(keyboardLeaves)} keyboardLeaves={keyboardLeaves} />));
  moveKeyboard(true);
  await open(false);
  expect(document.body.textContent).toBe('typing');
  await open(true);
  expect(document.body.textContent).toBe('reading');
  await act(async () => moveKeyboard(true));
  expect(document.body.textContent).toBe('typing');
});
