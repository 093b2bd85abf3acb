/*
 * Serves the pool of free times: offering a time, answering an ask, inviting a match, and the
 * overall state of a member's dates. All of it reads and changes the desk that requireDates takes
 * from the world, so a world without dates answers 404. A free time either meets a fitting one and
 * becomes a date through arrangeDate, or stays on the desk. From then on the date is moved along
 * by the actions in dateRoutes, while stateFor shows it here next to the times still waiting.
 */
import type { DateAsk, DateInviteOptions, DateSlotsState } from '../src/services/api/dateRecords';
import { DATE_PLACES, requirePlace } from './datePlaces';
import { arrangeDate, dateView, isKnownTo, requireDates, timesFor } from './dateRoutes';
import { dayLabel, hourLabel, requireTime, slotLabel } from './dateTimes';
import { flagField, idOf, numberField, optionalNumber, textField } from './fields';
import { type MemberCall, memberRoute, Refusal, type Route } from './http';
import { ageOf, type Member } from './members';
import { photoUrls } from './profileViews';
import { isBlocked, matchBetween } from './relations';
import { type FreeTime, memberWithId, type OpenDateAsk, type World } from './world';

/** Free times that wait for somebody, and the ways from there to a date. */

const CITIES = Object.keys(DATE_PLACES);
/**
 * Counts free times that wait, not dates already arranged: with two waiting, offerTime refuses a
 * third with 409.
 */
const MAX_UPCOMING = 2;

const waitingOf = (world: World, { id }: Member): FreeTime[] =>
  requireDates(world).freeTimes.filter(({ member }) => member === id);

/**
 * A profile city counts only if it has listed places. Anything else, or no location, falls back to
 * the first key of DATE_PLACES, Harare.
 */
const defaultCity = ({ profile }: Member): string =>
  CITIES.find((city) => city === profile.location?.city) ?? CITIES[0] ?? '';

/**
 * Answered asks stay on the desk with isOpen false, so the flag decides. With several open, the
 * first in the list is the one shown and the one that can be answered.
 */
const openAskOf = (world: World, { id }: Member): OpenDateAsk | undefined =>
  requireDates(world).asks.find(({ member, isOpen }) => member === id && isOpen);

/**
 * An ask with people in it is a 'pick' and carries the pick texts; one with an empty list is
 * 'nearby', with those texts null.
 */
function askView(world: World, { id, people, at, city }: OpenDateAsk): DateAsk {
  const time = slotLabel(at);
  return {
    id,
    kind: people.length > 0 ? 'pick' : 'nearby',
    title: people.length > 0 ? `Free on ${dayLabel(at)}?` : `Are you free at ${hourLabel(at)}?`,
    body: `Somebody in ${city} is free on ${time}.`,
    yes_label: "Yes, I'm free",
    no_label: 'Not this time',
    people: people.flatMap((person) => {
      const member = memberWithId(world, person);
      // An empty array makes flatMap drop a person who is no longer in the world.
      if (!member) return [];
      const { profile, verification } = member;
      const facts = { name: profile.name, age: ageOf(member), is_verified: verification === 'approved' };
      // Here entry_id is the member's id, and answerAsk looks it up in ask.people. In stateFor the
      // same field name holds the id of a free time.
      return [{ entry_id: person, person: { ...facts, photos: photoUrls(world, member) }, when: `On ${time}` }];
    }),
    pick_eyebrow: people.length > 0 ? 'Free when you are' : null,
    pick_title: people.length > 0 ? 'Who would you like to meet?' : null,
    pick_label: people.length > 0 ? 'Pick' : null,
    pick_body: people.length > 0 ? 'We ask the one you pick. Nobody else hears of it.' : null,
  };
}

