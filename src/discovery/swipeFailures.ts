import { showAlert } from '../device/alert';
import type { AlertRequest } from '../device/alertTypes';
import { quietly } from '../device/localStore';
import { retryQueuedProfilePhotos } from '../media/photoQueue';
import { excludeBlockedProfileLocally } from '../people/blocks';
import { markSwiped, removeFeedCards } from '../people/feedStore';
import { getProfileStatusBundle } from '../services/api/statusBundle';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import {
  clearDeck,
  type Deck,
  dropUndoEntry,
  forgetSwipe,
  placeInFront,
  type SwipeUndoEntry,
  withoutCard,
} from './deckState';
import { hideDiscoveryCardForSession, resolveFailedSwipeCardPlacement } from './feedExclusion';
import type { ProfileCard } from './profileCard';
import { type SwipeFailure, TOO_FAST, takeSwipeFailure } from './swipeErrors';
import type { SwipeAction } from './swipeNews';
import { refuseUndo, restoreUndoEntryLocally } from './swipeUndo';

export function takeFailure(deck: Deck, entry: SwipeUndoEntry, error: unknown): void {
  const { card, action, swipedAt } = entry;
  const { failedSwipes } = deck.memory;
  const isKnown = deck.memory.undo.includes(entry);
  const failure = takeSwipeFailure({ userId: card.id, name: card.name, action }, error);
  if (entry.undoRequested) {
    if (failure === 'alreadySwiped') refuseUndo(deck, entry);
    else {
      restoreUndoEntryLocally(deck, entry);
      dropUndoEntry(deck, entry);
    }
    return;
  }
  if (failure === 'alreadySwiped') entry.isFinal = true;
  else dropUndoEntry(deck, entry);
  if (failure !== 'other') failedSwipes.delete(card.id);
  if (failure === 'accountUnavailable') emitMatchmakingEvent({ type: 'likes_changed', userId: card.id, action });
  if (failure === 'profileUnavailable') quietly(() => removeFeedCards([card.id]));
  if (failure === 'accountUnavailable' || failure === 'profileUnavailable') {
    emitMatchmakingEvent({ type: 'swipe_submitted', userId: card.id, action });
    return;
  }
  forgetSwipe(deck, card.id);
  FAILURE_STEPS[failure]({ deck, card, action, swipedAt, isKnown, message: getErrorMessage(error) });
}

interface FailedSwipe {
  deck: Deck;
  card: ProfileCard;
  action: SwipeAction;
  swipedAt: number;
  /** The deck still knew of the swipe: one that began anew takes no card of the old one back. */
  isKnown: boolean;
  message: string;
}

/** The card that is back in front says enough to whoever has gone elsewhere meanwhile. */
function giveBack({ deck, card, swipedAt, isKnown }: FailedSwipe, alert: AlertRequest): void {
  if (isKnown) placeInFront(deck, card);
  if (!isKnown || deck.memory.isFocused) showAlert({ ...alert, since: swipedAt });
}

/** The same for every like of a deck that began anew since: however many fail, the member hears of it once. */
const LIKES_LOST: AlertRequest = {
  title: 'Not all your likes were sent',
  message: "You'll see those people again later.",
};

type RolledBack = Exclude<SwipeFailure, 'accountUnavailable' | 'profileUnavailable'>;

const FAILURE_STEPS: Readonly<Record<RolledBack, (failed: FailedSwipe) => void>> = {
  tooFast: (failed) => giveBack(failed, TOO_FAST),
  blockedRelationship({ deck, card }) {
    excludeBlockedProfileLocally(card.id);
    withoutCard(deck, card.id);
  },
  alreadySwiped({ deck, card, action }) {
    deck.memory.swiped.add(card.id);
    quietly(() => markSwiped(card.id, action));
  },
  photosNotReady({ deck }) {
    retryQueuedProfilePhotos().catch(() => {});
    deck.state.setState({ canInteract: false });
    clearDeck(deck);
    // The photos may be there by now, and then no upload's end would open the deck again.
    getProfileStatusBundle(true).catch(() => {});
    showAlert({
      title: 'Finish your profile',
      message:
        'Your photos are still syncing to Livoza. Keep the app open for a moment; For You will refresh automatically when the upload finishes.',
    });
  },
  other(failed) {
    const { deck, card, action, swipedAt, isKnown, message } = failed;
    const { failedSwipes } = deck.memory;
    const failures = (failedSwipes.get(card.id) ?? 0) + 1;
    const isBack = resolveFailedSwipeCardPlacement(failures) === 'front';
    if (isBack) failedSwipes.set(card.id, failures);
    else {
      failedSwipes.delete(card.id);
      hideDiscoveryCardForSession(card.id);
      withoutCard(deck, card.id);
    }
    if (!isKnown) {
      // Whoever was passed comes again by themselves.
      if (action === 'like') showAlert({ ...LIKES_LOST, since: swipedAt });
      return;
    }
    if (isBack) {
      const fallback =
        action === 'like'
          ? "Couldn't like this profile. Please try again."
          : "Couldn't pass on this profile. Please try again.";
      giveBack(failed, { title: 'Error', message: message || fallback });
      return;
    }
    showAlert(
      action === 'like'
        ? {
            title: 'Like not sent',
            message: `We couldn't send your like to ${card.name}. We've set their profile aside for now. You'll see them again later.`,
          }
        : {
            title: 'Pass not saved',
            message: `We couldn't save that. We've set ${card.name}'s profile aside for now.`,
          },
    );
  },
};
