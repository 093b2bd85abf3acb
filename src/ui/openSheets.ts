import { useEffect } from 'react';

let openSheets = 0;

/** Lets the rest of the app know of a sheet while it covers the screen. */
export function useOpenSheet(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return;
    openSheets += 1;
    return () => {
      openSheets -= 1;
    };
  }, [isOpen]);
}

export const isSheetOpen = (): boolean => openSheets > 0;
