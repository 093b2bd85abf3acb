export type ProfileLaunchPhase = 'idle' | 'submitting' | 'waiting_for_photos' | 'photo_error';

export type ReviewLaunchAction = 'submit' | 'wait_for_photos' | 'show_photo_error' | 'none';

/** What Finish does, and then every change of the photos while the launch waits for them. */
export function resolveOnboardingReviewLaunchAction({
  phase,
  savedPhotoCount,
  pendingPhotoCount,
  failedPhotoCount,
  minimumPhotoCount,
}: {
  phase: ProfileLaunchPhase;
  savedPhotoCount: number;
  pendingPhotoCount: number;
  failedPhotoCount: number;
  minimumPhotoCount: number;
}): ReviewLaunchAction {
  if (phase === 'submitting' || phase === 'photo_error') return 'none';
  if (savedPhotoCount >= minimumPhotoCount) return 'submit';
  if (failedPhotoCount > 0 || pendingPhotoCount <= 0) return 'show_photo_error';
  return phase === 'idle' ? 'wait_for_photos' : 'none';
}

/** How long Continue waits for a save: on a slow network it then goes on while the save still runs. */
export const ONBOARDING_CONTINUE_MAX_WAIT_MS = 1500;

export const ONBOARDING_STEP_SAVE_FALLBACK_MESSAGE = "That profile detail couldn't be saved.";

export type StepSaveOutcome = { kind: 'saved' } | { kind: 'refused'; message: string } | { kind: 'pending' };

/** Waits for a save, but not for long. After "pending" it goes on: the caller still has to look at how it ends. */
export async function waitForStepSave(
  save: Promise<unknown>,
  maxWaitMs = ONBOARDING_CONTINUE_MAX_WAIT_MS,
): Promise<StepSaveOutcome> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise<StepSaveOutcome>((resolve) => {
    timer = setTimeout(() => resolve({ kind: 'pending' }), Math.max(0, maxWaitMs));
  });
  const settled = save.then(
    (): StepSaveOutcome => ({ kind: 'saved' }),
    (error: unknown): StepSaveOutcome => ({ kind: 'refused', message: stepSaveErrorMessage(error) }),
  );
  return Promise.race([settled, timeUp]).finally(() => clearTimeout(timer));
}

export function stepSaveErrorMessage(error: unknown): string {
  const message = typeof error === 'object' && error !== null && 'message' in error ? error.message : null;
  return typeof message === 'string' && message.trim() ? message : ONBOARDING_STEP_SAVE_FALLBACK_MESSAGE;
}

/** No later press of Continue has begun, and the member is still on the step. */
export const isContinueResultCurrent = (press: {
  token: number;
  latestToken: number;
  stepAtStart: number;
  currentStep: number;
}): boolean => press.token === press.latestToken && press.stepAtStart === press.currentStep;
