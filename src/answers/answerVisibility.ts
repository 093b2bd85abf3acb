import type { ProfileVisibilityFlags } from '../services/api/profileReplies';
import type { UserProfile } from '../services/profileRecords';

type ProfileVisibilityApiFlag = keyof ProfileVisibilityFlags;

/** The answers that a member may hide, under the names of the phone and of the service. */
export const PROFILE_ANSWER_VISIBILITY = [
  { flag: 'showRelationshipType', apiFlag: 'show_relationship_type', field: 'relationshipType' },
  { flag: 'showEthnicity', apiFlag: 'show_ethnicity', field: 'ethnicity' },
  { flag: 'showChildren', apiFlag: 'show_children', field: 'children' },
  { flag: 'showFamilyPlans', apiFlag: 'show_family_plans', field: 'familyPlans' },
  { flag: 'showReligion', apiFlag: 'show_religion', field: 'religion' },
  { flag: 'showDrinking', apiFlag: 'show_drinking', field: 'drinking' },
] as const satisfies readonly {
  flag: keyof UserProfile;
  apiFlag: ProfileVisibilityApiFlag;
  field: keyof UserProfile;
}[];

const ALL_FLAGS = [...PROFILE_ANSWER_VISIBILITY, { flag: 'showUniversity', apiFlag: 'show_university' }] as const;

export type ProfileVisibilityFlag = (typeof ALL_FLAGS)[number]['flag'];

export const PROFILE_VISIBILITY_FLAGS: readonly ProfileVisibilityFlag[] = ALL_FLAGS.map(({ flag }) => flag);

/** Which answers are shown: only false hides one. */
export type ProfileAnswerVisibility = Partial<Pick<UserProfile, ProfileVisibilityFlag>>;

type ServerVisibility = Partial<Record<ProfileVisibilityApiFlag, boolean | null>>;

export const isProfileAnswerVisible = (
  profile: ProfileAnswerVisibility | null | undefined,
  flag: ProfileVisibilityFlag,
): boolean => profile?.[flag] !== false;

export const profileVisibilityApiFlag = (flag: ProfileVisibilityFlag): ProfileVisibilityApiFlag =>
  PROFILE_ANSWER_VISIBILITY.find((row) => row.flag === flag)?.apiFlag ?? 'show_university';

/** Takes over what the service holds; where it holds nothing, the phone's choice stays. */
export function mergeServerProfileVisibility<Profile extends ProfileAnswerVisibility>(
  profile: Profile,
  server: ServerVisibility,
): Profile {
  const merged = { ...profile };
  for (const { flag, apiFlag } of ALL_FLAGS) {
    const value = server[apiFlag];
    if (typeof value === 'boolean') merged[flag] = value;
  }
  return merged;
}

/** Answers hidden on this phone of which the service knows nothing yet: others would see them. */
export function unsyncedHiddenProfileAnswers(
  profile: ProfileAnswerVisibility,
  server: ServerVisibility,
): ProfileVisibilityFlag[] {
  return PROFILE_ANSWER_VISIBILITY.filter(
    ({ flag, apiFlag }) => profile[flag] === false && (server[apiFlag] ?? null) === null,
  ).map(({ flag }) => flag);
}
