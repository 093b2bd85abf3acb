import { readServiceTime } from '../../services/serviceTime';
import type { MeetEvent } from '../meetEvent';
import { isSeatConfirmed, isSeatGivenUp } from '../meetEventRules';
import {
  formatMeetPrice,
  formatMeetTimeRange,
  meetBlockReason,
  meetHostName,
  meetRegistrationLabel,
} from '../meetLabels';
import type { MeetRegistrationAction } from '../meetsApi';

/** What the member can do next; the first one is what the page is for. */
export type MeetStep =
  | { name: MeetRegistrationAction; label: string }
  | { name: 'pay'; label: string; priceLabel: string }
  | { name: 'cancel'; label: string }
  | { name: 'cancelMeetup'; label: string };

interface Venue {
  title: string;
  text: string;
  /** What a map finds it by; null while the venue is kept from the member. */
  search: string | null;
}

/** All that the page of an event says. */
export interface MeetEventView {
  /** Said before all else, when nobody is to come; null while the event stands. */
  off: string | null;
  host: string;
  place: string;
  time: string;
  /** Null, like the venue, where there is nothing to come for. */
  ticket: string | null;
  aboutTitle: string;
  about: string;
  venue: Venue | null;
  status: string;
  chat: 'open' | 'verify' | null;
  hasTicket: boolean;
  isOnBalanceList: boolean;
  blockReason: string;
  canVerify: boolean;
  steps: MeetStep[];
  safety: string;
  /** Whom a report is about; null where there is nobody to report. */
  reportedHost: number | null;
}

const joined = (parts: readonly (string | null | undefined)[], separator: string): string =>
  parts
    .map((part) => part?.trim())
    .filter(Boolean)
    .join(separator);

const publicPlace = ({ public_location, city }: MeetEvent): string =>
  public_location?.trim() || city.trim() || 'Location to be announced';

export const meetShareText = (event: MeetEvent): string =>
  [event.title, formatMeetTimeRange(event), publicPlace(event), 'Livoza Meets'].join('\n');

export function viewMeetEvent(event: MeetEvent): MeetEventView {
  const { is_member_meetup: isMeetup, is_host: isHost, host, registration, seats_remaining: seats } = event;
  const hasSeat = isSeatConfirmed(event);
  const off = offWords(event);
  const status = isHost ? "You're hosting" : capitalised(meetRegistrationLabel(registration?.status));
  return {
    off,
    host: isMeetup ? `Hosted by ${meetHostName(event)}${host?.is_verified ? ' · Verified' : ''}` : 'Hosted by Livoza',
    place: publicPlace(event),
    // A line may end before the times of day, never within them.
    time: formatMeetTimeRange(event)
      .replace(/(\d) (?=\D{2,4}(–|$))/g, '$1\u00a0')
      .replace('–', '–\u2060'),
    ticket: off ? null : `${formatMeetPrice(event)} · ${seats > 0 ? `${seats} places left` : 'Waitlist available'}`,
    aboutTitle: isMeetup ? "What you'll do" : 'The experience',
    about:
      event.description?.trim() ||
      event.summary?.trim() ||
      'Join the Livoza community for a thoughtfully hosted in-person experience.',
    venue: off ? null : viewVenue(event, hasSeat),
    // Of a place at what is off, only what becomes of the money counts.
    status: off && !isSeatGivenUp(event) ? '' : status,
    chat: chatOf(event, hasSeat),
    hasTicket: hasSeat && !off && !isMeetup && (registration?.ticket_available ?? true),
    isOnBalanceList: !off && registration?.waitlist_type === 'gender_balance',
    blockReason: off ? '' : meetBlockReason(event.block_reason),
    canVerify: event.block_reason === 'verification_required',
    steps: stepsOf(event),
    safety: isMeetup
      ? "Hosted by a member, not by Livoza. Meet somewhere public, tell someone you trust where you're going, and leave if you feel unsafe."
      : 'Livoza staff host and moderate every event.',
    reportedHost: isMeetup && !isHost ? (host?.user_id ?? null) : null,
  };
}

const OFF = ['cancelled', 'taken_down'];

function offWords({ status, is_member_meetup: isMeetup }: MeetEvent): string | null {
  const word = status.trim().toLowerCase();
  return OFF.includes(word) ? `This ${isMeetup ? 'meetup' : 'event'} was ${word.replace('_', ' ')}.` : null;
}

const capitalised = (words: string): string => words.replace(/(^|\s)\S/g, (start) => start.toUpperCase());

/** The venue stays private without a seat, even where the event tells it. */
function viewVenue({ venue_name, venue_address, city, is_member_meetup }: MeetEvent, hasSeat: boolean): Venue {
  const line = joined([venue_name, venue_address], ' · ');
  if (hasSeat && line) {
    const title = is_member_meetup ? 'Where everyone meets' : 'Venue unlocked';
    return { title, text: line, search: joined([venue_name, venue_address, city], ', ') };
  }
  return is_member_meetup
    ? { title: 'Where everyone meets', text: 'Shown once you join.', search: null }
    : {
        title: 'Venue details stay private',
        text: 'The exact venue is shown after your ticket is confirmed.',
        search: null,
      };
}

function chatOf({ group_chat, group_chat_enabled }: MeetEvent, hasSeat: boolean): MeetEventView['chat'] {
  if (group_chat === undefined) return hasSeat && group_chat_enabled !== false ? 'open' : null;
  return group_chat === 'open' || group_chat === 'verify' ? group_chat : null;
}

function stepsOf(event: MeetEvent): MeetStep[] {
  const { is_member_meetup: isMeetup, registration } = event;
  const priceLabel = formatMeetPrice(event);
  const isPaying = registration?.status?.trim().toLowerCase() === 'payment_pending';
  const steps: MeetStep[] = [
    { name: 'claim', label: isMeetup ? 'Join this meetup' : 'Reserve my place' },
    { name: 'pay', label: isPaying ? 'Continue payment' : `Pay ${priceLabel}`, priceLabel },
    { name: 'event_waitlist', label: 'Join event waitlist' },
    { name: 'cancel', label: isMeetup ? 'Leave this meetup' : 'Cancel reservation' },
  ];
  const offered = steps.filter(({ name }) => event.allowed_actions?.includes(name));
  const isAhead = (readServiceTime(event.starts_at)?.getTime() ?? 0) > Date.now();
  const canCallOff = event.is_host && event.status === 'published' && isAhead;
  return canCallOff ? [...offered, { name: 'cancelMeetup', label: 'Cancel meetup' }] : offered;
}

/**
 * The event while the phone waits to hear what became of a given-up place: nothing to press, and no venue for one
 * who may not come any more.
 */
export const withoutSeat = (event: MeetEvent, registration: Partial<MeetEvent['registration']>): MeetEvent => ({
  ...event,
  allowed_actions: [],
  venue_name: null,
  venue_address: null,
  latitude: null,
  longitude: null,
  registration: event.registration ? { ...event.registration, ...registration } : null,
});

/** Whether the service has taken the place back, or has none to tell of. */
export const hasGivenUpPlace = (event: MeetEvent): boolean => !event.registration || isSeatGivenUp(event);
