import { birthdayAge, YOUNGEST_MEMBER } from '../../answers/birthdayRules';
import { parseHeightCmInput } from '../../answers/heightRules';
import {
  PROFILE_MAX_INTERESTS,
  PROFILE_MIN_INTERESTS,
  PROFILE_MIN_PHOTOS,
  PROFILE_MIN_PROMPTS,
} from '../../answers/profileCompletion';
import { findOnboardingStepTextIssue } from '../../answers/text/profileTextPolicy';
import { countUsableProfilePhotoUrls } from '../../media/photoReferences';
import { resolveOnboardingLocationNext } from '../../services/onboardingDraftValues';
import { areTapsHeld } from '../../ui/tapGuard';
import { isContinueResultCurrent, stepSaveErrorMessage, waitForStepSave } from './launchRules';
import {
  answer,
  currentStep,
  isLaunching,
  saveStep,
  saveStepBehind,
  showNotice,
  type Wizard,
  type WizardState,
  wholeDraft,
} from './wizard';
import { stepAnswers, type WizardAnswers } from './wizardAnswers';
import { isWritingPrompt, promptIssue } from './wizardPrompts';
import { sendFreeTimes } from './wizardQuestions';
import { stepAt, stepNumber, type WizardStep } from './wizardSteps';
import { remember } from './wizardStorage';
import { leaveStep } from './wizardWalk';

/** A shorter wait isn't shown: it would only flicker. */
const SHOW_WAIT_AFTER_MS = 200;

/** Told on the review, where they can't be tried again. */
const TIMES_NOT_SAVED = "Your free times didn't save. Go back to try again.";

type Check = (answers: WizardAnswers, state: WizardState) => boolean;

const isFilled = (text: string): boolean => text.trim() !== '';

/** What must hold before a step may be left; the steps that aren't here always may. */
const CHECKS: Partial<Record<WizardStep, Check>> = {
  name: ({ name }) => isFilled(name),
  dob: ({ birthday }) => birthday !== null && birthdayAge(birthday) >= YOUNGEST_MEMBER,
  gender: ({ gender }) => isFilled(gender),
  datingPrefs: ({ datingPrefs }) => datingPrefs.length > 0,
  relationshipType: ({ relationshipType }) => isFilled(relationshipType),
  ethnicity: ({ ethnicity }) => ethnicity.length > 0,
  children: ({ children }) => isFilled(children),
  familyPlans: ({ familyPlans }) => isFilled(familyPlans),
  religion: ({ religion }) => isFilled(religion),
  drinking: ({ drinking }) => isFilled(drinking),
  intent: ({ intent }) => isFilled(intent),
  bio: ({ bio }) => isFilled(bio),
  interests: ({ interests }) => interests.length >= PROFILE_MIN_INTERESTS && interests.length <= PROFILE_MAX_INTERESTS,
  photos: ({ photos }, { queue }) => countUsableProfilePhotoUrls(photos, queue) >= PROFILE_MIN_PHOTOS,
  height: ({ height }) => parseHeightCmInput(height) !== null,
  prompts: ({ prompts }) => prompts.length >= PROFILE_MIN_PROMPTS,
  matchmaker: (_answers, { matchmakerChoice }) => matchmakerChoice !== null,
};

export const isStepAnswered = (state: WizardState): boolean =>
  CHECKS[stepAt(state.step)]?.(state.answers, state) ?? true;

/** What the step has to tell, the latest first. */
export function stepMessage(state: WizardState): string {
  const { step, answers, error, notice } = state;
  const issue = isWritingPrompt(state) ? promptIssue(state) : findOnboardingStepTextIssue(step, answers)?.message;
  return error || issue || (notice?.step === step ? notice.message : '');
}

export const isTooEarly = ({ state }: Wizard): boolean => isLaunching(state.getState()) || areTapsHeld();

/** The service refused what the member wrote after the wizard had moved on. */
function takeLateRefusal(wizard: Wizard, { step, about, error }: { step: WizardStep; about: string; error: unknown }) {
  // Already written anew.
  if (!wizard.memory.isOpen || stepAnswers(step, wholeDraft(wizard)) !== about) return;
  const message = stepSaveErrorMessage(error);
  showNotice(wizard, { step: stepNumber(step), message });
  if (currentStep(wizard) !== step) wizard.state.setState({ error: message });
}

/** The step is saved, and the next one comes; on a slow network before the service has answered. */
export async function pressContinue(wizard: Wizard): Promise<void> {
  const { state, memory } = wizard;
  const step = currentStep(wizard);
  if (isTooEarly(wizard) || memory.isContinuing || !isStepAnswered(state.getState())) return;
  const issue = findOnboardingStepTextIssue(stepNumber(step), state.getState().answers);
  state.setState({ error: issue?.message ?? '' });
  if (issue) return;

  memory.press += 1;
  memory.isContinuing = true;
  const token = memory.press;
  const isCurrent = () =>
    memory.isOpen &&
    isContinueResultCurrent({
      token,
      latestToken: memory.press,
      stepAtStart: stepNumber(step),
      currentStep: state.getState().step,
    });
  const showWait = setTimeout(() => {
    if (isCurrent()) state.setState({ isWaiting: true });
  }, SHOW_WAIT_AFTER_MS);
  try {
    if (step === 'freeTimes') {
      const { chosenTimes } = state.getState();
      if (chosenTimes.length > 0) memory.sentTimes = chosenTimes;
      const save = sendFreeTimes(wizard);
      const outcome = await waitForStepSave(save);
      if (!isCurrent()) return;
      if (outcome.kind === 'refused') return state.setState({ error: outcome.message });
      remember(wizard, { chosenTimes: [] });
      if (outcome.kind === 'pending') {
        save.catch((error: unknown) => {
          if (memory.sentTimes !== chosenTimes || state.getState().chosenTimes.length > 0) return;
          remember(wizard, { chosenTimes });
          // From any earlier step the way leads past them again.
          if (currentStep(wizard) === step) state.setState({ error: stepSaveErrorMessage(error) });
          if (currentStep(wizard) === 'review') state.setState({ error: TIMES_NOT_SAVED });
        });
        saveStepBehind(wizard, step, 'next');
        return leaveStep(wizard, step);
      }
    }
    if (step === 'location') {
      const { location, locationPermission } = state.getState().answers;
      answer(wizard, resolveOnboardingLocationNext(location, locationPermission));
    }
    const about = stepAnswers(step, wholeDraft(wizard));
    const save = saveStep(wizard, step, 'next');
    const outcome = await waitForStepSave(save);
    if (!isCurrent()) return;
    if (outcome.kind === 'refused') return state.setState({ error: outcome.message });
    if (outcome.kind === 'pending') save.catch((error: unknown) => takeLateRefusal(wizard, { step, about, error }));
    leaveStep(wizard, step);
  } finally {
    clearTimeout(showWait);
    if (token === memory.press) {
      memory.isContinuing = false;
      state.setState({ isWaiting: false });
    }
  }
}

export function pressBack(wizard: Wizard): void {
  if (isTooEarly(wizard)) return;
  const step = currentStep(wizard);
  saveStepBehind(wizard, step, 'back');
  leaveStep(wizard, step, -1);
}
