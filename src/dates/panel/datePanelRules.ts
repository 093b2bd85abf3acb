import type { DateAskResult, DateSlot, DateSlotsState } from '../../services/api/dateRecords';
import type { AskAnswer } from '../asks/useAskAnswer';

/** One that is over stays until it is clear how it ended. */
export const listedDates = ({ dates }: DateSlotsState): DateSlot[] =>
  dates.filter(({ stage, outcome }) => stage !== 'done' || outcome === null);

/** Whether the date waits for the member, and not for the other or for its day. */
export const isMyTurn = ({ stage }: DateSlot): boolean =>
  ['answer', 'place_check', 'confirm', 'after', 'again', 'plan'].includes(stage);

type NextDate =
  | { way: 'find'; label: 'Find a date' | 'Find another date' }
  | { way: 'verify'; message: string }
  /** Nothing but words. */
  | { way: 'wait'; message: string }
  /** The service's question comes first. */
  | { way: 'answer' };

export const hasNoDates = (state: DateSlotsState): boolean =>
  listedDates(state).length === 0 && state.waiting.length === 0 && state.weekly.length === 0;

/** How the member comes to their next date. */
export function nextDate(state: DateSlotsState): NextDate {
  const { ask, block, cities, slots, max_upcoming } = state;
  if (block) return { way: block.code === 'verify' ? 'verify' : 'wait', message: block.message };
  if (cities.length === 0) return { way: 'wait', message: 'Dates open in more cities soon.' };
  if (slots.filter(({ entry_id }) => entry_id !== null).length >= max_upcoming) {
    return { way: 'wait', message: `You've picked ${max_upcoming} times. Take one off to pick another.` };
  }
  if (ask) return { way: 'answer' };
  return { way: 'find', label: hasNoDates(state) ? 'Find a date' : 'Find another date' };
}

/** The date that an answer led to, if it did. Only of a person can it say that they were picked. */
export const arrangedDate = ({ result, date_id }: DateAskResult, answer: AskAnswer): number | null =>
  result === 'paired' || (result === 'picked' && typeof answer === 'number') ? date_id : null;
