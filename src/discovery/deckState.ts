import { createStore, type StoreApi } from 'zustand/vanilla';
import { quietly } from '../device/localStore';
import { clearFeedCardCache, getBlockedUserIds, getSwipedUserIds, unmarkSwiped } from '../people/feedStore';
import { loadMatchedUserIds } from '../people/matchesStore';
import type { FeedCriteria } from '../services/api/feedApi';
import type { PrivacyStatus } from '../services/api/privacyApi';
import { readServiceTime } from '../services/serviceTime';
import { placeFailedSwipeCard } from './feedExclusion';
import type { ProfileCard } from './profileCard';
import type { SwipeAction } from './swipeNews';

/** The service found too few people and looked further than it was asked to. */
export interface FeedRelaxation {
  relaxed_fields: readonly string[];
  reason: string | null;
}

/** What the For You screen is drawn from. */
export interface DeckState {
  cards: readonly ProfileCard[];
  /** Kilometres; 0 for no limit. */
  maxDistance: number;
  relaxation: FeedRelaxation | null;
  /** A page has come since the search last changed. */
  hasLoaded: boolean;
  isLoading: boolean;
  isRefreshing: boolean;
  /** Why there is nobody to show. */
  problem: string | null;
  canInteract: boolean;
  privacy: PrivacyStatus | null;
  /** The service has been asked, on this screen, how the account stands. */
  isChecked: boolean;
  canRewind: boolean;
}

/** Whom the member looks for. */
export interface DeckSearch {
  /** Another one for other people. */
  criteriaKey: string;
  /** Kilometres; 0 for no limit. */
  maxDistance: number;
  filters: FeedCriteria;
}

export interface SwipeUndoEntry {
  card: ProfileCard;
  action: SwipeAction;
  swipedAt: number;
  /** Known once the service has answered. */
  swipeId: number | null;
  undoRequested: boolean;
  locallyRestored: boolean;
  /** The service has it, and nothing can take it back. */
  isFinal?: true;
}

/** What the deck remembers beside what it shows. */
interface DeckMemory {
  filters: FeedCriteria;
  criteriaKey: string;
  isFocused: boolean;
  /** The account rested when the service was last asked: the people of that time are outdated once it doesn't. */
  wasPaused: boolean;
  swiped: Set<number>;
  /** People about whom a request runs, with the number of such requests. */
  inFlight: Map<number, number>;
  failedSwipes: Map<number, number>;
  /** Newest last. */
  undo: SwipeUndoEntry[];
  hasNextPage: boolean;
  isEndReached: boolean;
  hasActed: boolean;
  hasPhotoFailed: boolean;
  photoDrainPages: number;
  /** Raised by each page request and by each change of the search: an older answer no longer counts. */
  generation: number;
  /** When the last page was asked for. */
  askedAt: number;
  /** Who came back into the deck since then, or was on the way back: that page doesn't name them. */
  returned: Set<number>;
}

export interface Deck {
  state: StoreApi<DeckState>;
  memory: DeckMemory;
}

export const createDeck = (state: DeckState, memory: DeckMemory): Deck => ({ state: createStore(() => state), memory });

/** The cards within the member's distance, or all where the service says that it looked further. */
export function shownCards({
  cards,
  maxDistance,
  relaxation,
}: Pick<DeckState, 'cards' | 'maxDistance' | 'relaxation'>): readonly ProfileCard[] {
  if (maxDistance <= 0 || relaxation?.relaxed_fields.includes('distance')) return cards;
  return cards.filter(({ distance }) => distance < 0 || distance <= maxDistance);
}

export function isPaused({ privacy }: Pick<DeckState, 'privacy'>): boolean {
  const until = readServiceTime(privacy?.paused_until);
  return until !== null && until.getTime() > Date.now();
}

export const getCachedMatchedUserIds = (): number[] => quietly(loadMatchedUserIds) ?? [];

export const getHiddenUserIds = (): number[] => [
  ...new Set([...getCachedMatchedUserIds(), ...(quietly(getBlockedUserIds) ?? [])]),
];

export function changeCards(deck: Deck, change: (cards: readonly ProfileCard[]) => readonly ProfileCard[]): void {
  deck.state.setState(({ cards }) => ({ cards: change(cards) }));
}

export const withoutCard = (deck: Deck, userId: number): void =>
  changeCards(deck, (cards) => cards.filter(({ id }) => id !== userId));

export function changeUndo(deck: Deck, change: (entries: SwipeUndoEntry[]) => SwipeUndoEntry[]): void {
  deck.memory.undo = change(deck.memory.undo);
  deck.state.setState({ canRewind: deck.memory.undo.some(({ undoRequested }) => !undoRequested) });
}

/** The deck may look for more people by itself again. */
export function noteAction({ memory }: Deck): void {
  memory.hasActed = true;
  memory.photoDrainPages = 0;
}

export function countInFlight({ memory }: Deck, userId: number, change: 1 | -1): void {
  const count = (memory.inFlight.get(userId) ?? 0) + change;
  if (count > 0) memory.inFlight.set(userId, count);
  else memory.inFlight.delete(userId);
}

export const dropUndoEntry = (deck: Deck, entry: SwipeUndoEntry): void =>
  changeUndo(deck, (entries) => entries.filter((one) => one !== entry));

export function placeInFront(deck: Deck, card: ProfileCard): void {
  deck.memory.returned.add(card.id);
  changeCards(deck, (cards) => placeFailedSwipeCard(cards, card, 'front'));
}

export function forgetSwipe({ memory }: Deck, userId: number): void {
  memory.swiped.delete(userId);
  quietly(() => unmarkSwiped(userId));
}

/** A new search may bring back whom the service let pass without keeping it. */
export function recallSwipes({ memory }: Deck): void {
  const swiped = quietly(getSwipedUserIds);
  if (swiped) memory.swiped = new Set(swiped);
}

/** The member may not take part for now: nobody is shown, and nothing of the old deck comes back. */
export function clearDeck(deck: Deck): void {
  deck.memory.hasNextPage = false;
  deck.memory.isEndReached = false;
  deck.memory.failedSwipes.clear();
  changeUndo(deck, () => []);
  clearFeedCardCache();
  deck.state.setState({ cards: [], problem: null, relaxation: null });
}
