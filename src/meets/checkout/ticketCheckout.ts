import { createStore } from 'zustand/vanilla';
import { getErrorMessage } from '../../services/requests/errorText';
import { whileSameMember } from '../../services/session/sameMember';
import type {
  Checkout,
  CheckoutState,
  CheckoutStep,
  CheckoutTools,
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
import { tellUnsaidRefusal } from './tellWhoLeft';

const unopened = ({ priceLabel }: Ticket): CheckoutState => ({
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
});

export function createCheckout(ticket: Ticket, tools: CheckoutTools): Checkout {
  return {
    ...tools,
    ticket,
    state: createStore(() => unopened(ticket)),
    memory: { visit: 0, pending: null, ...nothingBegun(ticket) },
    isSameMember: whileSameMember(),
  };
}

function whileVisited(checkout: Checkout): Live {
  const { visit } = checkout.memory;
  return (work) =>
    new Promise((resolve, reject) => {
      work.then(
        (result) => checkout.memory.visit === visit && resolve(result),
        (error) => checkout.memory.visit === visit && reject(error),
      );
    });
}

function cancelPending(checkout: Checkout): void {
  checkout.memory.pending?.cancel();
  checkout.memory.pending = null;
}

function schedule(checkout: Checkout, wake: Wake): void {
  cancelPending(checkout);
  const work = () => {
    checkout.memory.pending = null;
    const { turn, failed } = TASKS[wake.task];
    void take(checkout, turn, () => failed);
  };
  checkout.memory.pending = { ...wake, cancel: checkout.clock.wake(work, wake.seconds * 1000) };
}

/** Turns follow each other: none begins before the one before has ended, and each says what comes next. */
async function take(checkout: Checkout, turn: Turn, failed: (error: unknown) => Outlook): Promise<void> {
  const live = whileVisited(checkout);
  const { step, message, next, quote } = await live(turn(checkout, live)).catch(failed);
  if (quote) checkout.memory.quote = quote;
  if (OVER.includes(step)) {
    forget(checkout);
    // Who has paid goes on seeing what they paid.
    if (step !== 'confirmed') checkout.state.setState({ priceLabel: quoteLabel(checkout) });
  }
  const { page, redirectUrl } = checkout.state.getState();
  const isPageNeeded = page === 'failed' && redirectUrl !== null && UNDER_WAY.includes(step);
  checkout.state.setState(isPageNeeded ? PAGE_FAILED : { step, message });
  if (SEAT_CHANGED.includes(step)) checkout.tellEventChange(checkout.ticket.eventId, checkout.ticket.owner);
  if (next) schedule(checkout, next);
}

/** The screen is there: whatever was begun earlier is found again before anything new can be paid. */
export function open(checkout: Checkout): void {
  leave(checkout);
  const { ticket, state, visited } = checkout;
  visited.add(checkout);
  Object.assign(checkout.memory, nothingBegun(ticket));
  state.setState(unopened(ticket));
  void take(checkout, lookUp, () => LOOKING_UP);
}

/** The screen goes. The record stays, and with it the payment. */
export function leave(checkout: Checkout): void {
  checkout.memory.visit += 1;
  checkout.visited.delete(checkout);
  cancelPending(checkout);
  tellUnsaidRefusal(checkout);
}

export function chooseMethod({ state }: Checkout, method: PaymentMethod): void {
  if (state.getState().step === 'method') state.setState({ step: 'details', method, message: '' });
}

export function changeMethod({ state }: Checkout): void {
  if (state.getState().step === 'details') state.setState({ step: 'method' });
}

export const typePhone = ({ state }: Checkout, phoneText: string): void => state.setState({ phoneText, message: '' });

export function pay(checkout: Checkout): void {
  const { state } = checkout;
  const { step, method, phoneText } = state.getState();
  if (step !== 'details') return;
  if (method !== 'web' && !isPaynowPhone(normalizePaynowPhone(phoneText))) {
    state.setState({ message: 'Enter a valid Zimbabwe EcoCash number.' });
    return;
  }
  state.setState({ step: 'initiating', message: 'One moment...' });
  const failed = (error: unknown): Outlook => {
    const message = getErrorMessage(error) || 'Payment recovery could not be prepared on this device.';
    return { step: 'details', message, next: null };
  };
  void take(checkout, start, failed).then(() => {
    if (state.getState().step === 'awaiting_web_payment') void openPage(checkout);
  });
}

export function tryAgain(checkout: Checkout): void {
  const { state } = checkout;
  if (state.getState().step !== 'retry_allowed') return;
  state.setState({ step: 'method', message: '' });
}

/** Shows the gateway's page, if the payment has one. Checks go on behind it. */
export async function openPage(checkout: Checkout): Promise<void> {
  const { state } = checkout;
  const isUnderWay = () => UNDER_WAY.includes(state.getState().step);
  const { redirectUrl, page } = state.getState();
  if (!redirectUrl || page === 'open' || !isUnderWay()) return;
  state.setState({ page: 'open', step: 'awaiting_web_payment', message: 'Finish in Paynow.' });
  const live = whileVisited(checkout);
  const isOpened = await live(
    checkout.openPage(redirectUrl).then(
      () => true,
      () => false,
    ),
  );
  state.setState({ page: 'closed' });
  // It may have been settled meanwhile.
  if (!isUnderWay()) return;
  if (!isOpened) {
    state.setState(PAGE_FAILED);
    return;
  }
  state.setState({ step: 'processing', message: 'Checking payment...' });
  // A check that is on its way already says itself what follows.
  if (checkout.memory.pending) schedule(checkout, { ...checkout.memory.pending, seconds: 4 });
}
