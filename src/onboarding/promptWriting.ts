/*
 * Keeps the prompt texts that are still being written: which question is open, and the words typed
 * for the questions so far. A change goes through `keep`, which sets the wizard's state at once
 * and then stores a copy on the device, and `restoreWriting` brings that copy back. Saving moves a
 * text out of here into the answers; removing an answer moves its words back here.
 */
import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { getCurrentAuthSessionScope } from '../services/authScope';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { inTurn } from '../services/inTurn';
import { textOrNull, textsByName } from '../services/replyShapes';
import { isJsonRecord } from '../services/session';
import { answer, NOTHING_WRITTEN, type PromptWriting, type Wizard, type WizardState } from './wizard';
import { stepAt } from './wizardSteps';

export const MAX_PROMPTS = 3;

/**
 * Built anew at each call, so the copy follows the account that is signed in at that moment and
 * two accounts on one phone don't read each other's words.
 */
const storageKey = (): string => `livoza_onboarding_prompts:${getCurrentAuthSessionScope()?.accountKey ?? ''}`;

/**
 * The screen doesn't wait for storage, and a failed write is swallowed: the words then last as
 * long as this wizard's state.
 */
function keep(wizard: Wizard, change: Partial<PromptWriting>): void {
  const key = storageKey();
  const writing = { ...wizard.state.getState().writing, ...change };
  wizard.state.setState({ writing });
  inTurn(key, () => keyValueStore.setItem(key, JSON.stringify(writing))).catch(() => {});
}

export async function restoreWriting({ state }: Wizard): Promise<void> {
  const stored = parseJson(await keyValueStore.getItem(storageKey()).catch(() => null));
  // Compared by identity: `keep` puts a new object in the state, so a copy that is read late can't
  // replace what was typed meanwhile.
  if (!isJsonRecord(stored) || state.getState().writing !== NOTHING_WRITTEN) return;
  state.setState({
    writing: { question: textOrNull(stored.question) ?? null, texts: textsByName(stored.texts) ?? {} },
  });
}

export const openPrompt = (wizard: Wizard, question: string): void => keep(wizard, { question });

/** The step's own buttons come under the finger, and must not take the rest of a double tap. */
function endWriting(wizard: Wizard, texts = wizard.state.getState().writing.texts): void {
  wizard.enteredAt = Date.now();
  keep(wizard, { question: null, texts });
}

export const closePrompt = (wizard: Wizard): void => endWriting(wizard);

export function writePrompt(wizard: Wizard, question: string, text: string): void {
  keep(wizard, { texts: { ...wizard.state.getState().writing.texts, [question]: text } });
}

export const writtenPrompt = ({ question, texts }: PromptWriting): string => (question && texts[question]) || '';

export const isWritingPrompt = ({ step, writing }: WizardState): boolean =>
  stepAt(step) === 'prompts' && writing.question !== null;

export function savePrompt(wizard: Wizard): void {
  const { writing, answers } = wizard.state.getState();
  const { question } = writing;
  const text = writtenPrompt(writing).trim();
  if (!question || !text) return;
  const others = answers.prompts.filter((prompt) => prompt.question !== question);
  // An edited question loses its old entry and goes to the end of the list, so it never stands
  // there twice.
  answer(wizard, { prompts: [...others, { question, answer: text }].slice(0, MAX_PROMPTS) });
  const { [question]: _saved, ...texts } = writing.texts;
  endWriting(wizard, texts);
}

/** Its words stand there again when the member opens it: that is how an answer is changed. */
export function removePrompt(wizard: Wizard, question: string): void {
  const { prompts } = wizard.state.getState().answers;
  const removed = prompts.find((prompt) => prompt.question === question);
  if (removed) writePrompt(wizard, question, decodeHtmlEntities(removed.answer));
  answer(wizard, { prompts: prompts.filter((prompt) => prompt.question !== question) });
}
