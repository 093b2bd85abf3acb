import type { ProfileCard } from './profileCard';

/** Most user ids that one feed request may exclude. */
export const DISCOVERY_FEED_EXCLUDE_LIMIT = 1000;
export const DISCOVERY_SWIPE_FAILURES_BEFORE_HIDING = 2;

type UserId = number | string;

/** The order in which they win when there are more than a request may exclude. */
const SOURCES = ['held', 'inFlight', 'sessionHidden', 'blocked', 'matched', 'swiped'] as const;

type DiscoveryExclusionSources = Partial<Record<(typeof SOURCES)[number], Iterable<UserId>>>;

const toUserId = (value: UserId): number | null => {
  const id = Number(value);
  return Number.isInteger(id) && id > 0 ? id : null;
};

export function buildDiscoveryFeedExcludeIds(sources: DiscoveryExclusionSources): number[] {
  const excluded = new Set<number>();
  for (const source of SOURCES) {
    for (const value of sources[source] ?? []) {
      const id = toUserId(value);
      if (id !== null) excluded.add(id);
      if (excluded.size === DISCOVERY_FEED_EXCLUDE_LIMIT) return [...excluded];
    }
  }
  return [...excluded];
}

type FailedSwipeCardPlacement = 'front' | 'hide';

export const resolveFailedSwipeCardPlacement = (failedSwipes: number): FailedSwipeCardPlacement =>
  failedSwipes >= DISCOVERY_SWIPE_FAILURES_BEFORE_HIDING ? 'hide' : 'front';

export function placeFailedSwipeCard(
  deck: readonly ProfileCard[],
  card: ProfileCard,
  placement: FailedSwipeCardPlacement,
): ProfileCard[] {
  const others = deck.filter(({ id }) => id !== card.id);
  return placement === 'front' ? [card, ...others] : others;
}

/** People whose card kept failing: out of the deck until the app restarts or the member signs out. */
const hiddenForSession = new Set<number>();

export function hideDiscoveryCardForSession(userId: UserId): void {
  const id = toUserId(userId);
  if (id !== null) hiddenForSession.add(id);
}

export const getSessionHiddenDiscoveryCardIds = (): number[] => [...hiddenForSession];

export const isDiscoveryCardHiddenForSession = (userId: UserId): boolean => hiddenForSession.has(Number(userId));

export const clearSessionHiddenDiscoveryCards = (): void => hiddenForSession.clear();
