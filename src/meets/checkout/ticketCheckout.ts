import { createStore } from 'zustand/vanilla';
import { getErrorMessage } from '../../services/requests/errorText';
import type {
  Checkout,
  CheckoutStep,
  CheckoutTools,
  CheckoutView,
  Live,
  Outlook,
  Task,
  Ticket,
  Turn,
  Wake,
} from './checkoutContext';
import { amountFromLabel, isPaynowPhone, LOOKING_UP, normalizePaynowPhone, RECONCILE_FAILED } from './checkoutRules';
import { lookUp, reconcile, replay, start, verify } from './checkoutTurns';
import { forget, quoteLabel } from './followedPayment';
import type { PaymentMethod } from './payment';

const unopened = ({ priceLabel }: Ticket): CheckoutView => ({
  step: 'restoring',
  method: 'ecocash',
  phoneText: '',
  message: '',
  priceLabel,
  reference: null,
  redirectUrl: null,
  page: 'closed',
});

/** What each task is, and how things stand when it throws. */
const TASKS: Readonly<Record<Task, { turn: Turn; failed: Outlook }>> = {
  lookUp: { turn: lookUp, failed: LOOKING_UP },
  verify: { turn: verify, failed: RECONCILE_FAILED },
  reconcile: { turn: reconcile, failed: RECONCILE_FAILED },
  replay: { turn: replay, failed: RECONCILE_FAILED },
};

/** No payment is followed any more, and its record goes. */
const OVER: readonly CheckoutStep[] = ['method', 'confirmed', 'refresh_required', 'retry_allowed', 'restoring'];
const SEAT_CHANGED: readonly CheckoutStep[] = ['confirmed', 'review'];
const UNDER_WAY: readonly CheckoutStep[] = [
  'reconciling',
  'awaiting_authorization',
  'awaiting_web_payment',
  'processing',
];

/** True until the member tries again, whatever the checks behind it say of a payment that nobody has made yet. */
const PAGE_FAILED = {
  page: 'failed',
  step: 'awaiting_web_payment',
  message: 'Secure checkout could not open. Tap Resume secure checkout to try again.',
} as const;

/** No payment is known, and the price is the event's. */
const nothingBegun = ({ priceLabel }: Ticket) => ({
  quote: amountFromLabel(priceLabel),
  isRecordRead: false,
  record: null,
  pollUrl: null,
  paymentType: '',
  replays: 0,
  isEarlier: false,
  isUnheard: false,
  refusal: '',
});

export function createCheckout(ticket: Ticket, tools: CheckoutTools): Checkout {
  return {
    ...tools,
    ticket,
    view: createStore(() => unopened(ticket)),
    visit: 0,
    pending: null,
    ...nothingBegun(ticket),
  };
}

function whileVisited(checkout: Checkout): Live {
  const { visit } = checkout;
  return (work) =>
    new Promise((resolve, reject) => {
      work.then(
        (result) => checkout.visit === visit && resolve(result),
        (error) => checkout.visit === visit && reject(error),
      );
    });
}

function cancelPending(checkout: Checkout): void {
  checkout.pending?.cancel();
  checkout.pending = null;
}

function schedule(checkout: Checkout, wake: Wake): void {
  cancelPending(checkout);
  const work = () => {
    checkout.pending = null;
    const { turn, failed } = TASKS[wake.task];
    void take(checkout, turn, () => failed);
  };
  checkout.pending = { ...wake, cancel: checkout.clock.wake(work, wake.seconds * 1000) };
}

/** Turns follow each other: none begins before the one before has ended, and each says what comes next. */
async function take(checkout: Checkout, turn: Turn, failed: (error: unknown) => Outlook): Promise<void> {
  const live = whileVisited(checkout);
  const { step, message, next, quote } = await live(turn(checkout, live)).catch(failed);
  if (quote) checkout.quote = quote;
  if (OVER.includes(step)) {
    forget(checkout);
    // Who has paid goes on seeing what they paid.
    if (step !== 'confirmed') checkout.view.setState({ priceLabel: quoteLabel(checkout) });
  }
  const { page, redirectUrl } = checkout.view.getState();
  const isPageNeeded = page === 'failed' && redirectUrl !== null && UNDER_WAY.includes(step);
  checkout.view.setState(isPageNeeded ? PAGE_FAILED : { step, message });
  if (SEAT_CHANGED.includes(step)) checkout.tellEventChange(checkout.ticket.eventId, checkout.ticket.owner);
  if (next) schedule(checkout, next);
}

/** The screen is there: whatever was begun earlier is found again before anything new can be paid. */
export function open(checkout: Checkout): void {
  leave(checkout);
  const { ticket, view } = checkout;
  Object.assign(checkout, nothingBegun(ticket));
  view.setState(unopened(ticket));
  void take(checkout, lookUp, () => LOOKING_UP);
}

/** The screen goes. The record stays, and with it the payment. */
export function leave(checkout: Checkout): void {
  checkout.visit += 1;
  cancelPending(checkout);
}

export function chooseMethod({ view }: Checkout, method: PaymentMethod): void {
  if (view.getState().step === 'method') view.setState({ step: 'details', method, message: '' });
}

export function changeMethod({ view }: Checkout): void {
  if (view.getState().step === 'details') view.setState({ step: 'method' });
}

export const typePhone = ({ view }: Checkout, phoneText: string): void => view.setState({ phoneText, message: '' });

export function pay(checkout: Checkout): void {
  const { view } = checkout;
  const { step, method, phoneText } = view.getState();
  if (step !== 'details') return;
  if (method !== 'web' && !isPaynowPhone(normalizePaynowPhone(phoneText))) {
    view.setState({ message: 'Enter a valid Zimbabwe EcoCash number.' });
    return;
  }
  view.setState({ step: 'initiating', message: 'One moment...' });
  const failed = (error: unknown): Outlook => {
    const message = getErrorMessage(error) || 'Payment recovery could not be prepared on this device.';
    return { step: 'details', message, next: null };
  };
  void take(checkout, start, failed).then(() => {
    if (view.getState().step === 'awaiting_web_payment') void openPage(checkout);
  });
}

export function tryAgain(checkout: Checkout): void {
  const { view } = checkout;
  if (view.getState().step !== 'retry_allowed') return;
  view.setState({ step: 'method', message: '' });
}

/** Shows the gateway's page, if the payment has one. Checks go on behind it. */
export async function openPage(checkout: Checkout): Promise<void> {
  const { view } = checkout;
  const isUnderWay = () => UNDER_WAY.includes(view.getState().step);
  const { redirectUrl, page } = view.getState();
  if (!redirectUrl || page === 'open' || !isUnderWay()) return;
  view.setState({ page: 'open', step: 'awaiting_web_payment', message: 'Finish in Paynow.' });
  const live = whileVisited(checkout);
  const isOpened = await live(
    checkout.openPage(redirectUrl).then(
      () => true,
      () => false,
    ),
  );
  view.setState({ page: 'closed' });
  // It may have been settled meanwhile.
  if (!isUnderWay()) return;
  if (!isOpened) {
    view.setState(PAGE_FAILED);
    return;
  }
  view.setState({ step: 'processing', message: 'Checking payment...' });
  // A check that is on its way already says itself what follows.
  if (checkout.pending) schedule(checkout, { ...checkout.pending, seconds: 4 });
}
