/*
 * Pins down the pure rules behind the deck: whom a feed request excludes, where a card goes after
 * a failed swipe, which photos are fetched ahead, and what an empty deck does next. Plain values
 * go in and results are compared, without a deck, store or service. The exception is the list of
 * people hidden for the session, which outlives a call, so the test that fills it also clears it.
 */
import { resolveDiscoveryEmptyDeckRefill } from './emptyDeckRefill';
import {
  buildDiscoveryFeedExcludeIds,
  clearSessionHiddenDiscoveryCards,
  getSessionHiddenDiscoveryCardIds,
  hideDiscoveryCardForSession,
  isDiscoveryCardHiddenForSession,
  placeFailedSwipeCard,
  resolveFailedSwipeCardPlacement,
} from './feedExclusion';
import { buildDiscoveryImagePrefetchPlan, getDiscoveryImagePrefetchPolicy } from './imagePrefetchPlan';
import type { ProfileCard } from './profileCard';

const card = (id: number, photo = `https://media/${id}.jpg`) => ({ id, photos: [photo] }) as ProfileCard;
const range = (from: number, count: number) => Array.from({ length: count }, (_, index) => from + index);

test('a feed request excludes each person once, the most urgent first', () => {
  // Held people come first, then those in flight, then swiped ones. The text '7' and the number 7
  // count as one person, and 0, -3, 2.5 and 'x' are no valid ids.
  expect(buildDiscoveryFeedExcludeIds({ swiped: [9], inFlight: [7, 0, -3, 2.5, 'x'], held: [5, 5, '7'] })).toEqual([
    5, 7, 9,
  ]);
  // The list stops at 1000: 1200 held ids use it up, so 1001 to 1200 and all the swiped ones are
  // left out.
  expect(buildDiscoveryFeedExcludeIds({ swiped: range(5000, 10), held: range(1, 1200) })).toEqual(range(1, 1000));
  expect(buildDiscoveryFeedExcludeIds({})).toEqual([]);
});

test('a card whose swipe failed comes back once, then is put aside until sign-out', () => {
  const deck = [card(1), card(2), card(1)];
  const afterFailures = (count: number) =>
    placeFailedSwipeCard(deck, card(1), resolveFailedSwipeCardPlacement(count)).map(({ id }) => id);
  // After one failure card 1 moves to the front and its two copies become one; after the second
  // both are gone.
  expect([afterFailures(1), afterFailures(2)]).toEqual([[1, 2], [2]]);

  for (const id of ['12', 0, -1, 1.5, 'abc', 3]) hideDiscoveryCardForSession(id);
  expect(getSessionHiddenDiscoveryCardIds()).toEqual([12, 3]);
  expect([isDiscoveryCardHiddenForSession(12), isDiscoveryCardHiddenForSession('12')]).toEqual([true, true]);
  clearSessionHiddenDiscoveryCards();
  expect(isDiscoveryCardHiddenForSession(12)).toBe(false);
});

/**
 * Each row below changes at most one field of this. Reachability null still allows fetching,
 * whereas isConnected null doesn't.
 */
const wifi = { isConnected: true, isInternetReachable: null, type: 'wifi', isConnectionExpensive: false };

test.each([
  { name: 'free Wi-Fi', network: wifi, limit: 3 },
  { name: 'Wi-Fi of unknown cost', network: { ...wifi, isConnectionExpensive: null }, limit: 2 },
  { name: 'mobile data', network: { ...wifi, type: 'cellular' }, limit: 2 },
  { name: 'Wi-Fi without internet', network: { ...wifi, isInternetReachable: false }, limit: 0 },
  { name: 'not known yet', network: { ...wifi, isConnected: null }, limit: 0 },
])('photos fetched ahead, $name: $limit', ({ network, limit }) => {
  expect(getDiscoveryImagePrefetchPolicy(network)).toEqual({ enabled: limit > 0, upcomingHeroLimit: limit });
});

test('the plan looks ahead from the visible card to the end of the deck', () => {
  const deck = range(0, 4).map((id) => card(id));
  // Position 5 in a deck of four wraps round to index 1. The photos ahead don't wrap: only two
  // follow, though three are allowed.
  expect(buildDiscoveryImagePrefetchPlan(deck, 5, 3)).toEqual({
    visibleHeroKey: '1:https://media/1.jpg',
    visibleHeroUrl: 'https://media/1.jpg',
    upcomingHeroes: ['https://media/2.jpg', 'https://media/3.jpg'],
  });
  const repeated = [
    card(1),
    card(2, 'https://media/1.jpg'),
    card(3),
    card(4, 'https://media/3.jpg'),
    card(5, 'file:///5.jpg'),
  ];
  // Position -1 counts as the first card. Of the four after it, card 2 repeats the visible photo,
  // card 4 repeats card 3's, and card 5's is a local file, so one remains.
  expect(buildDiscoveryImagePrefetchPlan(repeated, -1, 4.9).upcomingHeroes).toEqual(['https://media/3.jpg']);
  expect(buildDiscoveryImagePrefetchPlan([], 3, 3)).toEqual({
    visibleHeroKey: null,
    visibleHeroUrl: null,
    upcomingHeroes: [],
  });
});

// A swipe outweighs failed photos. Without one, failed photos allow a single further page, and
// only if there is a next one.
test.each([
  { acted: false, failed: false, next: false, pages: 0, expected: 'refill' },
  { acted: true, failed: true, next: false, pages: 1, expected: 'refill' },
  { acted: false, failed: true, next: true, pages: 0, expected: 'photo_drain_next_page' },
  { acted: false, failed: true, next: true, pages: 1, expected: 'hold_for_viewer' },
  { acted: false, failed: true, next: false, pages: 0, expected: 'hold_for_viewer' },
])('an empty deck (acted $acted, photos failed $failed, next $next, pages $pages): $expected', (row) => {
  const decision = resolveDiscoveryEmptyDeckRefill({
    viewerActedSinceLoad: row.acted,
    photoFailureSinceLoad: row.failed,
    hasNextPage: row.next,
    photoDrainPagesSinceViewerAction: row.pages,
  });
  expect(decision).toBe(row.expected);
});
