import { PROFILE_VISIBILITY_FLAGS, profileVisibilityApiFlag } from '../../answers/answerVisibility';
import { getProfileCompletionState } from '../../answers/profileCompletion';
import { showAlert } from '../../device/alert';
import { isRecent } from '../../device/isRecent';
import { retryQueuedProfilePhotos } from '../../media/photoQueue';
import { hasUnsentPhotoChanges } from '../../media/photoQueueNews';
import {
  clearQueuedOnboardingDraftSync,
  flushQueuedOnboardingDraftSync,
  whenDraftAttemptEnded,
} from '../../onboarding/draft/onboardingDraftSync';
import type { MyProfilePayload } from '../../services/api/profileReplies';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { submitVerification } from '../../services/api/verificationApi';
import { PROFILE_ANSWERS } from '../../services/profileAnswers';
import type { ProfileAnswer, UserProfile } from '../../services/profileRecords';
import { ApiError, isNotTaken } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { isOnboarded, isUsable } from '../account/gates';
import { getShell, setShell } from '../shellState';
import { resolveCompletedProfileRefusal } from './completedProfileRefusal';
import { removeOnboardingStartedMarker, writeOnboardingStartedMarker } from './onboardingMarker';
import {
  captureProfileScope,
  changeSession,
  commitProfile,
  isProfileScopeCurrent,
  isProfileScopeStillCurrent,
  profileToChange,
} from './profileCommit';
import { hearOfOtherPhones, onRefreshProfile } from './profileRefresh';
import {
  hasNonEmptyProfileValue,
  isProfileRefusal,
  mergeProfileStatusBundleState,
  normalizeRemotePhotoUrls,
  profileOwnerKey,
  restoreCompletedServerProfileState,
  sanitizeHostedPhotoUrls,
} from './profileRules';
import { onSaveProfile } from './profileSaves';
import { hasForgottenAnswers, inProfileTurn, tellAboutProfile } from './profileWrites';
import { sendProfile } from './sendProfile';
import { mergePhotos, mergeServerFacts } from './serverProfileMerge';
import { markSent, markUnsent } from './unsentAnswers';
import { sendUnsentVisibility } from './visibilitySync';

const MIN_GAP_MS = 30_000;

interface SyncMemory {
  /** The signature of a profile that would be refused as it is. */
  refused: string | null;
  /** The signature of what the service took last. */
  accepted: string | null;
  startedAt: number;
  isRunning: boolean;
  isWantedAgain: boolean;
}

const newMemory = (): SyncMemory => ({
  refused: null,
  accepted: null,
  startedAt: 0,
  isRunning: false,
  isWantedAgain: false,
});

let memory = newMemory();

/** Begins anew at a sign-out: what still runs for the old account must not hold up the next one's profile. */
export const resetCompletedProfileSync = (): void => {
  memory = newMemory();
};

/** Has a refused profile sent again: the member says that it is finished. */
export const forgetRefusedProfile = (): void => {
  memory.refused = null;
};

/** The service takes these however they are. */
type Unjudged = 'location' | 'university' | 'classYear';

/** Equal for two profiles when the service would judge them alike. */
export function buildCompletedProfileSyncSignature(profile: UserProfile): string {
  const text = (value: string | undefined) => (value ?? '').trim();
  const texts = (list: readonly string[] | undefined) => (list ?? []).map(text).filter(Boolean);
  return JSON.stringify({
    name: text(profile.name),
    dob: text(profile.dob),
    gender: text(profile.gender),
    heightCm: profile.heightCm ?? null,
    datingPrefs: texts(profile.datingPrefs),
    relationshipType: text(profile.relationshipType),
    ethnicity: texts(profile.ethnicity),
    children: text(profile.children),
    familyPlans: text(profile.familyPlans),
    religion: text(profile.religion),
    drinking: text(profile.drinking),
    intent: text(profile.intent),
    bio: text(profile.bio),
    interests: texts(profile.interests),
    photos: sanitizeHostedPhotoUrls(profile.photos),
    prompts: profile.prompts.map(({ question, answer }) => ({ question: text(question), answer: text(answer) })),
  } satisfies Record<Exclude<ProfileAnswer, Unjudged>, unknown>);
}

