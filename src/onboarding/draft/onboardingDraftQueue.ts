import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { allTurnsEnded, inTurn } from '../../services/inTurn';
import { isJsonRecord } from '../../services/jsonRecord';
import { type OnboardingStepDraft, sanitizeOnboardingDraftValues } from '../../services/onboardingDraftValues';
import type { OnboardingDraftValues } from '../../services/profileRecords';
import { calculateNextRetryAt, isRetryDue } from '../../services/queueRetry';
import { toAccountKey } from '../../services/session/authScope';

const DROP_MIN_RETRIES = 288;
const DROP_MIN_AGE_MS = 7 * 24 * 60 * 60 * 1000;

/** The one draft of an account that the service has not taken yet: all saves since the last sent one, merged. */
export interface QueuedOnboardingDraft {
  step: number;
  values: OnboardingDraftValues;
  trigger: unknown;
  /** Names the version: later for each save. */
  updatedAt: string;
  retryCount: number;
  nextRetryAt: string | null;
  lastError: string | null;
}

const KEY_PREFIX = 'livoza_onboarding_draft_sync:';

const storageKey = (owner: string): string => `${KEY_PREFIX}${owner}`;

function parseStoredPayload(text: string | null): QueuedOnboardingDraft | null {
  const stored = parseJson(text);
  if (!isJsonRecord(stored) || !isJsonRecord(stored.values) || !Number.isFinite(Number(stored.step))) return null;
  const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);
  return {
    step: Number(stored.step),
    values: stored.values,
    trigger: stored.trigger,
    updatedAt: textOrNull(stored.updatedAt) ?? '',
    retryCount: typeof stored.retryCount === 'number' ? stored.retryCount : 0,
    nextRetryAt: textOrNull(stored.nextRetryAt),
    lastError: textOrNull(stored.lastError),
  };
}

const readText = (owner: string): Promise<string | null> => keyValueStore.getItem(storageKey(owner)).catch(() => null);

const readQueued = async (owner: string): Promise<QueuedOnboardingDraft | null> =>
  parseStoredPayload(await readText(owner));

const writeQueued = (owner: string, draft: QueuedOnboardingDraft): Promise<void> =>
  keyValueStore.setItem(storageKey(owner), JSON.stringify(draft));

const removeQueued = (owner: string): Promise<void> => keyValueStore.removeItem(storageKey(owner)).catch(() => {});

/** Reading, merging and writing must not interleave with another save, or its fields are lost. */
const changeInTurn = <Result>(owner: string, change: () => Promise<Result>): Promise<Result> =>
  inTurn(storageKey(owner), change);

/** A time that can't be read counts as long ago. */
const shouldDrop = ({ retryCount, updatedAt }: QueuedOnboardingDraft): boolean =>
  retryCount >= DROP_MIN_RETRIES && !(Date.parse(updatedAt) > Date.now() - DROP_MIN_AGE_MS);

/** Lays the save over what is queued; the result is its version. */
export const enqueueDraft = (owner: string, { step, values, trigger }: OnboardingStepDraft): Promise<string> =>
  changeInTurn(owner, async () => {
    const queued = await readQueued(owner);
    const earliest = Date.parse(queued?.updatedAt ?? '') + 1 || 0;
    const updatedAt = new Date(Math.max(Date.now(), earliest)).toISOString();
    await writeQueued(owner, {
      step,
      values: sanitizeOnboardingDraftValues({ ...queued?.values, ...values }, step),
      trigger,
      updatedAt,
      retryCount: 0,
      nextRetryAt: null,
      lastError: null,
    });
    return updatedAt;
  });

export const hasQueuedDraft = async (owner: string): Promise<boolean> =>
  (await changeInTurn(owner, () => readQueued(owner))) !== null;

/** The draft to send now, if any. One that can't be read or has failed for too long goes. */
export const readDueDraft = (owner: string): Promise<QueuedOnboardingDraft | null> =>
  changeInTurn(owner, async () => {
    const text = await readText(owner);
    const queued = parseStoredPayload(text);
    if (text && (!queued || shouldDrop(queued))) await removeQueued(owner);
    else if (queued && isRetryDue(queued.nextRetryAt)) return queued;
    return null;
  });

/** Changes the entry, or removes it for null; a newer draft that took its place stays as it is. */
const changeVersion = (
  owner: string,
  version: string,
  change: (draft: QueuedOnboardingDraft) => QueuedOnboardingDraft | null,
): Promise<void> =>
  changeInTurn(owner, async () => {
    const queued = await readQueued(owner);
    if (queued?.updatedAt !== version) return;
    const changed = change(queued);
    await (changed ? writeQueued(owner, changed) : removeQueued(owner));
  }).catch(() => {});

export const removeSentDraft = (owner: string, version: string): Promise<void> =>
  changeVersion(owner, version, () => null);

/** Puts the next try off, with these values. */
export const rescheduleFailedDraft = (
  owner: string,
  version: string,
  failure: { values: OnboardingDraftValues; message: string },
): Promise<void> =>
  changeVersion(owner, version, (queued) => {
    const retryCount = queued.retryCount + 1;
    const failed = {
      ...queued,
      values: failure.values,
      retryCount,
      nextRetryAt: calculateNextRetryAt(retryCount),
      lastError: failure.message,
    };
    return shouldDrop(failed) ? null : failed;
  });

export const clearQueuedDraft = (owner: string): Promise<void> => changeInTurn(owner, () => removeQueued(owner));

/** Waits for all writes of the wizard's answers: one under way would come back after a sign-out's removal. */
export const whenDraftsWritten = (): Promise<void> => allTurnsEnded('livoza_onboarding_');

/** A change of the email address changes the account key. What was queued under the new one is newer. */
export async function moveQueuedDraft(oldOwner: string, newOwner: string): Promise<void> {
  // Moved to itself, it would wait for its own turn, and then be removed.
  if (toAccountKey(oldOwner) === toAccountKey(newOwner)) return;
  await changeInTurn(oldOwner, async () => {
    const moved = await readQueued(oldOwner);
    if (!moved) return;
    await changeInTurn(newOwner, async () => {
      const newer = await readQueued(newOwner);
      await writeQueued(newOwner, newer ? { ...newer, values: { ...moved.values, ...newer.values } } : moved);
    });
    await removeQueued(oldOwner);
  });
}
