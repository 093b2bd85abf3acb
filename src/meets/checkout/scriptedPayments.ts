import type { MeetEvent } from '../meetEvent';
import { MeetApiError } from '../meetsRequest';
import { type MeetPaymentRequest, type MeetPaymentResponse, readMeetPayment, withSafeMeetPaynowUrls } from './payment';

type Fate = 'paid' | 'paidWithoutTicket' | 'declined';

interface Payment {
  token: string | null;
  eventId: number;
  reference: string;
  isWeb: boolean;
  /** "heard": written down, but the gateway wasn't asked yet. */
  status: 'heard' | 'open' | Fate;
  fate: Fate;
  settlesAt: number;
  /** What its start said, which never changes. */
  terms: string;
}

export interface Script {
  /** What becomes of the payments, in the order in which they begin; the last goes for all further ones. */
  fates: readonly Fate[];
  /** The first start is only written down; the gateway is asked when it comes again. */
  hearsOnly?: boolean;
  /** The first start finds another price, and is refused with this status. */
  newPrice?: 'preflight_rejected' | 'price_changed';
  /** The first start is refused with these words. */
  refusal?: string;
  /** The gateway's address leads nowhere. */
  isUnverifiable?: boolean;
  /** It is cancelled before the member opens the checkout, or while they fill it in. */
  eventGoes?: 'before' | 'atStart';
  /** What the service answers for an event that is gone, 404 if nothing else is said. */
  goneStatus?: number;
  /** Begun elsewhere, without a token. */
  earlier?: { eventId: number; fate: Fate };
  /** What a look-up tells of the earlier payment; nothing when it doesn't find it. */
  finds?: 'addresses' | 'reference' | 'existence';
}

export const EVENT_GONE = 'This event is no longer available.';

/** Trusts its phones: until a seat is paid, it opens a second payment for it if one asks. */
export class ScriptedPayments {
  readonly payments: Payment[] = [];
  /** What must never happen. */
  readonly doubles: string[] = [];
  private readonly script: Script;
  private readonly now: () => number;
  private begun = 0;
  private readonly prices = new Map<number, number>();
  private isRefusing: boolean;
  private isGone: boolean;

  constructor(script: Script, now: () => number) {
    this.script = script;
    this.now = now;
    this.isRefusing = script.refusal !== undefined;
    this.isGone = script.eventGoes === 'before';
    if (script.earlier) this.begin({ ...script.earlier, token: null, isWeb: false, status: 'open', terms: '' });
  }

  /** Whether money went, or may still go, to a seat. */
  private isTaken = ({ status }: Payment): boolean => status !== 'declined';

  private begin(payment: Omit<Payment, 'reference' | 'settlesAt'>): Payment {
    const isSecond = this.payments.some((other) => other.eventId === payment.eventId && this.isTaken(this.seen(other)));
    if (isSecond) this.doubles.push(`a second payment for event ${payment.eventId}`);
    const reference = `MEET-${this.payments.length + 1}`;
    const begun = { ...payment, reference, settlesAt: this.now() + 40_000 };
    this.payments.push(begun);
    return begun;
  }

  /** The gateway settles an open payment after a while; what it never hears of is given up. */
  private seen(payment: Payment): Payment {
    if (payment.status === 'open' && this.now() >= payment.settlesAt) payment.status = payment.fate;
    if (payment.status === 'heard' && this.now() >= payment.settlesAt + 600_000) payment.status = 'declined';
    return payment;
  }

  private addresses({ reference, isWeb }: Payment): Partial<MeetPaymentResponse> {
    const at = (page: string) => `https://pay.gateway.test/${page}/${reference}`;
    return { reference, poll_url: at('poll'), redirect_url: isWeb ? at('page') : null };
  }

  private answer = (fields: object): MeetPaymentResponse => withSafeMeetPaynowUrls(readMeetPayment(fields));

