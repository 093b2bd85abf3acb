import { isJsonRecord } from '../services/jsonRecord';
import {
  listOrEmpty,
  or,
  type Read,
  type Reader,
  recordOf,
  recordOrEmpty,
  text,
  textOrNull,
  textOrNumber,
} from '../services/requests/replyShapes';
import {
  isUsableMeetPaynowUrl,
  type MeetPaymentRequest,
  type MeetPaymentResponse,
  readMeetPayment,
  withSafeMeetPaynowUrls,
} from './checkout/payment';
import type { MeetEvent } from './meetEvent';
import { isVisibleMyMeetEvent, readMeetEvent } from './meetEventRules';
import { askAboutMeets, MeetApiError } from './meetsRequest';

/** A reply that can't be read is no empty list: it would empty what the phone has saved. */
const eventList: Reader<MeetEvent[]> = (reply) =>
  reply === undefined
    ? undefined
    : listOrEmpty(readMeetEvent)(Array.isArray(reply) ? reply : recordOrEmpty(reply).events);

export const fetchMeetEvents = (owner: string): Promise<MeetEvent[]> =>
  askAboutMeets('/events', { owner, read: eventList, fallback: 'Could not load upcoming events.' });

export async function fetchMyMeetEvents(owner: string): Promise<MeetEvent[]> {
  const events = await askAboutMeets('/events/mine', {
    owner,
    read: eventList,
    fallback: 'Could not load your events.',
  });
  return events.filter(isVisibleMyMeetEvent);
}

export const fetchMeetEvent = (eventId: number, owner: string): Promise<MeetEvent> =>
  askAboutMeets(`/events/${eventId}`, { owner, read: readMeetEvent, fallback: 'Could not open this event.' });

export type MeetRegistrationAction = 'claim' | 'event_waitlist';

export const updateMeetRegistration = (
  eventId: number,
  action: MeetRegistrationAction,
  owner: string,
): Promise<{ event: MeetEvent }> =>
  askAboutMeets(`/events/${eventId}/registrations`, {
    owner,
    method: 'POST',
    body: { action },
    read: recordOf({ event: readMeetEvent }),
    fallback: 'Could not update your event reservation.',
  });

export const cancelMeetRegistration = (eventId: number, owner: string): Promise<{ status: string }> =>
  askAboutMeets(`/events/${eventId}/registration`, {
    owner,
    method: 'DELETE',
    read: recordOf({ status: text }),
    fallback: 'Could not cancel this event reservation.',
  });

const PAYMENT_TIMEOUT_MS = 30_000;

/** What is no record, such as a proxy's page, says nothing of a payment: least of all that there is none. */
const payment: Reader<MeetPaymentResponse> = (reply) => (isJsonRecord(reply) ? readMeetPayment(reply) : undefined);

const safePayment: Reader<MeetPaymentResponse> = (reply) => {
  const told = payment(reply);
  return told && withSafeMeetPaynowUrls(told);
};

export const recoverMeetPayment = (eventId: number, owner: string): Promise<MeetPaymentResponse> =>
  askAboutMeets(`/events/${eventId}/paynow/recover`, {
    owner,
    method: 'POST',
    body: {},
    read: safePayment,
    fallback: 'Could not resume this event payment.',
  });

export const initiateMeetPayment = (
  eventId: number,
  { method, phone, recoveryToken, expectedAmount }: MeetPaymentRequest,
  owner: string,
): Promise<MeetPaymentResponse> =>
  askAboutMeets(`/events/${eventId}/paynow/initiate`, {
    owner,
    method: 'POST',
    body: {
      method,
      phone: method === 'web' ? '' : phone.trim(),
      use_saved_phone: false,
      recovery_token: recoveryToken,
      expected_amount: expectedAmount,
    },
    timeoutMs: PAYMENT_TIMEOUT_MS,
    read: safePayment,
    fallback: 'Could not start this event payment.',
  });

export const reconcileMeetPayment = (
  reference: string | null,
  recoveryToken: string | null,
  owner: string,
): Promise<MeetPaymentResponse> =>
  askAboutMeets('/subscriptions/paynow/reconcile', {
    owner,
    method: 'POST',
    body: { reference: reference || null, recovery_token: recoveryToken || null },
    timeoutMs: PAYMENT_TIMEOUT_MS,
    read: safePayment,
    fallback: 'Could not check this event payment yet.',
  });

export async function verifyMeetPayment(pollUrl: string, owner: string): Promise<MeetPaymentResponse> {
  if (!isUsableMeetPaynowUrl(pollUrl)) {
    const words = 'Livoza could not safely verify this payment. Do not retry it; contact Livoza Support.';
    throw new MeetApiError(words, 409);
  }
  return askAboutMeets('/events/paynow/verify', {
    owner,
    method: 'POST',
    body: { poll_url: pollUrl },
    timeoutMs: PAYMENT_TIMEOUT_MS,
    read: payment,
    fallback: 'Could not verify this event payment.',
  });
}

const meetTicket = recordOf({
  /** Drawn as it came. */
  qr_payload: text,
  expires_at: textOrNull,
  registration_id: or(textOrNumber, null),
});

export type MeetTicket = Read<typeof meetTicket>;

export const fetchMeetTicket = (eventId: number, owner: string): Promise<MeetTicket> =>
  askAboutMeets(`/events/${eventId}/ticket`, { owner, read: meetTicket, fallback: 'Could not open this ticket.' });
