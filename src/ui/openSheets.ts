import { useLayoutEffect } from 'react';
import { holdTaps } from './tapGuard';
import { useIsInFront } from './useIsInFront';

let openSheets = 0;

/** Lets the rest of the app know of a sheet while it covers the screen. */
export function useOpenSheet(isOpen: boolean): void {
  const isShown = useIsInFront() && isOpen;
  useLayoutEffect(() => {
    if (!isShown) return;
    openSheets += 1;
    // Some come by themselves, just as the member taps what they cover.
    holdTaps();
    return () => {
      openSheets -= 1;
    };
  }, [isShown]);
}

export const isSheetOpen = (): boolean => openSheets > 0;
