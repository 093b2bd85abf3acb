import type { UserProfile } from '../../services/profileRecords';
import { readServiceTime } from '../../services/serviceTime';
import { MONTHS } from '../../ui/timeFormats';

type NameFacts = Pick<UserProfile, 'nameChangeAvailableAt'> | null;

/** When the first name may change again; null when it may now. */
export function nameLockedUntil(profile: NameFacts, now = new Date()): Date | null {
  const time = readServiceTime(profile?.nameChangeAvailableAt);
  return time && time > now ? time : null;
}

export const nameHint = (lockedUntil: Date | null): string =>
  lockedUntil
    ? `You can change your first name again on ${MONTHS[lockedUntil.getMonth()]} ${lockedUntil.getDate()}.`
    : 'You can change your first name once every 7 days.';
