import { resolveLegacyIdentityRepairFields } from '../../answers/identityRepair';
import { loadDailySnapshot, saveDailyQuiz } from '../../daily/dailyStore';
import { quietly } from '../../device/localStore';
import { recallHowItWorks } from '../../discovery/useHowItWorks';
import { foreseeLocationBanner } from '../../discovery/useLocationBanner';
import type { AppBootstrap } from '../../services/api/appBootstrap';
import type { DailyQuiz } from '../../services/api/dailyApi';
import { fetchMyProfileForSync } from '../../services/api/profileApi';
import { getProfileStatusBundle, type ProfileStatusBundle } from '../../services/api/statusBundle';
import { hideExploreOnIos } from '../../services/buildFlags';
import type { UserProfile } from '../../services/profileRecords';
import { SessionInvalidatedError } from '../../services/session/accountErrors';
import type { AccountStatus } from '../../services/session/accountStatus';
import { sessionAccountKey } from '../../services/session/authScope';
import type { AuthSession } from '../../services/session/session';
import { emptyUserProfile, saveUserProfile } from '../../services/userProfileStore';
import { refreshLocation } from '../duties/locationRefresh';
import { restoreMatchPreferences } from '../duties/storedPreferences';
import { setupPushNotifications } from '../notifications/pushSetup';
import {
  accountVerifiedForEmailGate,
  mergeProfileStatusBundleState,
  mergeVerifiedFlag,
  mergeVerifiedFlags,
  resolveEmailVerifiedState,
  sanitizeStoredPhotoUrls,
} from '../ownProfile/profileRules';
import { mergeServerProfile } from '../ownProfile/serverProfileMerge';
import { getShell, setShell, shellAccountKey } from '../shellState';
import type { Step } from '../steps';
import { resolveCachedDailyQuizCompletion, resolveInitialLandingRoute } from './landingTab';

/** A member about to enter, put together from what the phone and the service know. */
export interface EnteringMember {
  session: AuthSession;
  profile: UserProfile;
  /** The account's status when it can't be used. */
  lockStatus: AccountStatus | null;
  /** What the service said of the email gate, if anything. */
  isEmailGateOpen: boolean | undefined;
  /** Whether the day's quiz is done, as far as it is known. */
  quizCompleted: boolean | null;
}

/** Begins with the phone's own record; the session's word is the newer one. */
export function seedMember(session: AuthSession, stored: UserProfile | null): EnteringMember {
  const accountKey = sessionAccountKey(session);
  const base = stored ?? emptyUserProfile(accountKey);
  const { accountFaceVerified } = session;
  const profile: UserProfile = {
    ...base,
    email: base.email || accountKey,
    username: session.username ?? base.username ?? null,
    accountKey,
    authMethod: session.authMethod ?? base.authMethod ?? null,
    requiresEmailVerification: !accountFaceVerified && session.requiresEmailVerification,
    requiresProfileVerification: session.requiresProfileVerification,
    profileVerificationPrechecked: session.profileVerificationPrechecked,
    usernameRecoverySetupCompleted: session.usernameRecoverySetupCompleted,
    accountVerified: accountFaceVerified || base.accountVerified,
    photos: sanitizeStoredPhotoUrls(base.photos),
  };
  const quizCompleted = readQuizCompletion(accountKey);
  return { session, profile, lockStatus: null, isEmailGateOpen: undefined, quizCompleted };
}

/** Whether the quiz is done, as the phone knows it. Without its store the app opens on the usual tab. */
const readQuizCompletion = (accountKey: string): boolean | null =>
  quietly(() => resolveCachedDailyQuizCompletion(loadDailySnapshot(accountKey))) ?? null;

/** Takes over what the service says of the account's standing. */
export function foldAccountReply(member: EnteringMember, reply: AccountStatus): EnteringMember {
  const { profile } = member;
  const gateFlag = accountVerifiedForEmailGate(reply);
  return {
    ...member,
    lockStatus: reply.status === 'active' ? null : reply,
    isEmailGateOpen: gateFlag ?? reply.email_verified ?? member.isEmailGateOpen,
    profile: {
      ...profile,
      ...mergeVerifiedFlags(profile, reply),
      accountVerified: mergeVerifiedFlag(profile.accountVerified, gateFlag),
      usernameRecoverySetupCompleted:
        profile.usernameRecoverySetupCompleted || reply.username_recovery_setup_completed === true,
    },
  };
}

