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

/** What the member tells about themselves. Each answer needs its place in `ANSWER_STEPS`. */
export interface ProfileAnswers {
  name: string;
  /** Year, month and day joined by "-". */
  dob?: string;
  gender: string;
  heightCm?: number;
  datingPrefs: string[];
  location: StructuredLocation | null;
  university?: string;
  classYear?: string;
  relationshipType?: string;
  ethnicity?: string[];
  children?: string;
  familyPlans?: string;
  religion?: string;
  drinking?: string;
  intent: string;
  bio: string;
  interests: string[];
  /** Hosted addresses, and files that still wait for their upload. */
  photos: string[];
  prompts: PromptAnswer[];
}

export type ProfileAnswer = keyof ProfileAnswers;

/** The member's own profile as the phone keeps it, one record for each account. */
export interface UserProfile extends ProfileAnswers {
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
  /** The service takes no profile before a new selfie, although it calls the member verified. */
  needsNewSelfie?: boolean;
  usernameRecoverySetupCompleted: boolean;
  nameChangeAvailableAt: string | null;
  genderChangeAvailable?: boolean;
  dobChangeAvailable: boolean;
  heightUnit: 'ft' | 'm';
  locationPermission: 'unknown' | 'granted' | 'denied' | 'manual' | 'unsupported';
  showUniversity: boolean;
  /** The answer flags: absent means that others see the answer. */
  showRelationshipType?: boolean;
  showEthnicity?: boolean;
  showChildren?: boolean;
  showFamilyPlans?: boolean;
  showReligion?: boolean;
  showDrinking?: boolean;
  photoAssets?: PhotoAsset[];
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
      | Exclude<ProfileAnswer, 'heightCm'>
      | 'phone'
      | 'heightUnit'
      | 'locationPermission'
      | 'showUniversity'
      | 'showRelationshipType'
      | 'showEthnicity'
      | 'showChildren'
      | 'showFamilyPlans'
      | 'showReligion'
      | 'showDrinking'
      | 'hasCompletedOnboarding'
    >
  > {
  /** Null when the height step was left with a text that is no height. */
  heightCm?: number | null;
}
