import { dateAskResult, dateSlotsState } from '../../services/api/dateRecords';
import { arrangedDate, nextDate } from './datePanelRules';

const ask = { id: 1, title: 'Free on Friday?' };
const slot = (at: string, entry_id: number | null) => ({ at, entry_id });
const open = { cities: ['Harare'], slots: [slot('a', 1), slot('b', null), slot('c', null)] };
const full = { ...open, slots: [slot('a', 1), slot('b', 2), slot('c', null)] };
const done = (outcome?: string | null) => ({ id: 7, stage: 'done', outcome });

test.each([
  { name: 'nothing yet', state: open, next: 'Find a date' },
  { name: 'a date whose end is not clear', state: { ...open, dates: [done(null)] }, next: 'Find another date' },
  { name: 'a date that is told of no more', state: { ...open, dates: [done('met'), done()] }, next: 'Find a date' },
  { name: 'a question comes first', state: { ...open, ask }, next: undefined },
  { name: 'two times picked', state: full, next: "You've picked 2 times. Take one off to pick another." },
  { name: 'two of three', state: { ...full, max_upcoming: 3 }, next: 'Find a date' },
  { name: 'no city, which also answers a question', state: { ask }, next: 'Dates open in more cities soon.' },
  { name: 'a block wins', state: { ...full, ask, block: { message: 'Not this month.' } }, next: 'Not this month.' },
])('the way to the next date: $name', ({ state, next }) => {
  const read = dateSlotsState({ enabled: true, ...state });
  const way = read && nextDate(read);
  expect(way && ('label' in way ? way.label : 'message' in way ? way.message : undefined)).toBe(next);
});

test.each([
  { result: 'paired', answer: 'no', date: 7 },
  { result: 'picked', answer: 2, date: 7 },
  { result: 'picked', answer: 'yes', date: null },
  { result: 'gone', answer: 2, date: null },
] as const)('after "$answer", "$result" leads to the date $date', ({ result, answer, date }) => {
  const read = dateAskResult({ result, date_id: 7 });
  expect(read && arrangedDate(read, answer)).toBe(date);
});
