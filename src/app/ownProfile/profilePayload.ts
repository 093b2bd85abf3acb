import type { ProfileUpsertPayload } from '../../services/api/profileApi';
import type { UserProfile } from '../../services/profileRecords';
import { hasNonEmptyProfileValue, sanitizeHostedPhotoUrls } from './profileRules';

/** Photos that still wait for their upload are files of this phone: they are never sent. */
export function buildProfileUpsertPayload(profile: UserProfile): ProfileUpsertPayload {
  const school = profile.university?.trim();
  const university = school && school !== 'Other' ? school : null;
  return {
    name: profile.name,
    dob: profile.dob ?? '',
    gender: profile.gender,
    height_cm: profile.heightCm,
    location: profile.location,
    university,
    class_year: university === null ? null : (profile.classYear ?? null),
    intent: profile.intent,
    bio: profile.bio,
    interests: profile.interests,
    photo_urls: sanitizeHostedPhotoUrls(profile.photos),
    prompts: profile.prompts,
    relationship_type: profile.relationshipType ?? null,
    ethnicity: profile.ethnicity ?? null,
    children: profile.children ?? null,
    family_plans: profile.familyPlans ?? null,
    religion: profile.religion ?? null,
    drinking: profile.drinking ?? null,
    dating_preferences: profile.datingPrefs.length > 0 ? profile.datingPrefs : null,
  };
}

const REQUIRED_ANSWERS = [
  'bio',
  'intent',
  'relationshipType',
  'children',
  'familyPlans',
  'religion',
  'drinking',
] as const;

/** Required answers can be changed by a save, but never emptied. */
export function preserveRequiredProfileAnswers(base: UserProfile, changes: Partial<UserProfile>): Partial<UserProfile> {
  const kept = { ...changes };
  for (const field of REQUIRED_ANSWERS) {
    const answer = base[field];
    if (field in kept && !hasNonEmptyProfileValue(kept[field]) && hasNonEmptyProfileValue(answer)) kept[field] = answer;
  }
  if ('ethnicity' in kept && !kept.ethnicity?.length && base.ethnicity?.length) kept.ethnicity = base.ethnicity;
  return kept;
}
