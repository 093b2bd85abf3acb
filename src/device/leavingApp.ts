import { subscribeToAppState } from './appState';

/**
 * For what must be kept, each time that the member turns away, be it after a moment: behind another app no timer fires,
 * and the system may end this one.
 */
export const onLeavingApp = (keep: () => unknown): (() => void) =>
  subscribeToAppState((state) => {
    if (state !== 'active') keep();
  });
