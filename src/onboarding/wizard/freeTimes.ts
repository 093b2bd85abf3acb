import { type DayOfTimes, groupByDay } from '../../services/groupByDay';
import { fixedText } from '../../services/requests/apiErrors';
import { flag, listOrEmpty, number, or, type Read, recordOf, text } from '../../services/requests/replyShapes';
import { askService, tellService } from '../../services/requests/serviceCalls';

const PATH = '/dates/free-times';
const USUAL_MAXIMUM = 2;

export const FREE_TIMES_SAVE_FAILED = "Your times didn't save. Try again.";

const freeTimeChoice = recordOf({ weekday: number, hour: number, minute: number, day: text, time: text });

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

/** Null when the service can't be asked: then the member isn't either. */
export const getFreeTimeQuestion = (): Promise<FreeTimeQuestion | null> =>
  askService(PATH, { failure: fixedText(''), read: freeTimeQuestion }).catch(() => null);

/** Rejects with a message to show. */
export const saveFreeTimes = (choices: readonly FreeTimeChoice[]): Promise<void> =>
  tellService(PATH, {
    method: 'POST',
    body: { times: choices.map(({ weekday, hour, minute }) => ({ weekday, hour, minute })) },
    failure: fixedText(FREE_TIMES_SAVE_FAILED),
  });

export const freeTimeKey = ({ weekday, hour, minute }: FreeTimeChoice): string => `${weekday}:${hour}:${minute}`;

export const freeTimesByDay = (choices: readonly FreeTimeChoice[]): DayOfTimes<FreeTimeChoice>[] =>
  groupByDay(choices, ({ day }) => day);

/** A further choice beyond the maximum takes the place of the oldest. */
export function withFreeTime(chosen: readonly string[], key: string, maximum: number): string[] {
  if (chosen.includes(key)) return chosen.filter((other) => other !== key);
  return [...chosen, key].slice(-Math.max(1, maximum));
}
