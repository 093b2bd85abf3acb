import { listUntoldReads } from '../../chat/conversation/messagesStore';
import { isRecent } from '../../device/isRecent';
import { quietly } from '../../device/localStore';
import {
  fetchMatchingBadgeCounts,
  invalidateMatchingBadgeCountsCache,
  type MatchingBadgeCounts,
} from '../../services/api/tabBadgesApi';
import { beginFreshnessMeasure, traceFreshness } from '../../services/freshnessTrace';
import { onMatchmakingEvent } from '../../services/matchmakingBus';
import { addWsHandler, removeWsHandler } from '../../services/webSocket';
import type { WsEvent } from '../../services/webSocketRules';
import { isMember } from '../account/gates';
import { captureProfileScope, isProfileScopeCurrent } from '../ownProfile/profileCommit';
import { getShell, NO_BADGES, setShell, type TabBadges } from '../shellState';

const MIN_GAP_MS = 2_500;

interface Request {
  force?: boolean;
}

interface Loader {
  isRunning: boolean;
  /** Asked for while a load ran. */
  next: Request | null;
  loadedAt: number;
  /** The counts as the service last told them. */
  counts: MatchingBadgeCounts | null;
  scheduled: { timer: ReturnType<typeof setTimeout>; force: boolean } | null;
}

const newLoader = (): Loader => ({ isRunning: false, next: null, loadedAt: 0, counts: null, scheduled: null });

let loader = newLoader();

export const toTabBadges = (counts: MatchingBadgeCounts): TabBadges => ({
  likes: counts.likes_count,
  unread: counts.unread_count + Math.max(0, counts.pending_daily_count),
  communications: Math.max(0, counts.communications_unread_count),
});

/** The counts without what the member has read since, which the service has yet to hear of. */
function withoutReads(counts: MatchingBadgeCounts): MatchingBadgeCounts {
  const reads = quietly(listUntoldReads) ?? [];
  const unread = reads.reduce((left, { count }) => left - count, counts.unread_count);
  return { ...counts, unread_count: Math.max(0, unread) };
}

/** Loads the counts. Never rejects: after a failure the badges stay as they are, but for what was read meanwhile. */
export async function refreshTabBadges({ force = false }: Request = {}): Promise<void> {
  if (!isMember(getShell())) return setShell({ tabBadges: NO_BADGES });
  const own = loader;
  if (own.isRunning) {
    own.next = { force: force || own.next?.force };
    return;
  }
  if (!force && isRecent(own.loadedAt, MIN_GAP_MS)) {
    traceFreshness('app', 'badge_refresh_skip', { reason: 'recently_loaded' });
    return;
  }
  own.isRunning = true;
  await load(own, force);
  own.isRunning = false;
  const { next } = own;
  own.next = null;
  if (next && own === loader) await refreshTabBadges(next);
}

async function load(own: Loader, force: boolean): Promise<void> {
  const scope = captureProfileScope();
  const endMeasure = beginFreshnessMeasure('app', 'badge_refresh');
  if (force) invalidateMatchingBadgeCountsCache();
  try {
    const counts = await fetchMatchingBadgeCounts();
    endMeasure('end', { ...counts });
    // A late answer must not bring back the badges of a member who signed out, or whose account was blocked.
    if (own !== loader || !isProfileScopeCurrent(scope)) return;
    own.loadedAt = Date.now();
    own.counts = counts;
    setShell({ tabBadges: toTabBadges(withoutReads(counts)) });
  } catch {
    endMeasure('error');
    if (own !== loader || !own.counts || !isProfileScopeCurrent(scope)) return;
    const { tabBadges } = getShell();
    const { unread } = toTabBadges(withoutReads(own.counts));
    if (unread < tabBadges.unread) setShell({ tabBadges: { ...tabBadges, unread } });
  }
}

/** Merges a burst of requests into one refresh, which is forced if any of them was. */
export function scheduleTabBadgeRefresh({ force = false, delayMs = 0 }: Request & { delayMs?: number } = {}): void {
  const own = loader;
  if (own.scheduled?.force && !force) return;
  clearTimeout(own.scheduled?.timer);
  const timer = setTimeout(() => {
    own.scheduled = null;
    void refreshTabBadges({ force });
  }, delayMs);
  own.scheduled = { timer, force };
}

/**
 * The frames that change a count. Those of the inbox, and a new connection, are followed by no other news of what came
 * before: a cached count, or one loaded a moment ago, won't do.
 */
const FRAMES = new Map<string, Request>([
  ['message', {}],
  ['message_sent', {}],
  ['messages_read', {}],
  ['communication', { force: true }],
  ['communications_changed', { force: true }],
  ['ws_open', { force: true }],
]);

function followFrame({ type }: WsEvent): void {
  const request = FRAMES.get(type);
  if (request) scheduleTabBadgeRefresh({ ...request, delayMs: 600 });
}

/** Keeps the badges in step until the returned function is called, which leaves none. */
export function followTabBadges(): () => void {
  const stopEvents = onMatchmakingEvent(({ type }) => {
    if (type !== 'swipe_submitted') scheduleTabBadgeRefresh({ force: true, delayMs: 250 });
  });
  addWsHandler(followFrame);
  // Not forced: the start-up reply, which is on its way, brings them.
  void refreshTabBadges();
  return () => {
    stopEvents();
    removeWsHandler(followFrame);
    clearTimeout(loader.scheduled?.timer);
    loader = newLoader();
    setShell({ tabBadges: NO_BADGES });
  };
}
