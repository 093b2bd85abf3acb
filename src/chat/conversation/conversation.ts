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
import { emitChatActivity } from './chatActivity';
import { getChatPreviewText } from './chatPreview';
import { type ChatPartner, patchMatchSummary } from './chatSummary';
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
  const markSeen = oneRunAtATime(async () => {
    if (!isRead()) return;
    noteConversationSeen(matchId);
    await tellConversationSeen(matchId);
  });
  /** The service has answered since the live connection began: what comes live follows on what is here. */
  let isInStep = false;
  const sync = createConversationSync(matchId, state, () => {
    isInStep = true;
    void markSeen();
  });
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
    if (!before) tellLists(message);
    if (!before && !isInStep) quietly(() => noteHistoryGap(matchId, message.id));
    if (message.sender === 'them') {
      showTyping(false);
      void markSeen();
    }
    refreshSoon();
  }

  function tellLists({ sender, body, message_type, created_at }: LiveMessage['message']): void {
    const lastMessage = getChatPreviewText(body, message_type, sender);
    const isSeen = sender === 'me' || isRead();
    const news = { lastMessage, lastMessageAt: created_at, unread: isSeen ? 0 : 'one more' } as const;
    patchMatchSummary(matchId, news, partner);
    const type = sender === 'me' ? 'message_sent' : 'message_received';
    emitChatActivity({ type, matchId, lastMessage, createdAt: created_at, ...(isSeen && { unread: 0 }) });
  }

  function onFrame(frame: WsEvent): void {
    if (frame.type === 'ws_open') {
      isInStep = false;
      refresh();
    }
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
        subscribeToAppState(() => void markSeen()),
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
      // The service hears of it after the first answer: it only knows whole conversations as read.
      if (isRead()) noteConversationSeen(matchId);
      sync.request({ scope: 'page', isAwaited: true });
      const poll = setInterval(() => isRead() && refresh(), POLL_MS);
      return () => {
        isFocused = false;
        clearInterval(poll);
      };
    },
  };
}
