import type { HostedMeetup } from '../hosting/meetupsApi';
import type { MeetEvent } from '../meetEvent';
import {
  hostedMeetupLine,
  meetAvailability,
  meetCities,
  meetDateBadge,
  meetHostLine,
  meetPlaceChip,
} from './meetCardTexts';

const NOW = Date.parse('2026-03-07T12:00:00Z');
const event = (given: Partial<MeetEvent>) => ({ status: 'published', seats_remaining: 0, ...given }) as MeetEvent;

test.each<[string, Partial<MeetEvent>, string]>([
  ['places left', { seats_remaining: 1 }, '1 left'],
  ['none left', {}, 'Waitlist'],
  ['over, though with places left', { seats_remaining: 4, ends_at: '2026-03-07T12:00:00Z' }, 'Past event'],
  ['goes on', { seats_remaining: 4, ends_at: '2026-03-07T12:00:01Z' }, '4 left'],
  ['an end that can not be read', { ends_at: 'late' }, 'Waitlist'],
  ['not running', { status: 'sold_out_early', seats_remaining: 4 }, 'sold out early'],
  ['no status told', { status: '', seats_remaining: 4 }, '4 left'],
])('availability: %s', (_name, given, text) => expect(meetAvailability(event(given), NOW)).toBe(text));

test.each<[string | null, ReturnType<typeof meetPlaceChip>]>([
  ['confirmed', { label: 'Going', tone: 'success' }],
  [' Payment_Pending ', { label: 'Payment pending', tone: 'warning' }],
  ['refund_required', { label: 'Under review', tone: 'warning' }],
  ['refunded', { label: 'Refunded', tone: 'danger' }],
  ['moved_up', { label: 'moved up', tone: 'success' }],
  [' Expired', null],
  ['payment_failed', null],
  [null, null],
])('the place of a member: %s', (status, chip) => expect(meetPlaceChip({ registration: { status } })).toEqual(chip));

test('who hosts, when it is, and in which cities', () => {
  const host = (name: string) => ({ user_id: 1, name, is_verified: true });
  const lines = [
    { is_member_meetup: false, host: host('Rudo') },
    { is_member_meetup: true, host: host('N&#39;Dri') },
    { is_member_meetup: true, host: host('') },
    { is_member_meetup: true, is_host: true, host: host('Rudo') },
  ].map((given) => meetHostLine(event(given)));
  expect(lines).toEqual([null, "Hosted by N'Dri", 'Hosted by a member', "You're hosting"]);
  expect(meetDateBadge({ starts_at: '2026-03-07T12:00:00Z' })).toEqual({ day: '7', month: 'MAR' });
  expect(meetDateBadge({ starts_at: 'soon' })).toEqual({ day: '--', month: 'TBA' });
  const cities = ['Mutare', '', 'Harare', 'Mutare'].map((city) => event({ city }));
  expect(meetCities(cities)).toEqual(['Mutare', 'Harare']);
});

test('a hosted meetup tells how many come only while it is listed', () => {
  const meetup = { starts_at: '2026-03-07T12:00:00Z', state: 'live', joined: 3, capacity: 8 } as HostedMeetup;
  expect(hostedMeetupLine(meetup)).toBe('Sat, Mar 7 · Listed · 3 of 8 joined');
  expect(hostedMeetupLine({ ...meetup, starts_at: '', state: 'waiting' })).toBe('Waiting for our team');
});
