import { listed, number, recordOf, recordOrEmpty, text, textOrEmpty } from '../services/requests/replyShapes';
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

const named = recordOf({ id: number, title: text });

/** An event can do without anything but its id and its title; one without these is no event. */
export function readMeetEvent(value: unknown): MeetEvent | undefined {
  const event = named(value);
  if (!event) return undefined;
  const { city, starts_at, status, seats_remaining, is_member_meetup, is_host, allowed_actions } = recordOrEmpty(value);
  return meetEventWithVisibleRegistration({
    ...event,
    city: textOrEmpty(city),
    starts_at: textOrEmpty(starts_at),
    status: textOrEmpty(status),
    seats_remaining: number(seats_remaining) ?? 0,
    is_member_meetup: Boolean(is_member_meetup),
    is_host: Boolean(is_host),
    allowed_actions: listed(allowed_actions).filter((action) => typeof action === 'string'),
  });
}
