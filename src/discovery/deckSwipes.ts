import { emitMatchmakingEvent } from '../app/matchmakingBus';
import { showAlert } from '../device/alert';
import { quietly } from '../device/localStore';
import { forgetPerson } from '../matches/forgetPerson';
import { retryQueuedProfilePhotos } from '../media/photoQueue';
import { type SwipeResult, sendSwipe, undoSwipe } from '../services/api/feedApi';
import { blockUser, excludeBlockedProfileLocally } from '../services/api/safetyApi';
import { inTurn } from '../services/inTurn';
import { getErrorMessage } from '../services/requests/errorText';
import { whileSameMember } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { keepDeckFilled } from './deckLoading';
import { changeCards, changeUndo, type Deck, type SwipeUndoEntry, withoutCard } from './deckState';
import { hideDiscoveryCardForSession, placeFailedSwipeCard, resolveFailedSwipeCardPlacement } from './feedExclusion';
import { clearFeedCardCache, markSwiped, removeFeedCards, unmarkSwiped } from './feedStore';
import type { ProfileCard } from './profileCard';
import { classifySwipeFailure, type SwipeFailure, TOO_FAST } from './swipeErrors';
import { announceSwipe, type ChatToOpen, type SwipeAction } from './swipeNews';

/** A late undo is tried again after these, before the swipe counts as final. */
const UNDO_RETRY_MS = [2000, 6000];

/** Two frames: calling the network would hold up the card as it starts to leave. */
const FIRST_FRAMES_MS = 32;

const pause = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** The deck may look for more people by itself again. */
function noteAction({ memory }: Deck): void {
  memory.hasActed = true;
  memory.photoDrainPages = 0;
}

function countInFlight({ memory }: Deck, userId: number, change: 1 | -1): void {
  const count = (memory.inFlight.get(userId) ?? 0) + change;
  if (count > 0) memory.inFlight.set(userId, count);
  else memory.inFlight.delete(userId);
}

const dropEntry = (deck: Deck, entry: SwipeUndoEntry): void =>
  changeUndo(deck, (entries) => entries.filter((one) => one !== entry));

const placeInFront = (deck: Deck, card: ProfileCard): void =>
  changeCards(deck, (cards) => placeFailedSwipeCard(cards, card, 'front'));

function forgetSwipe({ memory }: Deck, userId: number): void {
  memory.swiped.delete(userId);
  quietly(() => unmarkSwiped(userId));
}

function restoreUndoEntryLocally(deck: Deck, entry: SwipeUndoEntry): void {
  if (entry.locallyRestored) return;
  entry.locallyRestored = true;
  forgetSwipe(deck, entry.card.id);
  placeInFront(deck, entry.card);
}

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

/** The card is back already. Where the service keeps the swipe, it leaves once more. */
async function undoOnService(deck: Deck, entry: SwipeUndoEntry, onKept?: () => void): Promise<void> {
  if (entry.swipeId === null) return dropEntry(deck, entry);
  const isSame = whileSameMember();
  for (let attempt = 0; ; attempt += 1) {
    const error = await undoSwipe(entry.swipeId).then(
      () => null,
      (reason: unknown) => reason ?? new Error(UNDO_FAILED),
    );
    if (!isSame()) return;
    const refusal = error && readUndoRefusal(error);
    const delay = error && !refusal ? UNDO_RETRY_MS[attempt] : undefined;
    if (delay !== undefined) {
      await pause(delay);
      continue;
    }
    if (!error || refusal?.isRestored) dropEntry(deck, entry);
    else keepSwiped(deck, entry, { canTryAgain: !refusal });
    if (error && !refusal?.isRestored) onKept?.();
    if (error) showAlert(refusal ?? { title: 'Undo unavailable', message: getErrorMessage(error) || UNDO_FAILED });
    return;
  }
}

function keepSwiped(deck: Deck, entry: SwipeUndoEntry, { canTryAgain }: { canTryAgain: boolean }): void {
  const { card, action } = entry;
  if (canTryAgain) Object.assign(entry, { undoRequested: false, locallyRestored: false });
  else dropEntry(deck, entry);
  deck.memory.swiped.add(card.id);
  quietly(() => markSwiped(card.id, action));
  withoutCard(deck, card.id);
  keepDeckFilled(deck);
}

const UNDO_FAILED = 'Could not undo that swipe.';

interface UndoRefusal {
  title: string;
  message: string;
  /** The service knows nothing of the swipe: the card may stay. */
  isRestored: boolean;
}

/** Null for a failure that may pass. */
function readUndoRefusal(error: unknown): UndoRefusal | null {
  const message = getErrorMessage(error);
  const words = message.toLowerCase().replace('’', "'");
  if (words.includes('swipe not found')) {
    return { title: 'Undo restored', message: 'Rewind restored locally after a sync mismatch.', isRestored: true };
  }
  if (words.includes("can't be undone")) return { title: "Can't undo this like", message, isRestored: false };
  if (words.includes('undo window expired')) {
    return { title: 'Undo unavailable', message: 'That swipe is older than the rewind window.', isRestored: false };
  }
  return null;
}

