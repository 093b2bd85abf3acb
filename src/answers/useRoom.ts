import { useWindowDimensions } from 'react-native';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';

const SHORT_WINDOW = 640;
/** The height below which a window must share its room with a keyboard: no phone has less without one. */
const TYPING_WINDOW = 400;

/** How much height a step has: beside an open keyboard, only what is being written counts. */
export function useRoom(): 'full' | 'short' | 'typing' {
  const isTyping = useKeyboardVisible();
  const { height } = useWindowDimensions();
  if (isTyping || height < TYPING_WINDOW) return 'typing';
  return height < SHORT_WINDOW ? 'short' : 'full';
}
