import { calculateResumeStep } from '../../answers/profileCompletion';
import { type OnboardingStepNotice, resolveFixableProfileRejection } from '../../answers/text/profileTextPolicy';
import { PROFILE_ANSWERS } from '../../services/profileAnswers';
import type { UserProfile } from '../../services/profileRecords';
import { asksForSelfieCheck, isCompletedServerProfileStatus, isProfileCompletionRejection } from './profileRules';
import { markSent } from './unsentAnswers';

type AccountGates = Partial<Pick<UserProfile, 'usernameRecoverySetupCompleted' | 'profileVerificationPrechecked'>>;

/** What a refused profile becomes on the phone. */
interface CompletedProfileRefusal {
  profile: UserProfile;
  /** The service wants the profile itself changed: sent as it is, it would be refused again. */
  isFinal: boolean;
  /** What the wizard shows on the step that the member must mend. */
  notice: OnboardingStepNotice | null;
  /** Gates that the member has to pass again. */
  gates: AccountGates;
}

const FINISHED = { hasCompletedOnboarding: true, onboardingStep: undefined };

/** Null for a failure that says nothing about the profile, such as a lost connection. */
export function resolveCompletedProfileRefusal(
  message: string,
  sent: UserProfile,
  latest: UserProfile,
): CompletedProfileRefusal | null {
  const isHeldAsCompleted = isCompletedServerProfileStatus(latest.profileStatus);
  // Of a finished profile the service keeps its own words, which the next refresh brings back.
  const asServiceHasIt = isHeldAsCompleted ? markSent(latest, PROFILE_ANSWERS) : latest;
  const backAt = (onboardingStep: number): UserProfile => ({
    ...latest,
    hasCompletedOnboarding: false,
    onboardingStep,
    profileStatus: 'draft',
  });

  const notice = resolveFixableProfileRejection(message, sent);
  if (notice && !isHeldAsCompleted) return { profile: backAt(notice.step), isFinal: true, notice, gates: {} };
  if (!isProfileCompletionRejection(message)) {
    return notice && { profile: asServiceHasIt, isFinal: true, notice: null, gates: {} };
  }

  const needsSelfie = asksForSelfieCheck(message);
  const gates: AccountGates = {
    ...(message.toLowerCase().includes('recovery setup is required') && { usernameRecoverySetupCompleted: false }),
    ...(needsSelfie && { profileVerificationPrechecked: false }),
  };
  if (Object.keys(gates).length === 0) {
    const profile = { ...asServiceHasIt, ...FINISHED, profileStatus: 'draft' };
    return { profile, isFinal: true, notice: null, gates };
  }
  const profile = isHeldAsCompleted ? { ...latest, ...FINISHED } : backAt(calculateResumeStep(latest));
  // The phone may not have heard yet that this account needs the check, and take either of the others for it.
  const unchecked = {
    requiresProfileVerification: true,
    preOnboardingSelfieUrl: undefined,
    needsNewSelfie: latest.isVerified,
  };
  return {
    profile: { ...profile, ...gates, ...(needsSelfie && unchecked) },
    isFinal: false,
    notice: null,
    gates,
  };
}
