import { birthdayAge } from '../answers/birthdayRules';
import type { ProfileStatusBundle } from '../services/api/statusBundle';
import type { UserProfile } from '../services/profileRecords';
import { getDisplayLocation, type StructuredLocation } from '../services/structuredLocation';

/** Whole years; null for a date that can't be read, and for an age below one. */
export function calculateAge(dob: string | null | undefined, today = new Date()): number | null {
  const parts = (dob ?? '').split('-').map((part) => Number.parseInt(part, 10));
  const [year, month, day] = parts;
  if (parts.length !== 3 || !year || month === undefined || day === undefined) return null;
  // A 31 April counts as the 1 May that it would be.
  const born = new Date(year, month - 1, day);
  const age = birthdayAge({ year: born.getFullYear(), month: born.getMonth() + 1, day: born.getDate() }, today);
  return age > 0 ? age : null;
}

export const getProfileLocationLabel = (
  location: StructuredLocation | null | undefined,
  permission: UserProfile['locationPermission'] | undefined,
): string | null => getDisplayLocation(location) ?? (permission === 'denied' ? 'Location not shared' : null);

export type VerificationStatus = NonNullable<ProfileStatusBundle['verification_status']>;

export const getVerificationStatusFromBundle = ({ verification_status }: ProfileStatusBundle): VerificationStatus =>
  verification_status ?? 'none';

/** What the location card says; null while there is no need for it. */
export function locationCardWords(profile: UserProfile | null) {
  const permission = profile?.locationPermission;
  const place = getDisplayLocation(profile?.location);
  if (permission === 'granted' || (place && permission !== 'manual')) return null;
  if (permission === 'manual') {
    return {
      title: 'Improve your location',
      text: `You chose ${place ?? 'your area'} manually. Allow location to keep nearby recommendations current when you move.`,
      button: 'Allow location',
    };
  }
  return permission === 'denied'
    ? {
        title: 'Update your location',
        text: 'Livoza can refresh your city when you want more local recommendations.',
        button: 'Open settings',
      }
    : {
        title: 'Enable location',
        text: 'Allow location so Livoza can update your city and keep nearby recommendations current.',
        button: 'Allow location',
      };
}
