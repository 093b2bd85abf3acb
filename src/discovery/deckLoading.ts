import { isRecent } from '../device/isRecent';
import { parseJson, quietly } from '../device/localStore';
import { getNetworkState } from '../device/network';
import { isOffline } from '../device/networkTypes';
import {
  clearFeedCardCache,
  getBlockedUserIds,
  getDiscoveryCriteriaCacheKey,
  getRelaxationJson,
  getSwipedUserIds,
  loadFeedCards,
  pruneOldCards,
  removeFeedCards,
  saveFeedCards,
  setDiscoveryCriteriaCacheKey,
  setRelaxationJson,
  unmarkSwiped,
} from '../people/feedStore';
import { type FeedPage, fetchFeed } from '../services/api/feedApi';
import { whileSameMember } from '../services/session/sameMember';
import {
  feedProfileToLocalFeedCard,
  feedProfileToProfileCard,
  hasProfileCardDisplayPhoto,
  localFeedCardToProfileCard,
} from './buildProfileCard';
import {
  changeCards,
  changeUndo,
  type Deck,
  type DeckSearch,
  type FeedRelaxation,
  getCachedMatchedUserIds,
  getHiddenUserIds,
  isPaused,
  recallSwipes,
  shownCards,
  withoutCard,
} from './deckState';
import { DISCOVERY_PHOTO_DRAIN_MESSAGE, resolveDiscoveryEmptyDeckRefill } from './emptyDeckRefill';
import {
  buildDiscoveryFeedExcludeIds,
  getSessionHiddenDiscoveryCardIds,
  isDiscoveryCardHiddenForSession,
} from './feedExclusion';
import type { ProfileCard } from './profileCard';

const CACHE_MAX_AGE_MS = 6 * 60 * 60 * 1000;
const PAGE_SIZE = 30;
/** The number of cards ahead below which the next page is fetched. */
const LOAD_AHEAD_MIN_CARDS = 5;
/** How long nobody new is expected after the service had nobody left. */
const END_LASTS_MS = 5 * 60 * 1000;

export const NO_MORE_PROFILES = 'No more profiles nearby. Try widening your distance.';
export const WIDENED_NO_PROFILES =
  "We widened your filters but still couldn't find new profiles. Check back later or adjust your filters.";
const REFRESH_FAILED = "Couldn't refresh profiles right now. Pull to retry.";
const LOAD_FAILED = "Couldn't load profiles. Pull to retry.";

const isFresh = (fetchedAt: string): boolean => isRecent(Date.parse(fetchedAt), CACHE_MAX_AGE_MS);

interface KeptDeck {
  cards: ProfileCard[];
  relaxation: FeedRelaxation | null;
  swipedIds: number[];
}

/** The deck that the phone kept, for the first frame. Cards of another search are dropped. */
export function loadInitialDiscoveryCache(criteriaKey: string): KeptDeck {
  const stored = quietly(() => {
    if ((getDiscoveryCriteriaCacheKey() ?? '') !== criteriaKey) {
      clearFeedCardCache();
      setDiscoveryCriteriaCacheKey(criteriaKey);
      return { cards: [], relaxation: null, swipedIds: getSwipedUserIds() };
    }
    const hidden = new Set(getHiddenUserIds());
    removeFeedCards([...hidden]);
    const cards = loadFeedCards()
      .filter(({ user_id, fetched_at }) => isFresh(fetched_at) && !isDiscoveryCardHiddenForSession(user_id))
      .map(localFeedCardToProfileCard)
      .filter((card) => card !== null)
      .filter((card) => !hidden.has(card.id) && hasProfileCardDisplayPhoto(card));
    const relaxation = parseJson(getRelaxationJson()) as FeedRelaxation | null;
    return { cards, relaxation, swipedIds: getSwipedUserIds() };
  });
  return stored ?? { cards: [], relaxation: null, swipedIds: [] };
}

