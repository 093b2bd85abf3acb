import { useSafeAreaFrame } from 'react-native-safe-area-context';

/** From edge to edge. React Native's own leaves out the phone's buttons up to Android 14, though the app lies under them. */
export const useWindowHeight = (): number => useSafeAreaFrame().height;
