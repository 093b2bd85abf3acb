import { countPhotos, type PhotoCounts } from '../../answers/photoList';
import {
  getProfileCompletionState,
  PROFILE_MIN_PHOTOS,
  type ProfileCompletionState,
} from '../../answers/profileCompletion';
import { findFirstOnboardingTextIssue, type OnboardingStepNotice } from '../../answers/text/profileTextPolicy';
import { onBackOnline } from '../../device/backOnline';
import { retryQueuedProfilePhotos } from '../../media/photoQueue';
import { resolveOnboardingReviewLaunchAction } from './launchRules';
import { currentStep, saveStepBehind, showNotice, type Wizard, type WizardState, wholeDraft } from './wizard';
import { toDraft } from './wizardAnswers';
import { isTooEarly } from './wizardMoves';
import { stepAt } from './wizardSteps';
import { mendStep } from './wizardWalk';

const STALLED_AFTER_MS = 12_000;
const RETRY_EVERY_MS = 20_000;

export const photoCounts = ({ answers, queue }: Pick<WizardState, 'answers' | 'queue'>): PhotoCounts =>
  countPhotos(answers.photos, queue);

export function completionOf(state: Pick<WizardState, 'answers' | 'queue' | 'touched'>): ProfileCompletionState {
  const { heightCm, ...draft } = toDraft(state.answers, state);
  return getProfileCompletionState(
    { ...draft, heightCm: heightCm ?? undefined, photos: state.answers.photos },
    state.queue,
  );
}

const retryUploads = (force: boolean): void => void retryQueuedProfilePhotos({ force }).catch(() => {});

const nextAction = (state: WizardState) => {
  const { saved, pending, failed } = photoCounts(state);
  return resolveOnboardingReviewLaunchAction({
    phase: state.launch,
    savedPhotoCount: saved,
    pendingPhotoCount: pending,
    failedPhotoCount: failed,
    minimumPhotoCount: PROFILE_MIN_PHOTOS,
  });
};

const resetLaunch = ({ state }: Wizard): void => state.setState({ launch: 'idle', isLaunchStalled: false });

/** Finish: launches, or waits with it until enough photos are at the service. False while something is missing. */
export function launchProfile(wizard: Wizard): boolean {
  const { state } = wizard;
  if (isTooEarly(wizard)) return true;
  if (!completionOf(state.getState()).isReviewReady) return false;
  const issue = findFirstOnboardingTextIssue(state.getState().answers);
  if (issue) {
    showNotice(wizard, issue);
    mendStep(wizard, stepAt(issue.step));
    return true;
  }
  resetLaunch(wizard);
  takeLaunchAction(wizard);
  return true;
}

function takeLaunchAction(wizard: Wizard): void {
  const { state } = wizard;
  const action = nextAction(state.getState());
  if (action === 'submit') void submit(wizard);
  if (action === 'show_photo_error') state.setState({ launch: 'photo_error', isLaunchStalled: false });
  if (action === 'wait_for_photos') {
    state.setState({ launch: 'waiting_for_photos', isLaunchStalled: false });
    retryUploads(true);
  }
}

/** The service wants something of the finished profile changed, on the step at which the wizard opened again. */
export function takeRefusal(wizard: Wizard, notice: OnboardingStepNotice): void {
  const { state } = wizard;
  showNotice(wizard, notice);
  const isAllThere = completionOf(state.getState()).isReviewReady;
  if (isAllThere && notice.step === state.getState().step) state.setState({ mending: 'at opening' });
}

async function submit(wizard: Wizard): Promise<void> {
  wizard.state.setState({ launch: 'submitting', isLaunchStalled: false });
  saveStepBehind(wizard, 'review', 'next');
  const { hasCompletedOnboarding, ...values } = wholeDraft(wizard);
  try {
    await wizard.shell.onComplete(values);
  } catch {
    resetLaunch(wizard);
  }
}

export function retryLaunch({ state }: Wizard): void {
  state.setState({ isLaunchStalled: false });
  retryUploads(true);
}

export function reviewPhotos(wizard: Wizard): void {
  resetLaunch(wizard);
  mendStep(wizard, 'photos');
}

/** Keeps the uploads going while the launch waits for them, until the returned function is called. */
function hurryUploads({ state }: Wizard): () => void {
  const stalled = setTimeout(() => state.setState({ isLaunchStalled: true }), STALLED_AFTER_MS);
  const retries = setInterval(() => retryUploads(true), RETRY_EVERY_MS);
  const stopNetwork = onBackOnline(() => retryUploads(true));
  return () => {
    clearTimeout(stalled);
    clearInterval(retries);
    stopNetwork();
  };
}

/** Launches by itself once the photos are there, until the returned function is called. */
export function followLaunch(wizard: Wizard): () => void {
  const { state } = wizard;
  let stopHurrying = () => {};
  const waitsForPhotos = (now: WizardState): boolean => {
    const { saved, pending } = photoCounts(now);
    return stepAt(now.step) === 'review' && saved < PROFILE_MIN_PHOTOS && pending > 0;
  };
  const stop = state.subscribe((now, before) => {
    if (now.launch !== before.launch) {
      stopHurrying();
      stopHurrying = now.launch === 'waiting_for_photos' ? hurryUploads(wizard) : () => {};
    }
    if (now.launch !== 'idle' && currentStep(wizard) !== 'review') resetLaunch(wizard);
    const photosChanged = now.queue !== before.queue || now.answers.photos !== before.answers.photos;
    if (now.launch === 'waiting_for_photos' && photosChanged) takeLaunchAction(wizard);
    if (waitsForPhotos(now) && !waitsForPhotos(before)) retryUploads(false);
  });
  return () => {
    stop();
    stopHurrying();
  };
}
