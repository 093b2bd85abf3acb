import { onChatActivity } from '../chat/conversation/chatActivity';
import { getChatPreviewText } from '../chat/conversation/chatPreview';
import { tellLists } from '../chat/conversation/chatSummary';
import type { DisplayMessage } from '../chat/conversation/chatTypes';
import { readChatMessages } from '../chat/conversation/conversations';
import { timeBelow, toTs } from '../chat/conversation/messageRules';
import { getKnownOwnUserId } from '../chat/conversation/ownUserId';
import { onUsableNetwork } from '../device/backOnline';
import { quietly } from '../device/localStore';
import { getMatchSummary, loadNewestUpdate, removeMatch } from '../people/matchesStore';
import { traceFreshness } from '../services/freshnessTrace';
import { subscribeToAppLifecycle } from '../services/lifecycleBus';
import { emitMatchmakingEvent, onMatchmakingEvent } from '../services/matchmakingBus';
import { decimal, text } from '../services/requests/replyShapes';
import { getServiceNow } from '../services/serviceClock';
import { tellTime } from '../services/tellTime';
import { addWsHandler, ensureWsConnected, removeWsHandler } from '../services/webSocket';
import type { WsEvent } from '../services/webSocketRules';
import { type RowNews, withRowNews } from './matchListRules';
import { changeMatches, dropRequests, keepPhotosAhead, letRowsGo, type MatchList } from './matchListState';
import { cancelRefreshSoon, refreshQuietly, refreshSoon } from './matchRefresh';
import { fetchUnreadChats } from './unreadChats';

const CLOCK_MS = 60_000;
const REFRESH_MS = 300_000;

/** How long after each live frame the list asks for what is new. */
const REFRESH_DELAYS = new Map([
  ['ws_open', 120],
  ['match', 150],
  ['match_created', 150],
  ['messages_read', 250],
]);

/** Follows the news while the screen is there, in sight or not. Gives the function that ends it. */
export function followMatchNews(list: MatchList): () => void {
  const { state } = list;
  const clock = setInterval(() => state.setState({ now: Date.now() }), CLOCK_MS);
  const stops = [
    keepPhotosAhead(list),
    // The chat has stored it.
    onChatActivity(({ type, matchId, lastMessage, createdAt = null, unread }) => {
      traceFreshness('matches', 'local_summary_update', {
        match_id: matchId,
        type,
        created_at: createdAt,
        unread: unread ?? null,
      });
      if (type === 'message_deleted') takeStoredWord(list, matchId);
      else tellRow(list, { matchId, lastMessage, at: createdAt, unread });
      refreshSoon(list, 250);
    }),
    onMatchmakingEvent(({ type, matchId, userId }) => {
      if (type === 'match_created' || type === 'daily_changed') refreshSoon(list, 250);
      if (type === 'unread_changed' && matchId) refreshSoon(list, 150);
      if (type === 'match_removed' && (matchId || userId)) {
        if (matchId) quietly(() => removeMatch(matchId));
        changeMatches(list, (matches) => matches.filter((match) => match.match_id !== matchId));
        dropRequests(list, ({ profile }) => profile.user_id === userId);
        refreshSoon(list, 250);
      }
    }),
  ];
  return () => {
    clearInterval(clock);
    for (const stop of stops) stop();
  };
}

/** Keeps the list up to date while the screen is in view. Gives the function that ends the visit. */
export function visitMatchList(list: MatchList): () => void {
  const { state, memory } = list;
  memory.isFocused = true;
  tellTime(state);
  if (memory.hasPruned) emitMatchmakingEvent({ type: 'daily_changed' });
  memory.hasPruned = false;
  fetchUnreadChats(state.getState().matches);

  const refresh = () => refreshQuietly(list);
  refresh();
  const interval = setInterval(refresh, REFRESH_MS);
  const followFrame = (frame: WsEvent) => takeFrame(list, frame);
  addWsHandler(followFrame);
  ensureWsConnected();
  const stops = [
    subscribeToAppLifecycle({ onBackground: () => letRowsGo(list), onForeground: refresh }),
    onUsableNetwork(() => {
      if (state.getState().hasFailed.matches) refresh();
    }),
  ];
  return () => {
    memory.isFocused = false;
    clearInterval(interval);
    removeWsHandler(followFrame);
    for (const stop of stops) stop();
    cancelRefreshSoon(list);
    letRowsGo(list);
  };
}

function takeFrame(list: MatchList, frame: WsEvent): void {
  if (frame.type === 'message' || frame.type === 'message_sent') takeMessage(list, frame);
  const delayMs = REFRESH_DELAYS.get(frame.type);
  if (delayMs) refreshSoon(list, delayMs);
}

function takeMessage(list: MatchList, frame: WsEvent): void {
  const matchId = decimal(frame.match_id);
  if (!matchId) return;
  // What the member writes on another phone may come as "message", too.
  const isOwn = frame.type === 'message_sent' || decimal(frame.from) === getKnownOwnUserId();
  const row = list.state.getState().matches.find(({ match_id }) => match_id === matchId);
  const lastMessageAt = text(frame.created_at) || timeBelow(row?.last_message_at, getServiceNow());
  const messageId = decimal(frame.message_id) ?? 0;
  // Only where it matters: for a chat that isn't in memory the disk is read.
  const isHeld = (test: (message: DisplayMessage) => unknown) => readChatMessages(matchId).some(test);
  const lead = toTs(lastMessageAt) - toTs(row?.last_message_at);
  // Two may have the same time, by a service that tells whole seconds: the later one has the higher number.
  const isLast = lead > 0 || (lead === 0 && !isHeld(({ id }) => id > messageId));
  // Over a slow connection it may come after a refresh, which has counted it, or after the member has read it.
  const isCounted = toTs(lastMessageAt) <= toTs(row?.summary_updated_at);
  const isRead = () => isHeld(({ id, read_at }) => id === messageId && read_at);
  const unread = isOwn || isCounted || isRead() ? undefined : 'one more';
  const lastMessage =
    text(frame.body) === undefined
      ? ''
      : getChatPreviewText(frame.body, text(frame.message_type), isOwn ? 'me' : 'them');
  // A match that isn't known yet is stored by this, and filled in by the refresh.
  tellLists(matchId, {
    type: isOwn ? 'message_sent' : 'message_received',
    ...(isLast && { lastMessage: lastMessage || undefined, lastMessageAt }),
    unread,
  });
}

/** Puts a row back to what was said before a deleted message. */
function takeStoredWord(list: MatchList, matchId: number): void {
  const stored = quietly(() => getMatchSummary(matchId));
  if (!stored) return;
  const { last_message, last_message_at } = stored;
  list.memory.since = quietly(loadNewestUpdate) ?? null;
  changeMatches(list, (matches) =>
    matches.map((match) => (match.match_id === matchId ? { ...match, last_message, last_message_at } : match)),
  );
}

const tellRow = (list: MatchList, news: RowNews): void => changeMatches(list, (matches) => withRowNews(matches, news));
