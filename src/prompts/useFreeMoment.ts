import { useEffect, useState } from 'react';
import { isMemberBusy } from './memberAtWork';
import { ALL_TABS } from './promptRoutes';
import { isOnOneOf, type PromptNavigation } from './quietTabTurn';

/** True from the first moment in which something wanted would interrupt nothing, as long as it is wanted. */
export function useFreeMoment(isWanted: boolean, navigation: PromptNavigation): boolean {
  const [hasCome, setHasCome] = useState(false);
  useEffect(() => {
    if (!isWanted) return;
    const look = () => {
      if (isOnOneOf(ALL_TABS, navigation) && !isMemberBusy()) setHasCome(true);
    };
    look();
    const stop = navigation.addListener('state', look);
    return () => {
      stop();
      setHasCome(false);
    };
  }, [isWanted, navigation]);
  return isWanted && hasCome;
}
