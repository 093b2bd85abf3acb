/*
 * Asks members when they are free and whether they want the matchmaker, and stores both answers on
 * the member. Each question is reported as open until it has an answer, so the app can tell from
 * the GET calls whether to ask. The call that says the matchmaker question was shown changes
 * nothing.
 */
import type { FreeTimeChoice, FreeTimeQuestion } from '../src/onboarding/wizard/freeTimes';
import type { MatchmakerState } from '../src/services/api/matchmakerApi';
import { isJsonRecord } from '../src/services/jsonRecord';
import { flagField, numberField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import type { Member } from './members';

/**
 * The position is the weekday number, from 0 for Monday to 6 for Sunday. Five workdays with one
 * choice and two weekend days with three make eleven choices.
 */
const DAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];
const EVENING = { hour: 18, minute: 0, time: '6 PM' };
const AFTERNOON = { hour: 14, minute: 0, time: '2 PM' };
const MORNING = { hour: 10, minute: 0, time: '10 AM' };

/** On workdays only the evening. */
const CHOICES: readonly FreeTimeChoice[] = DAYS.flatMap((day, weekday) =>
  (weekday < 5 ? [EVENING] : [MORNING, AFTERNOON, EVENING]).map((time) => ({ weekday, day, ...time })),
);
const MOST = 2;

/**
 * `matchmaker` has three values: null means not answered yet, and only then is the member asked. A
 * plain false counts as an answer and ends the asking.
 */
const matchmakerState = ({ matchmaker }: Member): MatchmakerState => ({
  available: true,
  enabled: matchmaker === true,
  ask: matchmaker === null,
  ask_first: false,
  ask_at_signup: matchmaker === null,
});

/** What new members are asked at the end of their sign-up. */
export const signupQuestionRoutes: readonly Route[] = [
  memberRoute('GET', '/dates/free-times', ({ member }) => {
    const question: FreeTimeQuestion = {
      ask: member.freeTimes.length === 0,
      title: 'When are you usually free?',
      body: 'When you and a match both have time, we can suggest a first date.',
      max: MOST,
      choices: [...CHOICES],
    };
    return { ...question };
  }),
  memberRoute('POST', '/dates/free-times', ({ member, body }) => {
    // Anything but a list counts as no times, and entries that are not records drop out before the
    // count. A list of one number and one valid time passes as one time.
    const times = (Array.isArray(body.times) ? body.times : []).filter(isJsonRecord).map((time) => ({
      weekday: numberField(time, 'weekday'),
      hour: numberField(time, 'hour'),
      minute: numberField(time, 'minute'),
    }));
    if (times.length === 0 || times.length > MOST) throw new Refusal(400, 'Choose one or two times.');
    // Replaces the earlier choice as a whole.
    member.freeTimes = times;
    return undefined;
  }),
  memberRoute('GET', '/matchmaker/state', ({ member }) => ({ ...matchmakerState(member) })),
  memberRoute('POST', '/matchmaker/asked', () => undefined),
  memberRoute('PUT', '/matchmaker/answer', ({ member, body }) => {
    member.matchmaker = flagField(body, 'enabled');
    return { ...matchmakerState(member) };
  }),
];
