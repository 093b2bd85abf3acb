import type { PromptAnswer } from '../services/profileRecords';

/** The service fills an empty profile with this prompt; the member never wrote it. */
export const SERVER_DEFAULT_PROMPT_QUESTION = 'The one thing you should know about me is...';
export const SERVER_DEFAULT_PROMPT_ANSWER = 'I value kindness and honest communication.';

export const isServerDefaultPrompt = (prompt: Partial<PromptAnswer> | null | undefined): boolean =>
  prompt?.question?.trim() === SERVER_DEFAULT_PROMPT_QUESTION && prompt.answer?.trim() === SERVER_DEFAULT_PROMPT_ANSWER;

export const withoutServerDefaultPrompts = (prompts: readonly PromptAnswer[] | null | undefined): PromptAnswer[] =>
  (prompts ?? []).filter((prompt) => !isServerDefaultPrompt(prompt));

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
  localPrompts: PromptAnswer[] | null | undefined;
  hasCompletedOnboarding: boolean;
}): PromptAnswer[] | null {
  if (hasCompletedOnboarding) return remotePrompts.length > 0 ? remotePrompts : (localPrompts ?? null);
  const written = withoutServerDefaultPrompts(remotePrompts);
  if (written.length > 0) return written;
  const isKnown = remotePrompts.length > 0 || remoteHasPromptList || Boolean(localPrompts);
  return isKnown ? withoutServerDefaultPrompts(localPrompts) : null;
}

export const mergeRemoteDob = (stored: string | undefined, remote: unknown): string | undefined =>
  typeof remote === 'string' && remote.trim() ? remote : stored;

export const mergeRemoteHeightCm = (stored: number | undefined, remote: unknown): number | undefined =>
  typeof remote === 'number' && Number.isFinite(remote) && remote > 0 ? remote : stored;
