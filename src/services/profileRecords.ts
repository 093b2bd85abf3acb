import type { StructuredLocation } from './structuredLocation';

export interface PromptAnswer {
  question: string;
  answer: string;
}

/** A profile photo ready to be drawn. */
export interface PhotoAsset {
  url: string;
  /** The point of interest, as fractions of width and height. */
  focusX: number | null;
  focusY: number | null;
  width: number | null;
  height: number | null;
  variants: { feed: string; full: string; thumb: string };
}

/** The member's own profile as the phone keeps it, one record for each account. */
export interface UserProfile {
  /** As in the session, the account's key where it has no address. */
  email: string;
  accountKey: string;
  username?: string | null;
  authMethod?: string | null;
  authProvider: string | null;
  phone?: string;
  emailVerified?: boolean;
  phoneVerified?: boolean;
  accountVerified?: boolean;
  isVerified?: boolean;
  requiresEmailVerification?: boolean;
  requiresProfileVerification?: boolean;
  profileVerificationPrechecked?: boolean;
  usernameRecoverySetupCompleted: boolean;
  nameChangeAvailableAt: string | null;
  genderChangeAvailable?: boolean;
  dobChangeAvailable: boolean;
  name: string;
  /** Year, month and day joined by "-". */
  dob?: string;
  gender: string;
  heightCm?: number;
  heightUnit: 'ft' | 'm';
  datingPrefs: string[];
  location: StructuredLocation | null;
  locationPermission: 'unknown' | 'granted' | 'denied' | 'manual' | 'unsupported';
  university?: string;
  showUniversity: boolean;
  classYear?: string;
  relationshipType?: string;
  ethnicity?: string[];
  children?: string;
  familyPlans?: string;
  religion?: string;
  drinking?: string;
  /** The answer flags: absent means that others see the answer. */
  showRelationshipType?: boolean;
  showEthnicity?: boolean;
  showChildren?: boolean;
  showFamilyPlans?: boolean;
  showReligion?: boolean;
  showDrinking?: boolean;
  intent: string;
  bio: string;
  interests: string[];
  /** Hosted addresses, and files that still wait for their upload. */
  photos: string[];
  photoAssets?: PhotoAsset[];
  prompts: PromptAnswer[];
  compatAnswers: Record<string, string>;
  hasCompletedOnboarding: boolean;
  onboardingStep?: number;
  onboardingDraftActive?: boolean;
  profileStatus?: string;
  preOnboardingSelfieUrl?: string;
  /** Answers given on this phone that the service has yet to accept. */
  unsent?: readonly (keyof UserProfile)[];
}

/** What the member has answered so far. Flags come along only when the member touched them. */
export interface OnboardingDraftValues
  extends Partial<
    Pick<
      UserProfile,
      | 'name'
      | 'phone'
      | 'dob'
      | 'gender'
      | 'heightUnit'
      | 'university'
      | 'showUniversity'
      | 'classYear'
      | 'datingPrefs'
      | 'location'
      | 'locationPermission'
      | 'intent'
      | 'bio'
      | 'interests'
      | 'photos'
      | 'prompts'
      | 'relationshipType'
      | 'showRelationshipType'
      | 'ethnicity'
      | 'showEthnicity'
      | 'children'
      | 'showChildren'
      | 'familyPlans'
      | 'showFamilyPlans'
      | 'religion'
      | 'showReligion'
      | 'drinking'
      | 'showDrinking'
      | 'hasCompletedOnboarding'
    >
  > {
  /** Null when the height step was left with a text that is no height. */
  heightCm?: number | null;
}