function stateFor(world: World, member: Member): DateSlotsState {
  const desk = requireDates(world);
  // Used twice below: as the list of entries, and to put an entry id on each offered slot. That
  // second match goes by time alone, whatever the city.
  const waiting = waitingOf(world, member);
  const ask = openAskOf(world, member);
  // An unverified member still gets the full state, with block set. The refusal itself comes from
  // requireVerified, when they offer a time or say yes to an ask.
  const isVerified = member.verification === 'approved';
  return {
    enabled: true,
    ask: ask ? askView(world, ask) : null,
    // Who ended a date need not be told.
    dates: desk.dates
      .filter((date) => isKnownTo(date, member) && date.off?.by !== member.id)
      .map((date) => dateView(world, date, member)),
    waiting: waiting.map(({ id, at, city }) => ({ entry_id: id, slot_label: slotLabel(at), city, status: 'waiting' })),
    weekly: desk.weekly
      .filter((time) => time.member === member.id)
      .map(({ id, at, city }) => ({ id, label: `${dayLabel(at).slice(0, 3)}, ${hourLabel(at)}`, city })),
    block: isVerified ? null : { code: 'verify', message: 'Dates are for verified members. It takes one selfie.' },
    cities: CITIES,
    default_city: defaultCity(member),
    slots: timesFor(world, member.id).map((time) => ({
      ...time,
      entry_id: waiting.find(({ at }) => at === time.at)?.id ?? null,
    })),
    max_upcoming: MAX_UPCOMING,
  };
}

function requireVerified({ verification }: Member): void {
  if (verification !== 'approved') throw new Refusal(403, { code: 'verify', message: 'Verify your profile first.' });
}

const wants = (one: Member, other: Member): boolean =>
  one.profile.dating_preferences.some((gender) => gender.startsWith(other.profile.gender === 'Man' ? 'Men' : 'Women'));

/** Somebody who waits for the same time is the first to be asked; otherwise the member waits. */
function offerTime({ world, member, body }: MemberCall) {
  requireVerified(member);
  const desk = requireDates(world);
  // The choices come from timesFor, so a time at which the member already has an agreed date is
  // not among them.
  const [city, at] = [textField(body, 'city'), requireTime(body, timesFor(world, member.id))];
  // This runs before the weekly entry is stored and before the search, so a refused offer leaves
  // nothing behind, even if somebody would have fitted.
  if (waitingOf(world, member).length >= MAX_UPCOMING) throw new Refusal(409, 'Take a time off first.');
  if (flagField(body, 'weekly')) desk.weekly.push({ id: world.nextId(), member: member.id, at, city });
  // Time and city must be equal, each must want the other, and neither may be blocked. The first
  // hit wins, and since new entries are pushed at the end, an earlier one goes before a later one.
  const fitting = desk.freeTimes.find((time) => {
    const other = memberWithId(world, time.member);
    const isSameTime = time.at === at && time.city === city && time.member !== member.id;
    return (
      isSameTime && other && wants(member, other) && wants(other, member) && !isBlocked(world, member.id, other.id)
    );
  });
  if (fitting) {
    // Only the matched entry leaves the pool now. Other entries of the two at this time stay until
    // settle removes them, once the date is agreed.
    desk.freeTimes = desk.freeTimes.filter((time) => time !== fitting);
    // The one who waited goes first in the pair, so the default phase 'first_asked' puts the
    // question to them. Until that phase ends, isKnownTo keeps the date out of the other's state.
    arrangeDate(world, [fitting.member, member.id], { at, city });
  } else {
    desk.freeTimes.push({ id: world.nextId(), member: member.id, at, city });
  }
  // The reply is the same whether a date was arranged or the time now waits.
  return { ok: true };
}

function answerAsk({ world, member, params, body }: MemberCall) {
  const ask = openAskOf(world, member);
  // Without an open ask the left side is undefined, so this also refuses a member who has none.
  if (ask?.id !== idOf(params.id)) throw new Refusal(409, 'This question is closed.');
  const yes = flagField(body, 'yes');
  // Saying no takes no verification.
  if (yes) requireVerified(member);
  const person = optionalNumber(body, 'entry_id');
  if (person !== null && !ask.people.includes(person)) throw new Refusal(409, 'They are no longer free.');
  // The ask closes only after every check has passed, so a refused answer can be sent again.
  ask.isOpen = false;
  const { at, city } = ask;
  // The member who picks goes first, so their next step is the 'answer' stage, where they choose
  // the place. The person picked is asked after that.
  const date = yes && person !== null ? arrangeDate(world, [member.id, person], { at, city }) : null;
  // A yes without a person, as for a 'nearby' ask, puts the member into the pool at the time and
  // city of the ask.
  if (yes && !date) requireDates(world).freeTimes.push({ id: world.nextId(), member: member.id, at, city });
  return {
    result: date ? 'picked' : yes ? 'waiting' : 'no',
    date_id: date?.id ?? null,
    message: yes && !date ? "We're looking. We'll tell you when we find someone." : null,
    state: stateFor(world, member),
  };
}

