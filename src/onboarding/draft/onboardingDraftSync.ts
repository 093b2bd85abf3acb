import {
  ONBOARDING_TEXT_STEPS,
  PROFILE_HANDLE_REJECTION_DETAIL,
  PROFILE_PHONE_NUMBER_REJECTION_DETAIL,
} from '../../answers/text/profileTextPolicy';
import { saveOnboardingDraftStep } from '../../services/api/profileApi';
import { createListeners } from '../../services/listeners';
import { type OnboardingStepDraft, sanitizeOnboardingDraftValues } from '../../services/onboardingDraftValues';
import type { OnboardingDraftValues } from '../../services/profileRecords';
import { getErrorMessage } from '../../services/requests/errorText';
import { sessionAccountKey, toAccountKey } from '../../services/session/authScope';
import { getSessionRaw } from '../../services/session/sessionStore';
import {
  clearQueuedDraft,
  enqueueDraft,
  readDueDraft,
  removeSentDraft,
  rescheduleFailedDraft,
} from './onboardingDraftQueue';

const listeners = createListeners<[accountKey: string, values: OnboardingDraftValues]>();

/** Tells what the service has taken of a draft, until the returned function is called. */
export const subscribeAcceptedDrafts = listeners.add;

const isTextRefusal = (error: unknown): boolean =>
  [PROFILE_PHONE_NUMBER_REJECTION_DETAIL, PROFILE_HANDLE_REJECTION_DETAIL].includes(getErrorMessage(error));

/** Leaves out the texts that the service checks, but for those of one step. */
function withTextsOf(step: number | null, values: OnboardingDraftValues): OnboardingDraftValues {
  const { name, bio, interests, university, classYear, prompts, ...others } = values;
  const texts = [{ name }, { bio }, { interests }, { university, classYear }, { prompts }];
  const own = Object.entries(texts[ONBOARDING_TEXT_STEPS.indexOf(step ?? -1)] ?? {});
  return { ...others, ...Object.fromEntries(own.filter(([field]) => field in values)) };
}

/** False when someone else, or nobody, is signed in. */
async function sendAsOwner(owner: string, step: number, values: OnboardingDraftValues): Promise<boolean> {
  const session = await getSessionRaw().catch(() => null);
  const accountScope = sessionAccountKey(session);
  if (owner !== accountScope && owner !== toAccountKey(session?.email)) return false;
  const send = async (sent: OnboardingDraftValues) => {
    const isTaken = await saveOnboardingDraftStep(step, sent, { accountScope });
    // Finished on another phone meanwhile: the answers wait for the whole profile.
    if (!isTaken) return;
    listeners.tell(accountScope, sent);
  };
  const whole = sanitizeOnboardingDraftValues(values, step);
  await send(whole).catch((error: unknown) => {
    const own = withTextsOf(step, whole);
    const fieldCount = Object.keys(own).length;
    // The text of another step must not keep the member on this one, where it can't be mended.
    if (!isTextRefusal(error) || fieldCount === 0 || fieldCount === Object.keys(whole).length) throw error;
    return send(own);
  });
  return true;
}

interface Attempt {
  sent: boolean;
  /** The version of the draft that was on its way; empty when there was none. */
  version: string;
  error?: unknown;
}

async function sendQueuedDraft(owner: string): Promise<Attempt> {
  const draft = await readDueDraft(owner);
  if (!draft) return { sent: false, version: '' };
  const { step, values, updatedAt: version } = draft;
  try {
    const sent = await sendAsOwner(owner, step, values);
    if (sent) await removeSentDraft(owner, version);
    return { sent, version };
  } catch (error) {
    await rescheduleFailedDraft(owner, version, {
      // Texts come again with the next save, touched visibility flags don't: a refused text must not hold them back.
      values: isTextRefusal(error) ? withTextsOf(null, values) : values,
      message: getErrorMessage(error) || 'Draft sync failed',
    });
    return { sent: false, version, error };
  }
}

const attempts = new Map<string, Promise<Attempt>>();

/** One draft of an owner is on its way at a time, so that an older one never arrives last. */
function attemptToSend(owner: string): Promise<Attempt> {
  const running = attempts.get(owner);
  if (running) return running;
  const attempt = sendQueuedDraft(owner).finally(() => attempts.delete(owner));
  attempts.set(owner, attempt);
  return attempt;
}

/** Waits for a draft that is on its way, so that it can't arrive after the save that follows. */
export async function whenDraftAttemptEnded(ownerKey: string): Promise<void> {
  await attempts.get(toAccountKey(ownerKey));
}

/** Keeps the save until the service has it. Rejects when the phone can't store it. */
export async function queueOnboardingDraftSync(ownerKey: string, draft: OnboardingStepDraft): Promise<void> {
  const owner = toAccountKey(ownerKey);
  if (owner) await enqueueDraft(owner, draft);
}

/** Sends the queued draft if one is due. True when the service took it; never rejects. */
export async function flushQueuedOnboardingDraftSync(ownerKey: string | null | undefined): Promise<boolean> {
  const owner = toAccountKey(ownerKey);
  return owner !== '' && (await attemptToSend(owner)).sent;
}

export async function clearQueuedOnboardingDraftSync(ownerKey: string | null | undefined): Promise<void> {
  const owner = toAccountKey(ownerKey);
  if (owner) await clearQueuedDraft(owner);
}

/** A running attempt may carry an older draft: then the one with this version follows it. */
async function sendVersion(owner: string, version: string): Promise<Attempt> {
  const attempt = await attemptToSend(owner);
  return attempt.version >= version ? attempt : attemptToSend(owner);
}

async function sendUnqueued(owner: string, { step, values }: OnboardingStepDraft): Promise<Attempt> {
  try {
    return { sent: await sendAsOwner(owner, step, values), version: '' };
  } catch (error) {
    console.warn('[onboarding] step draft sync failed:', getErrorMessage(error));
    return { sent: false, version: '', error };
  }
}

/**
 * Saves a step of the wizard: first on the phone, merged with what is still queued, then with the service.
 * Continue on a text waits for the service and rejects with its refusal; anything else is sent in the background.
 */
export async function saveOnboardingStepDraft(ownerKey: string, draft: OnboardingStepDraft): Promise<void> {
  const owner = toAccountKey(ownerKey);
  if (!owner) return;
  const version = await enqueueDraft(owner, draft).catch(() => null);
  const sending = version === null ? sendUnqueued(owner, draft) : sendVersion(owner, version);
  if (draft.trigger !== 'next' || !ONBOARDING_TEXT_STEPS.includes(draft.step)) return;
  const { error } = await sending;
  if (isTextRefusal(error)) throw error;
}
