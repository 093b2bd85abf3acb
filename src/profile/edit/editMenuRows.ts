/*
 * Turns the profile, the answers and the completion state into the rows of the edit menu, as plain
 * data without any drawing. editMenuGroups builds each item through one local helper, which fills
 * in empty values and marks what is missing. The name, birthday, gender and height are read from
 * the profile, the other texts mostly from the editor's answers. The small formatters above it
 * turn empty or unusable values into a prompt to add something.
 */
import { isProfileAnswerVisible, type ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { parseEligibleBirthday, serializeBirthday } from '../../answers/birthdayRules';
import { formatHeightFromCm, isHeightInRange } from '../../answers/heightRules';
import type { ProfileCompletionState } from '../../answers/profileCompletion';
import type { UserProfile } from '../../services/profileRecords';
import { type MySongState, songRowValue } from '../../song/mySong';
import type { IconName } from '../../ui/Icon';
import type { EditorState } from './profileEditor';

/**
 * The names of the editor's pages. They double as the route's section param, and several rows may
 * lead to the same one.
 */
export type EditProfileSection =
  | 'photos'
  | 'song'
  | 'prompts'
  | 'name_bio'
  | 'gender'
  | 'eligibility'
  | 'height'
  | 'university'
  | 'intent'
  | 'interests'
  | 'relationship_type'
  | 'ethnicity'
  | 'children'
  | 'family_plans'
  | 'religion'
  | 'drinking';

export interface EditMenuItem {
  icon: IconName;
  label: string;
  /**
   * Never empty when built by editMenuGroups, whose helper puts "Add" in place of an empty string.
   */
  value: string;
  /** None for what can't be changed. */
  section: EditProfileSection | null;
  isRequired: boolean;
}

/**
 * Blanks around the text are ignored but case is not: " Other " counts as not set, while "other"
 * counts as a school.
 */
export const isSchoolSet = (school: string): boolean => !['', 'Other'].includes(school.trim());

function formatBirthdayLabel(dob: string | undefined): string {
  const birthday = parseEligibleBirthday(dob);
  // A birthday that is absent or that parseEligibleBirthday turns down is shown as one still to be
  // added.
  if (!birthday) return 'Add birthday';
  // The time without an offset makes the date local. A date alone is read as UTC, and west of
  // Greenwich 2000-05-01 would be shown as April 30.
  const date = new Date(`${serializeBirthday(birthday)}T00:00:00`);
  return date.toLocaleDateString(undefined, { year: 'numeric', month: 'short', day: 'numeric' });
}

/**
 * Takes out the first double quote, so 5'10" reads 5'10. A result left empty becomes "Add height",
 * and feet are used when the profile names no unit.
 */
export const formatHeightLabel = (profile: Pick<UserProfile, 'heightCm' | 'heightUnit'> | null): string =>
  formatHeightFromCm(profile?.heightCm, profile?.heightUnit ?? 'ft').replace('"', '') || 'Add height';

interface MenuFacts extends Pick<EditorState, 'profile' | 'answers'> {
  completion: Pick<ProfileCompletionState, 'missingItems' | 'usablePhotoCount'>;
  mySong: MySongState;
}

/** The menu's rows, in groups of what belongs together. */
export function editMenuGroups({ profile, answers, completion, mySong }: MenuFacts): EditMenuItem[][] {
  // The keys of the missing items. They must match the requiredKey strings below, or a missing
  // answer would go without its "Required" mark.
  const missing = new Set(completion.missingItems.map(({ key }) => key));
  const row = (
    icon: IconName,
    label: string,
    value: string,
    section: EditProfileSection | null,
    requiredKey = '',
  ): EditMenuItem => ({ icon, label, value: value || 'Add', section, isRequired: missing.has(requiredKey) });
  // Marks an answer that others don't see, such as "Tea · Hidden". An empty answer is returned as
  // it is, so that its row says "Add" and not that nothing is hidden.
  const shown = (answer: string, flag: ProfileVisibilityFlag) =>
    answer && !isProfileAnswerVisible(profile, flag) ? `${answer} · Hidden` : answer;

  const { university, classYear, interests, prompts } = answers;
  // Empty parts are left out before joining: "Kent" with "Year 2" gives "Kent · Year 2", and
  // without a year just "Kent". A school that isn't set hides the year too.
  const school = isSchoolSet(university) ? [university.trim(), classYear].filter(Boolean).join(' · ') : '';
  // Once given, the birthday opens only when the profile says a change is available. Otherwise its
  // row gets a null section, which the menu shows as a lock.
  const isBirthdayOpen = missing.has('dob') || profile?.dobChangeAvailable === true;
  const { relationshipType, ethnicity, children, familyPlans, religion, drinking } = answers;
  // Each group needs at least one row with a label no other group starts with, since the menu uses
  // the first label as its key. Song can drop out because Photos and Prompts remain. The Height
  // row leads to the eligibility page until the profile has a height in range, and to the height
  // page from then on. The Name row shows the profile's name, not the text being typed.
  return [
    [
      row('images-outline', 'Photos', `${completion.usablePhotoCount}/6 ready`, 'photos', 'photos'),
      row('chatbubble-ellipses-outline', 'Prompts', `${prompts.length}/3`, 'prompts', 'prompts'),
      ...(mySong.enabled ? [row('musical-notes-outline', 'Song', songRowValue(mySong), 'song')] : []),
    ],
    [
      row('person-outline', 'Name', profile?.name.trim() ?? '', 'name_bio', 'name'),
      row('document-text-outline', 'Bio', answers.bio, 'name_bio', 'bio'),
      row(
        'calendar-outline',
        'Birthday',
        formatBirthdayLabel(profile?.dob),
        isBirthdayOpen ? 'eligibility' : null,
        'dob',
      ),
      row('male-female-outline', 'Gender', profile?.gender.trim() || 'Not set', 'gender', 'gender'),
      row(
        'resize-outline',
        'Height',
        formatHeightLabel(profile),
        isHeightInRange(profile?.heightCm) ? 'height' : 'eligibility',
        'height',
      ),
      row('school-outline', 'School / institution', school, 'university'),
    ],
    [
      row('heart-outline', 'Looking for', answers.intent, 'intent', 'intent'),
      row(
        'sparkles-outline',
        'Interests',
        interests.length > 0 ? `${interests.length} selected` : '',
        'interests',
        'interests',
      ),
    ],
    [
      row(
        'people-outline',
        'Relationship type',
        shown(relationshipType, 'showRelationshipType'),
        'relationship_type',
        'relationshipType',
      ),
      row('globe-outline', 'Ethnicity', shown(ethnicity.join(', '), 'showEthnicity'), 'ethnicity', 'ethnicity'),
      row('happy-outline', 'Children', shown(children, 'showChildren'), 'children', 'children'),
      row('home-outline', 'Family plans', shown(familyPlans, 'showFamilyPlans'), 'family_plans', 'familyPlans'),
      row('leaf-outline', 'Religion', shown(religion, 'showReligion'), 'religion', 'religion'),
      row('wine-outline', 'Drinking', shown(drinking, 'showDrinking'), 'drinking', 'drinking'),
    ],
  ];
}
