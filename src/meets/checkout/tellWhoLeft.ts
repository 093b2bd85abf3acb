import type { Checkout, News, Refusal } from './checkoutContext';
import { isOwnPayment } from './followedPayment';

/**
 * Whoever has left waits for a prompt, or believes that they have paid. Gives back whether they were told: where a
 * checkout of the event is there, it says itself what becomes of the payment.
 */
export function tellWhoLeft({ ticket, visited, isSameMember, tell }: Checkout, { title, message }: News): boolean {
  const isVisited = [...visited].some((other) => other.ticket.eventId === ticket.eventId);
  if (isVisited || !isSameMember()) return false;
  // Another event may be before them by now.
  tell({ title, message: `${ticket.title}: ${message}` });
  return true;
}

function tellOnce(checkout: Checkout, refusal: Refusal): void {
  refusal.isTold ||= tellWhoLeft(checkout, { title: 'Payment not started', message: refusal.why });
}

/** A start began nothing. */
export function noteRefusal(checkout: Checkout, token: string, why: string): void {
  const refusal = { why, isTold: false };
  checkout.refusals.set(token, refusal);
  tellOnce(checkout, refusal);
}

/** The screen that goes may still have called a refused payment one that is being checked. */
export function tellUnsaidRefusal(checkout: Checkout): void {
  const { record } = checkout.memory;
  const refusal = record && isOwnPayment(checkout) && checkout.refusals.get(record.recoveryToken);
  if (refusal) tellOnce(checkout, refusal);
}
