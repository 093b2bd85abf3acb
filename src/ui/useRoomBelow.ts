import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { space } from './tokens';

/** The room under the buttons at a screen's lower edge: the phone's own buttons lie there, and mustn't touch them. */
export const useRoomBelow = (): number => useSafeAreaInsets().bottom + space.md;
