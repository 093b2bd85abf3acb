import { createStore, type StoreApi } from 'zustand/vanilla';
import { getAppState, subscribeToAppState } from '../device/appState';
import { onUsableNetwork } from '../device/backOnline';
import { quietly } from '../device/localStore';
import {
  type CommunicationThreadDetail,
  fetchCommunicationThread,
  markCommunicationThreadRead,
} from '../services/api/inboxApi';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { isRefusal } from '../services/requests/apiErrors';
import { forSameMember, whileSameMember } from '../services/session/sameMember';
import { type LoadedScreen, type LoadState, loadAfterNews, startLoad } from '../services/sharedLoad';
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

interface ThreadState extends LoadState {
  /** The thread; before its messages have come, at most what the list tells of it. */
  thread: CommunicationThreadDetail | null;
  hasMessages: boolean;
  draft: ThreadDraft;
  isSending: boolean;
}

export interface InboxThread extends ThreadVisit, LoadedScreen {
  state: StoreApi<ThreadState>;
  memory: LoadedScreen['memory'] & {
    /** The thread is just telling that it was read: when it hears that itself, it is no news. */
    isTellingRead: boolean;
    /** Somebody may look at it: neither another screen nor the app's lock lies over it. */
    isFollowed: boolean;
  };
  isSameMember: () => boolean;
}

/** One thread on the screen: what the phone has of it shows at once. */
export function openInboxThread(visit: ThreadVisit): InboxThread {
  const thread = readStoredThread(visit);
  const view: InboxThread = {
    ...visit,
    state: createStore(() => ({
      thread,
      hasMessages: Boolean(thread?.messages.length),
      draft: EMPTY_DRAFT,
      isSending: false,
      isRefreshing: false,
      problem: null,
    })),
    memory: { load: null, isTellingRead: false, isFollowed: false },
    isSameMember: whileSameMember(),
    ask: () => askForThread(view),
    failure: 'Could not load message.',
  };
  return view;
}

const readStoredThread = ({ accountKey, threadId }: ThreadVisit): CommunicationThreadDetail | null =>
  threadId === null ? null : (quietly(() => loadCommunicationThread(accountKey, threadId)) ?? null);

/** Loads the thread now, at each news of the inbox and each return to the app, until the returned function is called. */
export function followInboxThread(view: InboxThread): () => void {
  view.memory.isFollowed = true;
  void startLoad(view);
  const stopNews = onMatchmakingEvent(({ type }) => {
    if (type === 'communications_changed' && !view.memory.isTellingRead) void loadAfterNews(view);
  });
  const stopNetwork = onUsableNetwork(() => {
    const { problem, thread } = view.state.getState();
    // The service may not have heard either that the thread was read.
    if (problem !== null || (isSeen(view) && thread?.user_unread_count)) void startLoad(view);
  });
  // Without the lifecycle bus's wait: whoever has a look and goes on has read it.
  const stopReturns = subscribeToAppState(() => {
    if (isSeen(view)) void startLoad(view);
  });
  return () => {
    view.memory.isFollowed = false;
    stopNews();
    stopNetwork();
    stopReturns();
  };
}

export const isSeen = ({ memory }: InboxThread): boolean => memory.isFollowed && getAppState() === 'active';

/** Said below the newest message, which may be the member's own: it must not sound as if that one had not been sent. */
export const NOT_REFRESHED = 'New messages couldn’t load.';

async function askForThread(view: InboxThread): Promise<void> {
  const { threadId, state } = view;
  if (threadId === null) return;
  state.setState({ problem: null });
  const fetched = await fetchCommunicationThread(threadId).catch((error: unknown) => {
    const { hasMessages, draft, isSending } = state.getState();
    // The reason why it failed belongs to a message that still stands in the field.
    const hasFailed = draft.sentAfter !== null && !isSending;
    throw hasMessages && !hasFailed && !isRefusal(error) ? new Error(NOT_REFRESHED) : error;
  });
  if (!view.isSameMember()) return;
  showThread(view, fetched);
  // The next load tries again.
  if (fetched.user_unread_count > 0 && isSeen(view)) await markRead(view, threadId).catch(() => {});
}

async function markRead(view: InboxThread, threadId: number): Promise<void> {
  const follow = forSameMember();
  await markCommunicationThreadRead(threadId);
  follow(() => markCommunicationThreadReadLocally(view.accountKey, threadId));
  view.memory.isTellingRead = true;
  follow(() => view.onThreadRead?.());
  view.memory.isTellingRead = false;
}

/** Takes over what the service sent, on the screen and on the phone. */
export function showThread(view: InboxThread, incoming: CommunicationThreadDetail): void {
  const thread = mergeCommunicationThreadDetail(view.state.getState().thread, incoming);
  view.state.setState({ thread, hasMessages: true, problem: null });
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
