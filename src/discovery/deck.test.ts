import { startPhoneWith } from '../device/scriptedDatabase.web';
import { settle } from '../device/scriptedSettle';
import { steerPhone } from '../device/steering.web';
import { getDiscoveryCriteriaCacheKey, getSwipedUserIds, loadFeedCards } from '../people/feedStore';
import { FOREGROUND_SETTLE_MS } from '../services/lifecycleBus';
import { clearApiCache, setCache } from '../services/requests/apiCache';
import { whileSeeding } from '../services/requests/bootstrapSeed';
import { type HeldService, holdService, makeSession } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { changeCriteria, loadFeed } from './deckLoading';
import { refreshReadiness, visitDeck } from './deckReadiness';
import { type Deck, type DeckSearch, shownCards } from './deckState';
import { swipeCard } from './deckSwipes';
import { selectDeckView } from './deckView';
import { openDiscoveryDeck } from './discoveryDeck';
import { clearSessionHiddenDiscoveryCards } from './feedExclusion';
import type { SwipeAction } from './swipeNews';
import { rewindLastSwipe } from './swipeUndo';

const FEED = 'POST /matching/feed';
const SWIPE = 'POST /matching/swipe';
const SEARCH: DeckSearch = { criteriaKey: 'women', maxDistance: 0, filters: {} };

const page = (...ids: number[]) => ({
  profiles: ids.map((id) => ({ user_id: id, name: `Rudo ${id}`, photo_urls: [`https://media/${id}.jpg`] })),
  cursor: 'more',
  has_more: true,
});

let service: HeldService;
let deck: Deck;

const ids = () => deck.state.getState().cards.map(({ id }) => id);
const alerts = () => [...document.querySelectorAll('dialog')].map((dialog) => dialog.getAttribute('aria-label'));

function swipe(id: number, action: SwipeAction = 'like'): void {
  const card = deck.state.getState().cards.find((one) => one.id === id);
  if (!card) throw new Error(`${id} is not in the deck, but ${ids()}.`);
  swipeCard(deck, card, action, () => {});
}

async function answer(route: string, status: number, body?: unknown): Promise<void> {
  await (await service.next(route)).answer(status, body);
}

/** To be waited for one after the other: side by side, each wait would take whichever swipe it sees first. */
const nextSwipe = () => service.next(SWIPE);

/** Who can still be swiped, and who has been: nobody is both. */
function standing(): { cards: number[]; swiped: number[] } {
  const swiped = new Set([...deck.memory.swiped, ...getSwipedUserIds()]);
  expect(ids().filter((id) => swiped.has(id))).toEqual([]);
  return { cards: ids(), swiped: [...swiped].sort() };
}

const ALL = [1, 2, 3, 4, 5, 6];
const REST = [2, 3, 4, 5, 6];

const taken = (swipe_id: number) => ({ swipe_id, match: false, match_id: null });

beforeEach(async () => {
  document.body.replaceChildren();
  await startPhoneWith();
  clearApiCache();
  clearSessionHiddenDiscoveryCards();
  await clearSession();
  await saveSession(makeSession('tendai@x.example'));
  service = holdService();
  deck = openDiscoveryDeck(SEARCH);
  deck.memory.isFocused = true;
  void loadFeed(deck);
  await answer(FEED, 200, page(...ALL));
});

afterEach(() => jest.restoreAllMocks());

test('a deck opens again in the order in which its people came', async () => {
  changeCriteria(deck, { ...SEARCH, criteriaKey: 'men' });
  await answer(FEED, 200, page(9, 7, 8));
  deck = openDiscoveryDeck({ ...SEARCH, criteriaKey: 'men' });
  expect(ids()).toEqual([9, 7, 8]);
});

test.each(['first', 'last'])('a deck begins anew whichever answer comes %s', async (order) => {
  void loadFeed(deck);
  const more = await service.next(FEED);
  void loadFeed(deck, { reset: true });
  const anew = await service.next(FEED);
  const answers = [() => anew.answer(200, page(20, 21)), () => more.answer(200, page(10))];
  for (const give of order === 'first' ? answers : answers.reverse()) await give();
  expect(standing()).toEqual({ cards: [20, 21], swiped: [] });
  expect(deck.state.getState().isLoading).toBe(false);
});

test('whom the member swipes while the deck begins anew stays swiped', async () => {
  void loadFeed(deck, { reset: true });
  const anew = await service.next(FEED);
  swipe(1);
  swipe(2, 'pass');
  await answer(SWIPE, 200, taken(70));
  await anew.answer(200, page(1, 2, 3));
  expect(standing()).toEqual({ cards: [3], swiped: [1, 2] });
  await answer(SWIPE, 200, taken(71));
  expect(standing()).toEqual({ cards: [3], swiped: [1, 2] });
  expect(loadFeedCards().map(({ user_id }) => user_id)).not.toContain(1);
});

