import type { Checkout, Outlook } from './checkoutContext';
import { amountFromLabel, methodOf, paymentAmountLabel, reconciling } from './checkoutRules';
import { type MeetPaymentResponse, withSafeMeetPaynowUrls } from './payment';
import type { PaymentRecord, PaymentTerms } from './paymentRecord';

/** What is known now of the payment in the record. */
export const termsOf = ({ metadata, requestMetadata }: PaymentRecord): PaymentTerms => metadata ?? requestMetadata;

/** Whether the followed payment is for this checkout's event, as far as the phone knows. */
export function isOwnPayment({ record, ticket }: Checkout): boolean {
  if (!record) return true;
  const { reconcileReferenceOnly, eventId } = termsOf(record);
  return !reconcileReferenceOnly && eventId === ticket.eventId;
}

/** Laid over the newest copy at once, and stored in this order. */
function changeRecord(checkout: Checkout, changes: Partial<PaymentRecord>): void {
  const { record, records } = checkout;
  const names = Object.keys(changes) as (keyof PaymentRecord)[];
  if (!record || names.every((name) => record[name] === changes[name])) return;
  checkout.record = { ...record, ...changes };
  // The token is stored since before the start, and with it the service finds the payment: the rest may get lost.
  records.update(checkout.record).catch(() => {});
}

/** Takes over what the service told of the payment. What it doesn't name stays as it is, but for the addresses. */
export function follow(checkout: Checkout, payment: MeetPaymentResponse, { isAnswered = true } = {}): void {
  const { record, view } = checkout;
  const { poll_url: pollUrl, redirect_url: redirectUrl, amount } = payment;
  const reference = payment.reference || view.getState().reference;
  checkout.pollUrl = pollUrl;
  checkout.paymentType = payment.payment_type || checkout.paymentType;
  view.setState({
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
  if (!checkout.record) return;
  const { eventId: _unknown, ...terms } = termsOf(checkout.record);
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
  checkout.record = record;
  checkout.isEarlier = true;
  checkout.pollUrl = safe.poll_url;
  checkout.paymentType = paymentType.trim().toLowerCase();
  checkout.view.setState({
    reference: reference || null,
    redirectUrl: safe.redirect_url,
    method: methodOf(method, safe.redirect_url),
    ...(amount !== undefined && { priceLabel: paymentAmountLabel(amount) }),
  });
  return reconciling();
}

/** What the member agreed to pay: in the event's own words, unless the price has changed since. */
export const quoteLabel = ({ quote, ticket: { priceLabel } }: Checkout): string =>
  quote === null || quote === amountFromLabel(priceLabel) ? priceLabel : paymentAmountLabel(quote);

/** The payment is over: nothing of it stays, neither here nor on the phone. */
export function forget(checkout: Checkout): void {
  const { record, records, ticket } = checkout;
  checkout.record = null;
  checkout.pollUrl = null;
  checkout.paymentType = '';
  checkout.replays = 0;
  checkout.isEarlier = false;
  checkout.isUnheard = false;
  checkout.refusal = '';
  checkout.view.setState({ method: 'ecocash', reference: null, redirectUrl: null });
  if (!record) return;
  const { eventId } = termsOf(record);
  if (eventId !== undefined && eventId !== ticket.eventId) checkout.tellEventChange(eventId, ticket.owner);
  // Not waited for, as a slow store would hold back how it ended: a next payment's record comes after it in any case.
  // One that stays is found by the next start or opening, which asks the service again.
  records.remove(record).catch(() => {});
}
