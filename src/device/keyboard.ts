import { Keyboard } from 'react-native';

/** Whether the member is writing something. */
export const isTyping = (): boolean => Keyboard.isVisible();
