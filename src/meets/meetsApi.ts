import { ApiError } from '../services/apiErrors';
import {
  anything,
  flag,
  listOrEmpty,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  recordOf,
  recordOrEmpty,
  text,
  textOrEmpty,
  textOrNull,
} from '../services/replyShapes';
import { type AuthFetchInit, authFetch } from '../services/requestRoad';
import { queryOf, readReply } from '../services/serviceCalls';
import { isJsonRecord } from '../services/session';
import type { MeetEvent } from './meetEvent';
import { isVisibleMyMeetEvent, readMeetEvent } from './meetEventRules';
import {
  isUsableMeetPaynowUrl,
  type MeetPaymentRequest,
  type MeetPaymentResponse,
  readMeetPayment,
  withSafeMeetPaynowUrls,
} from './payment';

/** The service refused a call about events. The message can be shown as it stands. */
export class MeetApiError extends ApiError {
  override readonly name = 'MeetApiError';
  /** The refusal's body; null when it had none to read. */
  readonly payload: unknown;

  constructor(message: string, status: number, payload: unknown = null) {
    super(message, status);
    this.payload = payload;
  }
}

function responseError(status: number, body: unknown, fallback: string): MeetApiError {
  const { detail, message } = recordOrEmpty(body);
  const words = (value: unknown) => textOrEmpty(value).trim();
  const field = (value: unknown, name: string) => words(recordOrEmpty(value)[name]);
  const told = Array.isArray(detail)
    ? detail
        .map((entry) => field(entry, 'msg'))
        .filter(Boolean)
        .join(' ')
    : isJsonRecord(detail) && (typeof detail.msg === 'string' || typeof detail.message === 'string')
      ? words(detail.msg ?? detail.message)
      : words(detail) || words(message);
  return new MeetApiError(told || fallback, status, isJsonRecord(body) ? body : null);
}

interface MeetCall<Reply> {
  /** The account for which the screen works: another one's sign-in refuses the call. */
  owner: string;
  method?: 'POST' | 'DELETE';
  body?: object;
  timeoutMs?: number;
  fallback: string;
  read: Reader<Reply>;
}

async function readJson<Reply>(path: string, call: MeetCall<Reply>): Promise<Reply> {
  const request: AuthFetchInit = { method: call.method ?? 'GET', accountScope: call.owner, timeoutMs: call.timeoutMs };
  if (call.body) request.body = JSON.stringify(call.body);
  const response = await authFetch(path, request);
  const body: unknown = await response.json().catch(() => undefined);
  if (!response.ok) throw responseError(response.status, body, call.fallback);
  return readReply(body, call.read, call.fallback);
}

const eventList: Reader<MeetEvent[]> = (reply) =>
  listOrEmpty(readMeetEvent)(Array.isArray(reply) ? reply : recordOrEmpty(reply).events);

export const fetchMeetEvents = (owner: string): Promise<MeetEvent[]> =>
  readJson('/events', { owner, read: eventList, fallback: 'Could not load upcoming events.' });

export async function fetchMyMeetEvents(owner: string): Promise<MeetEvent[]> {
  const events = await readJson('/events/mine', { owner, read: eventList, fallback: 'Could not load your events.' });
  return events.filter(isVisibleMyMeetEvent);
}

export const fetchMeetEvent = (eventId: number, owner: string): Promise<MeetEvent> =>
  readJson(`/events/${eventId}`, { owner, read: readMeetEvent, fallback: 'Could not open this event.' });

export type MeetRegistrationAction = 'claim' | 'event_waitlist';

export const updateMeetRegistration = (
  eventId: number,
  action: MeetRegistrationAction,
  owner: string,
): Promise<{ event: MeetEvent }> =>
  readJson(`/events/${eventId}/registrations`, {
    owner,
    method: 'POST',
    body: { action },
    read: recordOf({ event: readMeetEvent }),
    fallback: 'Could not update your event reservation.',
  });

export const cancelMeetRegistration = (eventId: number, owner: string): Promise<{ status: string }> =>
  readJson(`/events/${eventId}/registration`, {
    owner,
    method: 'DELETE',
    read: recordOf({ status: text }),
    fallback: 'Could not cancel this event reservation.',
  });

const PAYMENT_TIMEOUT_MS = 30_000;

const safePayment = (reply: unknown): MeetPaymentResponse => withSafeMeetPaynowUrls(readMeetPayment(reply));

