import { readServiceTime } from '../../services/serviceTime';
import { phoneFormat } from '../../ui/timeFormats';
import type { HostedMeetup } from '../hosting/meetupsApi';
import type { MeetEvent } from '../meetEvent';
import { isVisibleMeetRegistrationStatus } from '../meetEventRules';
import { hostedMeetupStateLabel, meetHostName, meetRegistrationLabel } from '../meetLabels';

const shortMonth = phoneFormat({ month: 'short' });
const shortDate = phoneFormat({ weekday: 'short', day: 'numeric', month: 'short' });

/** 7 over MAR, on the event's cover. */
export function meetDateBadge({ starts_at }: Pick<MeetEvent, 'starts_at'>): { day: string; month: string } {
  const start = readServiceTime(starts_at);
  return start ? { day: String(start.getDate()), month: shortMonth(start).toUpperCase() } : { day: '--', month: 'TBA' };
}

/** What the member may hope for: a place, the waitlist, or nothing any more. */
export function meetAvailability(
  { status, ends_at, seats_remaining }: Pick<MeetEvent, 'status' | 'ends_at' | 'seats_remaining'>,
  now: number,
): string {
  if (status && status !== 'published') return status.replaceAll('_', ' ');
  const end = readServiceTime(ends_at);
  if (end && end.getTime() <= now) return 'Past event';
  return seats_remaining > 0 ? `${seats_remaining} left` : 'Waitlist';
}

/** Null for the service's own events. */
export function meetHostLine(event: MeetEvent): string | null {
  if (!event.is_member_meetup) return null;
  return event.is_host ? "You're hosting" : `Hosted by ${meetHostName(event)}`;
}

export type MeetTone = 'danger' | 'warning' | 'success';

const TONES = new Map<string, MeetTone>([
  ['payment_failed', 'danger'],
  ['cancelled', 'danger'],
  ['expired', 'danger'],
  ['refunded', 'danger'],
  ['payment_pending', 'warning'],
  ['waitlisted', 'warning'],
  ['refund_required', 'warning'],
]);

const meetRegistrationTone = (status: string | null | undefined): MeetTone =>
  TONES.get((status ?? '').trim().toLowerCase()) ?? 'success';

/** The member's own place, in a word; null where there is nothing to say. */
export function meetPlaceChip({ registration }: Pick<MeetEvent, 'registration'>) {
  if (!registration || !isVisibleMeetRegistrationStatus(registration.status)) return null;
  const label = meetRegistrationLabel(registration.status);
  return label ? { label, tone: meetRegistrationTone(registration.status) } : null;
}

/** Each city once, in the order of the list. */
export const meetCities = (events: readonly MeetEvent[]): string[] => [
  ...new Set(events.map(({ city }) => city).filter(Boolean)),
];

/** Sat, Mar 7 · Listed · 3 of 8 joined */
export function hostedMeetupLine({ starts_at, state, joined, capacity }: HostedMeetup): string {
  const start = readServiceTime(starts_at);
  return [
    start && shortDate(start),
    hostedMeetupStateLabel(state),
    state === 'live' && `${joined} of ${capacity} joined`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Whether the meetup has a page that members see. */
export const canOpenHostedMeetup = ({ state }: HostedMeetup): boolean => state === 'live' || state === 'over';