  initiate(eventId: number, request: MeetPaymentRequest): MeetPaymentResponse {
    const { recoveryToken: token, method, expectedAmount } = request;
    const terms = JSON.stringify({ eventId, ...request });
    const known = this.payments.find((payment) => payment.token === token);
    if (known) {
      if (known.terms !== terms) this.doubles.push(`${terms} for ${known.terms}`);
      if (known.status === 'heard') {
        known.status = 'open';
        known.settlesAt = this.now() + 40_000;
      }
      return this.answer(this.addresses(this.seen(known)));
    }
    this.isGone ||= this.script.eventGoes === 'atStart';
    this.requireEvent();
    const elsewhere = this.payments.find((payment) => payment.token === null && this.seen(payment).status === 'open');
    if (elsewhere) {
      const detail = { reconcile_reference_only: true, reference: elsewhere.reference, payment_type: 'event_ticket' };
      throw new MeetApiError('Another payment is being checked.', 409, { detail });
    }
    if (this.hasSeat(eventId)) throw new MeetApiError('You have a ticket already.', 409);
    const { fates, hearsOnly, newPrice, refusal } = this.script;
    if (this.isRefusing) {
      this.isRefusing = false;
      throw new MeetApiError(refusal ?? '', 422);
    }
    const price = this.prices.get(eventId) ?? expectedAmount + (newPrice ? 2 : 0);
    this.prices.set(eventId, price);
    if (expectedAmount !== price) {
      return this.answer({ status: newPrice ?? 'preflight_rejected', retry_allowed: true, amount: price });
    }
    const fate = fates[Math.min(this.begun, fates.length - 1)] ?? 'paid';
    const status = hearsOnly && this.begun === 0 ? 'heard' : 'open';
    this.begun += 1;
    const payment = this.begin({ token, eventId, isWeb: method === 'web', fate, status, terms });
    // Who began keeps the price.
    if (status === 'heard') this.prices.set(eventId, price + 1);
    return this.answer(status === 'heard' ? { status: 'created' } : this.addresses(payment));
  }

  reconcile(reference: string | null, token: string | null): MeetPaymentResponse {
    const known = this.payments.find((one) => (token ? one.token === token : one.reference === reference));
    if (!known) return this.answer({ retry_allowed: true });
    const { status } = this.seen(known);
    if (status === 'heard') return this.answer({ status: 'created', retry_same_request_allowed: true });
    const told: Partial<MeetPaymentResponse> = { payment_type: 'event_ticket', ...this.addresses(known) };
    const words = { open: 'pending', paid: 'paid', paidWithoutTicket: 'refund_required', declined: 'cancelled' };
    // What was named once needn't be named again.
    if (status === 'open') delete told.reference;
    return this.answer({ ...told, status: words[status], retry_allowed: status === 'declined' });
  }

  verify(pollUrl: string): MeetPaymentResponse {
    const known = this.payments.find(({ reference }) => pollUrl.endsWith(reference));
    if (!known || this.script.isUnverifiable) throw new MeetApiError('There is no such payment.', 404);
    const { status, settlesAt } = this.seen(known);
    if (status === 'paid') return this.answer({ paid: true, status: 'confirmed' });
    if (status === 'paidWithoutTicket') return this.answer({ paid: true, status: 'paid' });
    // The gateway's first word is not its last.
    const isInDoubt = status === 'open' && settlesAt - this.now() < 20_000;
    return this.answer({ status: status === 'declined' || isInDoubt ? 'cancelled' : 'sent' });
  }

  recover(eventId: number): MeetPaymentResponse {
    const { finds } = this.script;
    const isFound = (payment: Payment): boolean =>
      payment.eventId === eventId && (payment.token !== null || finds !== undefined);
    const known = this.payments.find(
      (one) => isFound(one) && ['open', 'paidWithoutTicket'].includes(this.seen(one).status),
    );
    if (!known) this.requireEvent();
    if (!known) return this.answer({ found: false });
    if (known.status === 'open' && (known.token || finds === 'addresses')) {
      return this.answer({ found: true, ...this.addresses(known) });
    }
    const reference = finds === 'existence' ? null : known.reference;
    return this.answer({ found: true, reference, amount: 3, reconciliation_required: true });
  }

  /** As the event's page shows it. */
  priceLabel = (eventId: number): string => `USD ${(this.prices.get(eventId) ?? 5).toFixed(2)}`;

  /** A payment that was begun with a token went through, or still may. */
  hasPayment = (eventId: number): boolean =>
    this.payments.some((one) => one.eventId === eventId && one.token !== null && this.isTaken(this.seen(one)));

  hasSeat = (eventId: number): boolean =>
    this.payments.some((payment) => payment.eventId === eventId && this.seen(payment).status === 'paid');

  private requireEvent(): void {
    if (this.isGone) throw new MeetApiError(EVENT_GONE, this.script.goneStatus ?? 404);
  }

  event(eventId: number): MeetEvent {
    this.requireEvent();
    const registration = this.hasSeat(eventId) ? { status: 'confirmed' } : null;
    return { id: eventId, title: 'Jazz', registration } as MeetEvent;
  }
}