/** Asks for one page. With `reset`, it takes the deck's place, even while another page is on its way. */
export async function loadFeed(deck: Deck, { reset = false } = {}): Promise<void> {
  const { state, memory } = deck;
  if (!reset && (state.getState().isLoading || memory.isEndReached)) return;
  memory.generation += 1;
  const own = memory.generation;
  memory.askedAt = Date.now();
  memory.returned = new Set(memory.inFlight.keys());
  const isSame = whileSameMember();
  state.setState({ isLoading: true, problem: null });
  if (reset) {
    memory.hasNextPage = false;
    memory.isEndReached = false;
    recallSwipes(deck);
  }
  const swipedBefore = new Set(memory.swiped);
  const { criteriaKey } = memory;
  const excluded = buildDiscoveryFeedExcludeIds({
    held: reset ? [] : state.getState().cards.map(({ id }) => id),
    inFlight: memory.inFlight.keys(),
    sessionHidden: getSessionHiddenDiscoveryCardIds(),
    blocked: quietly(getBlockedUserIds),
    matched: getCachedMatchedUserIds(),
    swiped: memory.swiped,
  });
  const { maxDistance, hasLoaded, cards } = state.getState();
  const page = await fetchFeed(maxDistance, null, PAGE_SIZE, excluded, memory.filters, { excludeMode: 'held' }).catch(
    () => null,
  );
  // Newer people are on their way, or another member is.
  if (own !== memory.generation || !isSame()) return;
  if (page) takePage(deck, page, { reset, criteriaKey, swipedBefore });
  else state.setState({ problem: hasLoaded || cards.length > 0 ? REFRESH_FAILED : LOAD_FAILED });
  state.setState({ isLoading: false });
  // The member may have swiped the last card while this page was on its way.
  if (page && memory.hasActed) keepDeckFilled(deck);
}

interface PageRequest {
  reset: boolean;
  criteriaKey: string;
  swipedBefore: ReadonlySet<number>;
}

function takePage(deck: Deck, page: FeedPage, { reset, criteriaKey, swipedBefore }: PageRequest): void {
  const { state, memory } = deck;
  memory.hasNextPage = Boolean(page.cursor);
  const swipedSince = [...memory.swiped].filter((id) => !swipedBefore.has(id));
  memory.hasActed = swipedSince.length > 0;
  memory.hasPhotoFailed = false;
  const widened = page.relaxation?.applied ? page.relaxation : null;
  const { cards: before, relaxation: earlier } = state.getState();
  const held = reset ? before.filter(({ id }) => memory.returned.has(id)) : before;
  const relaxation = reset && held.length === 0 ? widened : alsoWidened(earlier, widened);
  const kept = page.profiles
    .map((profile) => ({ profile, card: feedProfileToProfileCard(profile) }))
    .filter(({ card }) => hasProfileCardDisplayPhoto(card));
  memory.isEndReached = kept.length === 0 && !page.has_more;

  // As things stand now: the member went on swiping while the page was on its way.
  const dropped = new Set([
    ...getHiddenUserIds(),
    ...memory.inFlight.keys(),
    ...getSessionHiddenDiscoveryCardIds(),
    ...swipedSince,
  ]);
  const fresh = kept.filter(({ card }) => !dropped.has(card.id));
  quietly(() => {
    setDiscoveryCriteriaCacheKey(criteriaKey);
    // The newest come back first: within a page, the earlier ones count as newer.
    const now = Date.now();
    setRelaxationJson(JSON.stringify(relaxation));
    saveFeedCards(fresh.map(({ profile }, index) => feedProfileToLocalFeedCard(profile, now - index)));
    pruneOldCards();
  });
  // Whom the service offers again is no longer a closed matter.
  for (const { card } of fresh) {
    if (memory.swiped.delete(card.id)) quietly(() => unmarkSwiped(card.id));
  }

  const cards = fresh.map(({ card }) => card);
  if (reset) changeUndo(deck, () => []);
  const heldIds = new Set(held.map(({ id }) => id));
  state.setState(({ problem }) => ({
    hasLoaded: true,
    relaxation,
    problem: memory.isEndReached ? (widened ? WIDENED_NO_PROFILES : NO_MORE_PROFILES) : problem,
    cards: [...held, ...cards.filter(({ id }) => !heldIds.has(id))],
  }));
}

