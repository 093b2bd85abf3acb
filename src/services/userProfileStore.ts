import type { PhotoAsset, PromptAnswer } from './profileApi';
import type { StructuredLocation } from './structuredLocation';

/** The member's own profile as the phone keeps it, one record for each account. */
export interface UserProfile {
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
}
