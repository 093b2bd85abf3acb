import { isSeatConfirmed } from '../meetEventRules';
import type { Checkout, News, Refusal } from './checkoutContext';
import { START_IN_DOUBT } from './checkoutRules';
import { isOwnPayment } from './followedPayment';

/** A checkout of the event that is there says itself what becomes of the payment; the next member has no part in it. */
const isForAlert = ({ ticket, visited, isSameMember }: Checkout): boolean =>
  isSameMember() && ![...visited].some((other) => other.ticket.eventId === ticket.eventId);

/** Whoever has left waits for a prompt, or believes that they have paid. Gives back whether they were told. */
function tellWhoLeft(checkout: Checkout, { title, message }: News): boolean {
  if (!isForAlert(checkout)) return false;
  // Another event may be before them by now.
  checkout.tell({ title, message: `${checkout.ticket.title}: ${message}` });
  return true;
}

/** A start got no answer. Its prompt may have come, and been answered: whoever has the seat needn't check anything. */
export async function tellDoubt(checkout: Checkout, token: string): Promise<void> {
  if (!isForAlert(checkout)) return;
  const { service, records, ticket } = checkout;
  const hasSeat = await service.fetchMeetEvent(ticket.eventId, ticket.owner).then(isSeatConfirmed, () => false);
  // A checkout that was opened meanwhile may have told how the payment ended: its record is gone then.
  const isOpen = await records.read(ticket.owner).then(
    (record) => record?.recoveryToken === token,
    () => true,
  );
  if (!hasSeat && isOpen) tellWhoLeft(checkout, START_IN_DOUBT);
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
