import { createStore } from 'zustand/vanilla';
import { type CommunicationThreadSummary, fetchCommunicationThreads } from '../services/api/inboxApi';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { forSameMember } from '../services/session/sameMember';
import { type LoadState, shareLoad } from '../services/sharedLoad';
import {
  hasCommunicationThreadsSnapshot,
  loadCommunicationThreads,
  replaceCommunicationThreads,
} from './communicationsStore';

interface InboxListState extends LoadState {
  /** Null until the phone or the service has told them. */
  threads: readonly CommunicationThreadSummary[] | null;
}

/** The threads that one visit to the inbox shows. */
export function openInboxList(accountKey: string) {
  const state = createStore<InboxListState>(() => ({ threads: null, isRefreshing: false, problem: null }));
  const { start, refresh, startAfterNews } = shareLoad(state, { load, failure: 'Could not load inbox.' });

  async function load(): Promise<void> {
    state.setState({ problem: null });
    const follow = forSameMember();
    const threads = await fetchCommunicationThreads();
    follow(() => {
      state.setState({ threads });
      replaceCommunicationThreads(accountKey, threads);
    });
  }

  return {
    state,
    refresh,
    retry: start,
    /** Each time the screen comes to the front: what a thread has changed meanwhile is in the store. */
    visit(): void {
      const stored = readStoredThreads(accountKey);
      if (stored) state.setState({ threads: stored });
      void start();
    },
    follow: () =>
      onMatchmakingEvent(({ type }) => {
        if (type === 'communications_changed') void startAfterNews();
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
