/*
 * Decides which of birthday and height a member with finished onboarding has to answer again. The
 * service's word comes first; where it names nothing usable, the stored values are checked against
 * the local rules. Answers still waiting to be sent are taken off at the end.
 */
import type { MyProfilePayload } from '../services/api/profileReplies';
import type { UserProfile } from '../services/profileRecords';
import { listOrEmpty, text } from '../services/requests/replyShapes';
import { parseEligibleBirthday } from './birthdayRules';
import { isHeightInRange } from './heightRules';

/** The service's names of what can be asked again, with the phone's. */
const IDENTITY_ANSWERS = { dob: 'dob', height_cm: 'heightCm' } as const;

export type IdentityRepairField = keyof typeof IDENTITY_ANSWERS;

const IDENTITY_REPAIR_FIELDS = Object.keys(IDENTITY_ANSWERS) as IdentityRepairField[];

type StoredIdentity = Pick<UserProfile, 'dob' | 'heightCm' | 'profileStatus' | 'hasCompletedOnboarding' | 'unsent'>;
type ServerIdentity = Pick<MyProfilePayload, 'status' | 'identity_repair_required' | 'identity_repair_fields'>;

function getLocalMissingIdentityFields({ dob, heightCm }: StoredIdentity, today: Date): IdentityRepairField[] {
  const missing = { dob: !parseEligibleBirthday(dob, today), height_cm: !isHeightInRange(heightCm) };
  return IDENTITY_REPAIR_FIELDS.filter((field) => missing[field]);
}

/** What a member who finished onboarding in an earlier version must still tell. */
export function resolveLegacyIdentityRepairFields(
  profile: StoredIdentity | null | undefined,
  serverProfile: ServerIdentity | null | undefined,
  today = new Date(),
): IdentityRepairField[] {
  const status = serverProfile?.status ?? profile?.profileStatus;
  // Only an explicit false ends it here; with no value at all, the stored profile is still checked
  // below.
  if (serverProfile?.identity_repair_required === false) return [];
  if (status !== 'active' || !profile?.hasCompletedOnboarding) return [];
  const asked = serverProfile?.identity_repair_required ? listOrEmpty(text)(serverProfile.identity_repair_fields) : [];
  // Filtering the phone's own list drops names it can't ask for, such as "bio", and fixes the
  // order: birthday before height.
  const fields = IDENTITY_REPAIR_FIELDS.filter((field) => asked.includes(field));
  // A repair without any known field name falls back on the stored profile too.
  const missing = fields.length > 0 ? fields : getLocalMissingIdentityFields(profile, today);
  // What the service has yet to hear isn't asked again.
  return missing.filter((field) => !profile.unsent?.includes(IDENTITY_ANSWERS[field]));
}
