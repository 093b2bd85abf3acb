import type { StoreApi } from 'zustand/vanilla';
import { getAppState } from '../../device/appState';
import { quietly } from '../../device/localStore';
import { getSteadyTime } from '../../device/steadyClock';
import type { ServerChatMessage } from '../../services/api/messagesApi';
import { beginFreshnessMeasure } from '../../services/freshnessTrace';
import { isWsReady } from '../../services/webSocket';
import type { HistoryAnswer } from './chatEngine';
import { takeMessage, takeNews, takePage } from './conversationPages';
import { beginChatWork, type ChatWork, getHeldMessages, isChatEnded, showOlderStored } from './conversations';
import { getLatestServerMessageId, getOldestServerMessageId } from './messageRules';
import { findHistoryGap, getHiddenMessageIds } from './messagesStore';
import { getKnownOwnUserId } from './ownUserId';

export interface ConversationState {
  /** There is something to show, or the service has said that there is nothing. */
  hasLoaded: boolean;
  /** The service is being asked. */
  isAsking: boolean;
  isTyping: boolean;
  /** The other person, as the service names those who write here. */
  writerId: number | null;
  /**
   * After "failed" and "unconfirmed" none is asked for until `retryOlder`: the list reaches its end anew whenever its
   * length changes. "unconfirmed": as far as the phone knows, it has the whole conversation.
   */
  olderPages: 'some' | 'loading' | 'failed' | 'unconfirmed' | 'none';
  /** Why the messages may not be the latest. */
  problem: string | null;
}

interface SyncRequest {
  /** "news": what came after the newest message; "page": the newest page, also for receipts and late changes. */
  scope: 'news' | 'page';
  /** The member waits for it: it is tried again before they hear of a failure. */
  isAwaited?: boolean;
  attempt?: number;
}

const RETRY_DELAYS_MS = [1000, 3000, 7000];
/** Over a bad network polls come before the retries, which then begin anew: after this time a failure is told. */
const PATIENCE_MS = 30_000;
const NOT_REFRESHED = 'Messages couldn’t refresh. Tap to try again.';
const NOT_ARRIVED = 'That notified message hasn’t loaded yet. Tap to try again.';

const joined = (one: SyncRequest | null, other: SyncRequest): SyncRequest => ({
  scope: one?.scope === 'page' ? 'page' : other.scope,
  isAwaited: one?.isAwaited || other.isAwaited,
});

