import type { StoreApi } from 'zustand/vanilla';
import type * as meetsApi from '../meetsApi';
import type { PaymentMethod } from './payment';
import type { PaymentRecord, PaymentRecords } from './paymentRecord';

export type CheckoutStep =
  /** Whether a payment is under way already is being found out. */
  | 'restoring'
  | 'method'
  | 'details'
  | 'initiating'
  | 'reconciling'
  /** A prompt waits on the phone for the member's PIN. */
  | 'awaiting_authorization'
  | 'awaiting_web_payment'
  | 'processing'
  | 'confirmed'
  /** Paid, but no ticket came: Livoza's staff look at it. */
  | 'review'
  /** The event changed before anything was paid. */
  | 'refresh_required'
  | 'retry_allowed';

/** All that the screen shows. */
export interface CheckoutState {
  step: CheckoutStep;
  method: PaymentMethod;
  phoneText: string;
  message: string;
  priceLabel: string;
  reference: string | null;
  /** The gateway's own page, where a card or a bank pays. */
  redirectUrl: string | null;
  /** "open" while it lies over the app; "failed" from when it could not be opened until the member tries again. */
  page: 'closed' | 'open' | 'failed';
}

/** What the checkout does by itself. */
export type Task = 'lookUp' | 'verify' | 'reconcile' | 'replay';

export interface Wake {
  task: Task;
  seconds: number;
}

/** How things stand after something was done. */
export interface Outlook {
  step: CheckoutStep;
  message: string;
  /** Null when it's the member's turn, or when all is said. Every other state has exactly one. */
  next: Wake | null;
  /** What the ticket costs now, in dollars, where the service named a new price. */
  quote?: number | null;
}

export interface News {
  title: string;
  message: string;
}

/** A start that the service refused, or that was never sent. */
export interface Refusal {
  /** In the service's own words, if it has any. */
  why: string;
  /** Whoever leaves needn't hear of it any more. */
  isTold: boolean;
}

export interface CheckoutTools {
  clock: {
    now(): number;
    /** Gives back what cancels it. */
    wake(work: () => void, ms: number): () => void;
  };
  service: Pick<
    typeof meetsApi,
    'fetchMeetEvent' | 'initiateMeetPayment' | 'recoverMeetPayment' | 'reconcileMeetPayment' | 'verifyMeetPayment'
  >;
  records: Omit<PaymentRecords, 'move' | 'forget'>;
  /** The tokens of the starts that the app still waits for, also of checkouts that were left. */
  startsUnderWay: Set<string>;
  /** By the start's token, until a screen has said it, or the service knows the payment; also for who comes back. */
  refusals: Map<string, Refusal>;
  /** Those whose screens are there. They say themselves what becomes of a payment for their event. */
  visited: Set<Checkout>;
  /** Resolves when the member is back from the page; rejects when it can't be opened. */
  openPage(url: string): Promise<void>;
  /** Reaches the member wherever they are. */
  tell(news: News): void;
  /** The member's place at an event has changed. */
  tellEventChange(eventId: number, owner: string): void;
}

export interface Ticket {
  eventId: number;
  /** The event's name. */
  title: string;
  /** The account key. */
  owner: string;
  priceLabel: string;
}

/** One checkout, for as long as its screen lives. */
export interface Checkout extends CheckoutTools {
  ticket: Ticket;
  state: StoreApi<CheckoutState>;
  memory: CheckoutMemory;
  isSameMember(): boolean;
}

interface CheckoutMemory {
  /** Raised at each open and leave: what began under another number is dropped. */
  visit: number;
  pending: (Wake & { cancel(): void }) | null;
  /** What the member agreed to pay, in dollars. */
  quote: number | null;
  /** Whether the phone keeps a payment of an earlier visit is known. */
  isRecordRead: boolean;
  /** The payment that is followed. */
  record: PaymentRecord | null;
  pollUrl: string | null;
  paymentType: string;
  replays: number;
  /** The payment comes from an earlier visit, and the service hasn't been heard about it since. */
  isEarlier: boolean;
  /** The service has said once that it never heard of the payment. */
  isUnheard: boolean;
}

/** Passes on how a piece of work ended. After the member has left it never settles, so that nothing follows. */
export type Live = <Result>(work: Promise<Result>) => Promise<Result>;

export type Turn = (checkout: Checkout, live: Live) => Promise<Outlook>;
