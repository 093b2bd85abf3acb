import { createStore } from 'zustand/vanilla';
import { type CommunicationThreadSummary, fetchCommunicationThreads } from '../services/api/inboxApi';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { forSameMember, whileSameMember } from '../services/session/sameMember';
import { tryAnew } from '../services/tryAnew';
import {
  hasCommunicationThreadsSnapshot,
  loadCommunicationThreads,
  replaceCommunicationThreads,
} from './communicationsStore';

interface InboxListState {
  /** Null until the phone or the service has told them. */
  threads: readonly CommunicationThreadSummary[] | null;
  /** The member asked for news. */
  isRefreshing: boolean;
  /** Why the last fetch failed. */
  problem: string | null;
}

export type InboxList = ReturnType<typeof openInboxList>;

/** The threads that one visit to the inbox shows. */
export function openInboxList(accountKey: string) {
  const state = createStore<InboxListState>(() => ({ threads: null, isRefreshing: false, problem: null }));
  let running: Promise<void> | null = null;

  function load(): Promise<void> {
    running ??= fetchThreads().finally(() => {
      running = null;
      state.setState({ isRefreshing: false });
    });
    return running;
  }

  async function fetchThreads(): Promise<void> {
    state.setState({ problem: null });
    const isSame = whileSameMember();
    const follow = forSameMember();
    try {
      const threads = await fetchCommunicationThreads();
      if (!isSame()) return;
      state.setState({ threads });
      follow(() => replaceCommunicationThreads(accountKey, threads));
    } catch (error) {
      if (isSame()) state.setState({ problem: getErrorMessage(error) || 'Could not load inbox.' });
    }
  }

  return {
    state,
    refresh: () =>
      tryAnew({
        isRunning: running !== null,
        load() {
          state.setState({ isRefreshing: true });
          return load();
        },
        hasFailed: () => state.getState().problem !== null,
      }),
    retry: () => void load(),
    /** Each time the screen comes to the front: what a thread has changed meanwhile is in the store. */
    visit(): void {
      const stored = readStoredThreads(accountKey);
      if (stored) state.setState({ threads: stored });
      void load();
    },
    follow: () =>
      onMatchmakingEvent(({ type }) => {
        // The answer that is on its way may not know of it.
        if (type === 'communications_changed') void Promise.resolve(running).then(load);
      }),
  };
}

function readStoredThreads(accountKey: string): CommunicationThreadSummary[] | null {
  try {
    const threads = loadCommunicationThreads(accountKey);
    return threads.length > 0 || hasCommunicationThreadsSnapshot(accountKey) ? threads : null;
  } catch {
    return null;
  }
}
