import { type DayOfTimes, groupByDay } from '../../services/groupByDay';
import { fixedText, isRefusal } from '../../services/requests/apiErrors';
import { flag, listOf, listOrEmpty, number, or, type Read, recordOf, text } from '../../services/requests/replyShapes';
import { askService, tellService } from '../../services/requests/serviceCalls';
import { openWaitingAnswer } from '../../services/waitingAnswer';

const PATH = '/dates/free-times';
const USUAL_MAXIMUM = 2;

const FREE_TIMES_SAVE_FAILED = "Your times didn't save. Try again.";

const weeklyTime = { weekday: number, hour: number, minute: number };
const freeTimeChoice = recordOf({ ...weeklyTime, day: text, time: text });

/** A time of the week that the service offers. */
export type FreeTimeChoice = Read<typeof freeTimeChoice>;

export const freeTimeQuestion = recordOf({
  ask: or(flag, false),
  title: or(text, ''),
  body: or(text, ''),
  /** The most times that a member may choose. */
  max: or(number, USUAL_MAXIMUM),
  choices: listOrEmpty(freeTimeChoice),
});

export type FreeTimeQuestion = Read<typeof freeTimeQuestion>;

const chosenTimes = openWaitingAnswer({
  prefix: 'livoza_free_times_answer:',
  read: listOf(recordOf(weeklyTime)),
  tell: (times, accountScope) =>
    tellService(PATH, { method: 'POST', body: { times }, failure: fixedText(FREE_TIMES_SAVE_FAILED), accountScope }),
});

/** Null when the service can't be asked: then the member isn't either. */
export const getFreeTimeQuestion = (): Promise<FreeTimeQuestion | null> =>
  chosenTimes
    .tellWaiting()
    .then(() => askService(PATH, { failure: fixedText(''), read: freeTimeQuestion }))
    .catch(() => null);

/** Rejects, with a message to show, only when the service refuses them: what it can't hear now waits on the phone. */
export const saveFreeTimes = (choices: readonly FreeTimeChoice[]): Promise<void> =>
  chosenTimes.keep(choices.map(({ weekday, hour, minute }) => ({ weekday, hour, minute }))).catch((error: unknown) => {
    if (isRefusal(error)) throw error;
  });

/** Never rejects. */
export const sendWaitingFreeTimes = (): Promise<void> => chosenTimes.tellWaiting().catch(() => {});

export const freeTimeKey = ({ weekday, hour, minute }: FreeTimeChoice): string => `${weekday}:${hour}:${minute}`;

export const freeTimesByDay = (choices: readonly FreeTimeChoice[]): DayOfTimes<FreeTimeChoice>[] =>
  groupByDay(choices, ({ day }) => day);

/** A further choice beyond the maximum takes the place of the oldest. */
export function withFreeTime(chosen: readonly string[], key: string, maximum: number): string[] {
  if (chosen.includes(key)) return chosen.filter((other) => other !== key);
  return [...chosen, key].slice(-Math.max(1, maximum));
}
