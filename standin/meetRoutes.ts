/*
 * Serves events to members: listing and opening them, taking and giving up places, suggesting and
 * cancelling meetups, and showing tickets. The calls on a single event mostly pass through one
 * lookup that decides whether the member may see it, and then through the list of allowed actions,
 * which is both sent to the app and checked again when an action arrives. The places on an event
 * are the shared state: free seats, the venue, tickets and access to the group chat all follow
 * from their status. A suggested meetup begins as "waiting" and is not listed until its state is
 * "live".
 */
import { createHash } from 'node:crypto';
import type { HostedMeetup, MeetupLimits, MyMeetupsState } from '../src/meets/hosting/meetupsApi';
import type { MeetEvent } from '../src/meets/meetEvent';
import { idOf, numberField, textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import type { Member } from './members';
import { pictureUrl } from './profileViews';
import { isBlocked } from './relations';
import { type Meet, memberWithId, type Place, timeNow, type World } from './world';

const HOUR_MS = 3_600_000;
const LIMITS: MeetupLimits = {
  min_people: 3,
  max_people: 20,
  overnight_min_people: 4,
  min_lead_hours: 3,
  max_lead_days: 60,
  max_days: 3,
  title_max: 80,
  description_max: 1000,
};
/** Suggestions of one member that may wait for the team at the same time. */
const MAX_WAITING = 3;

/** Places that nobody else can take. */
const HELD: readonly Place['status'][] = ['confirmed', 'checked_in', 'payment_pending', 'refund_required'];
/** What is left of a place that the member may take again. */
const GIVEN_UP: readonly Place['status'][] = ['cancelled', 'expired', 'payment_failed', 'refunded'];

/**
 * An event without an end counts as over from its start. The times are compared as text, which
 * gives the right order only while both are ISO strings of the same form; suggest() brings its
 * times into that form before storing them.
 */
const isOver = ({ startsAt, endsAt }: Meet): boolean => (endsAt ?? startsAt) <= timeNow();

const placeOf = (meet: Meet, member: Member): Place | undefined =>
  meet.places.find((place) => place.member === member.id);

/**
 * Without a place the status falls back to an empty string, which is not in the list, so the
 * answer is false.
 */
export const hasSeat = (meet: Meet, member: Member): boolean =>
  ['confirmed', 'checked_in'].includes(placeOf(meet, member)?.status ?? '');

/**
 * Places with a payment pending or a refund due count too: 18 confirmed and 2 payment_pending fill
 * an event for 20.
 */
const heldPlaces = ({ places }: Meet): number => places.filter(({ status }) => HELD.includes(status)).length;

/**
 * Drops the member's earlier entry before adding the new one, so a member has at most one place
 * per event. placeOf() relies on that, since it returns the first match.
 */
export function setPlace(meet: Meet, member: Member, status: Place['status']): void {
  meet.places = [...meet.places.filter((place) => place.member !== member.id), { member: member.id, status }];
}

const isVerified = ({ verification }: Member): boolean => verification === 'approved';

/**
 * The end of the event is reported before a lack of verification, as verifying would not help any
 * more. Only events with a host ask for verification; those whose host is null are open to members
 * without it.
 */
function blockReason(meet: Meet, member: Member): string | null {
  if (isOver(meet)) return 'registration_closed';
  return meet.host !== null && !isVerified(member) ? 'verification_required' : null;
}

/**
 * The order of the checks matters: a place that is already held or waited for is dealt with before
 * capacity, so a confirmed member of a full event is still offered "cancel" and not the waitlist.
 */
function allowedActions(meet: Meet, member: Member): string[] {
  const status = placeOf(meet, member)?.status;
  if (meet.state !== 'live' || meet.host === member.id || isOver(meet)) return [];
  if (status === 'payment_pending') return ['pay'];
  if (status === 'confirmed' || status === 'waitlisted') return ['cancel'];
  // Statuses such as checked_in and refund_required end here with no action. A place that was
  // given up counts as none, so its member may register again if nothing blocks it.
  if ((status && !GIVEN_UP.includes(status)) || blockReason(meet, member)) return [];
  if (heldPlaces(meet) >= meet.capacity) return ['event_waitlist'];
  return [meet.priceCents > 0 ? 'pay' : 'claim'];
}

/**
 * With 8 of 10 places held, a waitlisted member gets "gender_balance"; with 10 of 10 held the type
 * is null, because the wait is then for a free place.
 */
function registrationOf(meet: Meet, member: Member): MeetEvent['registration'] {
  const place = placeOf(meet, member);
  if (!place) return null;
  // Who waits although there is room waits for a balanced list.
  const isBalancing = place.status === 'waitlisted' && heldPlaces(meet) < meet.capacity;
  return {
    status: place.status,
    ticket_available: meet.host === null && hasSeat(meet, member),
    waitlist_type: isBalancing ? 'gender_balance' : null,
  };
}

/** An event as one member sees it: the venue is told to those who come. */
function meetEvent(world: World, meet: Meet, member: Member): MeetEvent {
  const host = meet.host === null ? undefined : memberWithId(world, meet.host);
  const seated = hasSeat(meet, member);
  // Both "live" and "over" go out as "published", while other states keep their own name. The
  // group chat reads "verify" for a member who has a seat but no approval, which matches the test
  // that the chat routes apply.
  return {
    id: meet.id,
    title: meet.title,
    description: meet.description,
    starts_at: meet.startsAt,
    ends_at: meet.endsAt,
    city: meet.city,
    public_location: meet.area,
    venue_name: seated ? meet.venue : null,
    venue_address: seated ? meet.address : null,
    cover_image_url: meet.cover && pictureUrl(world, meet.cover),
    status: meet.state === 'live' || meet.state === 'over' ? 'published' : meet.state,
    seats_remaining: Math.max(0, meet.capacity - heldPlaces(meet)),
    viewer_quote: { label: null, price_cents: meet.priceCents, currency: 'USD' },
    registration: registrationOf(meet, member),
    allowed_actions: allowedActions(meet, member),
    block_reason: blockReason(meet, member),
    is_member_meetup: meet.host !== null,
    is_host: meet.host === member.id,
    host: host ? { user_id: host.id, name: host.profile.name, is_verified: isVerified(host) } : null,
    group_chat: seated ? (isVerified(member) ? 'open' : 'verify') : null,
  };
}

/**
 * Sorting works in place, so callers sort the array that filter() has just made. Sorting
 * world.meets itself would disturb the order that the paging of the group chats depends on.
 */
const byStart = (one: Meet, other: Meet): number => one.startsAt.localeCompare(other.startsAt);

const isListed = (world: World, meet: Meet, member: Member): boolean =>
  meet.state === 'live' && !isOver(meet) && (meet.host === null || !isBlocked(world, meet.host, member.id));

/** An event that the member may open: a listed one, or one of their own. */
export function requireMeet(world: World, member: Member, id: number): Meet {
  const meet = world.meets.find((one) => one.id === id);
  // A place of any status is enough, even a cancelled one, so members can still open an event that
  // is over or no longer listed. Hidden and unknown events get the same answer.
  if (!meet || !(isListed(world, meet, member) || placeOf(meet, member) || meet.host === member.id)) {
    throw new Refusal(404, 'This event is no longer available.');
  }
  return meet;
}

function register(world: World, member: Member, meet: Meet, action: string) {
  // The action comes from the request, so it must be one that this call handles and one that is
  // allowed at this moment. "pay" is refused here even when it is allowed, so this call never
  // hands out a place on a paid event.
  const isAllowed = ['claim', 'event_waitlist'].includes(action) && allowedActions(meet, member).includes(action);
  if (!isAllowed) throw new Refusal(409, 'This place is no longer free. Pull to refresh and try again.');
  setPlace(meet, member, action === 'claim' ? 'confirmed' : 'waitlisted');
  return { event: meetEvent(world, meet, member) };
}

function giveUpPlace(member: Member, meet: Meet) {
  if (!allowedActions(meet, member).includes('cancel')) throw new Refusal(409, 'This reservation can’t be cancelled.');
  // The seat has to be read before setPlace() overwrites the status. A confirmed place at 500
  // cents becomes refund_required, which still counts as held; a waitlisted one at the same price
  // becomes cancelled, as does a free one.
  const isPaid = meet.priceCents > 0 && hasSeat(meet, member);
  const status = isPaid ? 'refund_required' : 'cancelled';
  setPlace(meet, member, status);
  return { status };
}

/**
 * "over" is worked out from the time and not stored, so the meetup itself stays "live". The joined
 * count includes the host, who gets a confirmed place in suggest().
 */
const hostedMeetup = (meet: Meet): HostedMeetup => ({
  id: meet.id,
  title: meet.title,
  starts_at: meet.startsAt,
  state: meet.state === 'live' && isOver(meet) ? 'over' : meet.state,
  joined: heldPlaces(meet),
  capacity: meet.capacity,
  reason: meet.reason,
  can_cancel: ['waiting', 'live'].includes(meet.state) && !isOver(meet),
});

const hostedBy = (world: World, member: Member): Meet[] =>
  world.meets.filter(({ host }) => host === member.id).sort(byStart);

/**
 * A missing verification is reported before too many waiting meetups. The message is null exactly
 * when the member may suggest, so suggest() always has a text for its refusal.
 */
function myMeetups(world: World, member: Member): MyMeetupsState {
  const hosted = hostedBy(world, member);
  const isBusy = hosted.filter(({ state }) => state === 'waiting').length >= MAX_WAITING;
  return {
    enabled: true,
    can_suggest: isVerified(member) && !isBusy,
    limits: LIMITS,
    blocked_code: isVerified(member) ? (isBusy ? 'too_many_waiting' : null) : 'verification_required',
    blocked_message: isVerified(member)
      ? isBusy
        ? 'Our team is still looking at your other meetups.'
        : null
      : 'Members like to know who invites them. It takes one selfie.',
    meetups: hosted.map(hostedMeetup),
  };
}

function suggest(world: World, member: Member, body: Record<string, unknown>): Meet {
  const { can_suggest, blocked_message, limits } = myMeetups(world, member);
  if (!can_suggest) throw new Refusal(403, blocked_message);
  const [startsAt, endsAt] = [textField(body, 'starts_at'), textField(body, 'ends_at')];
  const capacity = numberField(body, 'capacity');
  // With a lead of 3 hours, a request at 12:00 is refused for a start at 14:59 and accepted for
  // one at 15:00.
  if (Date.parse(startsAt) < Date.now() + limits.min_lead_hours * HOUR_MS) {
    throw new Refusal(422, `Choose a start at least ${limits.min_lead_hours} hours from now.`);
  }
  if (Date.parse(endsAt) <= Date.parse(startsAt)) throw new Refusal(422, 'The end must come after the start.');
  // Both bounds are included, so 3 and 20 people are accepted.
  if (capacity < limits.min_people || capacity > limits.max_people) {
    throw new Refusal(422, `A meetup has ${limits.min_people} to ${limits.max_people} people.`);
  }
  // The host takes the first place, so a meetup for 3 has 2 left for others. A price of 0 makes
  // allowedActions() offer "claim" instead of "pay". toISOString() turns the times into UTC, which
  // the comparisons as text need.
  const meet: Meet = {
    id: world.nextId(),
    host: member.id,
    state: 'waiting',
    reason: null,
    title: textField(body, 'title').trim(),
    description: textField(body, 'description').trim(),
    city: textField(body, 'city').trim(),
    area: null,
    venue: textField(body, 'place').trim(),
    address: null,
    startsAt: new Date(startsAt).toISOString(),
    endsAt: new Date(endsAt).toISOString(),
    cover: null,
    priceCents: 0,
    capacity,
    places: [{ member: member.id, status: 'confirmed' }],
    messages: [],
  };
  world.meets.push(meet);
  return meet;
}

function cancelMeetup(world: World, member: Member, id: number) {
  // Only the member's own meetups are searched, so the id of somebody else's gives the same 404 as
  // an unknown one.
  const meet = hostedBy(world, member).find((one) => one.id === id);
  if (!meet) throw new Refusal(404, 'Meetup not found.');
  if (!hostedMeetup(meet).can_cancel) throw new Refusal(409, 'This meetup can’t be cancelled any more.');
  // The places stay as they are. The new state alone takes the event off the list, empties its
  // allowed actions and closes its group chat.
  meet.state = 'cancelled';
  return { ...hostedMeetup(meet) };
}

export const meetRoutes: readonly Route[] = [
  memberRoute('GET', '/events', ({ world, member }) => ({
    events: world.meets
      .filter((meet) => isListed(world, meet, member))
      .sort(byStart)
      .map((meet) => meetEvent(world, meet, member)),
  })),
  memberRoute('GET', '/events/mine', ({ world, member }) => ({
    events: world.meets
      .filter((meet) => placeOf(meet, member) && meet.state !== 'waiting' && meet.state !== 'not_approved')
      .sort(byStart)
      .reverse()
      .map((meet) => meetEvent(world, meet, member)),
  })),
  memberRoute('GET', '/events/meetups/mine', ({ world, member }) => ({ ...myMeetups(world, member) })),
  memberRoute('POST', '/events/meetups', ({ world, member, body }) => ({
    ...hostedMeetup(suggest(world, member, body)),
  })),
  memberRoute('POST', '/events/meetups/:id/cancel', ({ world, member, params }) =>
    cancelMeetup(world, member, idOf(params.id)),
  ),
  memberRoute('GET', '/events/:id', ({ world, member, params }) => ({
    ...meetEvent(world, requireMeet(world, member, idOf(params.id)), member),
  })),
  memberRoute('POST', '/events/:id/registrations', ({ world, member, params, body }) =>
    register(world, member, requireMeet(world, member, idOf(params.id)), textField(body, 'action')),
  ),
  memberRoute('DELETE', '/events/:id/registration', ({ world, member, params }) =>
    giveUpPlace(member, requireMeet(world, member, idOf(params.id))),
  ),
  memberRoute('GET', '/events/:id/ticket', ({ world, member, params }) => {
    const meet = requireMeet(world, member, idOf(params.id));
    // Only events without a host have tickets, in line with ticket_available in the registration.
    if (meet.host !== null || !hasSeat(meet, member)) throw new Refusal(403, 'Your place is not confirmed yet.');
    // Everything is derived from the event and the member, so nothing is stored, and the payload
    // stays the same until the title changes. Event 12 and member 34 give the registration id
    // 12034.
    return {
      qr_payload: `livoza-ticket.${meet.id}.${member.id}.${createHash('sha256').update(meet.title).digest('base64url')}`,
      expires_at: meet.endsAt ?? meet.startsAt,
      registration_id: meet.id * 1000 + member.id,
    };
  }),
];
