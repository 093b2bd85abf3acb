/*
 * Builds dates, shows each one from the side of the member who looks, and serves the actions that
 * move it along. An action finds the date with requireDate, checks through the stage or phase that
 * the step is due, changes the object on the desk in place and answers with a fresh dateView. The
 * rules for phases and stages come from dateStages. Whenever a date becomes agreed, settle has to
 * run, since it clears competing free times and makes sure that the two are matched.
 */
import type { DateSlot, DateTimeOption } from '../src/services/api/dateRecords';
import type { DateFeedback } from '../src/services/api/datesApi';
import { DATE_PLACES, placeIn, requirePlace } from './datePlaces';
import {
  type ArrangedDate,
  bothAgain,
  callOff,
  choosePlace,
  isAgreed,
  isFirst,
  newDate,
  requireStage,
  sayYes,
  sidesOf,
  stageFor,
} from './dateStages';
import { hourLabel, requireTime, slotLabel, timesOnOffer } from './dateTimes';
import { flagField, idOf, optionalText, textField } from './fields';
import { type MemberCall, memberRoute, Refusal, type Route } from './http';
import { tell } from './live';
import { ageOf, type Member } from './members';
import { photoUrls } from './profileViews';
import { addMatch, matchBetween } from './relations';
import { type DatesDesk, memberWithId, type World } from './world';

const HOUR_MS = 3_600_000;
const FEEDBACK: readonly DateFeedback[] = ['met', 'they_did_not_come', 'i_did_not_go'];

/** Most worlds have no dates, and answer like a service that never heard of them. */
export function requireDates({ dates }: World): DatesDesk {
  // The desk is handed out itself, not a copy, so callers change the world by assigning to its
  // fields.
  if (!dates) throw new Refusal(404, 'Not Found');
  return dates;
}

/** What these members can choose from: a time at which one of them has a date is taken. */
export function timesFor(world: World, ...members: number[]): DateTimeOption[] {
  // Only agreed dates, the phases 'agreed', 'today' and 'now', take a time. One still being asked
  // about leaves it on offer.
  const dates = requireDates(world).dates.filter(
    (date) => isAgreed(date) && date.sides.some(({ member }) => members.includes(member)),
  );
  // Times are compared as strings, so a date must keep its at exactly as timesOnOffer wrote it.
  return timesOnOffer().filter(({ at }) => !dates.some((date) => date.at === at));
}

/**
 * For a date at 18:00Z, 12 hours before is 06:00Z the same day and 2 hours before is 16:00Z. Text
 * that is no date makes toISOString throw a RangeError.
 */
const hoursBefore = (at: string, hours: number): string => new Date(Date.parse(at) - hours * HOUR_MS).toISOString();

function otherPerson(world: World, date: ArrangedDate, member: Member): DateSlot['them'] {
  // sidesOf takes anybody who is not the first for the second, so callers must make sure that the
  // member belongs to the date.
  const { theirs } = sidesOf(date, member.id);
  const them = memberWithId(world, theirs.member);
  if (!them) return null;
  // The second's yes shows as 'place_check' or as an agreed date, which said_yes adds below. The
  // first's shows as soon as the phase is no longer 'first_asked'.
  const hasAnswered = isFirst(date, member.id) ? date.phase === 'place_check' : date.phase !== 'first_asked';
  return {
    user_id: them.id,
    name: them.profile.name,
    age: ageOf(them),
    photos: photoUrls(world, them),
    bio: them.profile.bio || null,
    is_verified: them.verification === 'approved',
    said_yes: isAgreed(date) || hasAnswered,
    coming: theirs.coming,
    here: theirs.here,
    phone: theirs.phone,
  };
}

