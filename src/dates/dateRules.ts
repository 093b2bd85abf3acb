import type { DatePlace, DateSlot, DateSlotsState, DateTimeOption, PlaceChoice } from '../services/api/dateRecords';
import { type DayOfTimes, groupByDay } from '../services/groupByDay';
import { readServiceTime } from '../services/serviceTime';

const PLACE_TEXT_MIN = 3;
export const PLACE_TEXT_MAX = 120;

export const placeChoiceReady = ({ placeId, text }: PlaceChoice): boolean =>
  placeId !== null || text.trim().length >= PLACE_TEXT_MIN;

export const whereText = (place: Pick<DatePlace, 'name' | 'address'> | null): string =>
  place ? [place.name, place.address].filter(Boolean).join(', ') : '';

/** The place that the member chose, with its address if the service knows it. */
export const chosenWhere = (places: readonly DatePlace[], { placeId, text }: PlaceChoice): string =>
  whereText({ name: text.trim(), address: places.find(({ id }) => id === placeId)?.address ?? null });

export const whenAndCity = ({ slot_label, city }: Pick<DateSlot, 'slot_label' | 'city'>): string =>
  `${slot_label} · ${city}`;

export const nameOn = ({ them }: DateSlot): string => them?.name || 'Your date';

export const nameAndAge = (date: DateSlot): string => [nameOn(date), date.them?.age].filter(Boolean).join(', ');

const QUICK_PICKS_SHOWN = 6;

interface VisiblePicks {
  shown: readonly DatePlace[];
  /** Further places stand behind a button. */
  isShortened: boolean;
}

/** What is typed narrows the places down; a picked one stays in sight. */
export function visiblePicks(
  places: readonly DatePlace[],
  { placeId, text }: PlaceChoice,
  showsAll: boolean,
): VisiblePicks {
  const words = placeId === null ? text.toLowerCase().split(/\s+/).filter(Boolean) : [];
  if (words.length > 0) {
    const fitting = places.filter(({ name, address }) => {
      const place = `${name} ${address ?? ''}`.toLowerCase();
      return words.every((word) => place.includes(word));
    });
    return { shown: fitting.slice(0, QUICK_PICKS_SHOWN), isShortened: false };
  }
  // One alone is not hidden behind a button of its own size.
  if (showsAll || places.length <= QUICK_PICKS_SHOWN + 1) return { shown: places, isShortened: false };
  const shown = places.filter(({ id }, index) => index < QUICK_PICKS_SHOWN || id === placeId);
  return { shown, isShortened: true };
}

/** The number is in the other member's own words: only its digits reach the dialer. Null when there is none. */
export function phoneLink(phone: string): string | null {
  const digits = phone.replace(/\D/g, '');
  return digits ? `tel:${/^\D*\+/.test(phone) ? '+' : ''}${digits}` : null;
}

/** Whether both have agreed and the date lies ahead. */
export const isDateLive = ({ status, stage }: DateSlot): boolean =>
  status === 'on' && (stage === 'on' || stage === 'confirm');

/** The times by day, in the service's order. */
export const timesByDay = (times: readonly DateTimeOption[]): DayOfTimes<DateTimeOption>[] =>
  groupByDay(times, ({ day_label }) => day_label);

/** Empty for most dates. */
export const dateKindLabel = ({ kind }: DateSlot): string => (kind === 'second' ? 'Second date' : '');

export const comingByLine = ({ slot_label, confirm_by_label }: DateSlot): string =>
  slot_label.startsWith('Today')
    ? `Tap I'm coming by ${confirm_by_label} today.`
    : `On the day, tap I'm coming by ${confirm_by_label}.`;

export function offLine({ off_reason, them }: DateSlot): string {
  const name = them?.name || 'They';
  switch (off_reason) {
    case 'declined':
    case 'no_answer':
      return 'Not this one.';
    case 'not_confirmed':
      return `${name} didn't confirm.`;
    case 'cancelled':
      return `${name} can't make it.`;
    default:
      return 'This date is off.';
  }
}

/** How things stand with a date, in one line. */
export function dateCardLine(date: DateSlot): string {
  const name = date.them?.name || 'Someone';
  const suggested = date.suggested_place;
  switch (date.stage) {
    case 'again':
      return 'See them again?';
    case 'again_wait':
      return date.both_again ? `${name} is picking a time` : 'You said yes';
    case 'plan':
      return 'Pick a time for your second date';
    case 'answer':
      return date.answer_by_label ? `Answer by ${date.answer_by_label}` : 'Answer now';
    case 'place_check':
      return suggested ? `${name} suggested ${suggested.name}` : `${name} said yes`;
    case 'waiting_for_them':
      if (suggested) return `Waiting for ${name} to pick the place`;
      return date.my_role === 'first' ? 'Waiting for their answer' : `Waiting for ${name}`;
    case 'confirm':
      return `Still coming? Tap by ${date.confirm_by_label}`;
    case 'on':
      return date.place?.name || "It's a date";
    case 'after':
      return 'Did you meet?';
    case 'done':
      return 'Thanks for telling us';
    case 'off':
    case 'unknown':
      return offLine(date);
  }
}

/** Something that a date celebrates once. */
export type DateMomentKind = 'on' | 'said_yes' | 'found';

export function dateMomentFor(date: DateSlot): DateMomentKind | null {
  const { stage, my_role, them, kind } = date;
  if (isDateLive(date)) return 'on';
  if (stage !== 'answer') return null;
  if (my_role === 'second') return them?.said_yes ? 'said_yes' : null;
  return my_role === 'first' && kind === 'pool' ? 'found' : null;
}

/** The time at which an answer is due; null when it is too late, or when nobody can tell. */
function answerDue({ answer_by }: DateSlot, now: number): number | null {
  if (!answer_by) return Number.POSITIVE_INFINITY;
  const due = readServiceTime(answer_by)?.getTime() ?? 0;
  return due > now ? due : null;
}

/** The date that waits for the member's answer, and is due first. */
export function dateWaitingForMyAnswer({ enabled, dates }: DateSlotsState, now = Date.now()): DateSlot | null {
  if (!enabled) return null;
  let next: { date: DateSlot; due: number } | null = null;
  for (const date of dates) {
    const due = answerDue(date, now);
    const isWaiting = date.stage === 'answer' && date.my_answer === null && date.them !== null;
    if (isWaiting && due !== null && (!next || due < next.due)) next = { date, due };
  }
  return next?.date ?? null;
}
