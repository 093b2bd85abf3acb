import { useSyncExternalStore } from 'react';
import { Keyboard } from 'react-native';

function subscribe(onChange: () => void): () => void {
  const subscriptions = [
    Keyboard.addListener('keyboardDidShow', onChange),
    Keyboard.addListener('keyboardDidHide', onChange),
  ];
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}

/** True also for what mounts while it is up, such as the next step of a form. */
export const useKeyboardVisible = (): boolean => useSyncExternalStore(subscribe, () => Keyboard.isVisible());
