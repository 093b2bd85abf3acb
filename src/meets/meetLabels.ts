import { decodeHtmlEntities } from '../services/htmlEntities';
import { readServiceTime } from '../services/serviceTime';
import { phoneFormat } from '../ui/timeFormats';
import type { HostedMeetup } from './hosting/meetupsApi';
import type { MeetEvent } from './meetEvent';

export const meetHostName = ({ host }: Pick<MeetEvent, 'host'>): string => decodeHtmlEntities(host?.name) || 'a member';

/** 02:30 PM, in the phone's own way of writing it. */
export const formatClock = phoneFormat({ hour: '2-digit', minute: '2-digit' });

const TO_BE_ANNOUNCED = 'Date to be announced';

const shortStart = phoneFormat({
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
});
const longDay = phoneFormat({ weekday: 'long', month: 'long', day: 'numeric' });
const shortClock = phoneFormat({ hour: 'numeric', minute: '2-digit' });

/** Sat, Jan 3, 02:30 PM, in the phone's own way of writing it. */
export function formatMeetDate({ starts_at }: MeetEvent): string {
  const start = readServiceTime(starts_at);
  return start ? shortStart(start) : TO_BE_ANNOUNCED;
}

/** Saturday, January 3 · 2:30 PM–5:00 PM */
export function formatMeetTimeRange({ starts_at, ends_at }: MeetEvent): string {
  const start = readServiceTime(starts_at);
  if (!start) return TO_BE_ANNOUNCED;
  const end = readServiceTime(ends_at);
  return end
    ? `${longDay(start)} · ${shortClock(start)}–${shortClock(end)}`
    : `${longDay(start)} at ${shortClock(start)}`;
}

export function formatMeetPrice({ viewer_quote }: MeetEvent): string {
  const label = viewer_quote?.label?.trim();
  if (label) return label;
  const cents = Number(viewer_quote?.price_cents ?? Number.NaN);
  if (!Number.isFinite(cents)) return 'Price at checkout';
  return cents <= 0 ? 'Free' : `${viewer_quote?.currency || 'USD'} ${(cents / 100).toFixed(2)}`;
}

const REGISTRATION_LABELS = new Map([
  ['confirmed', 'Going'],
  ['checked_in', 'Checked in'],
  ['payment_pending', 'Payment pending'],
  ['waitlisted', 'On waitlist'],
  ['cancelled', 'Cancelled'],
  ['cancellation_pending', 'Checking cancellation'],
  ['expired', 'Expired'],
  ['payment_failed', 'Payment not completed'],
  ['refund_required', 'Under review'],
  ['refunded', 'Refunded'],
]);

/** Empty without a status. */
export function meetRegistrationLabel(status: string | null | undefined): string {
  const word = (status ?? '').trim().toLowerCase();
  return REGISTRATION_LABELS.get(word) ?? word.replaceAll('_', ' ');
}

const BLOCK_REASONS = new Map([
  ['verification_required', 'Verify your profile before booking an event.'],
  ['profile_inactive', 'Complete and activate your profile before booking an event.'],
  ['date_of_birth_required', 'Add your date of birth before booking an event.'],
  ['under_18', 'Livoza Meets is available to members aged 18 or older.'],
  ['account_inactive', 'Your account must be active before booking an event.'],
  ['invitation_required', 'This event is invitation-only.'],
  ['sold_out', 'This event is currently full.'],
  ['registration_closed', 'Registration for this event is closed.'],
  ['registration_not_open', 'Registration for this event has not opened yet.'],
]);

export function meetBlockReason(code: string | null | undefined): string {
  const told = (code ?? '').trim();
  return BLOCK_REASONS.get(told.toLowerCase().replace(/\s+/g, '_')) ?? told;
}

const HOSTED_LABELS = {
  waiting: 'Waiting for our team',
  live: 'Listed',
  not_approved: 'Not listed',
  taken_down: 'Taken down',
  cancelled: 'Cancelled',
  over: 'Over',
};

export const hostedMeetupStateLabel = (state: HostedMeetup['state']): string => HOSTED_LABELS[state];