test('pulling the screen down brings others, and keeps those who are there when it fails', async () => {
  for (const { status, cards } of [
    { status: 404, cards: ALL },
    { status: 200, cards: [9, 8] },
  ]) {
    const refreshed = refreshReadiness(deck);
    await answer(FEED, status, page(9, 8));
    await refreshed;
    expect([ids(), deck.state.getState().isRefreshing]).toEqual([cards, false]);
  }
});

test.each(['before', 'after'])('who is taken back %s the deck began anew stays in it', async (moment) => {
  swipe(1, 'pass');
  await answer(SWIPE, 200, taken(70));
  if (moment === 'before') rewindLastSwipe(deck);
  void loadFeed(deck, { reset: true });
  const anew = await service.next(FEED);
  if (moment === 'after') rewindLastSwipe(deck);
  await answer('DELETE /matching/swipe/70', 200);
  await anew.answer(200, page(7, 8));
  expect(standing()).toEqual({ cards: [1, 7, 8], swiped: [] });
});

test('people from a widened search show after a restart, and while others cannot be loaded', async () => {
  const search = { ...SEARCH, criteriaKey: 'near', maxDistance: 20 };
  const far = page(7, 8);
  const profiles = far.profiles.map((profile) => ({ ...profile, distance_km: 35 }));
  const relaxation = { applied: true, relaxed_fields: ['distance'], reason: null };
  changeCriteria(deck, search);
  await answer(FEED, 200, { ...far, profiles, relaxation });
  deck = openDiscoveryDeck(search);
  deck.memory.isFocused = true;
  const refreshed = refreshReadiness(deck);
  await answer(FEED, 500);
  await refreshed;
  expect(shownCards(deck.state.getState()).map(({ id }) => id)).toEqual([7, 8]);
});

test.each([
  { name: 'the next page was widened in another way', reset: false, relaxed: 'religion' },
  { name: 'they are taken back while the deck begins anew', reset: true, relaxed: null },
])('whom a widened search has brought stays when $name', async ({ reset, relaxed }) => {
  const nearby = (id: number, distance_km: number, field: string | null) => {
    const { profiles, ...rest } = page(id);
    const relaxation = { applied: field !== null, relaxed_fields: field ? [field] : [], reason: null };
    return { ...rest, profiles: profiles.map((profile) => ({ ...profile, distance_km })), relaxation };
  };
  changeCriteria(deck, { ...SEARCH, criteriaKey: 'near', maxDistance: 20 });
  await answer(FEED, 200, nearby(7, 35, 'distance'));
  void loadFeed(deck, { reset });
  const next = await service.next(FEED);
  if (reset) {
    swipe(7, 'pass');
    rewindLastSwipe(deck);
  }
  await next.answer(200, nearby(8, 5, relaxed));
  expect(shownCards(deck.state.getState()).map(({ id }) => id)).toEqual([7, 8]);
});

test('whom the phone kept beyond the distance is not named as held', async () => {
  const search = { ...SEARCH, criteriaKey: 'near', maxDistance: 20 };
  changeCriteria(deck, search);
  const { profiles, ...rest } = page(7);
  await answer(FEED, 200, { ...rest, profiles: profiles.map((profile) => ({ ...profile, distance_km: 35 })) });
  deck = openDiscoveryDeck(search);
  deck.memory.isFocused = true;
  void loadFeed(deck);
  expect((await service.next(FEED)).body.exclude_ids).toBeUndefined();
});

test.each(['on a later visit', 'when the member is back in the app'])(
  'a deck that came to its end begins anew %s, not at once',
  async (when) => {
    const visit = () => {
      if (when === 'on a later visit') return visitDeck(deck)();
      steerPhone('appState', 'background');
      return steerPhone('appState', 'active');
    };
    const later = setTimeout;
    jest
      .spyOn(globalThis, 'setTimeout')
      .mockImplementation((act, delay) => later(act, delay === FOREGROUND_SETTLE_MS ? 0 : delay));
    void loadFeed(deck, { reset: true });
    await answer(FEED, 200, { profiles: [], cursor: null, has_more: false });
    const leave = visitDeck(deck);
    visit();
    expect(await service.waiting()).not.toContain(FEED);
    deck.memory.isFocused = true;
    const now = Date.now();
    jest.spyOn(Date, 'now').mockReturnValue(now + 301_000);
    visit();
    await answer(FEED, 200, page(30));
    expect(ids()).toEqual([30]);
    leave();
  },
);

