import { useSyncExternalStore } from 'react';
import { subscribeToAppState } from '../device/appState';
import { readServiceTime, type ServiceTime } from '../services/serviceTime';
import { localDaysBetween } from './timeFormats';

const MINUTE_MS = 60_000;
const WEEK_MS = 604_800_000;

/** Empty when there is nothing worth saying. */
export function formatLastActiveLabel(text: ServiceTime): string {
  const time = readServiceTime(text);
  if (!time) return '';
  const now = new Date();
  const age = now.getTime() - time.getTime();
  // Minutes come before days: ten to midnight is still "recently" at half past twelve.
  if (age < 15 * MINUTE_MS) return 'Active now';
  if (age < 60 * MINUTE_MS) return 'Active recently';
  const daysAgo = localDaysBetween(time, now);
  if (daysAgo === 0) return 'Active today';
  if (daysAgo === 1) return 'Active yesterday';
  return age < WEEK_MS ? 'Active this week' : '';
}

function subscribeToClock(tell: () => void): () => void {
  const clock = setInterval(tell, MINUTE_MS);
  // It stood still while the app was away.
  const stop = subscribeToAppState(tell);
  return () => {
    clearInterval(clock);
    stop();
  };
}

/** The label as it is now, also hours after the service told the time. */
export const useLastActiveLabel = (text: ServiceTime): string =>
  useSyncExternalStore(subscribeToClock, () => formatLastActiveLabel(text));
