import { quietly } from '../device/localStore';
import { retryQueuedProfilePhotos } from '../media/photoQueue';
import { syncBlockedRelationshipCache } from '../people/blocks';
import { removeFeedCards } from '../people/feedStore';
import { getPrivacyStatus, type PrivacyStatus } from '../services/api/privacyApi';
import {
  getProfileStatusBundle,
  isProfileStatusBundleStale,
  type ProfileStatusBundle,
  subscribeProfileStatusBundle,
} from '../services/api/statusBundle';
import { subscribeToAppLifecycle } from '../services/lifecycleBus';
import { type MatchmakingEvent, onMatchmakingEvent } from '../services/matchmakingBus';
import { awaitAppBootstrapSeed } from '../services/requests/bootstrapSeed';
import { whileSameMember } from '../services/session/sameMember';
import { hasFewCardsAhead, keepDeckFilled, loadFeed } from './deckLoading';
import { changeCards, changeUndo, clearDeck, type Deck, getHiddenUserIds, isPaused, withoutCard } from './deckState';

/** What counts while the service can't be asked. */
const OPEN_PRIVACY: PrivacyStatus = { paused_until: null, show_last_active: true, show_location: true };

const allowsInteraction = (bundle: ProfileStatusBundle): boolean => bundle.profile?.can_interact ?? true;

/** People whom the member matched or blocked on another screen. */
function dropMatchedAndBlockedCards(deck: Deck): void {
  const hidden = new Set(getHiddenUserIds());
  if (hidden.size === 0) return;
  quietly(() => removeFeedCards([...hidden]));
  changeUndo(deck, (entries) => entries.filter(({ card }) => !hidden.has(card.id)));
  if (!deck.state.getState().cards.some(({ id }) => hidden.has(id))) return;
  changeCards(deck, (cards) => cards.filter(({ id }) => !hidden.has(id)));
}

/** The member comes to the deck: fills it and asks how the account stands. Gives the function for when they leave. */
export function visitDeck(deck: Deck): () => void {
  let isHere = true;
  deck.memory.isFocused = true;
  void check(deck, () => isHere);
  // Whoever always closes the app on this tab comes back to it only this way.
  const stop = subscribeToAppLifecycle({ onForeground: () => keepDeckFilled(deck) });
  return () => {
    stop();
    isHere = false;
    deck.memory.isFocused = false;
  };
}

async function check(deck: Deck, isHere: () => boolean): Promise<void> {
  const { state } = deck;
  const isSame = whileSameMember();
  dropMatchedAndBlockedCards(deck);
  // Somebody who may look at people is not kept waiting for the answers below.
  keepDeckFilled(deck);
  // At a start one reply brings them all.
  await awaitAppBootstrapSeed();
  if (!isSame()) return;
  const before = state.getState();

  // A profile that may not take part asks each time whether that has changed.
  const skipsCache = isProfileStatusBundleStale() || !before.canInteract;
  const [privacy, , bundle] = await Promise.allSettled([
    getPrivacyStatus(),
    syncBlockedRelationshipCache(),
    getProfileStatusBundle(skipsCache),
  ]);
  if (!isSame()) return;
  if (bundle.status === 'fulfilled') takeReadiness(deck, allowsInteraction(bundle.value));
  if (!isHere()) return;
  dropMatchedAndBlockedCards(deck);
  state.setState({
    privacy: privacy.status === 'fulfilled' ? privacy.value : (before.privacy ?? OPEN_PRIVACY),
    isChecked: true,
  });
  const now = state.getState();
  const { wasPaused } = deck.memory;
  deck.memory.wasPaused = isPaused(now);
  if (isPaused(now)) return;
  if (!now.canInteract) clearDeck(deck);
  else if (wasPaused) void loadFeed(deck, { reset: true });
  else if (!before.isLoading && hasFewCardsAhead(deck)) void loadFeed(deck);
}

/** The service's word on whether this profile may like and pass. */
function takeReadiness(deck: Deck, canInteract: boolean): void {
  const before = deck.state.getState();
  if (before.canInteract === canInteract) return;
  deck.state.setState({ canInteract });
  if (!canInteract) clearDeck(deck);
  else if (deck.memory.isFocused && !isPaused(before)) void loadFeed(deck, { reset: true });
}

/** The member pulls the screen down. Only who may not take part yet waits for the photos that are on their way. */
export async function refreshReadiness(deck: Deck): Promise<void> {
  const { state, memory } = deck;
  const isSame = whileSameMember();
  state.setState({ isRefreshing: true });
  const uploads = retryQueuedProfilePhotos().catch(() => {});
  if (!state.getState().canInteract) {
    await uploads;
    const bundle = await getProfileStatusBundle(true).catch(() => null);
    if (bundle && isSame()) takeReadiness(deck, allowsInteraction(bundle));
  } else if (memory.isFocused && !isPaused(state.getState())) {
    await loadFeed(deck, { reset: true });
  }
  state.setState({ isRefreshing: false });
}

/** A swipe made anywhere in the app. */
function takeEvent(deck: Deck, { type, userId }: MatchmakingEvent): void {
  if ((type !== 'swipe_submitted' && type !== 'match_created') || userId === undefined) return;
  if (deck.memory.undo.some(({ undoRequested, card }) => undoRequested && card.id === userId)) return;
  deck.memory.swiped.add(userId);
  quietly(() => removeFeedCards([userId]));
  if (!deck.state.getState().cards.some(({ id }) => id === userId)) return;
  withoutCard(deck, userId);
  keepDeckFilled(deck);
}

/** Keeps the deck up to date for as long as the screen is there. */
export function followNews(deck: Deck): () => void {
  const stops = [
    subscribeProfileStatusBundle((bundle) => takeReadiness(deck, allowsInteraction(bundle))),
    onMatchmakingEvent((event) => takeEvent(deck, event)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