test('people of the old search neither show nor are kept for the new one', async () => {
  void loadFeed(deck);
  const old = await service.next(FEED);
  deck.memory.isFocused = false;
  changeCriteria(deck, { ...SEARCH, criteriaKey: 'men' });
  await old.answer(200, page(7, 8));
  expect(ids()).toEqual([]);
  expect(openDiscoveryDeck({ ...SEARCH, criteriaKey: 'men' }).state.getState().cards).toEqual([]);

  void loadFeed(deck, { reset: true });
  await answer(FEED, 200, page(30));
  expect([ids(), getDiscoveryCriteriaCacheKey()]).toEqual([[30], 'men']);
});

test('whom the service let pass without keeping it may come back with another search', async () => {
  swipe(1, 'pass');
  await answer(SWIPE, 200, { ...taken(70), soft_pass: true });
  deck.memory.isFocused = false;
  changeCriteria(deck, { ...SEARCH, criteriaKey: 'men' });
  void loadFeed(deck);
  expect((await service.next(FEED)).body.exclude_ids).toBeUndefined();
});

test('a deck begins anew once the account no longer rests, also when its time ran out by itself', async () => {
  const visit = async (paused_until: string | null) => {
    const leave = visitDeck(deck);
    await answer('GET /privacy/status', 200, { paused_until, show_last_active: true, show_location: true });
    await answer('GET /blocks/relationships', 200, {});
    await answer('GET /profiles/me/status-bundle', 200, {});
    return leave;
  };
  const now = Date.now();
  const leave = await visit(new Date(now + 60_000).toISOString().replace('Z', ''));
  expect(selectDeckView(deck.state.getState())).toBe('paused');
  leave();
  jest.spyOn(Date, 'now').mockReturnValue(now + 300_000);
  await visit(null);
  await answer(FEED, 200, page(30));
  expect(ids()).toEqual([30]);
});

test('at a start the deck does not ask for what the start-up reply brings', async () => {
  let bring = () => {};
  void whileSeeding(
    new Promise<void>((resolve) => {
      bring = resolve;
    }),
  );
  visitDeck(deck);
  setCache('/privacy/status', { paused_until: null, show_last_active: true, show_location: true });
  bring();
  await service.next('GET /blocks/relationships');
  expect(await service.waiting()).not.toContain('GET /privacy/status');
});

test('after the sign-out no late answer reaches the deck or the phone', async () => {
  void loadFeed(deck);
  const more = await service.next(FEED);
  swipe(1);
  swipe(2);
  const [first, second] = [await service.next(SWIPE), await service.next(SWIPE)];
  await clearSession();
  await startPhoneWith();
  await saveSession(makeSession('chipo@x.example'));
  await more.answer(200, page(7, 8));
  await first.answer(200, taken(70));
  await second.answer(500);
  expect([loadFeedCards(), getSwipedUserIds(), alerts()]).toEqual([[], [], []]);
  expect(ids()).toEqual([3, 4, 5, 6]);
  expect(await service.waiting()).not.toContain(FEED);
});

test('a page that failed is asked for again with the next swipe, not by itself', async () => {
  swipe(1, 'pass');
  swipe(2, 'pass');
  await answer(FEED, 500);
  expect(await service.waiting()).not.toContain(FEED);
  swipe(3, 'pass');
  await answer(FEED, 200, page(7, 8));
  expect(ids()).toEqual([4, 5, 6, 7, 8]);
  for (const id of [70, 71, 72]) await answer(SWIPE, 200, taken(id));
});

test.each([
  { name: 'is taken back', status: 200, swiped: [1], alerts: [] },
  { name: 'was taken back unheard', status: 404, detail: 'Swipe not found', swiped: [1], alerts: [] },
  {
    name: 'stands',
    status: 409,
    detail: 'You’ve matched, so this like can’t be undone.',
    swiped: [1],
    alerts: ["Can't undo this like"],
  },
])('a like after a rewind waits for it; the first like $name', async ({ status, detail, ...expected }) => {
  swipe(1);
  await answer(SWIPE, 200, taken(70));
  rewindLastSwipe(deck);
  expect(standing().cards).toEqual(ALL);
  const undo = await service.next('DELETE /matching/swipe/70');
  swipe(1);
  expect(await service.waiting()).not.toContain(SWIPE);
  await undo.answer(status, { detail });
  const again = await service.next(SWIPE);
  await (status === 409 ? again.answer(409, { detail: 'Already swiped' }) : again.answer(200, taken(71)));
  expect(standing()).toEqual({ cards: REST, swiped: expected.swiped });
  expect(alerts()).toEqual(expected.alerts);
});

test.each([
  { name: 'arrives', status: 200, body: taken(70), undone: true },
  { name: 'fails', status: 500, body: {}, undone: false },
])('a rewind before the answer keeps the card when the like $name', async ({ status, body, undone }) => {
  swipe(1);
  const like = await service.next(SWIPE);
  rewindLastSwipe(deck);
  expect(ids()[0]).toBe(1);
  await like.answer(status, body);
  if (undone) await answer('DELETE /matching/swipe/70', 200);
  expect(standing()).toEqual({ cards: ALL, swiped: [] });
  expect([alerts(), deck.state.getState().canRewind, await service.waiting()]).toEqual([[], false, []]);
});

