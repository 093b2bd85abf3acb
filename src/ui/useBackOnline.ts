import { useEffect, useEffectEvent } from 'react';
import { subscribeToNetwork } from '../device/network';
import { isOffline } from '../device/networkTypes';

/** For what failed without a network: tells when it is back. */
export function useBackOnline(onOnline: () => void): void {
  const tellOnline = useEffectEvent(onOnline);
  useEffect(() => {
    let wasOffline = false;
    return subscribeToNetwork((network) => {
      const isBack = wasOffline && !isOffline(network);
      wasOffline = isOffline(network);
      if (isBack) tellOnline();
    });
  }, []);
}

/** Stands in for what failed, so that only failures listen. */
export function BackOnline({ onOnline }: { onOnline: () => void }) {
  useBackOnline(onOnline);
  return null;
}
