import { birthdayAge } from '../answers/birthdayRules';

const YOUNGEST = 18;
const OLDEST = 100;
const USUAL_AGE = 25;
/** Without a chosen range, people this many years older or younger are shown. */
const YEARS_AROUND_OWN_AGE = 3;

export interface AgeRange {
  min: number;
  max: number;
}

/** Whole years; null for a date that can't be read or an age outside the service's bounds. */
export function calculateDiscoveryAgeFromDob(dob: string | null | undefined, today = new Date()): number | null {
  const [, year, month, day] = (/^(\d{4})-(\d{2})-(\d{2})/.exec(String(dob ?? '')) ?? []).map(Number);
  if (!year || !month || !day || month > 12 || day > 31) return null;
  const age = birthdayAge({ year, month, day }, today);
  return age >= YOUNGEST && age <= OLDEST ? age : null;
}

/** The range that the member chose, or else a narrow one around their own age. */
export function getEffectiveDiscoveryAgeRange(
  chosen?: { min?: unknown; max?: unknown } | null,
  ownAge?: number | null,
): AgeRange {
  const min = Number(chosen?.min);
  const max = Number(chosen?.max);
  if (Number.isInteger(min) && Number.isInteger(max) && min >= YOUNGEST && max <= OLDEST && min <= max) {
    return { min, max };
  }
  const known = typeof ownAge === 'number' && Number.isFinite(ownAge);
  const centre = known ? Math.min(OLDEST, Math.max(YOUNGEST, Math.trunc(ownAge))) : USUAL_AGE;
  return {
    min: Math.max(YOUNGEST, centre - YEARS_AROUND_OWN_AGE),
    max: Math.min(OLDEST, centre + YEARS_AROUND_OWN_AGE),
  };
}