test.each(['before', 'after'])(
  'a rewind %s the refusal of a like that got through unheard takes nothing back, and says so',
  async (moment) => {
    swipe(1);
    const like = await service.next(SWIPE);
    if (moment === 'before') rewindLastSwipe(deck);
    await like.answer(409, { detail: 'Already swiped' });
    if (moment === 'after') rewindLastSwipe(deck);
    expect(standing()).toEqual({ cards: REST, swiped: [1] });
    expect(alerts()).toEqual(['Undo unavailable']);
  },
);

test('whoever likes after a pass that only seemed to fail hears that the pass may count', async () => {
  swipe(1, 'pass');
  await answer(SWIPE, 502);
  document.querySelector<HTMLElement>('dialog button')?.click();
  swipe(1);
  await answer(SWIPE, 409, { detail: 'Already swiped' });
  expect(standing()).toEqual({ cards: REST, swiped: [1] });
  expect(document.querySelector('dialog')?.textContent).toContain('It may be your earlier pass.');
});

test.each<{ detail: string; action: SwipeAction; cards: number[]; swiped: number[]; alert: string[] }>([
  { detail: 'Too many requests', action: 'pass', cards: ALL, swiped: [], alert: ['Slow down'] },
  { detail: 'Something else', action: 'like', cards: ALL, swiped: [], alert: ['Error'] },
  { detail: 'Already swiped', action: 'pass', cards: REST, swiped: [1], alert: [] },
  { detail: 'User blocked', action: 'like', cards: REST, swiped: [], alert: [] },
  { detail: 'Profile is no longer available.', action: 'like', cards: REST, swiped: [1], alert: [] },
  { detail: 'Finish uploading your photos', action: 'like', cards: [], swiped: [], alert: ['Finish your profile'] },
])(
  'a $action refused with "$detail" leaves the card in the deck or done with',
  async ({ detail, action, ...expected }) => {
    swipe(1, action);
    await answer(SWIPE, 403, { detail });
    expect({ ...standing(), alert: alerts() }).toEqual(expected);
  },
);

test('a swipe refused for unfinished photos has the status asked for: they may be finished by now', async () => {
  swipe(1);
  await answer(SWIPE, 403, { detail: 'Finish uploading your photos' });
  expect(await service.waiting()).toContain('GET /profiles/me/status-bundle');
});

test('swipes that fail together are told once, and not to whoever has left the deck', async () => {
  const close = () => document.querySelector<HTMLElement>('dialog button')?.click();
  for (const id of [1, 2, 3, 4]) swipe(id);
  const [first, second, ...others] = [await nextSwipe(), await nextSwipe(), await nextSwipe(), await nextSwipe()];
  await first.answer(500);
  await second.answer(500);
  expect(alerts()).toEqual(['Error']);
  close();
  for (const other of others) await other.answer(500);
  expect([alerts(), ids()]).toEqual([[], [4, 3, 2, 1, 5, 6]]);

  swipe(5);
  deck.memory.isFocused = false;
  await answer(SWIPE, 500);
  expect([alerts(), ids()]).toEqual([[], [5, 4, 3, 2, 1, 6]]);
});

test('likes that fail after the deck began anew are told once, as their cards are not back; a pass says nothing', async () => {
  for (const id of [1, 2, 3]) swipe(id);
  swipe(4, 'pass');
  const [first, second, late, pass] = [await nextSwipe(), await nextSwipe(), await nextSwipe(), await nextSwipe()];
  void loadFeed(deck, { reset: true });
  while ((await service.waiting()).includes(FEED)) await answer(FEED, 200, page(5, 6));
  for (const swiped of [pass, first, second]) await swiped.answer(500);
  expect([alerts(), ids()]).toEqual([['Not all your likes were sent'], [5, 6]]);
  document.querySelector<HTMLElement>('dialog button')?.click();
  await late.answer(500);
  expect(alerts()).toEqual([]);
});

test('a card that fails twice is set aside until the app starts again', async () => {
  swipe(1);
  await answer(SWIPE, 500);
  expect(alerts()).toEqual(['Error']);
  document.querySelector<HTMLElement>('dialog button')?.click();
  swipe(1, 'pass');
  await answer(SWIPE, 500);
  expect(standing()).toEqual({ cards: REST, swiped: [] });
  expect(alerts()).toEqual(['Pass not saved']);
  void loadFeed(deck, { reset: true });
  const anew = await service.next(FEED);
  expect(anew.body.exclude_ids).toEqual([1]);
  await anew.answer(200, page(1, 2));
  await settle();
  expect(ids()).toEqual([2]);
});
