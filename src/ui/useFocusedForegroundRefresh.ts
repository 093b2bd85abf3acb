import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { subscribeToAppLifecycle } from '../services/lifecycleBus';

/**
 * Refreshes a screen when it gains focus, and on each return to the app while it has it. Another function refreshes at
 * once, so give one that stays the same.
 */
export function useFocusedForegroundRefresh(refresh: () => void): void {
  // Focus effects run again for each new callback, so this one may only change with `refresh`.
  const follow = useCallback(() => {
    refresh();
    return subscribeToAppLifecycle({ onForeground: refresh });
  }, [refresh]);
  useFocusEffect(follow);
}
