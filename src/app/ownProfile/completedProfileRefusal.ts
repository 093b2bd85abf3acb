import { calculateResumeStep } from '../../onboarding/profileCompletion';
import { type OnboardingStepNotice, resolveFixableProfileRejection } from '../../onboarding/profileTextPolicy';
import type { UserProfile } from '../../services/profileRecords';
import { isCompletedServerProfileStatus, isProfileCompletionRejection } from './profileRules';
import { markSent, WHOLE_PROFILE } from './unsentAnswers';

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

/** Null for a failure that says nothing about the profile, such as a lost connection. */
export function resolveCompletedProfileRefusal(
  message: string,
  sent: UserProfile,
  latest: UserProfile,
): CompletedProfileRefusal | null {
  const isHeldAsCompleted = isCompletedServerProfileStatus(latest.profileStatus);
  const finished = { ...latest, hasCompletedOnboarding: true, onboardingStep: undefined };
  const backAt = (onboardingStep: number): UserProfile => ({
    ...latest,
    hasCompletedOnboarding: false,
    onboardingStep,
    profileStatus: 'draft',
  });

  const notice = resolveFixableProfileRejection(message, sent);
  if (notice && !isHeldAsCompleted) return { profile: backAt(notice.step), isFinal: true, notice, gates: {} };
  if (!isProfileCompletionRejection(message)) {
    // The service keeps its own words, which the next refresh brings back.
    return notice && { profile: markSent(latest, WHOLE_PROFILE), isFinal: true, notice: null, gates: {} };
  }

  const words = message.toLowerCase();
  const needsSelfie = words.includes('selfie check is required');
  const gates: AccountGates = {
    ...(words.includes('recovery setup is required') && { usernameRecoverySetupCompleted: false }),
    ...(needsSelfie && { profileVerificationPrechecked: false }),
  };
  if (Object.keys(gates).length === 0) {
    return { profile: { ...finished, profileStatus: 'draft' }, isFinal: true, notice: null, gates };
  }
  const profile = isHeldAsCompleted ? finished : backAt(calculateResumeStep(latest));
  const selfie = needsSelfie ? undefined : latest.preOnboardingSelfieUrl;
  return {
    profile: { ...profile, ...gates, preOnboardingSelfieUrl: selfie },
    isFinal: false,
    notice: null,
    gates,
  };
}