function inviteOptions({ world, member, params }: MemberCall): DateInviteOptions {
  requireDates(world);
  // An unknown id is no error here: the options come back with available false and an empty name.
  const person = memberWithId(world, idOf(params.id));
  return {
    available: Boolean(person && matchBetween(world, member.id, person.id)),
    name: person?.profile.name ?? '',
    cities: CITIES,
    default_city: defaultCity(member),
    slots: timesFor(world, member.id, idOf(params.id)),
    places: Object.fromEntries(Object.entries(DATE_PLACES).map(([city, places]) => [city, [...places]])),
  };
}

function invite({ world, member, body }: MemberCall) {
  requireDates(world);
  const person = numberField(body, 'user_id');
  if (!matchBetween(world, member.id, person)) throw new Refusal(403, 'You can ask your matches.');
  // Both members are passed, so a time is gone as soon as either of them has an agreed date then.
  const at = requireTime(body, timesFor(world, member.id, person));
  const plan = { at, city: textField(body, 'city'), place: requirePlace(body) };
  // The inviter has already set time and place, which stands for the first yes. The date therefore
  // starts at 'second_asked', and the invited person can answer at once.
  const date = arrangeDate(world, [member.id, person], { kind: 'invite', phase: 'second_asked', ...plan });
  return { ...dateView(world, date, member) };
}

export const datePoolRoutes: readonly Route[] = [
  memberRoute('GET', '/dates', ({ world, member }) => ({ ...stateFor(world, member) })),
  memberRoute('POST', '/dates/entries', offerTime),
  memberRoute('DELETE', '/dates/entries/:id', ({ world, member, params }) => {
    const desk = requireDates(world);
    // Id and owner must both match for an entry to go. Somebody else's id, or one already removed,
    // changes nothing and still answers with the current state.
    desk.freeTimes = desk.freeTimes.filter((time) => time.id !== idOf(params.id) || time.member !== member.id);
    return { ...stateFor(world, member) };
  }),
  memberRoute('DELETE', '/dates/weekly/:id', ({ world, member, params }) => {
    const desk = requireDates(world);
    // Free times already in the pool are not touched by this.
    desk.weekly = desk.weekly.filter((time) => time.id !== idOf(params.id) || time.member !== member.id);
    return { ...stateFor(world, member) };
  }),
  memberRoute('GET', '/dates/asks/:id', ({ world, member, params }) => {
    requireDates(world);
    const ask = openAskOf(world, member);
    // An answered or unknown ask, or one of another member, gives open false and a message instead
    // of an error.
    const isOpen = ask?.id === idOf(params.id);
    return {
      open: isOpen,
      ask: ask && isOpen ? askView(world, ask) : null,
      message: isOpen ? null : 'This question is closed.',
    };
  }),
  memberRoute('POST', '/dates/asks/:id', answerAsk),
  memberRoute('GET', '/dates/invite/:id', (call) => ({ ...inviteOptions(call) })),
  memberRoute('POST', '/dates/invite', invite),
  memberRoute('GET', '/dates/popup', ({ world, member }) => ({
    show: requireDates(world).invites,
    can_pick: member.verification === 'approved',
    city: defaultCity(member),
  })),
  memberRoute('POST', '/dates/popup/seen', ({ world }) => {
    // The flag sits on the desk and not on a member, so one call turns the popup off for everybody
    // in this world.
    requireDates(world).invites = false;
    return undefined;
  }),
];
