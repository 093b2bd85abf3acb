import { number, type Read, recordOf, text } from '../../services/requests/replyShapes';
import { localDaysBetween } from '../../ui/timeFormats';
import type { MeetupLimits, MeetupSuggestion } from './meetupsApi';

/** A meetup as the member describes it. Times are in milliseconds. */
export const meetupForm = recordOf({
  title: text,
  description: text,
  city: text,
  place: text,
  startsAt: number,
  endsAt: number,
  people: number,
});
export type MeetupForm = Read<typeof meetupForm>;

const HOUR_MS = 3_600_000;

function tomorrowAt(hour: number): number {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, hour).getTime();
}

export const newMeetupForm = (): MeetupForm => ({
  title: '',
  description: '',
  city: '',
  place: '',
  startsAt: tomorrowAt(10),
  endsAt: tomorrowAt(13),
  people: 6,
});

export const isOvernight = ({ startsAt, endsAt }: MeetupForm): boolean =>
  localDaysBetween(new Date(startsAt), new Date(endsAt)) !== 0;

const fewestPeople = (form: MeetupForm, limits: MeetupLimits): number =>
  isOvernight(form) ? limits.overnight_min_people : limits.min_people;

/** A night away needs more people than the member may have chosen before. */
export const peopleOf = (form: MeetupForm, limits: MeetupLimits): number =>
  Math.max(form.people, fewestPeople(form, limits));

/** One more or one fewer than the member sees. */
export const withPeopleStep = (form: MeetupForm, limits: MeetupLimits, step: 1 | -1): MeetupForm => ({
  ...form,
  people: Math.max(fewestPeople(form, limits), Math.min(limits.max_people, peopleOf(form, limits) + step)),
});

/** What is picked at a time: its day or its hour and minute. */
export type TimePart = 'date' | 'time';

function withPart(time: number, part: TimePart, picked: Date): number {
  const next = new Date(time);
  if (part === 'date') next.setFullYear(picked.getFullYear(), picked.getMonth(), picked.getDate());
  else next.setHours(picked.getHours(), picked.getMinutes(), 0, 0);
  return next.getTime();
}

/** The meetup keeps its length, and lasts an hour at least. */
export function withStart(form: MeetupForm, part: TimePart, picked: Date): MeetupForm {
  const startsAt = withPart(form.startsAt, part, picked);
  return { ...form, startsAt, endsAt: startsAt + Math.max(form.endsAt - form.startsAt, HOUR_MS) };
}

export const withEnd = (form: MeetupForm, part: TimePart, picked: Date): MeetupForm => ({
  ...form,
  endsAt: withPart(form.endsAt, part, picked),
});

const SHORTEST = { title: 4, description: 20, city: 1, place: 3 } as const;

export const isReady = (form: MeetupForm): boolean =>
  Object.entries(SHORTEST).every(([name, length]) => form[name as keyof typeof SHORTEST].trim().length >= length);

export const toSuggestion = (form: MeetupForm, limits: MeetupLimits): MeetupSuggestion => ({
  title: form.title.trim(),
  description: form.description.trim(),
  city: form.city.trim(),
  place: form.place.trim(),
  starts_at: new Date(form.startsAt).toISOString(),
  ends_at: new Date(form.endsAt).toISOString(),
  capacity: peopleOf(form, limits),
});