/** A date as one of the two sees it. */
export function dateView(world: World, date: ArrangedDate, member: Member): DateSlot {
  const { mine, theirs } = sidesOf(date, member.id);
  const stage = stageFor(date, member.id);
  const isToday = date.phase === 'today' || date.phase === 'now';
  // One deadline serves two labels: the answer, and the first's decision about another place. Each
  // is filled only in its own stage.
  const answerBy = hoursBefore(date.at, 12);
  const isAnswered = stage !== 'answer';
  // What one side did is told with care: whoever cancelled gets no off_reason, while the other
  // reads 'cancelled'. The outcome stays null until both have given feedback, and is then the
  // viewer's own.
  return {
    id: date.id,
    kind: date.kind,
    status: isAgreed(date) ? 'on' : date.phase === 'off' ? 'off' : date.phase === 'past' ? 'over' : 'open',
    stage,
    my_role: isFirst(date, member.id) ? 'first' : 'second',
    my_answer: isAnswered ? 'yes' : null,
    them: otherPerson(world, date, member),
    slot_label: isToday ? `Today, ${hourLabel(date.at)}` : slotLabel(date.at),
    city: date.city,
    place: date.place,
    places: [...(DATE_PLACES[date.city] ?? [])],
    suggested_place: date.suggested,
    can_suggest_place: !isFirst(date, member.id),
    answer_by: isAnswered ? null : answerBy,
    answer_by_label: isAnswered ? null : slotLabel(answerBy),
    place_check_by_label: stage === 'place_check' ? slotLabel(answerBy) : null,
    confirm_by_label: hourLabel(hoursBefore(date.at, 2)),
    cancel_is_free: !isToday,
    match_id: matchBetween(world, mine.member, theirs.member)?.id ?? null,
    can_say_here: date.phase === 'now',
    here: mine.here,
    coming: mine.coming,
    my_phone: mine.phone,
    both_again: bothAgain(date),
    next_date_id: date.next,
    off_reason: date.off && (date.off.by === member.id && date.off.reason === 'cancelled' ? null : date.off.reason),
    invited_by_me: date.kind === 'invite' && isFirst(date, member.id),
    outcome: mine.feedback && theirs.feedback ? mine.feedback : null,
    plan_slots: stage === 'plan' ? timesFor(world, mine.member, theirs.member) : [],
  };
}

type DateBasis = Partial<Parameters<typeof newDate>[1]>;

/** The first of the two is the one who is asked first. */
export function arrangeDate(world: World, members: readonly [number, number], given: DateBasis = {}): ArrangedDate {
  const city = given.city ?? 'Harare';
  // At 'first_asked' the place stays null, because the first picks it with their yes. In a later
  // phase the first listed place of the city fills in, such as Blue Door Coffee for Harare.
  const isPlaceOpen = (given.phase ?? 'first_asked') === 'first_asked';
  // The spread of given comes last, so whatever the caller names, place included, replaces these
  // defaults.
  const date = newDate(members, {
    id: world.nextId(),
    kind: 'pool',
    phase: 'first_asked',
    at: timesOnOffer()[4]?.at ?? '',
    city,
    place: isPlaceOpen ? null : (DATE_PLACES[city]?.[0] ?? null),
    ...given,
  });
  // A date can be created in an agreed phase, and then no later action would settle it.
  if (isAgreed(date)) settle(world, date);
  requireDates(world).dates.push(date);
  return date;
}

/** Whoever has a date can write to the other, and waits for nobody else at that time. */
function settle(world: World, { sides, at }: ArrangedDate): void {
  const [one, other] = [sides[0].member, sides[1].member];
  const desk = requireDates(world);
  // Both lose their free times at this moment in whatever city; those at other times stay.
  desk.freeTimes = desk.freeTimes.filter((time) => time.at !== at || ![one, other].includes(time.member));
  // Two who are already matched, as after an invite, get no second match and no further event.
  if (matchBetween(world, one, other)) return;
  const match = addMatch(world, [one, other]);
  for (const member of [one, other]) tell(world, member, { type: 'match_created', match_id: match.id });
}

/** Who is asked second hears of a date only after the first has said yes. */
export const isKnownTo = (date: ArrangedDate, { id }: Member): boolean =>
  date.sides.some(({ member }) => member === id) && (date.phase !== 'first_asked' || isFirst(date, id));

/**
 * Only the first of the pair reaches 'plan', and only when both want to meet again. They stay
 * first in the new date, which starts at 'second_asked' because time and place are set, so the
 * other has just to answer.
 */
