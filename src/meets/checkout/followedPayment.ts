import type { Checkout, Outlook } from './checkoutContext';
import { amountFromLabel, methodOf, paymentAmountLabel, reconciling } from './checkoutRules';
import { type MeetPaymentResponse, withSafeMeetPaynowUrls } from './payment';
import type { PaymentRecord, PaymentTerms } from './paymentRecord';

/** What is known now of the payment in the record. */
export const termsOf = ({ metadata, requestMetadata }: PaymentRecord): PaymentTerms => metadata ?? requestMetadata;

/** Whether the followed payment is for this checkout's event, as far as the phone knows. */
export function isOwnPayment({ ticket, memory: { record } }: Checkout): boolean {
  if (!record) return true;
  const { reconcileReferenceOnly, eventId } = termsOf(record);
  return !reconcileReferenceOnly && eventId === ticket.eventId;
}

/** Laid over the newest copy at once, and stored in this order. */
function changeRecord(checkout: Checkout, changes: Partial<PaymentRecord>): void {
  const { records, memory } = checkout;
  const { record } = memory;
  const names = Object.keys(changes) as (keyof PaymentRecord)[];
  if (!record || names.every((name) => record[name] === changes[name])) return;
  memory.record = { ...record, ...changes };
  // The token is stored since before the start, and with it the service finds the payment: the rest may get lost.
  records.update(memory.record).catch(() => {});
}

/** Takes over what the service told of the payment. What it doesn't name stays as it is, but for the addresses. */
export function follow(checkout: Checkout, payment: MeetPaymentResponse, { isAnswered = true } = {}): void {
  const { state, memory } = checkout;
  const { record } = memory;
  const { poll_url: pollUrl, redirect_url: redirectUrl, amount } = payment;
  const reference = payment.reference || state.getState().reference;
  memory.pollUrl = pollUrl;
  memory.paymentType = payment.payment_type || memory.paymentType;
  state.setState({
    reference,
    redirectUrl,
    method: methodOf(payment.method, redirectUrl, record ? termsOf(record).method : undefined),
    ...(amount !== null && { priceLabel: paymentAmountLabel(amount) }),
  });
  const mode = pollUrl ? 'POLLING' : 'RECONCILING';
  changeRecord(checkout, { reference, pollUrl, redirectUrl, ...(isAnswered && { phase: mode, mode }) });
}

/**
 * The service refused a start because of another payment, which it knows by its reference alone. The record stands for
 * that one from now on; whose event it paid for is unknown.
 */
export function adopt(checkout: Checkout, { reference, payment_type, method, amount }: MeetPaymentResponse): void {
  if (!checkout.memory.record) return;
  const { eventId: _unknown, ...terms } = termsOf(checkout.memory.record);
  changeRecord(checkout, {
    reference,
    phase: 'RECONCILING',
    mode: 'RECONCILING',
    metadata: {
      ...terms,
      paymentType: payment_type || 'event_ticket',
      method: method || terms.method,
      amount: amount ?? terms.amount,
      reconcileReferenceOnly: true,
    },
  });
}

/** Goes on with the payment of an earlier visit. However far it came, the service is asked first. */
export function resume(checkout: Checkout, record: PaymentRecord): Outlook {
  const { method, paymentType = '', amount } = termsOf(record);
  const { reference, pollUrl, redirectUrl } = record;
  // What lies in a store may have been changed there.
  const safe = withSafeMeetPaynowUrls({ poll_url: pollUrl ?? null, redirect_url: redirectUrl ?? null });
  checkout.memory.record = record;
  checkout.memory.isEarlier = true;
  checkout.memory.pollUrl = safe.poll_url;
  checkout.memory.paymentType = paymentType.trim().toLowerCase();
  checkout.state.setState({
    reference: reference || null,
    redirectUrl: safe.redirect_url,
    method: methodOf(method, safe.redirect_url),
    ...(amount !== undefined && { priceLabel: paymentAmountLabel(amount) }),
  });
  return reconciling();
}

/** What the member agreed to pay: in the event's own words, unless the price has changed since. */
export const quoteLabel = ({ ticket: { priceLabel }, memory: { quote } }: Checkout): string =>
  quote === null || quote === amountFromLabel(priceLabel) ? priceLabel : paymentAmountLabel(quote);

/** The payment is over: nothing of it stays, neither here nor on the phone. */
export function forget(checkout: Checkout): void {
  const { records, refusals, ticket, memory } = checkout;
  const { record } = memory;
  memory.record = null;
  memory.pollUrl = null;
  memory.paymentType = '';
  memory.replays = 0;
  memory.isEarlier = false;
  memory.isUnheard = false;
  checkout.state.setState({ method: 'ecocash', reference: null, redirectUrl: null });
  if (!record) return;
  refusals.delete(record.recoveryToken);
  const { eventId } = termsOf(record);
  if (eventId !== undefined && eventId !== ticket.eventId) checkout.tellEventChange(eventId, ticket.owner);
  // Not waited for, as a slow store would hold back how it ended: a next payment's record comes after it in any case.
  // One that stays is found by the next start or opening, which asks the service again.
  records.remove(record).catch(() => {});
}