/** Keeps a conversation in step with the service: one request at a time, and what is asked for meanwhile follows. */
export function createConversationSync(matchId: number, state: StoreApi<ConversationState>, onSynced: () => void) {
  let run: Promise<void> | null = null;
  let next: SyncRequest | null = null;
  let isStopped = false;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  /** The message that a notification announced, until it is here or was given up. */
  let announcedId: number | null = null;
  let announcedAt = 0;
  let givenUpId: number | null = null;
  let olderRun: Promise<void> | null = null;
  let doubtedId: number | null = null;
  /** The service has given the newest page: unless that was the last one too, there are older ones. */
  let hasAnswered = false;
  /** How often others may have written what didn't come live. */
  let breaks = 0;
  /** Up to which break the service has been asked, and has answered. */
  let closedBreaks = -1;

  /** The phone has all that was written: what comes live follows on what is here. */
  const isInStep = (): boolean => closedBreaks === breaks;

  const isHere = (messageId: number): boolean =>
    (getHeldMessages(matchId)?.some(({ id }) => id === messageId) ?? false) || isHidden(messageId);

  const isHidden = (messageId: number): boolean => quietly(() => getHiddenMessageIds(matchId).has(messageId)) ?? false;

  /** The newest message from this one on before which others may be missing. */
  const findGap = (fromId: number): number | null => quietly(() => findHistoryGap(matchId, fromId)) ?? null;

  /** Down to which message the conversation in memory is whole. */
  function findReach(): { id: number; isAtGap: boolean } | null {
    const oldestId = getOldestServerMessageId(getHeldMessages(matchId) ?? []);
    const gapId = oldestId && findGap(oldestId);
    return oldestId ? { id: gapId ?? oldestId, isAtGap: gapId !== null } : null;
  }

  /** The page that settles a doubt follows at once, but only once: a service that cuts its pages does so each time. */
  async function takeSurePage(work: ChatWork, beforeId?: number): Promise<HistoryAnswer | null> {
    const page = await takePage(work, beforeId);
    if (!page?.doubtedId || page.doubtedId === doubtedId) return page;
    const older = await takePage(work, page.doubtedId);
    doubtedId = page.doubtedId;
    return older;
  }

  /** Notes that the reader has reached the beginning, unless there is still a hole on the way there. */
  function noteEnd({ isLast }: HistoryAnswer): void {
    const isAtGap = findReach()?.isAtGap ?? false;
    if (isLast && !isAtGap) state.setState({ olderPages: 'none' });
    if (isAtGap && state.getState().olderPages === 'none') state.setState({ olderPages: 'some' });
  }

  function noteWriter({ messages }: HistoryAnswer): void {
    const isTheirs = ({ sender_id, message_type }: ServerChatMessage) =>
      sender_id > 0 && sender_id !== getKnownOwnUserId() && message_type !== 'system';
    const writerId = messages.find(isTheirs)?.sender_id;
    if (writerId) state.setState({ writerId });
  }

  async function fetch(scope: SyncRequest['scope']): Promise<boolean> {
    const work = beginChatWork(matchId);
    if (!work || isChatEnded(matchId)) return false;
    const hasMessages = getLatestServerMessageId(getHeldMessages(matchId) ?? []) > 0;
    if (scope === 'news' && hasMessages && isInStep()) await takeNews(work);
    else {
      const page = await takeSurePage(work);
      if (!page) return false;
      hasAnswered = true;
      noteEnd(page);
      noteWriter(page);
    }
    const wantedId = announcedId;
    if (wantedId && !isHere(wantedId)) await takeMessage(work, wantedId);
    // Another notification may have been opened meanwhile.
    if (announcedId === wantedId) announcedId = null;
    return true;
  }

  function request(wanted: SyncRequest): void {
    isStopped = false;
    if (run) {
      next = joined(next, wanted);
      return;
    }
    state.setState({ isAsking: true });
    run = refresh(wanted).then(() => {
      run = null;
      state.setState({ isAsking: false });
      const following = next;
      next = null;
      if (following) request(following);
    });
  }

  async function refresh(wanted: SyncRequest): Promise<void> {
    clearTimeout(retryTimer);
    const endMeasure = beginFreshnessMeasure('chat', 'reconcile', { match_id: matchId, reason: wanted.scope });
    const earlierBreaks = breaks;
    try {
      if (await fetch(wanted.scope)) {
        // What is written after an answer in the background doesn't come live.
        if (getAppState() !== 'background') closedBreaks = earlierBreaks;
        if (givenUpId && isHere(givenUpId)) givenUpId = null;
        state.setState({ hasLoaded: true, problem: givenUpId ? NOT_ARRIVED : null });
        onSynced();
        // Nothing of what is written from now on comes live.
        if (!isWsReady()) breaks += 1;
        retryOlder({ isWanted: true });
        void closeGaps();
      }
      endMeasure();
    } catch (error) {
      endMeasure('error', { message: String(error) });
      fail(wanted);
    }
  }

  function fail({ scope, isAwaited, attempt = 0 }: SyncRequest): void {
    if (isStopped) return;
    const delay = RETRY_DELAYS_MS[attempt];
    const isExpected = announcedId && getSteadyTime() - announcedAt < PATIENCE_MS;
    if ((isAwaited || isExpected) && delay !== undefined) {
      // An empty screen must not wait for the last try.
      if (!state.getState().hasLoaded) state.setState({ problem: NOT_REFRESHED });
      retryTimer = setTimeout(() => request({ scope, isAwaited, attempt: attempt + 1 }), delay);
      return;
    }
    const missingId = announcedId ?? givenUpId;
    // It may have come live.
    givenUpId = missingId && !isHere(missingId) ? missingId : null;
    announcedId = null;
    state.setState({ problem: givenUpId ? NOT_ARRIVED : NOT_REFRESHED });
  }

  function loadOlder(): Promise<void> {
    olderRun ??= loadOlderPage().finally(() => {
      olderRun = null;
    });
    return olderRun;
  }

  /** Shows what is stored at once, where it adjoins; the service's page then brings what the phone never had. */
  async function loadOlderPage(): Promise<void> {
    const work = beginChatWork(matchId);
    const reach = findReach();
    if (!work || !reach) return;
    if (isStuck()) showOlderStored(work);
    if (state.getState().olderPages !== 'some') return;
    state.setState({ olderPages: 'loading' });
    if (!reach.isAtGap) showOlderStored(work);
    // The newest page may be the whole conversation, or leave a hole to be filled first.
    await run;
    if (state.getState().olderPages === 'none') return;
    const gap = findReach();
    try {
      const page = await takeSurePage(work, gap?.isAtGap ? gap.id : reach.id);
      if (page) noteEnd(page);
    } catch {
      const isMissing = hasAnswered || findGap(1) !== null;
      if (state.getState().olderPages === 'loading')
        state.setState({ olderPages: isMissing ? 'failed' : 'unconfirmed' });
      if (reach.isAtGap) showOlderStored(work);
    }
    if (state.getState().olderPages === 'loading') state.setState({ olderPages: 'some' });
  }

  const isStuck = (): boolean => ['failed', 'unconfirmed'].includes(state.getState().olderPages);

  /** Lets the page that failed be asked for again: at once, or when the reader comes to the end of the list. */
  function retryOlder({ isWanted }: { isWanted: boolean }): void {
    if (!isStuck()) return;
    state.setState({ olderPages: 'some' });
    if (isWanted) void loadOlder();
  }

  /** Loads page after page until nothing is missing from this message on, or no more can be had. */
  async function loadWholeFrom(messageId: number): Promise<void> {
    for (let lastId = 0; !isStopped; ) {
      const { id } = findReach() ?? { id: 0 };
      if (id <= messageId || id === lastId) return;
      lastId = id;
      await loadOlder();
    }
  }

  /** Fills the holes after a long absence. The reader goes on from the newest message and doesn't look for them. */
  async function closeGaps(): Promise<void> {
    const oldestId = getOldestServerMessageId(getHeldMessages(matchId) ?? []);
    if (oldestId) await loadWholeFrom(oldestId);
  }

  /** Brings a message into memory with all that came after it. False when it can't be had. */
  async function loadBackTo(messageId: number): Promise<boolean> {
    const work = beginChatWork(matchId);
    if (!work || isHidden(messageId)) return false;
    if (isHere(messageId)) return true;
    if (findGap(messageId + 1) === null) showOlderStored(work, messageId);
    if (isHere(messageId)) return true;
    retryOlder({ isWanted: false });
    await loadWholeFrom(messageId);
    // Without a network it is shown though others are missing on the way.
    return isHere(messageId) || (showOlderStored(work, messageId) && isHere(messageId));
  }

  /** Asks for the newest page and, should that lack this message, for it by its number. */
  function awaitMessage(messageId: number | null): void {
    announcedId = messageId;
    announcedAt = getSteadyTime();
    givenUpId = null;
    // In place of messages it stands until they are there.
    if (state.getState().hasLoaded) state.setState({ problem: null });
    request({ scope: 'page', isAwaited: true });
  }

  return {
    request,
    isInStep,
    /** The live connection began or ended: what was written in between has to be asked for. */
    fallBehind(): void {
      breaks += 1;
    },
    loadOlder,
    retryOlder,
    loadBackTo,
    awaitMessage,
    tryAgain: () => awaitMessage(announcedId ?? givenUpId),
    stop(): void {
      isStopped = true;
      clearTimeout(retryTimer);
      next = null;
    },
  };
}
