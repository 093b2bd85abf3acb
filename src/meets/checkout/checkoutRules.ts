import type { News, Outlook, Task, Wake } from './checkoutContext';
import {
  classifyMeetRecovery,
  classifyMeetVerification,
  isSeatStatus,
  type MeetPaymentResponse,
  type PaymentMethod,
} from './payment';

/** No check follows another sooner. */
const SHORTEST_WAIT = 4;
/** The longest wait, in seconds, whatever the service asks for: the member watches. */
const LONGEST_WAIT = 120;
const PROMPT_WAIT = 12;
/** A prompt takes a while to arrive and to be answered. */
const FIRST_PROMPT_WAIT = 45;
const PROMPT_STATUSES = ['created', 'initiated', 'pending', 'sent'];

const after = (task: Task, ...seconds: number[]): Wake => ({
  task,
  seconds: Math.min(LONGEST_WAIT, Math.max(SHORTEST_WAIT, ...seconds)),
});

export function normalizePaynowPhone(text: string): string {
  return text.replace(/[\s()-]/g, '').replace(/^\+?263/, '0');
}

export const isPaynowPhone = (phone: string): boolean => /^07\d{8}$/.test(phone);

/** The price in dollars; null when the label names none. */
export function amountFromLabel(label: string): number | null {
  const amount = Number(/\d+(\.\d{1,2})?/.exec(label.replaceAll(',', ''))?.[0]);
  return amount > 0 ? amount : null;
}

export const paymentAmountLabel = (amount: number): string => `USD ${amount.toFixed(2)}`;

/** A payment with a page of its own is made there, whatever it is called. */
export function methodOf(told: string | undefined, redirectUrl: string | null, known?: string): PaymentMethod {
  if (told === 'onemoney') return 'onemoney';
  if (told === 'web' || redirectUrl) return 'web';
  return told !== 'ecocash' && (known === 'onemoney' || known === 'web') ? known : 'ecocash';
}

const promptMessage = (method: PaymentMethod, meanwhile = ''): string =>
  method === 'onemoney'
    ? `OneMoney prompt sent. Enter your PIN${meanwhile}.`
    : `USSD prompt sent. Enter your EcoCash PIN${meanwhile}.`;
const WHILE_CHECKING = ' while Livoza keeps checking';

const confirmed = (message: string): Outlook => ({
  step: 'confirmed',
  message: message || 'Your event ticket is confirmed.',
  next: null,
});

export const SEAT_CONFIRMED = confirmed('');

const retryAllowed = ({ message, amount }: MeetPaymentResponse): Outlook => ({
  step: 'retry_allowed',
  message: message || 'Paynow confirmed that it is safe to try again.',
  next: null,
  quote: amount,
});

/** The service says that no money moves for this request, and that another may be made. */
export function refused(payment: MeetPaymentResponse): Outlook {
  if (payment.status !== 'preflight_rejected') return retryAllowed(payment);
  const message = payment.message || 'This event changed before payment started.';
  return { step: 'refresh_required', message, next: null, quote: payment.amount };
}

export const NOT_SENT = 'The checkout was closed before it could begin.';

export const START_IN_DOUBT: News = {
  title: 'Payment not confirmed',
  message: "It may still go through. If the event has no ticket for you yet, tap its pay button: you won't pay twice.",
};

export const reconciling = (seconds = 0): Outlook => ({
  step: 'reconciling',
  message: "Livoza is checking this payment with Paynow. You can close this screen; we'll continue automatically.",
  next: after('reconcile', seconds),
});

/** What holds until the service has said whether there is a payment: none may be started. */
export const LOOKING_UP: Outlook = {
  step: 'reconciling',
  message: 'Livoza is checking for your event payment. Do not start another payment yet.',
  next: after('lookUp', 8),
};

export const RECONCILE_FAILED: Outlook = {
  step: 'reconciling',
  message: "Livoza is still checking this payment. You can close this screen; we'll continue automatically.",
  next: after('reconcile', 8),
};

/** The look-up said that the service knows of a payment, or of none. */
export function afterLookUp(payment: MeetPaymentResponse): Outlook {
  switch (classifyMeetRecovery(payment)) {
    case 'none':
      return { step: 'method', message: '', next: null };
    case 'retry':
      return retryAllowed(payment);
    case 'reconciling':
      // Without a reference there is nothing to ask about.
      return payment.reference ? reconciling(payment.retry_after_seconds) : LOOKING_UP;
    case 'recoverable': {
      const method = methodOf(payment.method, payment.redirect_url);
      if (payment.redirect_url) {
        const message = 'Finish the secure checkout, then return here.';
        return { step: 'awaiting_web_payment', message, next: after('verify') };
      }
      if (method === 'web') return reconciling();
      return { step: 'awaiting_authorization', message: promptMessage(method), next: after('verify', PROMPT_WAIT) };
    }
  }
}

export function afterVerification(payment: MeetPaymentResponse, method: PaymentMethod): Outlook {
  const { status, message, retry_after_seconds } = payment;
  switch (classifyMeetVerification(payment)) {
    case 'confirmed':
      return confirmed(message);
    case 'review':
      return {
        step: 'review',
        message:
          message ||
          'Paynow reported payment, but a ticket was not issued. Livoza staff will review it and refund it when required.',
        next: null,
      };
    case 'terminal':
      return reconciling();
    case 'pending': {
      if (method !== 'web' && PROMPT_STATUSES.includes(status)) {
        const next = after('verify', retry_after_seconds, PROMPT_WAIT);
        return { step: 'awaiting_authorization', message: promptMessage(method), next };
      }
      const isDown = status === 'temporarily_unavailable';
      const usual = isDown ? "Paynow is temporarily unavailable. We'll keep checking." : 'Checking payment...';
      return { step: 'processing', message: message || usual, next: after('verify', retry_after_seconds || 6) };
    }
  }
}

