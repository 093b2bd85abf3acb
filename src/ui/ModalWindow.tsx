import { createContext, use, useState } from 'react';
import { Modal, type ModalProps } from 'react-native';
import { useIsInFront } from './useIsInFront';

/** Whether something hides the whole app, such as its lock. */
export const AppCovered = createContext(false);

/**
 * A window of its own, over all that is open. One that is asked for while the app is covered would lie above the cover:
 * it comes when the cover has gone. One that was there before stays underneath, with all that the member did in it.
 * A screen that a notification opens meanwhile would lie under it: it waits for the member to come back to its own.
 */
export function ModalWindow({ visible = true, ...modal }: ModalProps) {
  const isCovered = use(AppCovered);
  const isInFront = useIsInFront();
  const [{ isOpen, opening }, setWindow] = useState({ isOpen: false, opening: 0 });
  const isDue = visible && isInFront && (isOpen || !isCovered);
  if (isDue !== isOpen) setWindow({ isOpen: isDue, opening: isDue ? opening + 1 : opening });
  // Made anew for each opening: a browser lays the newest on top, where a phone has the one that opened last.
  return <Modal key={opening} {...modal} visible={isOpen} />;
}
