import { quietly } from '../device/localStore';
import { markSwiped } from '../people/feedStore';
import { type SwipeResult, sendSwipe } from '../services/api/feedApi';
import { inTurn } from '../services/inTurn';
import { pause } from '../services/pause';
import { whileSameMember } from '../services/session/sameMember';
import { keepDeckFilled } from './deckLoading';
import { changeUndo, countInFlight, type Deck, noteAction, type SwipeUndoEntry, withoutCard } from './deckState';
import type { ProfileCard } from './profileCard';
import { takeFailure } from './swipeFailures';
import { announceSwipe, type ChatToOpen, type SwipeAction } from './swipeNews';
import { undoOnService } from './swipeUndo';

/** Two frames: calling the network would hold up the card as it starts to leave. */
const FIRST_FRAMES_MS = 32;

/**
 * The card leaves at once; the service hears of it in the background. All calls about one person go one after another,
 * so that a like, its rewind and the next like arrive in this order.
 */
export function swipeCard(
  deck: Deck,
  card: ProfileCard,
  action: SwipeAction,
  openChat: (chat: ChatToOpen) => void,
): void {
  if (!deck.state.getState().cards.some(({ id }) => id === card.id)) return;
  const isSame = whileSameMember();
  noteAction(deck);
  deck.memory.swiped.add(card.id);
  countInFlight(deck, card.id, 1);
  const entry: SwipeUndoEntry = {
    card,
    action,
    swipedAt: Date.now(),
    swipeId: null,
    undoRequested: false,
    locallyRestored: false,
  };
  changeUndo(deck, (entries) => [...entries, entry]);
  withoutCard(deck, card.id);
  keepDeckFilled(deck);
  void inTurn(`swipe ${card.id}`, async () => {
    await pause(FIRST_FRAMES_MS);
    if (!isSame()) return;
    const answer = await sendSwipe(card.id, action).then(
      (result) => () => takeResult(deck, entry, result, openChat),
      (error: unknown) => () => takeFailure(deck, entry, error),
    );
    // The next member must not hear of it, nor find it in the deck.
    if (isSame()) await answer();
  }).finally(() => countInFlight(deck, card.id, -1));
}

async function takeResult(
  deck: Deck,
  entry: SwipeUndoEntry,
  result: SwipeResult,
  openChat: (chat: ChatToOpen) => void,
): Promise<void> {
  entry.swipeId = result.swipe_id;
  if (entry.undoRequested) {
    await undoOnService(deck, entry, () => announceSwipe(entry, result, { openChat }));
    return;
  }
  deck.memory.failedSwipes.delete(entry.card.id);
  if (!result.soft_pass) quietly(() => markSwiped(entry.card.id, entry.action));
  announceSwipe(entry, result, { openChat });
}
