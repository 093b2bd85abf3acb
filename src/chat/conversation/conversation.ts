import { createStore } from 'zustand/vanilla';
import { getAppState, subscribeToAppState } from '../../device/appState';
import { onBackOnline } from '../../device/backOnline';
import { quietly } from '../../device/localStore';
import { getMatchSummary } from '../../people/matchesStore';
import { beginFreshnessMeasure } from '../../services/freshnessTrace';
import { subscribeToAppLifecycle } from '../../services/lifecycleBus';
import { onMatchmakingEvent } from '../../services/matchmakingBus';
import { addWsHandler, removeWsHandler } from '../../services/webSocket';
import type { WsEvent } from '../../services/webSocketRules';
import { oneRunAtATime } from '../outbox/flushRuns';
import { type ChatPartner, tellLists, toLastWord } from './chatSummary';
import { applyReadReceipt, noteConversationSeen, tellConversationSeen } from './conversationReads';
import { type ConversationState, createConversationSync } from './conversationSync';
import { beginChatWork, changeChatMessages, getHeldMessages, isChatEnded, releaseOlderMessages } from './conversations';
import { noteHistoryGap } from './messagesStore';
import { openChat } from './openChat';
import { isChatOpen, type LiveMessage } from './openChats';
import { positiveInteger } from './socketMessage';

const POLL_MS = 20_000;
/** How long to wait after a live message for whatever else comes with it. */
const SETTLE_MS = 350;
const TYPING_MS = 3000;

/** Asks the list of matches: two who have just met needn't wait for the service to hear that nobody wrote yet. */
const isKnownToBeEmpty = (matchId: number): boolean => quietly(() => getMatchSummary(matchId))?.last_message === '';

export type OpenConversation = ReturnType<typeof createConversation>;

/** One conversation as its screen needs it: saved messages at once, then in step with the service and the other phone. */
export function createConversation(matchId: number, opener: ChatPartner) {
  let partner = opener;
  const endMeasure = beginFreshnessMeasure('chat', 'thread_open', { match_id: matchId });
  const work = beginChatWork(matchId);
  // Brings the stored messages into memory, where nothing is held yet.
  if (work) changeChatMessages(work, (messages) => messages);
  const state = createStore<ConversationState>(() => ({
    hasLoaded: isChatEnded(matchId) || Boolean(getHeldMessages(matchId)?.length) || isKnownToBeEmpty(matchId),
    isAsking: false,
    isTyping: false,
    writerId: null,
    olderPages: 'some',
    problem: null,
  }));
  endMeasure('end', { visible_messages: getHeldMessages(matchId)?.length ?? 0 });

  let isFocused = false;
  let settleTimer: ReturnType<typeof setTimeout> | undefined;
  let typingTimer: ReturnType<typeof setTimeout> | undefined;
  /** Whether the member sees the chat: behind another screen or another app nobody reads. */
  const isRead = () => isFocused && getAppState() === 'active';
  /** Once all is here, also when the member has left by then: the service only knows whole conversations as read. */
  const tellSeen = oneRunAtATime(async () => {
    if (sync.isInStep()) await tellConversationSeen(matchId);
  });
  const markSeen = () => {
    if (isRead()) noteConversationSeen(matchId);
    void tellSeen();
  };
  const sync = createConversationSync(matchId, state, markSeen);
  const refresh = () => {
    if (isFocused) sync.request({ scope: 'page' });
  };
  const refreshSoon = () => {
    clearTimeout(settleTimer);
    settleTimer = setTimeout(() => isFocused && sync.request({ scope: 'news' }), SETTLE_MS);
  };

  function showTyping(isTyping: boolean): void {
    clearTimeout(typingTimer);
    state.setState({ isTyping });
    if (isTyping) typingTimer = setTimeout(() => state.setState({ isTyping: false }), TYPING_MS);
  }

  function onLiveMessage({ message, before }: LiveMessage): void {
    if (message === before) return;
    if (!before) tellNews(message);
    if (!before && !sync.isInStep()) quietly(() => noteHistoryGap(matchId, message.id));
    if (message.sender === 'them') {
      showTyping(false);
      markSeen();
    }
    refreshSoon();
  }

  function tellNews(message: LiveMessage['message']): void {
    const word = toLastWord(message);
    if (message.sender === 'me') tellLists(matchId, { type: 'message_sent', ...word }, partner);
    else tellLists(matchId, { type: 'message_received', ...word, unread: 'one more' }, partner);
  }

  function onFrame(frame: WsEvent): void {
    if (frame.type === 'ws_open' || frame.type === 'ws_close') sync.fallBehind();
    if (frame.type === 'ws_open') refresh();
    if (frame.type === 'typing' && positiveInteger(frame.from) === partner.userId) showTyping(true);
    if (frame.type === 'messages_read' && positiveInteger(frame.match_id) === matchId) {
      applyReadReceipt(matchId, typeof frame.read_at === 'string' ? frame.read_at : new Date().toISOString());
      refreshSoon();
    }
  }

  return {
    state,
    loadOlder: sync.loadOlder,
    retryOlder: sync.retryOlder,
    loadBackTo: sync.loadBackTo,
    awaitMessage: sync.awaitMessage,
    tryAgain: sync.tryAgain,

    /** Whoever opened the chat may not have known with whom it is. */
    meet(person: ChatPartner): void {
      partner = person;
    },

    /** Follows the chat while its screen is on the stack. Gives the function that ends it. */
    open(): () => void {
      const close = openChat(matchId, onLiveMessage);
      addWsHandler(onFrame);
      const stops = [
        subscribeToAppLifecycle({ onForeground: refresh }),
        subscribeToAppState((appState) => {
          // There the live connection closes without a "ws_close".
          if (appState === 'background') sync.fallBehind();
          markSeen();
        }),
        onBackOnline(refresh),
        onMatchmakingEvent((event) => {
          // The two may have found each other again.
          if (event.type === 'match_created' && event.matchId === matchId) sync.request({ scope: 'page' });
        }),
      ];
      return () => {
        for (const stop of stops) stop();
        removeWsHandler(onFrame);
        sync.stop();
        clearTimeout(settleTimer);
        clearTimeout(typingTimer);
        close();
        if (!isChatOpen(matchId)) releaseOlderMessages(matchId);
      };
    },

    /** Counts what comes as read while nothing lies over the screen. Gives the function that ends it. */
    focus(): () => void {
      isFocused = true;
      if (isRead()) noteConversationSeen(matchId);
      sync.request({ scope: 'page', isAwaited: true });
      const poll = setInterval(() => isRead() && refresh(), POLL_MS);
      return () => {
        // Some may have come with the list's calls, not the chat's own.
        markSeen();
        isFocused = false;
        clearInterval(poll);
      };
    },
  };
}