export const recoverMeetPayment = (eventId: number, owner: string): Promise<MeetPaymentResponse> =>
  readJson(`/events/${eventId}/paynow/recover`, {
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
  readJson(`/events/${eventId}/paynow/initiate`, {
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
  readJson('/subscriptions/paynow/reconcile', {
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
  return readJson('/events/paynow/verify', {
    owner,
    method: 'POST',
    body: { poll_url: pollUrl },
    timeoutMs: PAYMENT_TIMEOUT_MS,
    read: readMeetPayment,
    fallback: 'Could not verify this event payment.',
  });
}

const meetTicket = recordOf({
  /** Drawn as it came. */
  qr_payload: text,
  expires_at: textOrNull,
  registration_id: or(number, null),
});

export type MeetTicket = Read<typeof meetTicket>;

export const fetchMeetTicket = (eventId: number, owner: string): Promise<MeetTicket> =>
  readJson(`/events/${eventId}/ticket`, { owner, read: meetTicket, fallback: 'Could not open this ticket.' });

/** One page of a long list; the cursor leads to the next one, and is null at the end. */
const pageOf = <Item>(item: Reader<Item>) => recordOf({ items: listOrEmpty(item), next_cursor: textOrNull });

const meetConversation = recordOf({
  id: number,
  kind: text,
  event: or(recordOf({ id: number, title: or(text, '') }), null),
  participant_count: or(number, 0),
});

export interface EventGroupChat {
  id: number;
  title: string;
  participantCount: number;
}

const CONVERSATION_PAGES = 5;
const PAGE_SIZE = 50;

/** Null: no such chat is open to the member. */
export async function findEventGroupChat(eventId: number, owner: string): Promise<EventGroupChat | null> {
  let cursor: string | null = null;
  for (let page = 0; page < CONVERSATION_PAGES; page += 1) {
    const { items, next_cursor }: { items: Read<typeof meetConversation>[]; next_cursor: string | null } =
      await readJson(`/events/conversations${queryOf({ limit: PAGE_SIZE, cursor })}`, {
        owner,
        read: pageOf(meetConversation),
        fallback: 'Could not open the group chat.',
      });
    const chat = items.find(({ kind, event }) => kind === 'group' && event?.id === eventId);
    if (chat?.event) return { id: chat.id, title: chat.event.title, participantCount: chat.participant_count };
    if (!next_cursor) return null;
    cursor = next_cursor;
  }
  return null;
}

const meetChatMessage = recordOf({
  id: number,
  conversation_id: number,
  sender: recordOf({
    user_id: number,
    display_name: or(text, ''),
    photo_url: textOrNull,
    is_verified: or(flag, false),
  }),
  body: text,
  /** Chosen by the phone that sent it. */
  client_id: or(text, ''),
  created_at: or(text, ''),
  is_mine: or(flag, false),
});

export type MeetChatMessage = Read<typeof meetChatMessage>;

export interface MeetChatPage {
  items: MeetChatMessage[];
  next_cursor: string | null;
}

/** The newest messages, or those before the cursor. */
export const fetchMeetChatMessages = (
  conversationId: number,
  owner: string,
  cursor: string | null = null,
): Promise<MeetChatPage> =>
  readJson(`/events/conversations/${conversationId}/messages${queryOf({ limit: PAGE_SIZE, before: cursor })}`, {
    owner,
    read: pageOf(meetChatMessage),
    fallback: 'Could not load the group chat.',
  });

export const sendMeetChatMessage = (
  conversationId: number,
  body: string,
  clientId: string,
  owner: string,
): Promise<MeetChatMessage> =>
  readJson(`/events/conversations/${conversationId}/messages`, {
    owner,
    method: 'POST',
    body: { body, client_id: clientId },
    read: meetChatMessage,
    fallback: "Your message didn't send. Try again.",
  });

/** What a suggested meetup must keep to. */
export const DEFAULT_MEETUP_LIMITS = {
  min_people: 3,
  max_people: 20,
  overnight_min_people: 4,
  min_lead_hours: 3,
  max_lead_days: 60,
  max_days: 3,
  title_max: 80,
  description_max: 1000,
};

export type MeetupLimits = typeof DEFAULT_MEETUP_LIMITS;

const meetupLimits = (value: unknown): MeetupLimits => {
  const told = recordOrEmpty(value);
  const limits = { ...DEFAULT_MEETUP_LIMITS };
  for (const name of Object.keys(limits) as (keyof MeetupLimits)[]) limits[name] = number(told[name]) ?? limits[name];
  return limits;
};

const hostedState = oneOf('waiting', 'live', 'not_approved', 'taken_down', 'cancelled', 'over');

const hostedMeetup = recordOf({
  id: number,
  title: text,
  starts_at: or(text, ''),
  state: or(hostedState, 'over'),
  joined: or(number, 0),
  capacity: or(number, 0),
  /** Of staff, for what became of it. */
  reason: textOrNull,
  can_cancel: or(flag, false),
});

export type HostedMeetup = Read<typeof hostedMeetup>;

const myMeetupsState = recordOf({
  /** Whether members can host at all. */
  enabled: or(flag, false),
  can_suggest: or(flag, false),
  limits: meetupLimits,
  blocked_code: textOrNull,
  blocked_message: textOrNull,
  meetups: listOrEmpty(hostedMeetup),
});

export type MyMeetupsState = Read<typeof myMeetupsState>;

export const fetchMyMeetups = (owner: string): Promise<MyMeetupsState> =>
  readJson('/events/meetups/mine', { owner, read: myMeetupsState, fallback: 'Could not load your meetups.' });

export interface MeetupSuggestion {
  title: string;
  description: string;
  city: string;
  place: string;
  starts_at: string;
  ends_at: string;
  capacity: number;
}

/** For replies that hold nothing of use, or nothing at all. */
const nothing: Reader<unknown> = (reply) => anything(reply) ?? null;

export async function suggestMeetup(suggestion: MeetupSuggestion, owner: string): Promise<void> {
  const fallback = "Your meetup didn't send. Try again.";
  await readJson('/events/meetups', { owner, method: 'POST', body: suggestion, read: nothing, fallback });
}

export async function cancelMyMeetup(meetupId: number, owner: string): Promise<void> {
  const fallback = 'Could not cancel the meetup. Try again.';
  await readJson(`/events/meetups/${meetupId}/cancel`, { owner, method: 'POST', read: nothing, fallback });
}