/** The member has finished, and the service doesn't hold the profile as finished yet, or lacks some of it. */
export const isCompletedProfileSyncDue = (profile: UserProfile | null): boolean =>
  Boolean(profile?.hasCompletedOnboarding) && (!isHeldAsFinished(profile) || hasForgottenAnswers());

const isHeldAsFinished = (profile: UserProfile | null): boolean =>
  !profile?.onboardingDraftActive && ['active', 'verification_required'].includes(profile?.profileStatus ?? '');

/** Sends a finished profile until the service holds it as finished. Rejects only when the phone can't store it. */
export async function syncCompletedProfile({ force = false }: { force?: boolean } = {}): Promise<void> {
  const scope = captureProfileScope();
  if (!scope || !(await isProfileScopeStillCurrent(scope))) return;
  const own = memory;
  const current = getShell().latestProfile;
  if (!current?.hasCompletedOnboarding || (!force && !isCompletedProfileSyncDue(current))) return;
  const signature = buildCompletedProfileSyncSignature(current);
  if (signature === own.refused) return;
  // A save that a killed app left unsent goes whatever else the profile lacks by now, as it would have gone then.
  const isLeftover = isHeldAsFinished(current) && hasForgottenAnswers();
  if (!isLeftover && !getProfileCompletionState(current).isReviewReady) {
    own.refused = signature;
    await keepUnfinishedProfile(current, scope);
    return;
  }
  if (own.isRunning) {
    own.isWantedAgain ||= force;
    return;
  }
  if (!force && isRecent(own.startedAt, MIN_GAP_MS)) return;

  Object.assign(own, { isRunning: true, isWantedAgain: false, accepted: null, startedAt: Date.now() });
  await runSync(current, scope, own).catch((error: unknown) => {
    console.warn('[profile] completed profile background sync failed:', getErrorMessage(error));
  });
  own.isRunning = false;
  if (!own.isWantedAgain || !isProfileScopeCurrent(scope)) return;
  // A photo that was uploaded meanwhile is missing from the list that the service has just taken. And an attempt that
  // began without a network fails after there is one again, when nobody else tries for a while.
  const isOutdated =
    own.accepted === null
      ? isCompletedProfileSyncDue(getShell().latestProfile)
      : own.accepted !== buildCompletedProfileSyncSignature(profileToChange());
  if (isOutdated) await syncCompletedProfile({ force: true });
}

/** Sends what is left before a member leaves, and ends when nothing more gets through now. Never rejects. */
export async function sendLastChanges(): Promise<void> {
  await sendLastAnswers();
  if (!hasUnsentPhotoChanges()) return;
  await retryQueuedProfilePhotos({ force: true }).catch(() => {});
  // Each photo that arrived has changed the profile.
  await sendLastAnswers();
}

async function sendLastAnswers(): Promise<void> {
  const scope = captureProfileScope();
  if (!scope) return;
  if (!profileToChange().hasCompletedOnboarding) {
    await whenDraftAttemptEnded(scope.accountKey);
    await flushQueuedOnboardingDraftSync(scope.accountKey);
    return;
  }
  await inProfileTurn(scope, async () => {});
  await sendUnsentVisibility(scope).catch(() => {});
  if (hasForgottenAnswers()) await syncCompletedProfile({ force: true }).catch(() => {});
}

async function keepUnfinishedProfile(profile: UserProfile, scope: ProfileAccountScope): Promise<void> {
  const { missingItems } = getProfileCompletionState(profile);
  const lacksOnlyIdentity = missingItems.every(({ key }) => key === 'dob' || key === 'height');
  // The identity repair prompt asks for these two.
  if (profile.profileStatus === 'active' && lacksOnlyIdentity) return;
  if (profile.profileStatus === 'draft' && profile.onboardingStep === undefined) return;
  await commitProfile({ ...profile, onboardingStep: undefined, profileStatus: 'draft' }, {}, scope);
}

