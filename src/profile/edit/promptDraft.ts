import { useEffect, useState } from 'react';
import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import type { PromptAnswer } from '../../services/profileRecords';
import { nullOr, type Read, recordOf, text } from '../../services/requests/replyShapes';
import { atMemberEntry } from '../../services/session/memberStorage';

const ENTRY = 'livoza_prompt_writing_v1:';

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

async function keep(writing: PromptWriting | null): Promise<void> {
  await atMemberEntry(ENTRY, (key) =>
    writing?.answer.trim() ? keyValueStore.setItem(key, JSON.stringify(writing)) : keyValueStore.removeItem(key),
  );
}

const readKept = (): Promise<PromptWriting | null> =>
  atMemberEntry(ENTRY, async (key) => promptWriting(parseJson(await keyValueStore.getItem(key))) ?? null);

/** What is half written outlives the app, until the member saves it or gives it up. */
export function usePromptWriting() {
  const [writing, setWriting] = useState<PromptWriting | null>(null);
  useEffect(() => {
    void readKept().then((kept) => setWriting((newer) => newer ?? kept));
  }, []);
  const write = (next: PromptWriting | null) => {
    // Who only opens a prompt has written nothing yet.
    if (next === null || writing !== null) void keep(next);
    setWriting(next);
  };
  return [writing, write] as const;
}
