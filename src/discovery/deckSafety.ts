/*
 * Takes a person out of the deck for good after a block or a report, and refills the deck behind
 * them. A block that fails once leaves the card for another try; a second failure sets it aside
 * anyway, so the member isn't stuck with it.
 */
import { forgetPerson } from '../chat/conversation/forgetPerson';
import { showAlert } from '../device/alert';
import { quietly } from '../device/localStore';
import { blockUser } from '../people/blocks';
import { markSwiped } from '../people/feedStore';
import { whileSameMember } from '../services/session/sameMember';
import { keepDeckFilled } from './deckLoading';
import { type Deck, noteAction, withoutCard } from './deckState';
import type { ProfileCard } from './profileCard';

/** The member has seen enough of this person: blocked, or reported, whether or not that reaches the service. */
export function setCardAside(deck: Deck, card: ProfileCard): void {
  // Must precede keepDeckFilled, which holds an emptied deck back after failed photos unless the
  // member has acted.
  noteAction(deck);
  deck.memory.swiped.add(card.id);
  // The stored mark matters too: recallSwipes rebuilds the set in memory from the store.
  quietly(() => markSwiped(card.id, 'pass'));
  withoutCard(deck, card.id);
  keepDeckFilled(deck);
}

/**
 * Failed blocks per person, kept for as long as the deck itself exists.
 */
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
    // Away from the deck, the name tells whom the message is about.
    const title = deck.memory.isFocused ? 'Error' : card.name;
    showAlert({ title, message: "Couldn't block this user. Please try again." });
    return;
  }
  failures.delete(card.id);
  setCardAside(deck, card);
  if (isBlocked) forgetPerson(card.id);
  showAlert(
    isBlocked
      ? { title: 'Blocked', message: `${card.name} has been blocked. You won't see each other again.` }
      : { title: 'Skipped', message: "Couldn't block this user, but we've removed them from your feed." },
  );
}