function planSecond(date: ArrangedDate, { world, member, body }: MemberCall): ArrangedDate {
  requireStage(date, member.id, 'plan');
  const { mine, theirs } = sidesOf(date, member.id);
  const place = requirePlace(body);
  const at = requireTime(body, timesFor(world, mine.member, theirs.member));
  const plan = { kind: 'second', phase: 'second_asked', at, city: date.city, place } as const;
  const next = arrangeDate(world, [mine.member, theirs.member], plan);
  // With next set, stageAfter gives 'done' to both, so one date leads to at most one further date.
  date.next = next.id;
  // The new date goes back to the route, which is why planning is not a dateAction: that would
  // answer with the old one.
  return next;
}

function giveFeedback(date: ArrangedDate, { member, body }: MemberCall): void {
  // The 'after' stage ends with the member's own feedback, so it can be given once and not
  // changed.
  requireStage(date, member.id, 'after');
  // Comparing with the list turns free text into a DateFeedback; any other word finds nothing and
  // is refused.
  const kind = FEEDBACK.find((one) => one === textField(body, 'kind'));
  if (!kind) throw new Refusal(422, 'Tell us how it was.');
  sidesOf(date, member.id).mine.feedback = kind;
}

/** An action on a date answers with the date as it stands then. */
const dateAction = (name: string, act: (date: ArrangedDate, call: MemberCall) => void): Route =>
  memberRoute('POST', `/dates/:id/${name}`, (call) => {
    const date = requireDate(call);
    act(date, call);
    return { ...dateView(call.world, date, call.member) };
  });

function requireDate({ world, params, member }: MemberCall): ArrangedDate {
  const date = requireDates(world).dates.find(({ id }) => id === idOf(params.id));
  // A date hidden from this member gets the same 404 as a missing one, so the second cannot tell
  // that the first is being asked.
  if (!date || !isKnownTo(date, member)) throw new Refusal(404, 'This date is no longer here.');
  return date;
}

export const dateRoutes: readonly Route[] = [
  memberRoute('GET', '/dates/:id', (call) => ({ ...dateView(call.world, requireDate(call), call.member) })),
  dateAction('answer', (date, { world, member, body }) => {
    requireStage(date, member.id, 'answer');
    if (!flagField(body, 'yes')) return callOff(date, member.id, 'declined');
    // For the first a missing place is refused inside sayYes. For the second it means consent to
    // the place as it is, while naming one leads to 'place_check'.
    sayYes(date, member.id, placeIn(body));
    // Of the answers, only a yes of the second without another place agrees the date. The rest
    // settle later or not at all.
    if (isAgreed(date)) settle(world, date);
  }),
  dateAction('place', (date, { world, member, body }) => {
    requireStage(date, member.id, 'place_check');
    choosePlace(date, flagField(body, 'keep'));
    // No check is needed here, since choosePlace ends in 'agreed' whether the place is kept or
    // swapped for the suggested one.
    settle(world, date);
  }),
  dateAction('coming', (date, { member }) => {
    requireStage(date, member.id, 'confirm');
    sidesOf(date, member.id).mine.coming = true;
  }),
  dateAction('here', (date, { member }) => {
    // The phase is checked because the stage is too coarse: 'on' covers 'agreed' and 'now' alike.
    if (date.phase !== 'now') throw new Refusal(409, 'You can say this shortly before the date.');
    // Being there implies coming, so this also covers a member who skipped the confirmation.
    Object.assign(sidesOf(date, member.id).mine, { coming: true, here: true });
  }),
  dateAction('phone', (date, { member, body }) => {
    // Both stages are needed: on the day itself a member stands at 'confirm' until they say that
    // they are coming, and at 'on' after that.
    requireStage(date, member.id, 'on', 'confirm');
    sidesOf(date, member.id).mine.phone = optionalText(body, 'phone');
  }),
  dateAction('cancel', (date, { member }) => {
    requireStage(date, member.id, 'on', 'confirm');
    callOff(date, member.id, 'cancelled');
  }),
  dateAction('feedback', giveFeedback),
  dateAction('again', (date, { member, body }) => {
    // This stage comes only after the feedback 'met' and ends with either answer, so a yes or no
    // cannot be taken back.
    requireStage(date, member.id, 'again');
    sidesOf(date, member.id).mine.again = flagField(body, 'yes');
  }),
  memberRoute('POST', '/dates/:id/plan', (call) => ({
    ...dateView(call.world, planSecond(requireDate(call), call), call.member),
  })),
];
