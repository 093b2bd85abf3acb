import { emitMatchmakingEvent } from '../app/matchmakingBus';
import { markChatConversationActive } from '../chat/conversation/conversations';
import { isActiveIncomingDailyRequest } from '../daily/incomingRequestExpiry';
import { quietly } from '../device/localStore';
import { fetchIncomingDailyIntroductions, type IncomingDailyRequest } from '../services/api/dailyApi';
import { fetchMatchesHydrated, fetchMatchSummaryDelta, type MatchSummaryDelta } from '../services/api/matchesApi';
import { beginFreshnessMeasure } from '../services/freshnessTrace';
import { whileSameMember } from '../services/session/sameMember';
import { tryAnew } from '../services/tryAnew';
import {
  applyMatchSummaryDelta,
  replaceAllMatches,
  replaceIncomingDailyRequests,
  stampMatchRequest,
  withoutEnded,
} from './matchesStore';
import { inRequestOrder, latestUpdate, toDelta, withDelta } from './matchListRules';
import { changeMatches, type MatchList } from './matchListState';
import { fetchUnreadChats } from './unreadChats';

const SILENT_GAP_MS = 4_000;
/** So many ids fit into an address. */
const NAMED_MAX = 500;

/** The member pulls the list down or presses "Try again": everything is asked for anew. */
export async function refreshMatchList(list: MatchList): Promise<void> {
  const { memory, state } = list;
  state.setState({ isRefreshing: true });
  await tryAnew({
    isRunning: memory.refresh !== null,
    load: () => memory.refresh ?? startRefresh(list, 'whole'),
    hasFailed: () => state.getState().matchesFailed || state.getState().requestsFailed,
  });
  state.setState({ isRefreshing: false });
}

/** Asks for what is new. However often it is called, one refresh runs at a time, and few in a while. */
export function refreshQuietly(list: MatchList): void {
  const { memory, state } = list;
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
  void startRefresh(list, state.getState().matches.length > 0 ? 'news' : 'whole');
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

function startRefresh(list: MatchList, extent: 'whole' | 'news'): Promise<void> {
  const { memory, state } = list;
  memory.refresh = Promise.all([refreshMatches(list, extent), refreshRequests(list)]).then(() => {
    memory.refresh = null;
    state.setState({ hasAsked: true });
    const isWanted = memory.refreshAgain && memory.isFocused;
    memory.refreshAgain = false;
    if (isWanted) refreshQuietly(list);
  });
  return memory.refresh;
}

async function refreshMatches(list: MatchList, extent: 'whole' | 'news'): Promise<void> {
  const { state, memory } = list;
  const endMeasure = beginFreshnessMeasure('matches', 'hydrate', { mode: extent });
  const isSame = whileSameMember();
  const stamp = stampMatchRequest();
  const asked = new Set(state.getState().matches);
  try {
    const reply = extent === 'whole' ? await fetchMatchesHydrated() : await fetchNews(list);
    if (!isSame()) return;
    const { matches } = state.getState();
    const delta = Array.isArray(reply) ? toDelta(matches, reply) : reply;
    // What a row learnt while the answer was on its way may be newer: the next refresh asks for it again.
    const ahead = new Set(matches.filter((match) => !asked.has(match)).map(({ match_id }) => match_id));
    const news = withoutEnded(delta.matches, stamp).filter(({ match_id }) => !ahead.has(match_id));
    if (ahead.size === 0) memory.since = latestUpdate(delta.matches, memory.since);

    // The two may have found each other again.
    for (const { match_id } of news) markChatConversationActive(match_id);
    const changed = withDelta(matches, { ...delta, matches: news });
    quietly(() => {
      if (extent === 'whole') replaceAllMatches(changed, stamp);
      else applyMatchSummaryDelta({ ...delta, matches: news }, stamp);
    });
    changeMatches(list, () => changed);
    state.setState({ matchesFailed: false });
    fetchUnreadChats(changed.filter((match) => !asked.has(match)));
    endMeasure('end', { count: news.length, removed: delta.removed_match_ids.length });
  } catch {
    if (isSame()) state.setState({ matchesFailed: true });
    endMeasure('error', { count: asked.size });
  }
}

/** Which matches are gone is told of those that are named: a very long list takes turns. */
function fetchNews({ state, memory }: MatchList): Promise<MatchSummaryDelta> {
  const ids = state.getState().matches.map(({ match_id }) => match_id);
  const first = memory.named < ids.length ? memory.named : 0;
  memory.named = first + NAMED_MAX;
  return fetchMatchSummaryDelta(memory.since, ids.slice(first, memory.named));
}

async function refreshRequests(list: MatchList): Promise<void> {
  const isSame = whileSameMember();
  try {
    const requests = await fetchIncomingDailyIntroductions();
    if (!isSame()) return;
    list.state.setState({ requestsFailed: false });
    holdRequests(list, requests);
  } catch {
    if (!isSame()) return;
    list.state.setState({ requestsFailed: true });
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
