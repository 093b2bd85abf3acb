import { createStore, type StoreApi } from 'zustand/vanilla';
import { getAppState, subscribeToAppState } from '../device/appState';
import {
  type CommunicationThreadDetail,
  fetchCommunicationThread,
  markCommunicationThreadRead,
} from '../services/api/inboxApi';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { forSameMember, whileSameMember } from '../services/session/sameMember';
import {
  loadCommunicationThread,
  markCommunicationThreadReadLocally,
  saveCommunicationThread,
} from './communicationsStore';
import { draftKey, EMPTY_DRAFT, saveThreadDraft, type ThreadDraft } from './threadDraft';
import { mergeCommunicationThreadDetail } from './threadMerge';

interface ThreadVisit {
  accountKey: string;
  /** Null for a thread that is yet to begin. */
  threadId: number | null;
  /** Called when the member has seen what was new. */
  onThreadRead?: () => void;
}

interface ThreadState {
  /** Before its messages have come, at most what the list tells of it. */
  thread: CommunicationThreadDetail | null;
  hasMessages: boolean;
  draft: ThreadDraft;
  isSending: boolean;
  /** What failed last. */
  problem: string | null;
}

export interface InboxThread extends ThreadVisit {
  state: StoreApi<ThreadState>;
  isSameMember: () => boolean;
  loading: Promise<void> | null;
  /** Something came while the thread was loading, perhaps too late for that reply. */
  hasNews: boolean;
  /** Somebody may look at it: the app's lock doesn't lie over it. */
  isFollowed: boolean;
  /** Messages came while nobody looked. */
  hasUnseen: boolean;
}

/** One thread on the screen: what the phone has of it shows at once. */
export function openInboxThread(visit: ThreadVisit): InboxThread {
  const thread = readStoredThread(visit);
  return {
    ...visit,
    state: createStore(() => ({
      thread,
      hasMessages: Boolean(thread?.messages.length),
      draft: EMPTY_DRAFT,
      isSending: false,
      problem: null,
    })),
    isSameMember: whileSameMember(),
    loading: null,
    hasNews: false,
    isFollowed: false,
    hasUnseen: false,
  };
}

function readStoredThread({ accountKey, threadId }: ThreadVisit): CommunicationThreadDetail | null {
  try {
    return threadId === null ? null : loadCommunicationThread(accountKey, threadId);
  } catch {
    return null;
  }
}

/** Loads the thread now and at each news of the inbox, until the returned function is called. */
export function followInboxThread(view: InboxThread): () => void {
  view.isFollowed = true;
  void loadInboxThread(view);
  const stopNews = onMatchmakingEvent(({ type }) => {
    if (type !== 'communications_changed') return;
    if (view.loading) view.hasNews = true;
    else void loadInboxThread(view);
  });
  const stopReturns = subscribeToAppState(() => {
    if (view.hasUnseen && isSeen(view)) void loadInboxThread(view);
  });
  return () => {
    view.isFollowed = false;
    stopNews();
    stopReturns();
  };
}

const isSeen = ({ isFollowed }: InboxThread): boolean => isFollowed && getAppState() === 'active';

export function loadInboxThread(view: InboxThread): Promise<void> {
  const { threadId } = view;
  if (threadId === null) return Promise.resolve();
  view.loading ??= loadNews(view, threadId).finally(() => {
    view.loading = null;
  });
  return view.loading;
}

async function loadNews(view: InboxThread, threadId: number): Promise<void> {
  do {
    view.hasNews = false;
    await load(view, threadId);
  } while (view.hasNews);
}

async function load(view: InboxThread, threadId: number): Promise<void> {
  view.state.setState({ problem: null });
  try {
    const fetched = await fetchCommunicationThread(threadId);
    if (!view.isSameMember()) return;
    showThread(view, fetched);
    view.hasUnseen = fetched.user_unread_count > 0;
    if (view.hasUnseen && isSeen(view)) await markRead(view, threadId);
  } catch (error) {
    if (view.isSameMember()) view.state.setState({ problem: getErrorMessage(error) || 'Could not load message.' });
  }
}

async function markRead(view: InboxThread, threadId: number): Promise<void> {
  const follow = forSameMember();
  await markCommunicationThreadRead(threadId);
  view.hasUnseen = false;
  follow(() => markCommunicationThreadReadLocally(view.accountKey, threadId));
  const { hasNews } = view;
  follow(() => view.onThreadRead?.());
  // That this thread was read is no news to it.
  view.hasNews = hasNews;
}

/** Takes over what the service sent, on the screen and on the phone. */
export function showThread(view: InboxThread, incoming: CommunicationThreadDetail): void {
  const thread = mergeCommunicationThreadDetail(view.state.getState().thread, incoming);
  view.state.setState({ thread, hasMessages: true });
  forSameMember()(() => saveCommunicationThread(view.accountKey, thread));
  forgetArrivedDraft(view);
}

/** Each change is written at once, so that nothing is lost with the app. */
export function changeDraft(view: InboxThread, change: Partial<ThreadDraft>): void {
  if (!view.isSameMember()) return;
  const draft = { ...view.state.getState().draft, ...change };
  view.state.setState({ draft });
  void saveThreadDraft(draftKey(view.threadId), draft);
}

/** The message was sent, only its answer was lost: it must not be sent again. */
export function forgetArrivedDraft(view: InboxThread): void {
  const { thread, draft } = view.state.getState();
  if (thread && draft.sentAfter !== null && hasArrived(draft, thread, draft.sentAfter)) changeDraft(view, EMPTY_DRAFT);
}

/** Among the messages of the thread that came after the given one. */
export const hasArrived = ({ body, photo }: ThreadDraft, thread: CommunicationThreadDetail, after = 0): boolean =>
  thread.messages.some(
    (message) =>
      message.id > after &&
      message.sender_type === 'user' &&
      message.body === body.trim() &&
      Boolean(message.attachment_mime_type) === Boolean(photo),
  );
