import { useEffect, useEffectEvent } from 'react';
import { subscribeToAppState } from '../device/appState';
import { useBackOnline } from './useBackOnline';

/**
 * Stands in for an image that failed to load. A slow network or a busy service fails without ever being gone: the image
 * is also tried again when the member comes back to the app.
 */
export function FailedImage({ onRetry }: { onRetry: () => void }) {
  const retry = useEffectEvent(onRetry);
  useBackOnline(onRetry);
  useEffect(
    () =>
      subscribeToAppState((state) => {
        if (state === 'active') retry();
      }),
    [],
  );
  return null;
}
