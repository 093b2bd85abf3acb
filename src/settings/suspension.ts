import { createStore } from 'zustand/vanilla';
import { showAlert } from '../device/alert';
import { getAccountStatus, submitAppeal } from '../services/api/accountApi';
import { openDraft } from '../services/draft';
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

export type Suspension = ReturnType<typeof createSuspension>;

/** An account that can't be used, for one showing of its screen. */
export function createSuspension(given: AccountStatus) {
  const store = createStore<SuspensionState>(() => ({
    status: given,
    isAppealPending: given.has_pending_appeal,
    isAppealSent: false,
    isSending: false,
  }));
  const { getState, setState } = store;
  const draft = openDraft('livoza_appeal:', {
    read: textsByName,
    blank: () => ({ appeal: '' }),
    isWritten: ({ appeal }) => appeal.trim() !== '',
  });

  const follow = (status: AccountStatus): void => setState({ status, isAppealPending: status.has_pending_appeal });

  async function poll(onStatusChanged: (status: AccountStatus) => void): Promise<void> {
    await settle(getAccountStatus(), {
      done(status) {
        // The last word of the service stays on the screen until the app has opened.
        if (status.status === 'active') onStatusChanged(status);
        else follow(status);
      },
      failed: (error) => console.warn('[suspended] status poll failed', getErrorMessage(error)),
    });
  }

  return {
    store,
    draft,
    follow,

    /** Asks now, once a minute and on each return to the app, until the returned function is called. */
    watch(onStatusChanged: (status: AccountStatus) => void): () => void {
      const ask = () => void poll(onStatusChanged);
      ask();
      const timer = setInterval(ask, POLL_EVERY_MS);
      const stopLifecycle = subscribeToAppLifecycle({ onForeground: ask });
      return () => {
        clearInterval(timer);
        stopLifecycle();
      };
    },

    async sendAppeal(): Promise<void> {
      const text = draft.state.getState().appeal.trim();
      if (getState().isSending || text.length < APPEAL_MIN_LENGTH) return;
      setState({ isSending: true });
      await settle(submitAppeal(text), {
        done() {
          draft.finish();
          setState({ isAppealSent: true, isAppealPending: true });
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
      setState({ isSending: false });
    },
  };
}
