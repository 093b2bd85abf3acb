import { showAlert } from '../device/alert';
import type { AlertRequest } from '../device/alertTypes';
import { quietly } from '../device/localStore';
import { markSwiped } from '../people/feedStore';
import { undoSwipe } from '../services/api/feedApi';
import { inTurn } from '../services/inTurn';
import { pause } from '../services/pause';
import { getErrorMessage } from '../services/requests/errorText';
import { whileSameMember } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { keepDeckFilled } from './deckLoading';
import {
  countInFlight,
  type Deck,
  dropUndoEntry,
  forgetSwipe,
  placeInFront,
  type SwipeUndoEntry,
  withoutCard,
} from './deckState';
import { swipeName } from './swipeErrors';

/** A late undo is tried again after these, before the swipe counts as final. */
const UNDO_RETRY_MS = [2000, 6000];

export function restoreUndoEntryLocally(deck: Deck, entry: SwipeUndoEntry): void {
  if (entry.locallyRestored) return;
  entry.locallyRestored = true;
  forgetSwipe(deck, entry.card.id);
  placeInFront(deck, entry.card);
}

/** The card is back already. Where the service keeps the swipe, it leaves once more. */
export async function undoOnService(deck: Deck, entry: SwipeUndoEntry, onKept?: () => void): Promise<void> {
  if (entry.swipeId === null) return dropUndoEntry(deck, entry);
  const isSame = whileSameMember();
  for (let attempt = 0; ; attempt += 1) {
    const error = await undoSwipe(entry.swipeId).then(
      () => null,
      (reason: unknown) => (isUndone(reason) ? null : (reason ?? new Error(UNDO_FAILED))),
    );
    if (!isSame()) return;
    const refusal = error && readUndoRefusal(error);
    const delay = error && !refusal ? UNDO_RETRY_MS[attempt] : undefined;
    if (delay !== undefined) {
      await pause(delay);
      continue;
    }
    if (!error) return dropUndoEntry(deck, entry);
    keepSwiped(deck, entry, { canTryAgain: !refusal });
    onKept?.();
    return showAlert(refusal ?? { title: 'Undo unavailable', message: getErrorMessage(error) || UNDO_FAILED });
  }
}

function keepSwiped(deck: Deck, entry: SwipeUndoEntry, { canTryAgain }: { canTryAgain: boolean }): void {
  const { card, action } = entry;
  if (canTryAgain) Object.assign(entry, { undoRequested: false, locallyRestored: false });
  else dropUndoEntry(deck, entry);
  deck.memory.swiped.add(card.id);
  quietly(() => markSwiped(card.id, action));
  withoutCard(deck, card.id);
  keepDeckFilled(deck);
}

/** What would take it back was lost with the answer to it. */
export function refuseUndo(deck: Deck, entry: SwipeUndoEntry): void {
  keepSwiped(deck, entry, { canTryAgain: false });
  const message = `${swipeName(entry.action, entry.card.name)} was sent, and can't be taken back.`;
  showAlert({ title: 'Undo unavailable', message });
}

const UNDO_FAILED = 'Could not undo that swipe.';

/** The service has no such swipe: an earlier attempt got through, though its answer was lost. */
const isUndone = (error: unknown): boolean => /swipe not found/i.test(getErrorMessage(error));

/** Null for a failure that may pass. */
function readUndoRefusal(error: unknown): AlertRequest | null {
  const message = getErrorMessage(error);
  const words = message.toLowerCase().replaceAll('’', "'");
  if (words.includes("can't be undone")) return { title: "Can't undo this like", message };
  if (words.includes('undo window expired')) {
    return { title: 'Undo unavailable', message: 'That swipe is older than the rewind window.' };
  }
  return null;
}

/** Brings the last card back at once. The service hears of it after all that it was told of this person before. */
export function rewindLastSwipe(deck: Deck): void {
  const entry = deck.memory.undo.findLast(({ undoRequested }) => !undoRequested);
  if (!entry) return;
  if (entry.isFinal) {
    refuseUndo(deck, entry);
    return;
  }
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
