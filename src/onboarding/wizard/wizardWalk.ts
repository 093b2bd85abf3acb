import { holdTaps } from '../../ui/tapGuard';
import { answer, currentStep, reportNow, saveStepBehind, type Wizard, type WizardState } from './wizard';
import type { WizardAnswers } from './wizardAnswers';
import { neighbourStep, stepAt, stepNumber, type WizardStep } from './wizardSteps';

/** Steps that this member isn't asked. */
export function skippedSteps({
  song,
  matchmaker,
  freeTimes,
}: Pick<WizardState, 'song' | 'matchmaker' | 'freeTimes'>): ReadonlySet<WizardStep> {
  const skipped = new Set<WizardStep>();
  if (song !== 'offered') skipped.add('song');
  if (matchmaker === 'skip') skipped.add('matchmaker');
  if (freeTimes !== 'loading' && !freeTimes?.ask) skipped.add('freeTimes');
  return skipped;
}

export function goToStep(wizard: Wizard, step: number): void {
  if (!wizard.memory.isOpen || step === wizard.state.getState().step) return;
  reportNow(wizard);
  // What a Continue still waits for must not hold up the next one.
  wizard.memory.press += 1;
  wizard.memory.isContinuing = false;
  holdTaps();
  wizard.state.setState({ step, error: '', isWaiting: false });
  wizard.shell.onStepChange(step);
}

/** Goes on from the given step, or back; does nothing when the member has gone elsewhere meanwhile. */
export function leaveStep(wizard: Wizard, from: WizardStep, direction: 1 | -1 = 1): void {
  if (currentStep(wizard) !== from) return;
  const state = wizard.state.getState();
  const isReviewNext = state.mending === 'from review' || (state.mending === 'at opening' && direction === 1);
  const to = isReviewNext ? stepNumber('review') : neighbourStep(state.step, direction, skippedSteps(state));
  wizard.state.setState({ mending: null });
  goToStep(wizard, to);
}

/** The step's own way on. The second tap of a double tap finds the member gone. */
export function skipStep(wizard: Wizard, step: WizardStep, change: Partial<WizardAnswers> = {}): void {
  if (currentStep(wizard) !== step) return;
  answer(wizard, change);
  saveStepBehind(wizard, step, 'skip');
  leaveStep(wizard, step);
}

/** Goes from the review to an answer; from there, the way leads back to the review. */
export function mendStep(wizard: Wizard, step: WizardStep): void {
  goToStep(wizard, stepNumber(step));
  wizard.state.setState({ mending: 'from review' });
}

/** What is asked at the end is known only now, and this step isn't part of it. */
export function leaveSkippedStep(wizard: Wizard): void {
  const state = wizard.state.getState();
  const isSettled = state.song !== 'loading' && state.matchmaker !== 'loading' && state.freeTimes !== 'loading';
  const skipped = skippedSteps(state);
  if (isSettled && skipped.has(stepAt(state.step))) goToStep(wizard, neighbourStep(state.step, 1, skipped));
}