/** Adds the earlier widening, with which people came who are still in the deck: else the distance would hide them. */
function alsoWidened(earlier: FeedRelaxation | null, now: FeedRelaxation | null): FeedRelaxation | null {
  if (!earlier || !now) return now ?? earlier;
  return { ...now, relaxed_fields: [...new Set([...earlier.relaxed_fields, ...now.relaxed_fields])] };
}

/** Called whenever the deck has lost a card, and when it may be looked at again. */
export function keepDeckFilled(deck: Deck): void {
  const { state, memory } = deck;
  const now = state.getState();
  if (!memory.isFocused || !now.canInteract || isPaused(now) || now.isLoading) return;
  const ahead = shownCards(now).length;
  if (memory.isEndReached) {
    // Others join the service, or are visible again.
    if (ahead === 0 && !isRecent(memory.askedAt, END_LASTS_MS)) void loadFeed(deck, { reset: true });
    return;
  }
  if (ahead > 0 || now.cards.length > 0) {
    if (memory.hasActed && ahead > 0 && ahead < LOAD_AHEAD_MIN_CARDS) void loadFeed(deck);
    return;
  }
  // A deck from the phone's memory has run out before the service was ever asked.
  if (!now.hasLoaded) {
    if (now.problem === null) void loadFeed(deck);
    return;
  }
  const decision = resolveDiscoveryEmptyDeckRefill({
    viewerActedSinceLoad: memory.hasActed,
    photoFailureSinceLoad: memory.hasPhotoFailed,
    hasNextPage: memory.hasNextPage,
    photoDrainPagesSinceViewerAction: memory.photoDrainPages,
  });
  if (decision === 'hold_for_viewer') {
    state.setState({ problem: DISCOVERY_PHOTO_DRAIN_MESSAGE });
    return;
  }
  if (decision === 'photo_drain_next_page') memory.photoDrainPages += 1;
  void loadFeed(deck);
}

export const hasFewCardsAhead = (deck: Deck): boolean =>
  shownCards(deck.state.getState()).length < LOAD_AHEAD_MIN_CARDS;

/**
 * A photo that can't be shown leaves its card; without any, the card leaves the deck. While the phone is offline it says
 * nothing of the photo: people whom the phone has kept stay.
 */
export async function dropFailedPhoto(deck: Deck, userId: number, url: string): Promise<void> {
  if (await getNetworkState().then(isOffline, () => false)) return;
  deck.memory.hasPhotoFailed = true;
  quietly(() => removeFeedCards([userId]));
  changeCards(deck, (cards) =>
    cards.map((card) => {
      const index = card.id === userId ? card.photos.indexOf(url) : -1;
      if (index < 0) return card;
      const others = (_: unknown, position: number) => position !== index;
      return { ...card, photos: card.photos.filter(others), photoAssets: card.photoAssets.filter(others) };
    }),
  );
  const isFaceless = deck.state.getState().cards.some(({ id, photos }) => id === userId && photos.length === 0);
  if (!isFaceless) return;
  withoutCard(deck, userId);
  keepDeckFilled(deck);
}

/** The member looks for other people: what is held, stored or on its way belongs to the old search. */
export function changeCriteria(deck: Deck, { criteriaKey, maxDistance, filters }: DeckSearch): void {
  const { state, memory } = deck;
  memory.filters = filters;
  state.setState({ maxDistance });
  if (criteriaKey === memory.criteriaKey) return;
  Object.assign(memory, {
    criteriaKey,
    hasNextPage: false,
    isEndReached: false,
    generation: memory.generation + 1,
  });
  memory.failedSwipes.clear();
  recallSwipes(deck);
  clearFeedCardCache();
  changeUndo(deck, () => []);
  state.setState({ cards: [], hasLoaded: false, isLoading: false, problem: null, relaxation: null });
  if (memory.isFocused && !isPaused(state.getState())) void loadFeed(deck, { reset: true });
}
