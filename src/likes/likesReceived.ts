import { createStore, type StoreApi } from 'zustand/vanilla';
import { onUsableNetwork } from '../device/backOnline';
import { isRecent } from '../device/isRecent';
import { quietly } from '../device/localStore';
import { prefetchImages } from '../media/imageCache';
import { loadLikes, loadLikesMeta, removeLike, saveLikes } from '../people/likesStore';
import { fetchLikedYou } from '../services/api/likesApi';
import { beginFreshnessMeasure, traceFreshness } from '../services/freshnessTrace';
import { subscribeToAppLifecycle } from '../services/lifecycleBus';
import { emitMatchmakingEvent, onMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { whileSameMember } from '../services/session/sameMember';
import { tryAnew } from '../services/tryAnew';
import { keepAnswering, type LikesList, toLikesList, toShownPerson, withoutPeople } from './likesRules';

const MIN_GAP_MS = 12_000;
const REFRESH_EVERY_MS = 300_000;
/** Likes and matches often change several at once. */
const SETTLE_MS = 800;
const PREFETCH = { limit: 12, concurrency: 2 };

interface ReceivedLikesState {
  /** Holds even people who are just being answered, and aren't shown. Null until there is something to show. */
  list: LikesList | null;
  answering: ReadonlySet<number>;
  isLoading: boolean;
  isRefreshing: boolean;
  hasFailed: boolean;
}

export interface ReceivedLikes {
  state: StoreApi<ReceivedLikesState>;
  memory: {
    loadedAt: number;
    /** Something changed since the service was last asked. */
    isStale: boolean;
    load: Promise<void> | null;
    /** People who left the list while a request runs, whose answer may still name them. */
    gone: Set<number>;
    isVisited: boolean;
    /** Raised when the member turns away from the list, be it only for a moment. */
    absences: number;
    soon: ReturnType<typeof setTimeout> | undefined;
  };
}

/** The people who liked the member, filled from what the phone kept. */
export function openReceivedLikes(): ReceivedLikes {
  const list = readSavedLikes();
  const likes: ReceivedLikes = {
    state: createStore<ReceivedLikesState>(() => ({
      list,
      answering: new Set(),
      isLoading: list === null,
      isRefreshing: false,
      hasFailed: false,
    })),
    memory: {
      loadedAt: 0,
      isStale: true,
      load: null,
      gone: new Set(),
      isVisited: false,
      absences: 0,
      soon: undefined,
    },
  };
  if (list) prefetchPhotos(list);
  return likes;
}

function readSavedLikes(): LikesList | null {
  const saved = quietly(loadLikes) ?? [];
  traceFreshness('likes', 'cache_probe', { cache_count: saved.length });
  if (saved.length === 0) return null;
  const total = quietly(loadLikesMeta)?.total_count ?? 0;
  traceFreshness('likes', 'cache_rendered', { cache_count: saved.length, visible_likes: saved.length });
  return {
    likes: saved.map((like) => toShownPerson({ ...like, is_verified: false })),
    total: Math.max(saved.length, total),
  };
}

/** The likes that the member can see. */
export const shownLikes = ({ list, answering }: Pick<ReceivedLikesState, 'list' | 'answering'>): LikesList | null =>
  list && withoutPeople(list, answering);

/** Saves what is to be seen, then shows it. */
export function showLikes({ state }: ReceivedLikes, change: Partial<ReceivedLikesState>): void {
  const shown = shownLikes({ ...state.getState(), ...change });
  if (shown) quietly(() => saveLikes(shown.likes, { total_count: shown.total }));
  state.setState(change);
}

function prefetchPhotos({ likes }: LikesList): void {
  prefetchImages(
    likes.flatMap(({ photo_url }) => photo_url ?? []),
    PREFETCH,
  ).catch(() => {});
}

/** Removes a person for good who was answered, here or elsewhere. */
export function dropLiker({ state, memory }: ReceivedLikes, userId: number): void {
  memory.gone.add(userId);
  quietly(() => removeLike(userId));
  const { list } = state.getState();
  if (list) state.setState({ list: withoutPeople(list, new Set([userId])) });
}

/** Follows the news while the screen exists, even under others: a profile that it opened can be answered there. */
export function followReceivedLikes(likes: ReceivedLikes): () => void {
  const { memory } = likes;
  return onMatchmakingEvent(({ type, userId }) => {
    if (type !== 'likes_changed' && type !== 'match_created') return;
    if (userId !== undefined) dropLiker(likes, userId);
    memory.isStale = true;
    clearTimeout(memory.soon);
    if (memory.isVisited) memory.soon = setTimeout(() => void refreshLikes(likes), SETTLE_MS);
  });
}

/** Keeps the likes up to date while the tab is in view. Gives the function that ends the visit. */
export function visitReceivedLikes(likes: ReceivedLikes): () => void {
  const { memory } = likes;
  memory.isVisited = true;
  void refreshLikes(likes);
  const clock = setInterval(() => void refreshLikes(likes), REFRESH_EVERY_MS);
  const stops = [
    subscribeToAppLifecycle({
      onForeground: () => void refreshLikes(likes),
      onBackground: () => {
        memory.absences += 1;
      },
    }),
    onUsableNetwork(() => {
      if (likes.state.getState().hasFailed) void refreshLikes(likes);
    }),
  ];
  return () => {
    memory.isVisited = false;
    memory.absences += 1;
    clearInterval(clock);
    clearTimeout(memory.soon);
    for (const stop of stops) stop();
  };
}

/** The member pulls the list down. */
export const pullLikes = (likes: ReceivedLikes): Promise<void> =>
  tryAnew({
    isRunning: likes.memory.load !== null,
    load() {
      likes.state.setState({ isRefreshing: true });
      // The list that is on its way is new enough.
      if (!likes.memory.load) likes.memory.isStale = true;
      return refreshLikes(likes);
    },
    hasFailed: () => likes.state.getState().hasFailed,
  });

/** Asks the service, unless it was asked a moment ago and nothing has happened since. */
export function refreshLikes(likes: ReceivedLikes): Promise<void> {
  const { state, memory } = likes;
  const force = memory.isStale;
  if (memory.load || (!force && isRecent(memory.loadedAt, MIN_GAP_MS))) {
    traceFreshness('likes', 'reconcile_skip', { reason: memory.load ? 'in_flight' : 'recently_loaded', force });
    return memory.load ?? Promise.resolve();
  }
  memory.load = askForLikes(likes, force).finally(() => {
    memory.load = null;
    state.setState({ isLoading: false, isRefreshing: false });
    // Something has changed since this list was asked for. After a failure, the next look or the member tries again.
    if (memory.isVisited && memory.isStale && !state.getState().hasFailed) void refreshLikes(likes);
  });
  return memory.load;
}

async function askForLikes(likes: ReceivedLikes, force: boolean): Promise<void> {
  const { state, memory } = likes;
  const isSame = whileSameMember();
  Object.assign(memory, { isStale: false, gone: new Set() });
  state.setState({ isLoading: true });
  const endMeasure = beginFreshnessMeasure('likes', 'reconcile', { force });
  try {
    const reply = await fetchLikedYou();
    if (!isSame()) return;
    memory.loadedAt = Date.now();
    const received = toLikesList(reply);
    const { list, answering } = state.getState();
    showLikes(likes, { list: keepAnswering(withoutPeople(received, memory.gone), list, answering), hasFailed: false });
    prefetchPhotos(received);
    // News that no push told of: the tab bar would go on showing another number than the list.
    if (list && list.total !== received.total) emitMatchmakingEvent({ type: 'likes_counted' });
    endMeasure('end', { like_count: reply.count, rendered_likes: received.likes.length });
  } catch (error) {
    console.warn('[LikesScreen] fetch failed:', error);
    memory.isStale = true;
    state.setState({ hasFailed: true });
    endMeasure('error', { message: getErrorMessage(error) });
  }
}
