import { BackHandler } from 'react-native';

/** The newest listener is asked first; true means that it dealt with the press. */
export function subscribeToHardwareBack(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', listener);
  return () => subscription.remove();
}
