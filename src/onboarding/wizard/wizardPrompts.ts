import { PROFILE_MAX_PROMPTS } from '../../answers/profileCompletion';
import { findOnboardingStepTextIssue } from '../../answers/text/profileTextPolicy';
import { holdTaps } from '../../ui/tapGuard';
import { answer, type PromptWriting, type Wizard, type WizardState } from './wizard';
import { stepAt, stepNumber } from './wizardSteps';
import { remember } from './wizardStorage';

const keep = (wizard: Wizard, change: Partial<PromptWriting>): void =>
  remember(wizard, { writing: { ...wizard.state.getState().writing, ...change } });

export const openPrompt = (wizard: Wizard, question: string): void => keep(wizard, { question });

/** The step's own buttons come under the finger, and must not take the rest of a double tap. */
function endWriting(wizard: Wizard, texts = wizard.state.getState().writing.texts): void {
  holdTaps();
  keep(wizard, { question: null, texts });
}

export const closePrompt = (wizard: Wizard): void => endWriting(wizard);

export function writePrompt(wizard: Wizard, question: string, text: string): void {
  keep(wizard, { texts: { ...wizard.state.getState().writing.texts, [question]: text } });
}

export const writtenPrompt = ({ question, texts }: PromptWriting): string => (question && texts[question]) || '';

export const isWritingPrompt = ({ step, writing }: WizardState): boolean =>
  stepAt(step) === 'prompts' && writing.question !== null;

/** Told while the member writes, not only once the answer is among the others. */
export function promptIssue({ writing, answers }: WizardState): string {
  const written = { question: writing.question ?? '', answer: writtenPrompt(writing) };
  return findOnboardingStepTextIssue(stepNumber('prompts'), { ...answers, prompts: [written] })?.message ?? '';
}

export function savePrompt(wizard: Wizard): void {
  const { writing, answers } = wizard.state.getState();
  const { question } = writing;
  const text = writtenPrompt(writing).trim();
  if (!question || !text || promptIssue(wizard.state.getState())) return;
  const others = answers.prompts.filter((prompt) => prompt.question !== question);
  answer(wizard, { prompts: [...others, { question, answer: text }].slice(0, PROFILE_MAX_PROMPTS) });
  const { [question]: _saved, ...texts } = writing.texts;
  endWriting(wizard, texts);
}

/** Removes an answer. Its words stand there again when the member opens the question: that is how one is changed. */
export function removePrompt(wizard: Wizard, question: string): void {
  const { prompts } = wizard.state.getState().answers;
  const removed = prompts.find((prompt) => prompt.question === question);
  if (removed) writePrompt(wizard, question, removed.answer);
  answer(wizard, { prompts: prompts.filter((prompt) => prompt.question !== question) });
}
