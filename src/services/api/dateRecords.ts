import { isJsonRecord } from '../jsonRecord';
import {
  flag,
  listOrEmpty,
  number,
  oneOf,
  or,
  type Read,
  recordOf,
  text,
  textOrNull,
  writtenText,
} from '../requests/replyShapes';

const truth = or(flag, false);
const words = or(text, '');
const numberOrNone = or(number, null);

const place = { name: (value: unknown) => writtenText(value) || undefined, address: textOrNull };

/** A place on offer. Its id is sent back. */
const datePlace = recordOf({ id: number, ...place });

export type DatePlace = Read<typeof datePlace>;

/** Where a date is. One in a member's own words has no id. */
const chosenPlace = recordOf({ id: numberOrNone, ...place });

export type ChosenPlace = Read<typeof chosenPlace>;

/** A time that the member can choose. */
const dateTimeOption = recordOf({
  /** Sent back as it came. */
  at: text,
  label: words,
  day_label: words,
  time_label: words,
  /** The member has picked this time already. */
  entry_id: numberOrNone,
});

export type DateTimeOption = Read<typeof dateTimeOption>;

const person = { name: writtenText, age: numberOrNone, photos: listOrEmpty(text), is_verified: truth };

const otherMember = recordOf({
  user_id: number,
  ...person,
  bio: (value) => writtenText(value) || null,
  said_yes: truth,
  coming: truth,
  here: truth,
  phone: textOrNull,
});

/** What a date waits for. The service moves it on; the phone only follows. */
const stage = oneOf(
  'answer',
  'place_check',
  'waiting_for_them',
  'confirm',
  'on',
  'after',
  'again',
  'again_wait',
  'plan',
  'done',
  'off',
);

/** A date of the member with one other. Labels are the service's own, made to be shown. */
export const dateSlot = recordOf({
  id: number,
  /** "pool": found by the service; "second": of two who have met; "invite": one asked the other. */
  kind: or(text, 'pool'),
  /** "on" once it is a date. */
  status: words,
  stage: or(stage, 'unknown'),
  /** Who is "first" answers first, and picks the place. */
  my_role: words,
  /** Null until the member has answered. */
  my_answer: (value) => value ?? null,
  them: or(otherMember, null),
  slot_label: words,
  city: words,
  place: or(chosenPlace, null),
  /** The places to pick from. */
  places: listOrEmpty(datePlace),
  /** The second member's suggestion, in place of the first one's pick. */
  suggested_place: or(chosenPlace, null),
  can_suggest_place: truth,
  answer_by: textOrNull,
  answer_by_label: textOrNull,
  place_check_by_label: textOrNull,
  confirm_by_label: words,
  cancel_is_free: truth,
  match_id: numberOrNone,
  can_say_here: truth,
  here: truth,
  coming: truth,
  my_phone: textOrNull,
  both_again: truth,
  next_date_id: numberOrNone,
  off_reason: textOrNull,
  invited_by_me: truth,
  /** How it ended; null while that is open. */
  outcome: (value) => (value === null ? null : String(value ?? '')),
  /** The times on offer for a second date. */
  plan_slots: listOrEmpty(dateTimeOption),
});

export type DateSlot = Read<typeof dateSlot>;

const askedPerson = recordOf({
  /** Names the person in the answer. */
  entry_id: number,
  person: recordOf(person),
  when: words,
});

export type AskedPerson = Read<typeof askedPerson>;

/** A question of the service: is the member free then, or with which of these people. */
const dateAsk = recordOf({
  id: number,
  kind: words,
  title: words,
  body: words,
  yes_label: or(text, 'Yes'),
  no_label: or(text, 'No'),
  /** Empty for a plain yes or no. */
  people: listOrEmpty(askedPerson),
  pick_eyebrow: textOrNull,
  pick_title: textOrNull,
  pick_label: textOrNull,
  pick_body: textOrNull,
});

export type DateAsk = Read<typeof dateAsk>;

/** All dates of the member, and the free times that wait for one. */
export const dateSlotsState = recordOf({
  enabled: truth,
  ask: or(dateAsk, null),
  dates: listOrEmpty(dateSlot),
  waiting: listOrEmpty(recordOf({ entry_id: number, slot_label: words, city: words, status: words })),
  weekly: listOrEmpty(recordOf({ id: number, label: words, city: words })),
  /** Why the member can't pick a time now. */
  block: or(recordOf({ code: textOrNull, message: words }), null),
  cities: listOrEmpty(text),
  default_city: words,
  slots: listOrEmpty(dateTimeOption),
  /** How many picked times the member may hold at once. */
  max_upcoming: or(number, 2),
});

export type DateSlotsState = Read<typeof dateSlotsState>;
export type WaitingTime = DateSlotsState['waiting'][number];
export type WeeklyTime = DateSlotsState['weekly'][number];

export const dateAskLookup = recordOf({ open: truth, ask: or(dateAsk, null), message: textOrNull });

/** "picked" and "paired" led to a date. */
export const dateAskResult = recordOf({
  result: words,
  date_id: numberOrNone,
  message: textOrNull,
  state: or(dateSlotsState, null),
});

export type DateAskResult = Read<typeof dateAskResult>;

/** What a match can be asked for. */
export const dateInviteOptions = recordOf({
  available: truth,
  name: writtenText,
  cities: listOrEmpty(text),
  default_city: words,
  slots: listOrEmpty(dateTimeOption),
  /** The places to meet, by city. */
  places: (value): Record<string, DatePlace[]> =>
    isJsonRecord(value)
      ? Object.fromEntries(Object.entries(value).map(([city, places]) => [city, listOrEmpty(datePlace)(places)]))
      : {},
});

export type DateInviteOptions = Read<typeof dateInviteOptions>;

/** A place as the member chooses it: one that was offered, or their own words. */
export interface PlaceChoice {
  placeId: number | null;
  text: string;
}

export const NO_PLACE: PlaceChoice = { placeId: null, text: '' };
