/*
 * Carries a member from a finished sign-in to the open app. The phone's stored profile seeds the
 * member, the service's account status, profile and quiz are laid over it in that order, and the
 * result is handed to the first screen. When the service fails, a member with an earlier profile
 * enters on the seed alone, and one without is signed out again. Each wait goes through the step
 * made for this attempt and account.
 */
import { getAccountStatus } from '../../services/api/accountApi';
import { fetchDailyQuiz } from '../../services/api/dailyApi';
import type { UserProfile } from '../../services/profileRecords';
import { sessionAccountKey } from '../../services/session/authScope';
import type { AuthSession } from '../../services/session/session';
import { getUserProfile, removeUserProfile } from '../../services/userProfileStore';
import { stepsForAccount } from '../account/signInAttempt';
import { endSession } from '../account/signOut';
import {
  dropAbandonedOnboardingMarker,
  noteOnboardingStarted,
  removeOnboardingStartedMarker,
} from '../ownProfile/onboardingMarker';
import { OvertakenError, type Step } from '../steps';
import {
  type EnteringMember,
  enter,
  foldAccountReply,
  type HeardMember,
  hearProfile,
  prepareFirstScreen,
  seedMember,
  withDailyQuiz,
} from './enteringMember';

/**
 * The status comes first because a locked account ends the work here: no profile or quiz is
 * fetched, and the null service keeps the later side effects from being scheduled.
 */
async function hearService(seeded: EnteringMember, step: Step): Promise<HeardMember> {
  const known = foldAccountReply(seeded, await step(getAccountStatus()));
  if (known.lockStatus) return { member: known, service: null };
  const heard = await hearProfile(known, {}, step);
  // Only a finished member has the quiz looked up. A failed lookup gives null, and the completion
  // seeded from the phone's cache stands.
  const quiz = heard.member.profile.hasCompletedOnboarding ? await step(fetchDailyQuiz().catch(logMissingQuiz)) : null;
  return quiz ? { ...heard, member: withDailyQuiz(heard.member, quiz) } : heard;
}

function logMissingQuiz(error: unknown): null {
  console.warn('[auth] Daily quiz lookup failed; defaulting from account cache:', error);
  return null;
}

/**
 * Puts together what the service and the phone know of a member who has just signed in, and opens the app. A profile
 * that this sign-in itself began is none: without the service it would send a finished member back to the wizard.
 */
export async function hydrateAfterSignIn(
  session: AuthSession,
  attempt: number,
  options: { hadProfile?: boolean } = {},
): Promise<void> {
  const step = stepsForAccount(attempt, session);
  const stored = await step(getUserProfile(sessionAccountKey(session)));
  const { hadProfile = stored !== null } = options;
  const seeded = seedMember(session, stored);
  const heard = await hearService(seeded, step).catch(async (error: unknown): Promise<HeardMember> => {
    // Being overtaken is no failure of the service, so it neither ends the session nor falls back
    // to the cache.
    if (error instanceof OvertakenError) throw error;
    if (!hadProfile) {
      await endSession();
      // A failed removal is swallowed so that the caller gets the error that stopped the sign-in.
      await removeUserProfile(sessionAccountKey(session)).catch(() => {});
      throw error;
    }
    console.warn('[auth] account/profile hydration failed, using cached profile:', error);
    // No lock is lost by going back to the seed, since hearService returns as soon as it finds
    // one.
    return { member: seeded, service: null };
  });
  // The catch sits inside the step: a marker that can't be written is ignored, while a rejection
  // by the step itself still stops the entry.
  await step(settleOnboardingMarker(heard.member.profile).catch(() => {}));
  await step(prepareFirstScreen(heard));
  enter(heard);
}

async function settleOnboardingMarker(profile: UserProfile): Promise<void> {
  if (profile.hasCompletedOnboarding) return removeOnboardingStartedMarker();
  await dropAbandonedOnboardingMarker(profile);
  await noteOnboardingStarted();
}
