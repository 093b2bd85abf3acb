import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useWindowHeight } from '../device/windowHeight';
import { useKeyboardVisible } from './useKeyboardVisible';

/** What a common phone of 720 leaves between its status bar and its buttons; one of 640 leaves at most 600. */
const FULL_ROOM = 620;

/** What lies between the phone's bars. The keyboard doesn't count. */
export function useClearHeight(): number {
  const { top, bottom } = useSafeAreaInsets();
  return useWindowHeight() - top - bottom;
}

/** Everything stands closer here: what a member has to choose from lies in sight. */
export const useIsShort = (): boolean => useClearHeight() < FULL_ROOM;

/** How much height a screen has: beside an open keyboard, only what is being written counts. */
export function useRoom(): 'full' | 'short' | 'typing' {
  const isTyping = useKeyboardVisible();
  const isShort = useIsShort();
  if (isTyping) return 'typing';
  return isShort ? 'short' : 'full';
}
