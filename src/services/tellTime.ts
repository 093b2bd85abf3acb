import type { StoreApi } from 'zustand/vanilla';

const NOTICEABLE_MS = 1_000;

/** Sets the clock of a screen that comes into view. One that has just opened isn't drawn again for some milliseconds. */
export function tellTime(state: StoreApi<{ now: number }>): void {
  const now = Date.now();
  if (Math.abs(now - state.getState().now) >= NOTICEABLE_MS) state.setState({ now });
}
