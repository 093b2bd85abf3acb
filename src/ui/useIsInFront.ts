import { NavigationContext } from '@react-navigation/native';
import { use, useSyncExternalStore } from 'react';

/** Whether this screen is in front. What stands outside of all screens always is. */
export function useIsInFront(): boolean {
  const navigation = use(NavigationContext);
  return useSyncExternalStore(
    (tell) => {
      const stops = [navigation?.addListener('focus', tell), navigation?.addListener('blur', tell)];
      return () => {
        for (const stop of stops) stop?.();
      };
    },
    () => navigation?.isFocused() ?? true,
  );
}