async function runSync(current: UserProfile, scope: ProfileAccountScope, own: SyncMemory): Promise<void> {
  try {
    if (!(await inProfileTurn(scope, () => sendCompletedProfile(scope, own)))) return;
  } catch (error) {
    if (await isProfileScopeStillCurrent(scope)) await takeRefusal(error, current, scope, own);
    return;
  }
  const isHeard = await sendUnsentVisibility(scope).then(
    () => true,
    () => false,
  );
  await submitPendingSelfie(scope);
  await refreshStatusBundle(scope);
  if (!isHeard || !(await isProfileScopeStillCurrent(scope))) return;
  await clearQueuedOnboardingDraftSync(scope.accountKey);
  await clearQueuedOnboardingDraftSync(current.email);
}

function foldSyncReply(sent: UserProfile, reply: MyProfilePayload): UserProfile {
  const { name_change_available_at: nameChange, photo_urls: photos, onboarding_draft_active: isDraftOpen } = reply;
  // A draft may have lost what the member hid in the wizard: it is told again.
  const shownAgainstWill = PROFILE_VISIBILITY_FLAGS.filter(
    (flag) => sent[flag] === false && reply[profileVisibilityApiFlag(flag)] === true,
  );
  return {
    ...mergeServerFacts(markUnsent(sent, shownAgainstWill), reply),
    needsNewSelfie: undefined,
    photos: normalizeRemotePhotoUrls(photos).length > 0 ? mergePhotos(reply, sent) : sent.photos,
    hasCompletedOnboarding: true,
    onboardingDraftActive: isDraftOpen ?? sent.onboardingDraftActive,
    nameChangeAvailableAt: hasNonEmptyProfileValue(nameChange) ? nameChange : sent.nameChangeAvailableAt,
  };
}

/** Others see the profile as soon as the service has taken it: what is hidden must be known before. */
async function hideFirst(scope: ProfileAccountScope): Promise<void> {
  await sendUnsentVisibility(scope).catch((error: unknown) => {
    // A service that has no profile yet has nothing to hide either: it is told again when it has one.
    if (!isNotTaken(error)) throw error;
  });
}

/** True when the service has taken the profile, and it is still the one that the phone shows. */
async function sendCompletedProfile(scope: ProfileAccountScope, own: SyncMemory): Promise<boolean> {
  // A draft that arrived after the profile would open the wizard again.
  await whenDraftAttemptEnded(scope.accountKey);
  await hideFirst(scope);
  await hearOfOtherPhones(scope).catch((error: Error) => {
    // A service that fails to read out a draft can still take the finished profile, which must not wait for that.
    const isAnswered = error.cause instanceof ApiError && error.cause.status !== undefined;
    if (!isAnswered || isHeldAsFinished(profileToChange())) throw error;
  });
  if (!(await isProfileScopeStillCurrent(scope))) return false;
  return tellAboutProfile(scope, { told: PROFILE_ANSWERS }, async (profile) => {
    const reply = await sendProfile(profile, scope);
    if (!(await isProfileScopeStillCurrent(scope))) return null;
    own.refused = null;
    const latest = profileToChange();
    if (!latest.hasCompletedOnboarding || profileOwnerKey(latest) !== scope.accountKey) return null;
    own.accepted = buildCompletedProfileSyncSignature(foldSyncReply(profile, reply));
    return (newest) => foldSyncReply(newest, reply);
  });
}

const unsentWords = ({ unsent }: UserProfile) =>
  PROFILE_ANSWERS.filter((field) => field !== 'photos' && unsent?.includes(field));

