import { useEffect, useEffectEvent } from 'react';
import { onBackOnline } from '../device/backOnline';

/** Tells when the network is back, so that what failed without it can be tried again. */
export function useBackOnline(onOnline: () => void): void {
  const tellOnline = useEffectEvent(onOnline);
  useEffect(() => onBackOnline(() => tellOnline()), []);
}

/** Stands in for what failed, so that only failures listen. */
export function BackOnline({ onOnline }: { onOnline: () => void }) {
  useBackOnline(onOnline);
  return null;
}
