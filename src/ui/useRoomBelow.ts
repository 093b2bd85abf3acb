import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { space } from './tokens';

/** Under the buttons at the lower edge of a screen: the phone's own buttons lie there, and mustn't touch them. */
export const useRoomBelow = (): number => useSafeAreaInsets().bottom + space.md;