const isEventPaymentType = (type: string): boolean => ['', 'event', 'event_ticket'].includes(type);

/** Starts a look-up at once: an earlier payment is out of the way, and it may have been for this very event. */
const EARLIER_PAYMENT_SETTLED: Outlook = { step: 'restoring', message: '', next: { task: 'lookUp', seconds: 0 } };

interface Reconciled {
  payment: MeetPaymentResponse;
  paymentType: string;
  /** The payment is known to be for this checkout's event. */
  isOwn: boolean;
  method: PaymentMethod;
  replays: number;
  refusal: string;
}

export function afterReconciliation({ payment, paymentType, isOwn, method, replays, refusal }: Reconciled): Outlook {
  const { status, message, retry_after_seconds: seconds } = payment;
  if (status === 'refund_required') {
    const usual = 'An earlier Paynow payment needs staff review. Do not start another payment.';
    return { step: 'review', message: message || usual, next: null };
  }
  const isPaid = status === 'paid' || isSeatStatus(status);
  const isForEvent = isEventPaymentType(paymentType);
  if (!isForEvent || !isOwn) {
    if (isPaid || payment.retry_allowed) return EARLIER_PAYMENT_SETTLED;
    return {
      step: payment.redirect_url ? 'awaiting_web_payment' : 'reconciling',
      message: isForEvent
        ? 'Livoza is finishing your earlier event payment before this ticket can continue.'
        : 'Livoza is finishing your earlier payment before this event ticket can continue.',
      next: after('reconcile', seconds, isForEvent ? 8 : 6),
    };
  }
  if (isPaid) return confirmed(message);
  if (payment.retry_allowed) return retryAllowed({ ...payment, message: payment.message || refusal });
  if (payment.retry_same_request_allowed) {
    return { ...REPLAYING, next: after('replay', seconds, Math.min(30, 4 * 2 ** replays)) };
  }
  if (method !== 'web' && PROMPT_STATUSES.includes(status)) {
    const next = after('reconcile', seconds, PROMPT_WAIT);
    return { step: 'awaiting_authorization', message: promptMessage(method, WHILE_CHECKING), next };
  }
  if (method === 'web' && payment.redirect_url) {
    const words = 'Finish the secure checkout. Livoza will keep checking this same payment.';
    return { step: 'awaiting_web_payment', message: words, next: after('reconcile', seconds, 6) };
  }
  return reconciling(Math.max(seconds, 6));
}

/** How long, in seconds, a request can still reach the service after the phone gave it up, or was killed. */
const START_ARRIVES_WITHIN = 30;

/**
 * The service allows another payment as it has never heard of this one. A start that got no answer may still be on its
 * way, so that only a second such word counts. No clock is asked: a phone's can be set, and its store slow.
 */
export const unheard = (isStarting: boolean): Outlook => reconciling(isStarting ? 0 : START_ARRIVES_WITHIN);

const REPLAYING = {
  step: 'reconciling',
  message: 'Livoza is safely resuming this same payment request.',
} as const;

export const NOT_REPLAYABLE: Outlook = {
  step: 'reconciling',
  message: 'Livoza is checking an earlier payment. Do not start another payment.',
  next: after('reconcile', 12),
};

/** The service has answered the first start of a payment. */
export function afterStart(payment: MeetPaymentResponse, method: PaymentMethod): Outlook {
  if (payment.status) return payment.retry_allowed ? refused(payment) : reconciling(payment.retry_after_seconds);
  if (!payment.poll_url) return reconciling();
  if (payment.redirect_url) {
    return { step: 'awaiting_web_payment', message: 'Finish in Paynow.', next: after('verify', PROMPT_WAIT) };
  }
  if (method === 'web') return reconciling();
  const message = payment.instructions || promptMessage(method);
  return { step: 'awaiting_authorization', message, next: after('verify', FIRST_PROMPT_WAIT) };
}

/** The service has answered the same start again. */
export function afterReplay(payment: MeetPaymentResponse, method: PaymentMethod): Outlook {
  if (payment.status) return payment.retry_allowed ? refused(payment) : reconciling(payment.retry_after_seconds);
  if (!payment.poll_url) {
    const message = 'Livoza is checking this payment with Paynow. Do not start another payment.';
    return { step: 'reconciling', message, next: after('reconcile') };
  }
  if (payment.redirect_url) {
    const message = 'Your secure Paynow page is ready. Resume this same payment to continue.';
    return { step: 'awaiting_web_payment', message, next: after('reconcile', 6) };
  }
  if (method === 'web') return reconciling();
  const message = payment.instructions || promptMessage(method, WHILE_CHECKING);
  return { step: 'awaiting_authorization', message, next: after('reconcile', PROMPT_WAIT) };
}

/** The event is gone, or the paid place was given up: its page tells what can be paid for now. */
export const eventChanged = (words = ''): Outlook => ({
  step: 'refresh_required',
  message: words || 'This event changed before payment started. Return to the event to review the latest details.',
  next: null,
});

/** A start failed, or its answer was lost; `payment` is what the refusal told. */
export function afterFailedStart(payment: MeetPaymentResponse, replays: number): Outlook {
  if (payment.retry_allowed) return refused(payment);
  if (replays === 0 || payment.reconcile_reference_only) return reconciling();
  return {
    step: 'reconciling',
    message: 'Livoza is still checking this payment. Do not start another payment.',
    next: after('reconcile', Math.min(30, 6 * 2 ** replays)),
  };
}
