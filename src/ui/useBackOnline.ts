import { useEffect, useEffectEvent } from 'react';
import { onBackOnline } from '../device/backOnline';

/** For what failed without a network: tells when it is back. */
export function useBackOnline(onOnline: () => void): void {
  const tellOnline = useEffectEvent(onOnline);
  useEffect(() => onBackOnline(() => tellOnline()), []);
}

/** Stands in for what failed, so that only failures listen. */
export function BackOnline({ onOnline }: { onOnline: () => void }) {
  useBackOnline(onOnline);
  return null;
}
