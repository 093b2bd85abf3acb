import { forgetChatConversation } from '../chat/conversation/chatEngine';
import { getUnsentWord } from '../chat/conversation/chatSummary';
import { dropToldReads, withoutReads } from '../chat/conversation/conversationReads';
import { conversations, markChatConversationActive } from '../chat/conversation/conversations';
import { type Deletion, listUntoldReads, loadUntoldDeletions } from '../chat/conversation/messagesStore';
import { quietly } from '../device/localStore';
import {
  applyMatchSummaryDelta,
  replaceAllMatches,
  replaceIncomingDailyRequests,
  stampMatchRequest,
  withoutEnded,
} from '../people/matchesStore';
import { fetchIncomingDailyIntroductions, type IncomingDailyRequest } from '../services/api/dailyApi';
import {
  fetchMatchesHydrated,
  fetchMatchSummaryDelta,
  type MatchSummaryDelta,
  type MatchSummaryPatch,
} from '../services/api/matchesApi';
import { beginFreshnessMeasure } from '../services/freshnessTrace';
import { isActiveIncomingDailyRequest } from '../services/incomingRequestExpiry';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { whileSameMember } from '../services/session/sameMember';
import { tryAnew } from '../services/tryAnew';
import { inRequestOrder, latestUpdate, toDelta, withDelta } from './matchListRules';
import { changeMatches, type MatchList, type MatchListState } from './matchListState';
import { fetchUnreadChats } from './unreadChats';

const SILENT_GAP_MS = 4_000;
/** How many ids fit into an address. */
const NAMED_MAX = 500;

/** The member pulls the list down or presses "Try again": everything is asked for anew. */
export async function refreshMatchList(list: MatchList): Promise<void> {
  const { memory, state } = list;
  state.setState({ isRefreshing: true });
  await tryAnew({
    isRunning: memory.refresh !== null,
    load: () => memory.refresh ?? startRefresh(list, { silent: false }),
    hasFailed: () => Object.values(state.getState().hasFailed).includes(true),
  });
  state.setState({ isRefreshing: false });
}

/** Asks for what is new. However often it is called, one refresh runs at a time, and few in a while. */
export function refreshQuietly(list: MatchList): void {
  const { memory } = list;
  if (memory.refresh) {
    memory.refreshAgain = true;
    return;
  }
  const sinceLast = Date.now() - memory.silentRefreshAt;
  // A clock that was set back must not stop the refreshes.
  if (sinceLast >= 0 && sinceLast < SILENT_GAP_MS) {
    if (!memory.deferred) refreshSoon(list, SILENT_GAP_MS - sinceLast);
    return;
  }
  memory.silentRefreshAt = Date.now();
  void startRefresh(list, { silent: true });
}

/** Merges a burst of news into one refresh, after the last of them. */
export function refreshSoon(list: MatchList, delayMs: number): void {
  const { memory } = list;
  if (!memory.isFocused) return;
  cancelRefreshSoon(list);
  memory.deferred = setTimeout(() => {
    memory.deferred = null;
    refreshQuietly(list);
  }, delayMs);
}

export function cancelRefreshSoon({ memory }: MatchList): void {
  if (memory.deferred) clearTimeout(memory.deferred);
  memory.deferred = null;
}

type Mode = 'full' | 'delta';

function startRefresh(list: MatchList, { silent }: { silent: boolean }): Promise<void> {
  const { memory, state } = list;
  const mode = silent && state.getState().matches.length > 0 ? 'delta' : 'full';
  const endMeasure = beginFreshnessMeasure('matches', 'hydrate', { silent });
  memory.refresh = Promise.all([refreshMatches(list, mode), refreshRequests(list)]).then(([taken]) => {
    const { matches, requests } = state.getState();
    if (taken) endMeasure('end', { ...taken, mode, pending_daily: requests.length });
    else endMeasure('error', { count: matches.length, mode });
    memory.refresh = null;
    state.setState({ hasLoaded: true });
    const isWanted = memory.refreshAgain && memory.isFocused;
    memory.refreshAgain = false;
    if (taken && memory.isFocused && !isWanted) memory.wasAway = false;
    if (isWanted) refreshQuietly(list);
  });
  return memory.refresh;
}

const noteFailure = ({ state }: MatchList, outcome: Partial<MatchListState['hasFailed']>): void =>
  state.setState(({ hasFailed }) => ({ hasFailed: { ...hasFailed, ...outcome } }));

