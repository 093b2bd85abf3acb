import {
  decimal,
  flag,
  listOrEmpty,
  number,
  numberOrNull,
  oneOf,
  or,
  recordOf,
  text,
  textOrEmpty,
  textOrNull,
} from '../services/requests/replyShapes';
import type { MeetEvent } from './meetEvent';

const plain = (status: string | null | undefined) => textOrEmpty(status).trim().toLowerCase();

/** A place that ran out, or was never paid, reads as no place. */
export const isVisibleMeetRegistrationStatus = (status: string | null | undefined): boolean =>
  !['expired', 'payment_failed'].includes(plain(status));

export const meetEventWithVisibleRegistration = (event: MeetEvent): MeetEvent =>
  event.registration && !isVisibleMeetRegistrationStatus(event.registration.status)
    ? { ...event, registration: null }
    : event;

export const isVisibleMyMeetEvent = ({ registration }: MeetEvent): boolean =>
  Boolean(registration) && isVisibleMeetRegistrationStatus(registration?.status);

/** The member's place is confirmed. */
export const isSeatConfirmed = ({ registration }: MeetEvent): boolean =>
  ['confirmed', 'checked_in'].includes(plain(registration?.status));

/** The member's place is theirs no more; a paid one may still have its money to come. */
export const isSeatGivenUp = ({ registration }: MeetEvent): boolean =>
  ['cancelled', 'refund_required', 'refunded'].includes(plain(registration?.status));

/** An event can do without anything but its id and its title; one without these is no event. */
const meetEvent = recordOf(
  {
    id: number,
    title: text,
    city: textOrEmpty,
    starts_at: textOrEmpty,
    status: textOrEmpty,
    seats_remaining: or(number, 0),
    is_member_meetup: Boolean,
    is_host: Boolean,
    allowed_actions: listOrEmpty(text),
  },
  {
    description: textOrNull,
    summary: textOrNull,
    ends_at: textOrNull,
    public_location: textOrNull,
    venue_name: textOrNull,
    venue_address: textOrNull,
    latitude: numberOrNull,
    longitude: numberOrNull,
    cover_image_url: textOrNull,
    viewer_quote: or(recordOf({}, { label: textOrNull, price_cents: or(decimal, null), currency: textOrNull }), null),
    registration: or(recordOf({}, { status: textOrNull, ticket_available: flag, waitlist_type: textOrNull }), null),
    block_reason: textOrNull,
    host: or(recordOf({ user_id: number, name: textOrEmpty, is_verified: Boolean }), null),
    group_chat: or(oneOf('open', 'verify'), null),
    group_chat_enabled: flag,
  },
);

export function readMeetEvent(value: unknown): MeetEvent | undefined {
  const event = meetEvent(value);
  return event && meetEventWithVisibleRegistration(event);
}
