/*
 * Turns times and profile values into the short lines that Daily shows. Both countdowns go through
 * timeUntil, which settles the rounding and the cases without a number, so that they differ in
 * wording alone. The current time is an argument: a text stays as it is until the caller asks
 * again with a later one.
 */
import { formatHeightFromCm } from '../answers/heightRules';
import type { DailyIntroduction } from '../services/api/dailyApi';
import { readServiceTime, type ServiceTime } from '../services/serviceTime';

const MINUTE_MS = 60_000;

/** What is left until then, begun minutes included; "passed" at that time and after it, null for no readable time. */
function timeUntil(time: ServiceTime, now: number): { hours: number; minutes: number } | 'passed' | null {
  const until = readServiceTime(time);
  if (!until) return null;
  // Rounding up before the split keeps the minutes below 60: 59 min 30 s become 60, which is 1 h 0
  // min.
  const left = Math.ceil((until.getTime() - now) / MINUTE_MS);
  return until.getTime() <= now ? 'passed' : { hours: Math.floor(left / 60), minutes: left % 60 };
}

/** New picks in 3h 0m */
export function formatNextBatchCountdown(time: ServiceTime, now: number): string | null {
  const left = timeUntil(time, now);
  if (left === null) return null;
  if (left === 'passed') return 'New picks any moment';
  return `New picks in ${left.hours > 0 ? `${left.hours}h ` : ''}${left.minutes}m`;
}

/** 5h 20m left */
export function formatTimeLeft(expiresAt: ServiceTime, now: number): string {
  const left = timeUntil(expiresAt, now);
  if (left === null) return 'Today';
  if (left === 'passed') return 'Expired';
  // Parts that are zero drop out, so 180 minutes give "3h left". One part is sure to remain,
  // because whatever is still left rounds up to at least a minute.
  const parts = [left.hours > 0 && `${left.hours}h`, left.minutes > 0 && `${left.minutes}m`];
  return `${parts.filter(Boolean).join(' ')} left`;
}

/** 29 · 1.65 m · 4 km */
export function introductionFacts(
  { age, height_cm, distance_km }: DailyIntroduction['profile'],
  heightUnit: 'm' | 'ft',
): string {
  // Distance is compared with null instead of tested for truth, or 0 km would be lost.
  const facts = [
    age !== null && age > 0 && String(age),
    height_cm && formatHeightFromCm(height_cm, heightUnit),
    distance_km !== null && distance_km >= 0 && `${Math.round(distance_km)} km`,
  ];
  return facts.filter(Boolean).join(' · ');
}