function takeFailure(deck: Deck, entry: SwipeUndoEntry, error: unknown): void {
  const { card, action } = entry;
  const { failedSwipes } = deck.memory;
  const isKnown = deck.memory.undo.includes(entry);
  if (entry.undoRequested) {
    restoreUndoEntryLocally(deck, entry);
    dropEntry(deck, entry);
    return;
  }
  const failure = classifySwipeFailure(error);
  dropEntry(deck, entry);
  if (failure !== 'other') failedSwipes.delete(card.id);
  if (failure === 'accountUnavailable') emitMatchmakingEvent({ type: 'likes_changed', userId: card.id, action });
  if (failure === 'profileUnavailable') quietly(() => removeFeedCards([card.id]));
  if (failure === 'accountUnavailable' || failure === 'profileUnavailable') {
    emitMatchmakingEvent({ type: 'swipe_submitted', userId: card.id, action });
    return;
  }
  forgetSwipe(deck, card.id);
  FAILURE_STEPS[failure]({ deck, card, action, isKnown, message: getErrorMessage(error) });
}

interface FailedSwipe {
  deck: Deck;
  card: ProfileCard;
  action: SwipeAction;
  /** Its entry was still there: a deck that began anew takes no card of the old one back. */
  isKnown: boolean;
  message: string;
}

type RolledBack = Exclude<SwipeFailure, 'accountUnavailable' | 'profileUnavailable'>;

const FAILURE_STEPS: Readonly<Record<RolledBack, (failed: FailedSwipe) => void>> = {
  tooFast({ deck, card, isKnown }) {
    if (isKnown) placeInFront(deck, card);
    showAlert(TOO_FAST);
  },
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
    showAlert({
      title: 'Finish your profile',
      message:
        'Your photos are still syncing to Livoza. Keep the app open for a moment; For You will refresh automatically when the upload finishes.',
    });
  },
  other({ deck, card, action, isKnown, message }) {
    const { failedSwipes } = deck.memory;
    const failures = (failedSwipes.get(card.id) ?? 0) + 1;
    if (resolveFailedSwipeCardPlacement(failures) === 'front') {
      failedSwipes.set(card.id, failures);
      if (isKnown) placeInFront(deck, card);
      const fallback =
        action === 'like'
          ? "Couldn't like this profile. Please try again."
          : "Couldn't pass on this profile. Please try again.";
      showAlert({ title: 'Error', message: message || fallback });
      return;
    }
    failedSwipes.delete(card.id);
    hideDiscoveryCardForSession(card.id);
    withoutCard(deck, card.id);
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

/** The member may not take part for now: nobody is shown, and nothing of the old deck comes back. */
export function clearDeck(deck: Deck): void {
  deck.memory.hasNextPage = false;
  deck.memory.isEndReached = false;
  deck.memory.failedSwipes.clear();
  changeUndo(deck, () => []);
  clearFeedCardCache();
  deck.state.setState({ cards: [], message: null, relaxation: null });
}

/** Brings the last card back at once. The service hears of it after all that it was told of this person before. */
export function rewindLastSwipe(deck: Deck): void {
  const entry = deck.memory.undo.findLast(({ undoRequested }) => !undoRequested);
  if (!entry) return;
  haptic.soft();
  entry.undoRequested = true;
  restoreUndoEntryLocally(deck, entry);
  // A swipe that still runs is undone when its answer comes.
  if (entry.swipeId === null) return;
  countInFlight(deck, entry.card.id, 1);
  void inTurn(`swipe ${entry.card.id}`, () => undoOnService(deck, entry)).finally(() =>
    countInFlight(deck, entry.card.id, -1),
  );
}

/** What ends with the card out of the deck for good, without a swipe. */
function setAside(deck: Deck, card: ProfileCard): void {
  noteAction(deck);
  deck.memory.swiped.add(card.id);
  quietly(() => markSwiped(card.id, 'pass'));
  withoutCard(deck, card.id);
  keepDeckFilled(deck);
}

const failedBlocks = new WeakMap<Deck, Map<number, number>>();

export async function blockCard(deck: Deck, card: ProfileCard): Promise<void> {
  const isSame = whileSameMember();
  const failures = failedBlocks.get(deck) ?? new Map<number, number>();
  failedBlocks.set(deck, failures);
  const isBlocked = await blockUser(card.id, 'blocked_from_discovery').then(
    () => true,
    () => false,
  );
  if (!isSame()) return;
  const count = isBlocked ? 0 : (failures.get(card.id) ?? 0) + 1;
  failures.set(card.id, count);
  if (count === 1) {
    showAlert({ title: 'Error', message: "Couldn't block this user. Please try again." });
    return;
  }
  failures.delete(card.id);
  setAside(deck, card);
  if (isBlocked) forgetPerson(card.id);
  showAlert(
    isBlocked
      ? { title: 'Blocked', message: `${card.name} has been blocked. You won't see each other again.` }
      : { title: 'Skipped', message: "Couldn't block this user, but we've removed them from your feed." },
  );
}

/** Whether or not the report is sent, the member has seen enough of this person. */
export const setReportedCardAside = setAside;
