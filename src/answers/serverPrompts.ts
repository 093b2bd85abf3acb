/*
 * Tells the question and answer that the service fills in from what a member wrote, and settles
 * what a restored profile takes from the service and what it keeps. Prompts pass through a filter
 * for that pair unless onboarding is complete; date of birth and height take the remote value only
 * when it is usable.
 */
import type { PromptAnswer } from '../services/profileRecords';
import { recordOrEmpty, textOrEmpty } from '../services/requests/replyShapes';

/** The service fills an empty profile with this prompt; the member never wrote it. */
export const SERVER_DEFAULT_PROMPT_QUESTION = 'The one thing you should know about me is...';
export const SERVER_DEFAULT_PROMPT_ANSWER = 'I value kindness and honest communication.';

/**
 * Both texts must match after trimming, so the default question with an answer of the member's own
 * is kept.
 */
export function isServerDefaultPrompt(prompt: Partial<PromptAnswer> | null | undefined): boolean {
  const { question, answer } = recordOrEmpty(prompt);
  return (
    textOrEmpty(question).trim() === SERVER_DEFAULT_PROMPT_QUESTION &&
    textOrEmpty(answer).trim() === SERVER_DEFAULT_PROMPT_ANSWER
  );
}

type Prompts = PromptAnswer[] | null | undefined;

/**
 * Null stays apart from an empty list, because the restore below counts an empty local list as
 * known.
 */
const listOrNull = (prompts: Prompts): PromptAnswer[] | null => (Array.isArray(prompts) ? prompts : null);

export const withoutServerDefaultPrompts = (prompts: Prompts): PromptAnswer[] =>
  (listOrNull(prompts) ?? []).filter((prompt) => !isServerDefaultPrompt(prompt));

/** The prompts that a restored profile gets; null leaves the stored ones alone. */
export function resolveRestoredPrompts({
  remotePrompts,
  remoteHasPromptList,
  localPrompts,
  hasCompletedOnboarding,
}: {
  remotePrompts: PromptAnswer[];
  /** The service sent a list, perhaps an empty one. */
  remoteHasPromptList: boolean;
  localPrompts: Prompts;
  hasCompletedOnboarding: boolean;
}): PromptAnswer[] | null {
  const remote = listOrNull(remotePrompts) ?? [];
  const local = listOrNull(localPrompts);
  // After onboarding a remote list is taken whole, default prompt included; an empty one gives way
  // to the local list, or to null.
  if (hasCompletedOnboarding) return remote.length > 0 ? remote : local;
  const written = withoutServerDefaultPrompts(remote);
  if (written.length > 0) return written;
  // With only the default prompt from the service and no local list, the result is [], which
  // replaces the stored prompts; null would leave them.
  const isKnown = remote.length > 0 || remoteHasPromptList || local !== null;
  return isKnown ? withoutServerDefaultPrompts(local) : null;
}

/**
 * A blank string keeps the stored date; a usable one is returned untrimmed and its format isn't
 * checked.
 */
export const mergeRemoteDob = (stored: string | undefined, remote: unknown): string | undefined =>
  typeof remote === 'string' && remote.trim() ? remote : stored;

/**
 * Zero, negative numbers, NaN, Infinity and numeric strings such as '170' keep the stored height.
 */
export const mergeRemoteHeightCm = (stored: number | undefined, remote: unknown): number | undefined =>
  typeof remote === 'number' && Number.isFinite(remote) && remote > 0 ? remote : stored;
