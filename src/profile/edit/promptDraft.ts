import { useState } from 'react';
import { useStore } from 'zustand';
import { openDraft } from '../../services/draft';
import type { PromptAnswer } from '../../services/profileRecords';
import { nullOr, type Read, recordOf, text } from '../../services/requests/replyShapes';

const promptWriting = recordOf({
  /** The question of the prompt that is rewritten; null for a new prompt. */
  rewrites: nullOr(text),
  question: nullOr(text),
  answer: text,
});

/** A prompt under the member's hands. */
export type PromptWriting = Read<typeof promptWriting>;

export const NEW_PROMPT: PromptWriting = { rewrites: null, question: null, answer: '' };

/**
 * The written prompt takes the place of the one that it rewrites, if that is still there; else that of an answer to the
 * same question, which another phone may have given meanwhile.
 */
export function withPrompt(
  prompts: readonly PromptAnswer[],
  prompt: PromptAnswer,
  rewrites: string | null,
): PromptAnswer[] {
  const replaced = [rewrites, prompt.question].find((asked) => prompts.some(({ question }) => question === asked));
  if (replaced === undefined) return [...prompts, prompt];
  return prompts
    .filter(({ question }) => question === replaced || question !== prompt.question)
    .map((other) => (other.question === replaced ? prompt : other));
}

/** What is half written outlives the app, until the member saves it or gives it up. */
export function usePromptWriting() {
  const [{ state, change }] = useState(() =>
    openDraft<PromptWriting | null>('livoza_prompt_writing_v1:', {
      read: promptWriting,
      blank: () => null,
      isWritten: (writing) => Boolean(writing?.answer.trim()),
    }),
  );
  const writing = useStore(state);
  // Who only opens a prompt has written nothing yet.
  const write = (next: PromptWriting | null) => (next && !writing ? state.setState(next) : change(next));
  return [writing, write] as const;
}
