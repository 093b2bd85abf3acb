import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../device/alert';
import { getAccountStatus, submitAppeal } from '../services/api/accountApi';
import { type Draft, openDraft } from '../services/draft';
import { subscribeToAppLifecycle } from '../services/lifecycleBus';
import { getErrorMessage } from '../services/requests/errorText';
import { textsByName } from '../services/requests/replyShapes';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import type { AccountStatus } from '../services/session/accountStatus';
import { settle } from '../services/session/sameMember';
import { APPEAL_MIN_LENGTH } from './suspensionRules';

const POLL_EVERY_MS = 60_000;

interface SuspensionState {
  status: AccountStatus;
  /** The service has an appeal to decide on. */
  isAppealPending: boolean;
  /** Sent from here: an answer that was under way may not know of it yet. */
  isAppealSent: boolean;
  isSending: boolean;
}

/** An account that can't be used, for one showing of its screen. */
export interface Suspension {
  state: StoreApi<SuspensionState>;
  draft: Draft<{ appeal: string }>;
}

export const openSuspension = (status: AccountStatus): Suspension => ({
  state: createStore<SuspensionState>(() => ({
    status,
    isAppealPending: status.has_pending_appeal,
    isAppealSent: false,
    isSending: false,
  })),
  draft: openDraft('livoza_appeal:', {
    read: textsByName,
    blank: () => ({ appeal: '' }),
    isWritten: ({ appeal }) => appeal.trim() !== '',
  }),
});

export const takeAccountStatus = ({ state }: Suspension, status: AccountStatus): void =>
  state.setState({ status, isAppealPending: status.has_pending_appeal });

/** Asks now, once a minute and on each return to the app, until the returned function is called. */
export function watchSuspension(suspension: Suspension, onStatusChanged: (status: AccountStatus) => void): () => void {
  const ask = () =>
    void settle(getAccountStatus(), {
      done(status) {
        // The last word of the service stays on the screen until the app has opened.
        if (status.status === 'active') onStatusChanged(status);
        else takeAccountStatus(suspension, status);
      },
      failed: (error) => console.warn('[suspended] status poll failed', getErrorMessage(error)),
    });
  ask();
  const timer = setInterval(ask, POLL_EVERY_MS);
  const stopLifecycle = subscribeToAppLifecycle({ onForeground: ask });
  return () => {
    clearInterval(timer);
    stopLifecycle();
  };
}

/** The service takes one appeal at a time: where it has one, this one or an earlier try arrived, though no answer told so. */
async function deliverAppeal(text: string): Promise<void> {
  try {
    await submitAppeal(text);
  } catch (error) {
    const status = await getAccountStatus().catch(() => null);
    if (!status?.has_pending_appeal) throw error;
  }
}

export async function sendAppeal({ state, draft }: Suspension): Promise<void> {
  const text = draft.state.getState().appeal.trim();
  if (state.getState().isSending || text.length < APPEAL_MIN_LENGTH) return;
  state.setState({ isSending: true });
  await settle(deliverAppeal(text), {
    done() {
      draft.finish();
      state.setState({ isAppealSent: true, isAppealPending: true });
      showAlert({ title: 'Appeal Submitted', message: "We'll review your appeal and get back to you." });
    },
    failed(error) {
      if (isAccountUnavailableError(error)) return;
      showAlert({
        title: 'Error',
        message: getErrorMessage(error) || 'Could not submit appeal. Try again later.',
      });
    },
  });
  state.setState({ isSending: false });
}
