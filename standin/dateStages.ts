import type { ChosenPlace, DateSlot } from '../src/services/api/dateRecords';
import type { DateFeedback } from '../src/services/api/datesApi';
import { Refusal } from './http';

/** Where a date stands for both; each of the two sees it as a stage of their own. */
export type DatePhase =
  /** The first of the two is asked, who also picks the place. */
  | 'first_asked'
  | 'second_asked'
  /** The second would rather meet elsewhere. */
  | 'place_check'
  | 'agreed'
  /** It is the day of the date. */
  | 'today'
  /** They may say that they are there. */
  | 'now'
  | 'past'
  | 'off';

interface Side {
  member: number;
  coming: boolean;
  here: boolean;
  phone: string | null;
  feedback: DateFeedback | null;
  again: boolean | null;
}

export interface ArrangedDate {
  id: number;
  kind: 'pool' | 'second' | 'invite';
  phase: DatePhase;
  /** The one who is asked first, and the other. */
  sides: readonly [Side, Side];
  at: string;
  city: string;
  place: ChosenPlace | null;
  suggested: ChosenPlace | null;
  off: { by: number | null; reason: string } | null;
  /** Their second date. */
  next: number | null;
}

type DateBasis = Pick<ArrangedDate, 'id' | 'kind' | 'phase' | 'at' | 'city' | 'place'>;

const newSide = (member: number): Side => ({
  member,
  coming: false,
  here: false,
  phone: null,
  feedback: null,
  again: null,
});

export const newDate = ([first, second]: readonly [number, number], basis: DateBasis): ArrangedDate => ({
  ...basis,
  sides: [newSide(first), newSide(second)],
  suggested: null,
  off: null,
  next: null,
});

export const isFirst = ({ sides }: ArrangedDate, member: number): boolean => sides[0].member === member;

export const sidesOf = (date: ArrangedDate, member: number): { mine: Side; theirs: Side } =>
  isFirst(date, member)
    ? { mine: date.sides[0], theirs: date.sides[1] }
    : { mine: date.sides[1], theirs: date.sides[0] };

export const isAgreed = ({ phase }: ArrangedDate): boolean => ['agreed', 'today', 'now'].includes(phase);

export const bothAgain = ({ sides }: ArrangedDate): boolean => sides.every(({ again }) => again === true);

function stageAfter(date: ArrangedDate, member: number): DateSlot['stage'] {
  const { mine } = sidesOf(date, member);
  if (!mine.feedback) return 'after';
  if (mine.feedback !== 'met' || mine.again === false || date.next !== null) return 'done';
  if (mine.again === null) return 'again';
  // A no of the other is kept to themselves.
  return bothAgain(date) && isFirst(date, member) ? 'plan' : 'again_wait';
}

export function stageFor(date: ArrangedDate, member: number): DateSlot['stage'] {
  const first = isFirst(date, member);
  switch (date.phase) {
    case 'first_asked':
      return first ? 'answer' : 'waiting_for_them';
    case 'second_asked':
      return first ? 'waiting_for_them' : 'answer';
    case 'place_check':
      return first ? 'place_check' : 'waiting_for_them';
    case 'today':
      return sidesOf(date, member).mine.coming ? 'on' : 'confirm';
    case 'agreed':
    case 'now':
      return 'on';
    case 'past':
      return stageAfter(date, member);
    case 'off':
      return 'off';
  }
}

/** What a member may do in a stage; the date has moved on for whoever comes too late. */
export function requireStage(date: ArrangedDate, member: number, ...stages: DateSlot['stage'][]): void {
  if (!stages.includes(stageFor(date, member))) throw new Refusal(409, 'This date has moved on.');
}

export function callOff(date: ArrangedDate, by: number, reason: 'declined' | 'cancelled'): void {
  date.phase = 'off';
  date.off = { by, reason };
}

/** The first picks a place with their yes; the second may name another, about which the first decides. */
export function sayYes(date: ArrangedDate, member: number, place: ChosenPlace | null): void {
  if (isFirst(date, member)) {
    if (!place) throw new Refusal(422, 'Choose a place first.');
    date.place = place;
    date.phase = 'second_asked';
  } else {
    date.suggested = place;
    date.phase = place ? 'place_check' : 'agreed';
  }
}

export function choosePlace(date: ArrangedDate, keep: boolean): void {
  if (!keep) date.place = date.suggested;
  date.suggested = null;
  date.phase = 'agreed';
}
