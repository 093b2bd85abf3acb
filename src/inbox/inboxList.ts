import { createStore, type StoreApi } from 'zustand/vanilla';
import { type CommunicationThreadSummary, fetchCommunicationThreads } from '../services/api/inboxApi';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { forSameMember } from '../services/session/sameMember';
import { type LoadedScreen, type LoadState, loadAfterNews, retryOverNetwork, startLoad } from '../services/sharedLoad';
import {
  hasCommunicationThreadsSnapshot,
  loadCommunicationThreads,
  replaceCommunicationThreads,
} from './communicationsStore';

interface InboxListState extends LoadState {
  /** Null until the phone or the service has told them. */
  threads: readonly CommunicationThreadSummary[] | null;
}

export interface InboxList extends LoadedScreen {
  accountKey: string;
  state: StoreApi<InboxListState>;
}

/** The threads that one visit to the inbox shows. */
export function openInboxList(accountKey: string): InboxList {
  const inbox: InboxList = {
    accountKey,
    state: createStore(() => ({ threads: null, isRefreshing: false, problem: null })),
    memory: { load: null },
    ask: () => askForThreads(inbox),
    failure: 'Could not load inbox.',
  };
  return inbox;
}

async function askForThreads({ accountKey, state }: InboxList): Promise<void> {
  state.setState({ problem: null });
  const follow = forSameMember();
  const threads = await fetchCommunicationThreads();
  follow(() => {
    state.setState({ threads });
    replaceCommunicationThreads(accountKey, threads);
  });
}

/** Each time the screen comes to the front: what a thread has changed meanwhile is in the store. */
export function visitInboxList(inbox: InboxList): void {
  const threads = readStoredThreads(inbox.accountKey);
  if (threads) inbox.state.setState({ threads });
  void startLoad(inbox);
}

/** Loads the list at each news of the inbox, until the returned function is called. */
export function followInboxList(inbox: InboxList): () => void {
  const stopNews = onMatchmakingEvent(({ type }) => {
    if (type === 'communications_changed') void loadAfterNews(inbox);
  });
  const stopNetwork = retryOverNetwork(inbox);
  return () => {
    stopNews();
    stopNetwork();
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