/** A quiz that can't be stored is in the response cache as well. */
export const keepDailyQuiz = (accountKey: string, quiz: DailyQuiz): void =>
  quietly(() => saveDailyQuiz(accountKey, quiz));

export function withDailyQuiz(member: EnteringMember, quiz: DailyQuiz): EnteringMember {
  keepDailyQuiz(sessionAccountKey(member.session), quiz);
  return { ...member, quizCompleted: quiz.completed };
}

/** What became of a member when the service was asked. */
export interface HeardMember {
  member: EnteringMember;
  /** Null when the service was not heard to the end, or has locked the account. */
  service: { bundle: ProfileStatusBundle | null } | null;
}

/** Lays the service's profile and status over the phone's, and stores the result. Rejects when it can't be heard. */
export async function hearProfile(
  known: EnteringMember,
  { profile: given, profile_status }: Pick<AppBootstrap, 'profile' | 'profile_status'>,
  step: Step,
): Promise<HeardMember> {
  const accountKey = sessionAccountKey(known.session);
  const [server, bundle] = await step(
    Promise.all([
      given ?? fetchMyProfileForSync(accountKey),
      profile_status ?? getProfileStatusBundle(true, accountKey).catch(nullUnlessInvalidated),
    ]),
  );
  const loaded = mergeServerProfile(known.profile, server);
  const profile = bundle ? mergeProfileStatusBundleState(loaded, bundle) : loaded;
  await step(saveUserProfile(accountKey, profile).catch(warnNotStored));
  return { member: { ...known, profile }, service: { bundle } };
}

function nullUnlessInvalidated(error: unknown): null {
  if (error instanceof SessionInvalidatedError) throw error;
  return null;
}

const warnNotStored = (error: unknown): void => console.warn('[profile] the profile was not stored:', error);

/** Must end before the first screen, which would otherwise ask for a feed that the member doesn't want. */
export async function prepareFirstScreen({ member: { session, profile }, service }: HeardMember): Promise<void> {
  foreseeLocationBanner(profile);
  await Promise.all([
    restoreMatchPreferences(service?.bundle?.discovery_preferences_reset_at, sessionAccountKey(session)),
    recallHowItWorks(session),
  ]);
}

/** Opens the app for the member, all at once: no gate ever sees half of it. */
export function enter({ member, service }: HeardMember): void {
  const { session, profile, lockStatus, isEmailGateOpen, quizCompleted } = member;
  setShell({
    booting: false,
    session,
    signedIn: true,
    latestProfile: profile,
    userProfile: profile,
    // A lock that the phone met itself tells nothing of the address, and no code can be sent or checked.
    emailGateOpen: lockStatus?.local_lock === true || resolveEmailVerifiedState(profile, isEmailGateOpen),
    accountStatus: lockStatus,
    landingTab: resolveInitialLandingRoute({ quizCompleted, discoverAvailable: !hideExploreOnIos() }),
    identityRepairFields: service && resolveLegacyIdentityRepairFields(profile, service.bundle?.profile),
  });
  if (service) schedulePostBootstrapSideEffects(sessionAccountKey(session));
}

const LOCATION_DELAY_MS = 1_500;
const PUSH_DELAY_MS = 3_500;

/** What can wait until the first screen stands, and asks the member for permissions. */
export function schedulePostBootstrapSideEffects(accountKey: string): void {
  const later = (delayMs: number, work: () => Promise<void>) => {
    setTimeout(() => {
      const { signedIn, signingOut, latestProfile } = getShell();
      const isStillIn = signedIn && !signingOut && shellAccountKey() === accountKey;
      if (isStillIn && latestProfile?.hasCompletedOnboarding) void work();
    }, delayMs);
  };
  later(LOCATION_DELAY_MS, () => refreshLocation({ force: true }));
  later(PUSH_DELAY_MS, () => setupPushNotifications(accountKey, { allowPrompt: true }));
}