/** Gives how much the answer brought; null when none was taken. */
async function refreshMatches(list: MatchList, mode: Mode): Promise<{ count: number; removed?: number } | null> {
  const { state, memory } = list;
  const isSame = whileSameMember();
  const stamp = stampMatchRequest();
  const asked = new Set(state.getState().matches);
  const { since } = memory;
  // The service may answer before it hears of them.
  const deletions = quietly(loadUntoldDeletions) ?? [];
  try {
    const delta = mode === 'full' ? await fetchWhole(list) : await fetchNews(list);
    if (!isSame()) return null;
    const { matches } = state.getState();
    // What a row learnt while the answer was on its way may be newer: the next refresh asks for it again.
    const ahead = new Set(matches.filter((match) => !asked.has(match)).map(({ match_id }) => match_id));
    const reads = new Map(quietly(listUntoldReads)?.map(({ match_id, count }) => [match_id, count]));
    // Of hundreds of rows, few have a conversation there, be it one that has ended.
    const inMemory = conversations.getState();
    const taken = withoutEnded(delta.matches, stamp).filter(({ match_id }) => !ahead.has(match_id));
    for (const match of taken) if (reads.has(match.match_id)) dropToldReads(match);
    const news = taken
      .map((match) => withoutDeletedWord(match, deletions))
      .map((match) => withoutReads(match, reads.get(match.match_id)))
      .map((match) => (inMemory.has(match.match_id) ? withUnsentWord(match) : match));
    if (ahead.size + deletions.length === 0) memory.since = latestUpdate(delta.matches, memory.since);

    // The two may have found each other again.
    for (const { match_id } of news) if (inMemory.has(match_id)) markChatConversationActive(match_id);
    const isBack = (id: number) => news.some(({ match_id }) => match_id === id);
    for (const id of delta.endedIds) if (!isBack(id)) forgetChatConversation(id);
    const changed = withDelta(matches, { ...delta, matches: news });
    quietly(() => {
      if (mode === 'full') replaceAllMatches(changed, stamp, memory.since);
      else applyMatchSummaryDelta({ ...delta, matches: news }, stamp, { since, newest: memory.since });
    });
    changeMatches(list, () => changed);
    noteFailure(list, { matches: false });
    fetchUnreadChats(changed.filter((match) => !asked.has(match)));
    const count = delta.matches.length;
    return mode === 'full' ? { count } : { count, removed: delta.removed_match_ids.length };
  } catch {
    if (isSame()) noteFailure(list, { matches: true });
    return null;
  }
}

/** A row whose last message the member has deleted goes on saying what it says. */
function withoutDeletedWord(match: MatchSummaryPatch, deletions: readonly Deletion[]): MatchSummaryPatch {
  const isDeleted = ({ match_id, created_at }: Deletion) =>
    match_id === match.match_id && created_at === match.last_message_at;
  return deletions.some(isDeleted) ? { ...match, last_message: undefined, last_message_at: undefined } : match;
}

/** The service doesn't know of an own message that has yet to reach it. */
function withUnsentWord(match: MatchSummaryPatch): MatchSummaryPatch {
  const word = getUnsentWord(match.match_id);
  if (!word || (word.lastMessageAt ?? '') <= (match.last_message_at ?? '')) return match;
  return { ...match, last_message: word.lastMessage, last_message_at: word.lastMessageAt };
}

interface MatchNews extends MatchSummaryDelta {
  /** Matches whose conversations are over. */
  endedIds: readonly number[];
}

/**
 * An ended match takes its conversation and all unsent messages along. That a whole list lacks it is no proof: an entry
 * that can't be read is left out as well.
 */
async function fetchWhole({ state }: MatchList): Promise<MatchNews> {
  const whole = await fetchMatchesHydrated();
  const delta = toDelta(state.getState().matches, whole);
  const lacking = delta.removed_match_ids.slice(0, NAMED_MAX);
  if (lacking.length === 0) return { ...delta, endedIds: [] };
  const { removed_match_ids } = await fetchMatchSummaryDelta(latestUpdate(whole, null), lacking);
  return { ...delta, endedIds: removed_match_ids };
}

/** Which matches are gone is told of those that are named: a very long list takes turns. */
async function fetchNews({ state, memory }: MatchList): Promise<MatchNews> {
  const ids = state.getState().matches.map(({ match_id }) => match_id);
  const first = memory.named < ids.length ? memory.named : 0;
  memory.named = first + NAMED_MAX;
  const delta = await fetchMatchSummaryDelta(memory.since, ids.slice(first, memory.named));
  return { ...delta, endedIds: delta.removed_match_ids };
}

async function refreshRequests(list: MatchList): Promise<void> {
  const isSame = whileSameMember();
  try {
    const requests = await fetchIncomingDailyIntroductions();
    if (!isSame()) return;
    noteFailure(list, { requests: false });
    holdRequests(list, requests);
  } catch {
    if (!isSame()) return;
    noteFailure(list, { requests: true });
    holdRequests(list, list.state.getState().requests);
  }
}

function holdRequests({ state, memory }: MatchList, given: readonly IncomingDailyRequest[]): void {
  const open = given.filter(({ id }) => !memory.settledRequests.has(id));
  const requests = inRequestOrder(open.filter((request) => isActiveIncomingDailyRequest(request)));
  quietly(() => replaceIncomingDailyRequests(requests));
  state.setState({ requests });
  if (requests.length < open.length) emitMatchmakingEvent({ type: 'daily_changed' });
}
