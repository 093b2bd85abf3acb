import {
  getProfileCompletionState,
  PROFILE_MIN_INTERESTS,
  PROFILE_MIN_PHOTOS,
  PROFILE_MIN_PROMPTS,
} from '../answers/profileCompletion';
import type { VerificationStatus } from '../profile/ownProfileDisplay';
import type { UserProfile } from '../services/profileRecords';

export interface ProfileCheck {
  label: string;
  isDone: boolean;
  tip: string;
  /** The screen on which the member does it. */
  route: 'EditProfile' | 'Verification';
  /** The words on the button that leads there. */
  action: string;
}

/** How far the profile is, and the first thing to do about it; nothing when all is done. */
export function describeProgress(profile: UserProfile | null, verification: VerificationStatus | null) {
  const completion = getProfileCompletionState(profile);
  const isPending = verification === 'pending';
  const edit = { route: 'EditProfile', action: 'Edit Profile' } as const;
  const checks: ProfileCheck[] = [
    {
      ...edit,
      label: `At least ${PROFILE_MIN_PHOTOS} photos`,
      isDone: completion.usablePhotoCount >= PROFILE_MIN_PHOTOS,
      tip: 'Profiles with 2+ photos get significantly more likes.',
    },
    {
      ...edit,
      label: 'Bio written',
      isDone: Boolean(profile?.bio.trim()),
      tip: 'A short bio helps matches start better conversations.',
    },
    {
      ...edit,
      label: `${PROFILE_MIN_INTERESTS}+ interests`,
      isDone: completion.interestCount >= PROFILE_MIN_INTERESTS,
      tip: 'Adding interests improves compatibility matching.',
    },
    {
      ...edit,
      label: `At least ${PROFILE_MIN_PROMPTS} prompt${PROFILE_MIN_PROMPTS === 1 ? '' : 's'}`,
      isDone: completion.answeredPromptCount >= PROFILE_MIN_PROMPTS,
      tip: 'Prompts give your matches a great conversation opener.',
    },
    {
      route: 'Verification',
      action: isPending ? 'Verification Pending' : 'Verify Identity',
      label: isPending ? 'Verification pending' : 'Identity verified',
      isDone: verification === 'approved',
      tip: 'Verified profiles are trusted more and get higher priority in Discover.',
    },
  ];
  const next = checks.find(({ isDone }) => !isDone);
  return { score: completion.score, checks, next, summary: summarise(next !== undefined, completion.isReviewReady) };
}

function summarise(isStepOpen: boolean, isReviewReady: boolean): string {
  if (!isStepOpen) return 'Your profile is fully complete!';
  return isReviewReady
    ? 'Your profile is complete. Verify your identity to get higher priority in Discover.'
    : 'Complete your profile to get more matches';
}

const OF_THE_NETWORK = ['', 'load failed', 'failed to fetch', 'network request failed'];
const WITHIN_NETWORK_ERRORS = ['blob:', 'unable to resolve data for', 'cannot reach server', 'timeout'];

/** What a failure says to the member: nothing of the phone's own language. */
export function getFriendlyInsightsError(message: string): string {
  const text = message.trim().toLowerCase();
  const isOfNetwork = OF_THE_NETWORK.includes(text) || WITHIN_NETWORK_ERRORS.some((words) => text.includes(words));
  return isOfNetwork
    ? "We couldn't refresh live Dating Insights right now. Your saved profile progress is still available."
    : message;
}
