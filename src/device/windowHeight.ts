import { useSafeAreaFrame } from 'react-native-safe-area-context';

/** From edge to edge. React Native's own may leave out the phone's buttons at first: the first screen would jump. */
export const useWindowHeight = (): number => useSafeAreaFrame().height;
