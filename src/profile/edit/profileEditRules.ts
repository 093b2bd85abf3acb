import { PROFILE_MIN_INTERESTS } from '../../answers/profileCompletion';
import {
  containsHighConfidencePhoneNumber,
  containsHighConfidencePhoneNumberInValue,
} from '../../answers/text/phoneNumberDetector';
import { PROFILE_PHONE_NUMBER_REJECTION_DETAIL, type ProfileTexts } from '../../answers/text/profileTextPolicy';
import { listed, recordOrEmpty } from '../../services/requests/replyShapes';

export const PROFILE_EDIT_MIN_INTERESTS_MESSAGE = `Choose at least ${PROFILE_MIN_INTERESTS} interests.`;
export const PROFILE_EDIT_SAVE_FAILED_MESSAGE =
  "Your latest changes weren't saved. Check your connection and try again.";

export interface ProfileEditIssue {
  /** The editor's section in which it can be mended. */
  section: 'name_bio' | 'interests' | 'university' | 'prompts';
  message: string;
}

/** The first thing in an edited profile that the service would refuse. */
export function findProfileEditIssue(draft: Omit<ProfileTexts, 'name'>): ProfileEditIssue | null {
  const phoneNumberIn = (section: ProfileEditIssue['section']): ProfileEditIssue => ({
    section,
    message: PROFILE_PHONE_NUMBER_REJECTION_DETAIL,
  });
  const { bio, interests, university, prompts } = recordOrEmpty(draft);
  if (containsHighConfidencePhoneNumber(bio)) return phoneNumberIn('name_bio');
  if (listed(interests).length < PROFILE_MIN_INTERESTS) {
    return { section: 'interests', message: PROFILE_EDIT_MIN_INTERESTS_MESSAGE };
  }
  if (containsHighConfidencePhoneNumberInValue(interests)) return phoneNumberIn('interests');
  if (containsHighConfidencePhoneNumber(university)) return phoneNumberIn('university');
  return containsHighConfidencePhoneNumberInValue(listed(prompts)) ? phoneNumberIn('prompts') : null;
}

/** Refuses only a change that takes interests away and leaves too few. */
export const acceptInterestSelection = (current: readonly string[], proposed: readonly string[]): boolean =>
  listed(proposed).length >= Math.min(PROFILE_MIN_INTERESTS, listed(current).length);
