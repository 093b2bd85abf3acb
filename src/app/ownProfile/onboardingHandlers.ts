import { PROFILE_VISIBILITY_FLAGS } from '../../answers/answerVisibility';
import { clampOnboardingStep } from '../../answers/profileCompletion';
import { saveOnboardingStepDraft, subscribeAcceptedDrafts } from '../../onboarding/draft/onboardingDraftSync';
import { confirmedFields, isBlank } from '../../onboarding/wizard/wizardAnswers';
import { hideExploreOnIos } from '../../services/buildFlags';
import type { OnboardingStepDraft } from '../../services/onboardingDraftValues';
import { sanitizeOnboardingDraftValues } from '../../services/onboardingDraftValues';
import { PROFILE_ANSWERS } from '../../services/profileAnswers';
import type { OnboardingDraftValues, UserProfile } from '../../services/profileRecords';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { refreshLocation } from '../duties/locationRefresh';
import { setShell } from '../shellState';
import { resolveInitialLandingRoute } from '../start/landingTab';
import { forgetRefusedProfile, syncCompletedProfile } from './completedProfileSync';
import { removeOnboardingStartedMarker } from './onboardingMarker';
import {
  captureProfileScope,
  commitProfile,
  isProfileScopeCurrent,
  profileToChange,
  putProfile,
} from './profileCommit';
import { sanitizeStoredPhotoUrls } from './profileRules';
import { changedFields, isShared, markPhotoOrder, markSent, markUnsent, pickFields } from './unsentAnswers';

/** The account whose wizard is open; null when there is nothing to write for it any more. */
const captureDraftScope = (): ProfileAccountScope | null =>
  profileToChange().hasCompletedOnboarding ? null : captureProfileScope();

function withDraftValues(
  { heightCm, ...values }: OnboardingDraftValues,
  { accountKey }: ProfileAccountScope,
): UserProfile {
  const base = profileToChange();
  const changed: UserProfile = {
    ...base,
    ...values,
    // The step was left with a text that is no height.
    ...(heightCm !== undefined && { heightCm: heightCm ?? undefined }),
    email: accountKey,
    accountKey,
    hasCompletedOnboarding: false,
    photos: sanitizeStoredPhotoUrls(values.photos ?? base.photos),
  };
  const answered = changedFields(base, changed).filter((field) => !isBlank(base[field]) || !isBlank(changed[field]));
  const marked = markUnsent(changed, answered);
  return isNewOrder(base.photos, changed.photos) ? markPhotoOrder(marked) : marked;
}

const isNewOrder = (before: readonly string[], now: readonly string[]): boolean =>
  before.filter((photo) => now.includes(photo)).join() !== now.filter((photo) => before.includes(photo)).join();

/** What this phone has to say of a draft: the rest may have been answered on another one since. */
function newsOf(draft: OnboardingStepDraft): OnboardingDraftValues {
  // Each change of the photos has a save of its own; their mark is for the finished profile.
  const unsent = profileToChange().unsent?.filter((field) => field !== 'photos') ?? [];
  const told = new Set<string>([...unsent, ...confirmedFields(draft)]);
  const fields = Object.keys(draft.values) as (keyof OnboardingDraftValues)[];
  return pickFields(
    draft.values,
    fields.filter((field) => told.has(field) || !isShared(field)),
  );
}

/**
 * What is hidden stays marked until the call for it was heard: a draft may lose such flags. So does the order of the
 * photos, which only the finished profile tells.
 */
function takeAcceptedDraft(accountKey: string, values: OnboardingDraftValues): void {
  const scope = captureDraftScope();
  if (scope?.accountKey !== accountKey) return;
  const profile = profileToChange();
  const { heightCm, ...others } = values;
  const changedSince = changedFields(profile, { ...profile, ...others, heightCm: heightCm ?? undefined });
  const accepted = PROFILE_ANSWERS.filter(
    (field) => field !== 'photos' && field in values && !changedSince.includes(field),
  );
  putProfile(markSent(profile, accepted), scope).catch(() => {});
}

/** Keeps count of the wizard's answers that the service has, until the returned function is called. */
export const followAcceptedDrafts = (): (() => void) => subscribeAcceptedDrafts(takeAcceptedDraft);

/** The member edits a step. Rejects when the phone can't store it. */
export async function onDraftChange(values: OnboardingDraftValues, step: number): Promise<void> {
  const scope = captureDraftScope();
  if (!scope) return;
  const clean = sanitizeOnboardingDraftValues(values, clampOnboardingStep(step), profileToChange());
  await putProfile(withDraftValues(clean, scope), scope);
}

/** The wizard moved to another step. */
export async function onStepChange(wizardStep: number): Promise<void> {
  const scope = captureDraftScope();
  const onboardingStep = clampOnboardingStep(wizardStep);
  if (!scope || onboardingStep === null || profileToChange().onboardingStep === onboardingStep) return;
  await putProfile({ ...withDraftValues({}, scope), onboardingStep }, scope).catch(() => {});
}

/** Rejects only when the service refuses a text of the step; anything else reaches it later. */
export async function onStepDraftSave(draft: OnboardingStepDraft): Promise<void> {
  const scope = captureDraftScope();
  const step = clampOnboardingStep(draft.step);
  if (!scope || step === null) return;
  const values = sanitizeOnboardingDraftValues(draft.values, step, profileToChange());
  await putProfile({ ...withDraftValues(values, scope), onboardingStep: step }, scope).catch(() => {});
  // The last step is saved while the wizard ends: the finished profile says it all.
  const isStillOpen = isProfileScopeCurrent(scope) && !profileToChange().hasCompletedOnboarding;
  if (!isStillOpen) return;
  await saveOnboardingStepDraft(scope.accountKey, { ...draft, step, values: newsOf({ ...draft, step, values }) });
}

/** The member finished the wizard: the app opens, and the service gets the profile in the background. */
export async function onComplete(values: OnboardingDraftValues): Promise<void> {
  const scope = captureProfileScope();
  if (!scope) return;
  void removeOnboardingStartedMarker();
  forgetRefusedProfile();
  setShell({
    resumeNotice: null,
    landingTab: resolveInitialLandingRoute({ afterOnboarding: true, discoverAvailable: !hideExploreOnIos() }),
  });
  const profile: UserProfile = {
    ...withDraftValues(values, scope),
    hasCompletedOnboarding: true,
    onboardingStep: undefined,
    onboardingDraftActive: true,
    profileStatus: 'draft',
  };
  const hidden = PROFILE_VISIBILITY_FLAGS.filter((flag) => profile[flag] === false);
  const finished = commitProfile(markUnsent(profile, hidden), {}, scope);
  // A full disk doesn't keep the service from getting it.
  if (!(await finished.catch(() => isProfileScopeCurrent(scope)))) return;
  void refreshLocation({ force: true });
  syncCompletedProfile({ force: true }).catch(() => {});
}
