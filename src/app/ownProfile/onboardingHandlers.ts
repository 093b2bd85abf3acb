import { saveOnboardingStepDraft } from '../../onboarding/onboardingDraftSync';
import type { OnboardingStepDraft } from '../../onboarding/onboardingDraftValues';
import { sanitizeOnboardingDraftValues } from '../../onboarding/onboardingDraftValues';
import { clampOnboardingStep } from '../../onboarding/profileCompletion';
import type { ProfileAccountScope } from '../../services/authScope';
import { hideExploreOnIos } from '../../services/buildFlags';
import type { OnboardingDraftValues, UserProfile } from '../../services/profileRecords';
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

/** The account whose wizard is open; null when there is nothing to write for it any more. */
const captureDraftScope = (): ProfileAccountScope | null =>
  profileToChange().hasCompletedOnboarding ? null : captureProfileScope();

function withDraftValues(
  { heightCm, ...values }: OnboardingDraftValues,
  { accountKey }: ProfileAccountScope,
): UserProfile {
  const base = profileToChange();
  return {
    ...base,
    ...values,
    // The step was left with a text that is no height.
    ...(heightCm !== undefined && { heightCm: heightCm ?? undefined }),
    email: accountKey,
    accountKey,
    hasCompletedOnboarding: false,
    photos: sanitizeStoredPhotoUrls(values.photos ?? base.photos),
  };
}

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
  if (isProfileScopeCurrent(scope)) await saveOnboardingStepDraft(scope.accountKey, { ...draft, step, values });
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
  if (!(await commitProfile(profile, {}, scope))) return;
  void refreshLocation({ force: true });
  syncCompletedProfile({ force: true }).catch(() => {});
}