/** Changes made without a network have been judged at last: the refused one goes back, with its reason. */
async function giveBackRefused(message: string, latest: UserProfile, scope: ProfileAccountScope): Promise<void> {
  const fields = unsentWords(latest);
  await commitProfile(markSent(latest, PROFILE_ANSWERS), {}, scope);
  await onRefreshProfile({ accountScope: scope }).catch(() => {});
  const reasons = new Set(fields.length === 1 ? [message] : []);
  // The service judges a whole profile: of several changes, each is tried by itself.
  if (fields.length > 1) {
    const saves = fields.map((field) => onSaveProfile({ [field]: latest[field] }, { keepUnheard: true }, scope));
    for (const outcome of await Promise.allSettled(saves)) {
      if (outcome.status === 'rejected') reasons.add(getErrorMessage(outcome.reason));
    }
  }
  for (const reason of reasons) showAlert({ title: 'Changes not saved', message: reason });
}

async function takeRefusal(
  error: unknown,
  sent: UserProfile,
  scope: ProfileAccountScope,
  own: SyncMemory,
): Promise<void> {
  const message = getErrorMessage(error) || 'Profile save failed';
  const latest = profileToChange();
  const isSame = latest.hasCompletedOnboarding && profileOwnerKey(latest) === scope.accountKey;
  const refusal = isSame ? resolveCompletedProfileRefusal(message, sent, latest) : null;
  if (isSame && isProfileRefusal(error) && isHeldAsFinished(latest) && unsentWords(latest).length > 0) {
    await giveBackRefused(message, latest, scope);
    return;
  }
  if (refusal) {
    const { profile, notice, gates } = refusal;
    if (refusal.isFinal) own.refused = buildCompletedProfileSyncSignature(sent);
    await commitProfile(profile, {}, scope);
    if (!(await isProfileScopeStillCurrent(scope))) return;
    // A gate that the session holds as passed would not show.
    if (Object.keys(gates).length > 0) await changeSession(gates);
    if (notice) setShell({ resumeNotice: notice });
    await (profile.hasCompletedOnboarding ? removeOnboardingStartedMarker() : writeOnboardingStartedMarker());
  }
  const outcome = refusal?.notice
    ? 'completed profile needs a member fix:'
    : 'completed profile background sync failed:';
  console.warn(`[profile] ${outcome}`, message);
}

/** The selfie that the member took before onboarding; what fails is tried again by the next sync. */
async function submitPendingSelfie(scope: ProfileAccountScope): Promise<void> {
  const { preOnboardingSelfieUrl: selfie, requiresProfileVerification, isVerified } = profileToChange();
  if (!selfie || !requiresProfileVerification || isVerified) return;
  try {
    await submitVerification(selfie, { accountScope: scope.accountKey });
  } catch (error) {
    if (!(await isProfileScopeStillCurrent(scope))) return;
    const message = getErrorMessage(error) || 'Verification submission failed.';
    console.warn('[verification] pre-onboarding selfie submit failed:', message);
    if (!message.toLowerCase().includes('no face detected')) return;
  }
  if (!(await isProfileScopeStillCurrent(scope))) return;
  const submitted = { preOnboardingSelfieUrl: undefined, profileVerificationPrechecked: true };
  await commitProfile({ ...profileToChange(), ...submitted }, {}, scope);
}

async function refreshStatusBundle(scope: ProfileAccountScope): Promise<void> {
  const bundle = await getProfileStatusBundle(true, scope.accountKey).catch(() => null);
  if (!bundle || !(await isProfileScopeStillCurrent(scope))) return;
  await commitProfile(mergeProfileStatusBundleState(profileToChange(), bundle), {}, scope);
}

/** Leads a member out of the wizard whose profile the service holds as finished. */
export async function restoreCompletedOnboarding(): Promise<void> {
  const shell = getShell();
  const { latestProfile } = shell;
  if (!latestProfile || !isUsable(shell) || isOnboarded(shell)) return;
  const restored = restoreCompletedServerProfileState(latestProfile);
  if (restored === latestProfile) return;
  void removeOnboardingStartedMarker();
  await commitProfile(restored);
}
