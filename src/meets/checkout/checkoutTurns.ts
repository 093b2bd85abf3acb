import { randomId } from '../../device/randomId';
import { isNotTaken, isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { recordOrEmpty } from '../../services/requests/replyShapes';
import { isAccountUnavailableError } from '../../services/session/accountErrors';
import { isSeatConfirmed, isSeatGivenUp } from '../meetEventRules';
import { MeetApiError } from '../meetsRequest';
import type { Checkout, Live, Outlook, Turn } from './checkoutContext';
import {
  afterFailedStart,
  afterLookUp,
  afterReconciliation,
  afterReplay,
  afterStart,
  afterVerification,
  eventChanged,
  NOT_REPLAYABLE,
  NOT_SENT,
  normalizePaynowPhone,
  reconciling,
  refused,
  SEAT_CONFIRMED,
  unheard,
} from './checkoutRules';
import { adopt, follow, isOwnPayment, resume, termsOf } from './followedPayment';
import {
  isRetryableMeetPaymentError,
  type MeetPaymentResponse,
  type PaymentMethod,
  readMeetPayment,
  withSafeMeetPaynowUrls,
} from './payment';
import type { PaymentRecord } from './paymentRecord';
import { noteRefusal, tellDoubt } from './tellWhoLeft';

/** A refusal is an answer too: to ask again would never end. */
const orRefusal = <Answer>(work: Promise<Answer>): Promise<Answer | MeetApiError> =>
  work.catch((error: unknown) => {
    if (error instanceof MeetApiError && isRefusal(error)) return error;
    throw error;
  });

/** Whether a payment is under way already, as the phone or the service knows, or the member has the seat. */
export const lookUp: Turn = async (checkout, live) => {
  const { service, ticket, records } = checkout;
  const { eventId, owner } = ticket;
  if (!checkout.memory.isRecordRead) {
    // The service may know the payment by the record's token alone: what can't be read now is read by the next look-up.
    const record = await live(records.read(owner)).catch(() => undefined);
    checkout.memory.isRecordRead = record !== undefined;
    if (record) return resume(checkout, record);
  }
  const asked = [
    orRefusal(service.recoverMeetPayment(eventId, owner)),
    orRefusal(service.fetchMeetEvent(eventId, owner)),
  ] as const;
  // Both have ended before a next look-up begins.
  await live(Promise.allSettled(asked));
  const [payment, event] = await live(Promise.all(asked));
  const isGone = event instanceof MeetApiError;
  if (!isGone && isSeatConfirmed(event)) return SEAT_CONFIRMED;
  if (payment instanceof MeetApiError) return eventChanged(isGone ? event.detail : payment.detail);
  if (isGone && (!payment.found || payment.retry_allowed)) return eventChanged(event.detail);
  if (payment.found) follow(checkout, payment);
  return afterLookUp(payment);
};

export const verify: Turn = async (checkout, live) => {
  const { service, ticket, state, memory } = checkout;
  const { pollUrl } = memory;
  if (!pollUrl) return reconciling();
  try {
    const payment = await live(service.verifyMeetPayment(pollUrl, ticket.owner));
    return afterVerification(payment, state.getState().method);
  } catch (error) {
    if (!isRetryableMeetPaymentError(error)) return reconciling();
    const message = getErrorMessage(error) || "Connection paused. We'll keep checking.";
    return { step: state.getState().step, message, next: { task: 'verify', seconds: 6 } };
  }
};

export const reconcile: Turn = async (checkout, live) => {
  const { service, ticket, state, memory, startsUnderWay, refusals } = checkout;
  const { record } = memory;
  const { reference } = state.getState();
  const isKnownByReference = record && reference && termsOf(record).reconcileReferenceOnly;
  const token = record && !isKnownByReference ? record.recoveryToken : null;
  const isOwn = isOwnPayment(checkout);
  // It can be held up on the phone for long, also by a checkout that was left.
  const isStarting = record !== null && startsUnderWay.has(record.recoveryToken);
  const payment = await live(service.reconcileMeetPayment(reference, token, ticket.owner));

  const refusal = record ? refusals.get(record.recoveryToken) : undefined;
  const isInDoubt = isStarting || (record?.phase === 'PRE_INIT' && refusal === undefined);
  const isUnheard = payment.retry_allowed && !payment.reference && isInDoubt;
  if (isUnheard && (isStarting || !memory.isUnheard)) {
    memory.isUnheard = !isStarting;
    return unheard(isStarting);
  }
  // The service knows the payment after all, which may still go through.
  if (record && !payment.retry_allowed) refusals.delete(record.recoveryToken);
  follow(checkout, payment, { isAnswered: payment.reference !== '' });
  const { paymentType, replays, isEarlier } = memory;
  memory.isEarlier = false;
  const { method } = state.getState();
  // A payment that came to be was not refused.
  const why = payment.reference ? '' : (refusal?.why ?? '');
  const outlook = afterReconciliation({ payment, paymentType, isOwn, method, replays, refusal: why });
  if (outlook.step === 'confirmed' && isEarlier) {
    // The member may have got the seat long ago, and given it up since.
    const event = await live(service.fetchMeetEvent(ticket.eventId, ticket.owner).catch(() => null));
    return event && isSeatGivenUp(event) ? eventChanged() : outlook;
  }
  if (outlook.step !== 'retry_allowed') return outlook;
  // This payment is over, but the seat may have been paid for from another phone.
  const event = await live(orRefusal(service.fetchMeetEvent(ticket.eventId, ticket.owner)));
  if (event instanceof MeetApiError) return eventChanged(event.detail);
  return isSeatConfirmed(event) ? SEAT_CONFIRMED : outlook;
};

const METHODS: readonly PaymentMethod[] = ['ecocash', 'onemoney', 'web'];

/** Sends the start of the stored payment. Sent again it is the same to the last field, and so the same payment. */
async function sendStart(checkout: Checkout, live: Live, record: PaymentRecord): Promise<MeetPaymentResponse> {
  const { service, ticket, startsUnderWay, tellEventChange } = checkout;
  const { method, phone = '', amount } = record.requestMetadata;
  const request = {
    method: method as PaymentMethod,
    phone,
    recoveryToken: record.recoveryToken,
    expectedAmount: amount,
  };
  startsUnderWay.add(record.recoveryToken);
  const sent = service.initiateMeetPayment(ticket.eventId, request, ticket.owner);
  const end = () => {
    startsUnderWay.delete(record.recoveryToken);
    // Also when the member has left meanwhile: a place may be held for them now.
    tellEventChange(ticket.eventId, ticket.owner);
  };
  sent.then(end, end);
  noteFailure(checkout, record, sent);
  const payment = await live(sent);
  follow(checkout, payment);
  return payment;
}

/** What a refusal tells of the payment, also where it stands one level down. */
function refusedPayment(error: unknown): MeetPaymentResponse {
  const payload = recordOrEmpty(error instanceof MeetApiError ? error.payload : null);
  const payment = readMeetPayment({ ...payload, ...recordOrEmpty(payload.detail) });
  return withSafeMeetPaynowUrls({ ...payment, message: getErrorMessage(error) || "We couldn't start this payment." });
}

/** A payment whose record is stored only after the member has left is never sent. */
function noteUnsent(checkout: Checkout, { recoveryToken }: PaymentRecord, stored: Promise<void>): void {
  const { visit } = checkout.memory;
  const end = () => {
    if (checkout.memory.visit !== visit) noteRefusal(checkout, recoveryToken, NOT_SENT);
  };
  stored.then(end, end);
}

function noteFailure(checkout: Checkout, { recoveryToken }: PaymentRecord, sent: Promise<MeetPaymentResponse>): void {
  // What is sent again may be under way since the first time.
  const isFirst = checkout.memory.replays === 0;
  sent.then(
    (payment) => {
      if (payment.status && payment.retry_allowed) noteRefusal(checkout, recoveryToken, refused(payment).message);
    },
    (error) => {
      if (isAccountUnavailableError(error)) return;
      const payment = refusedPayment(error);
      const isUnderWay = !isFirst || payment.reconciliation_pending || payment.reconciliation_required;
      if (payment.retry_allowed || (isNotTaken(error) && !isUnderWay)) {
        noteRefusal(checkout, recoveryToken, payment.message);
        return;
      }
      void tellDoubt(checkout, recoveryToken);
      // The screen goes on checking, and may have to say later why nothing came of it.
      if (!isRetryableMeetPaymentError(error)) {
        checkout.refusals.set(recoveryToken, { why: payment.message, isTold: true });
      }
    },
  );
}

function failedStart(checkout: Checkout, error: unknown): Outlook {
  const payment = refusedPayment(error);
  const isAdopted = payment.reconcile_reference_only && payment.reference !== '';
  if (isAdopted) adopt(checkout, payment);
  // A refusal is an answer: the request is no longer on its way.
  const isAnswered = !isRetryableMeetPaymentError(error);
  follow(checkout, payment, { isAnswered });
  return afterFailedStart(payment, isAdopted ? 0 : checkout.memory.replays);
}

export const replay: Turn = async (checkout, live) => {
  const { ticket } = checkout;
  const { record } = checkout.memory;
  const { paymentType = '', eventId, method, phone } = record?.requestMetadata ?? {};
  const isForEvent = ['event', 'event_ticket'].includes(paymentType) && eventId === ticket.eventId;
  if (!record || !isForEvent || phone === undefined || !METHODS.some((known) => known === method)) {
    return NOT_REPLAYABLE;
  }
  checkout.memory.replays += 1;
  try {
    const payment = await sendStart(checkout, live, record);
    return afterReplay(payment, checkout.state.getState().method);
  } catch (error) {
    return failedStart(checkout, error);
  }
};

/** Starts a payment. Whatever fails in here has sent nothing, but for the last step. */
export const start: Turn = async (checkout, live) => {
  const { clock, records, ticket, state, memory } = checkout;
  const { method, phoneText } = state.getState();
  const { eventId, owner } = ticket;
  if (memory.quote === null) {
    throw new Error('Livoza could not verify this ticket price. Close checkout and reopen the event before paying.');
  }
  const phone = method === 'web' ? '' : normalizePaynowPhone(phoneText);
  const terms = { paymentType: 'event_ticket', eventId, method, phone, amount: memory.quote };
  const record: PaymentRecord = {
    version: 2,
    ownerKey: owner,
    recoveryToken: randomId().replaceAll('-', '').toLowerCase(),
    phase: 'PRE_INIT',
    mode: 'RECONCILING',
    startedAt: clock.now(),
    nextReconcileAt: null,
    reference: null,
    pollUrl: null,
    redirectUrl: null,
    redirectPresented: false,
    requestMetadata: terms,
    metadata: terms,
  };
  const stored = records.create(record);
  noteUnsent(checkout, record, stored);
  try {
    await live(stored);
  } catch (error) {
    // An earlier payment of this account comes first.
    const other = await live(records.read(owner));
    if (other) return resume(checkout, other);
    throw error;
  }
  memory.record = record;
  try {
    const payment = await sendStart(checkout, live, record);
    return afterStart(payment, state.getState().method);
  } catch (error) {
    return failedStart(checkout, error);
  }
};
