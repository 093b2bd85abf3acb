import { FIRST_NAME_MAX_LENGTH } from '../../answers/nameRules';
import { clampOnboardingStep, hasMeaningfulOnboardingProgress } from '../../answers/profileCompletion';
import { SUPPORT_EMAIL } from '../../config';
import {
  isHostedProfilePhotoUrl,
  normalizeStoredProfilePhotoUrls,
  PROFILE_MAX_PHOTOS,
} from '../../media/photoReferences';
import type { ProfileStatusBundle } from '../../services/api/statusBundle';
import type { UserProfile } from '../../services/profileRecords';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import type { AccountStatus } from '../../services/session/accountStatus';
import { toAccountKey } from '../../services/session/authScope';

/** What the service says when a profile that counts as finished lacks something. */
const PROFILE_COMPLETION_REJECTION_PHRASES = [
  'recovery setup is required',
  'selfie check is required',
  'please enter a valid date of birth',
  'must be 18 or older',
  'first name is required',
  'choose a valid gender option',
  'choose a valid dating intent',
  'choose who you want to date',
  'choose valid dating preferences',
  'children preference is required',
  'family plans are required',
  'bio is required',
  'choose at least 3 interests',
  'please answer at least 1 prompt',
  'school or institution is required when year / level is set',
];

export const isProfileCompletionRejection = (message: string): boolean =>
  PROFILE_COMPLETION_REJECTION_PHRASES.some((phrase) => message.toLowerCase().includes(phrase));

export const asksForSelfieCheck = (message: string): boolean =>
  message.toLowerCase().includes('selfie check is required');

/** The service has judged the profile. What only waits for a selfie check goes out once that is passed. */
export const isProfileRefusal = (error: unknown): boolean =>
  isRefusal(error) && !asksForSelfieCheck(getErrorMessage(error));

export const sanitizeHostedPhotoUrls = (urls: readonly string[] = []): string[] =>
  urls.filter(isHostedProfilePhotoUrl).slice(0, PROFILE_MAX_PHOTOS);

export const sanitizeStoredPhotoUrls = normalizeStoredProfilePhotoUrls;

export const normalizeRemotePhotoUrls = (urls: readonly string[] | null | undefined): string[] =>
  sanitizeHostedPhotoUrls(urls?.map((url) => url.trim()));

export const hasNonEmptyProfileValue = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '';

/** The service holds the profile as finished. */
export const isCompletedServerProfileStatus = (status: unknown): boolean =>
  typeof status === 'string' && ['active', 'verification_required'].includes(status.trim().toLowerCase());

/** What is known of an account whose lock showed in a refused call. */
export const buildLockedAccountStatus = (status: string): AccountStatus => ({
  status,
  suspension_reason: null,
  ban_reason: null,
  suspended_at: null,
  banned_at: null,
  suspension_count: 0,
  has_pending_appeal: false,
  appeal_history: [],
  support_email: SUPPORT_EMAIL,
  local_lock: true,
});

/** Undefined when the service said nothing about it. */
export const accountVerifiedForEmailGate = (
  reply: Pick<AccountStatus, 'requires_email_verification' | 'account_verified'>,
): boolean | undefined => (reply.requires_email_verification === false ? true : reply.account_verified);

/** Whether the email gate is passed. An account of unknown state is past it when the member got further before. */
export const resolveEmailVerifiedState = (profile: UserProfile, serverFlag?: boolean | null): boolean =>
  profile.accountVerified === true ||
  profile.emailVerified === true ||
  (serverFlag ?? hasMeaningfulOnboardingProgress(profile));

/** What was verified once stays so. */
export const mergeVerifiedFlag = (
  local: boolean | undefined,
  server: boolean | null | undefined,
): boolean | undefined => (server === undefined ? local : Boolean(local || server));

interface ServerVerifiedFlags {
  email_verified?: boolean | null;
  phone_verified?: boolean | null;
  account_verified?: boolean | null;
}

export const mergeVerifiedFlags = (profile: UserProfile, server: ServerVerifiedFlags) => ({
  emailVerified: mergeVerifiedFlag(profile.emailVerified, server.email_verified),
  phoneVerified: mergeVerifiedFlag(profile.phoneVerified, server.phone_verified),
  accountVerified: mergeVerifiedFlag(profile.accountVerified, server.account_verified),
});

/** Whose profile it is, as the record itself says. */
export const profileOwnerKey = ({ accountKey, email }: Pick<UserProfile, 'accountKey' | 'email'>): string =>
  toAccountKey(accountKey || email);

/** Lays what the service knows of the sign-in over the profile. */
export function mergeProfileAuthSnapshot(
  profile: UserProfile,
  auth: ProfileStatusBundle['auth'] | null | undefined,
): UserProfile {
  if (!auth) return profile;
  return {
    ...profile,
    accountKey: auth.account_key ?? profile.accountKey,
    username: auth.username ?? profile.username ?? null,
    authMethod: auth.auth_method ?? profile.authMethod ?? null,
    requiresProfileVerification: auth.requires_profile_verification ?? profile.requiresProfileVerification,
    profileVerificationPrechecked: auth.profile_verification_prechecked ?? profile.profileVerificationPrechecked,
    // The check may have been passed on another phone, or be no longer wanted.
    needsNewSelfie:
      profile.needsNewSelfie && auth.requires_profile_verification !== false && !auth.profile_verification_prechecked,
    usernameRecoverySetupCompleted: auth.username_recovery_setup_completed ?? profile.usernameRecoverySetupCompleted,
    ...mergeVerifiedFlags(profile, auth),
  };
}

/**
 * A profile that the service holds as finished counts as onboarded, unless the member is in the middle of the wizard or
 * the service says that a draft is open.
 */
export function restoreCompletedServerProfileState(profile: UserProfile): UserProfile {
  const { hasCompletedOnboarding, onboardingStep, onboardingDraftActive, profileStatus } = profile;
  if (!isCompletedServerProfileStatus(profileStatus)) return profile;
  const isSettled = hasCompletedOnboarding
    ? onboardingStep === undefined
    : clampOnboardingStep(onboardingStep) !== null || onboardingDraftActive === true;
  return isSettled ? profile : { ...profile, hasCompletedOnboarding: true, onboardingStep: undefined };
}

export function mergeProfileStatusBundleState(profile: UserProfile, bundle: ProfileStatusBundle): UserProfile {
  const merged = {
    ...profile,
    profileStatus: bundle.profile.status ?? profile.profileStatus,
    isVerified: bundle.verification_status === 'approved' || profile.isVerified,
  };
  return restoreCompletedServerProfileState(mergeProfileAuthSnapshot(merged, bundle.auth));
}

/** Takes the first name from the full one that a sign-in provider gives. */
export const firstNameFromProviderName = (name: string | null | undefined): string =>
  [...((name ?? '').trim().split(/\s+/)[0] ?? '')].slice(0, FIRST_NAME_MAX_LENGTH).join('');
