import type { MeetEvent } from '../meetEvent';
import { type MeetEventView, meetShareText, viewMeetEvent } from './meetEventView';

const HOUR = 3_600_000;
const NEXT_HOUR = new Date(Date.now() + HOUR).toISOString();

const event = (given: Partial<MeetEvent> = {}): MeetEvent => ({
  id: 7,
  title: 'Jazz',
  city: 'Harare',
  starts_at: NEXT_HOUR,
  status: 'published',
  seats_remaining: 3,
  viewer_quote: { price_cents: 1200 },
  venue_name: 'Bandstand',
  venue_address: 'Park Lane',
  is_member_meetup: false,
  is_host: false,
  ...given,
});
const registered = (status: string, given: MeetEvent['registration'] = {}) => ({ registration: { status, ...given } });
const meetup = { is_member_meetup: true, host: { user_id: 4, name: 'Rudo', is_verified: true } };
const LOCKED = { title: 'Venue details stay private', search: null };

test.each<{ name: string; given?: Partial<MeetEvent>; view: { [Key in keyof MeetEventView]?: unknown } }>([
  {
    name: 'without a place, the venue stays private although the event tells it',
    view: { host: 'Hosted by Livoza', venue: LOCKED, status: '', chat: null, hasTicket: false, reportedHost: null },
  },
  {
    name: 'a seat opens all doors',
    given: registered(' Confirmed '),
    view: {
      venue: { text: 'Bandstand · Park Lane', search: 'Bandstand, Park Lane, Harare' },
      status: 'Going',
      chat: 'open',
      hasTicket: true,
    },
  },
  {
    name: 'a seat without venue, chat and ticket',
    given: {
      ...registered('checked_in', { ticket_available: false }),
      venue_name: ' ',
      venue_address: null,
      group_chat: null,
    },
    view: { venue: LOCKED, status: 'Checked In', chat: null, hasTicket: false },
  },
  {
    name: 'the chat is switched off for an event that does not say who may enter',
    given: { ...registered('confirmed'), group_chat_enabled: false },
    view: { chat: null },
  },
  {
    name: 'a meetup has a host to report, and no ticket',
    given: { ...meetup, ...registered('confirmed'), group_chat: 'verify' },
    view: { host: 'Hosted by Rudo · Verified', chat: 'verify', hasTicket: false, reportedHost: 4 },
  },
  {
    name: 'a meetup that names nobody',
    given: { is_member_meetup: true, host: null },
    view: { host: 'Hosted by a member', reportedHost: null, venue: { text: 'Shown once you join.' } },
  },
  { name: 'the host', given: { ...meetup, is_host: true }, view: { status: "You're hosting", reportedHost: null } },
  {
    name: 'a seat at what was called off leads nowhere',
    given: { ...registered('confirmed'), status: 'cancelled' },
    view: { off: 'This event was cancelled.', venue: null, status: '', hasTicket: false, ticket: null },
  },
  {
    name: 'the money for such a seat',
    given: { ...meetup, ...registered('refunded'), status: 'taken_down' },
    view: { off: 'This meetup was taken down.', status: 'Refunded' },
  },
  {
    name: 'neither time, place nor words',
    given: { starts_at: 'soon', city: '', seats_remaining: 0, viewer_quote: null, summary: ' ' },
    view: {
      time: 'Date to be announced',
      place: 'Location to be announced',
      ticket: 'Price at checkout · Waitlist available',
      about: expect.stringMatching(/^Join the Livoza community/),
    },
  },
  {
    name: 'who must verify first',
    given: { block_reason: 'verification_required' },
    view: { blockReason: 'Verify your profile before booking an event.', canVerify: true },
  },
])('$name', ({ given, view }) => {
  expect(viewMeetEvent(event(given))).toMatchObject(view);
});

test('a line never ends within the times of day', () => {
  const { time } = viewMeetEvent(event({ starts_at: '2026-03-07T12:00:00Z', ends_at: '2026-03-07T16:00:00Z' }));
  expect(time.split(/ |(?<=–)(?!\u2060)/).at(-1)).toMatch(/^\d+:00\D+\d+:00/);
});

const HOSTED = { ...meetup, is_host: true };

test.each<{ name: string; given: Partial<MeetEvent>; steps: string[] }>([
  { name: 'free', given: { allowed_actions: ['claim'] }, steps: ['Reserve my place'] },
  { name: 'free meetup', given: { ...meetup, allowed_actions: ['claim'] }, steps: ['Join this meetup'] },
  { name: 'paid', given: { allowed_actions: ['pay', 'gift'] }, steps: ['Pay USD 12.00'] },
  {
    name: 'half paid',
    given: { allowed_actions: ['cancel', 'pay'], ...registered('payment_pending') },
    steps: ['Continue payment', 'Cancel reservation'],
  },
  { name: 'full', given: { allowed_actions: ['event_waitlist'] }, steps: ['Join event waitlist'] },
  { name: 'guest', given: { ...meetup, allowed_actions: ['cancel'] }, steps: ['Leave this meetup'] },
  { name: 'host', given: HOSTED, steps: ['Cancel meetup'] },
  { name: 'host of what has begun', given: { ...HOSTED, starts_at: '2026-01-01T10:00:00Z' }, steps: [] },
  { name: 'host of what has no time', given: { ...HOSTED, starts_at: '' }, steps: [] },
  { name: 'host of what is off', given: { ...HOSTED, status: 'cancelled' }, steps: [] },
])('steps: $name', ({ given, steps }) => {
  expect(viewMeetEvent(event(given)).steps.map(({ label }) => label)).toEqual(steps);
});

test('what is shared holds nothing private', () => {
  const shared = meetShareText(event({ starts_at: '', ...registered('confirmed') }));
  expect(shared).toBe('Jazz\nDate to be announced\nHarare\nLivoza Meets');
});
