import { type DateSlot, dateSlot, dateSlotsState } from '../services/api/dateRecords';
import {
  comingByLine,
  dateCardLine,
  dateMomentFor,
  dateWaitingForMyAnswer,
  phoneLink,
  placeChoiceReady,
  timesByDay,
  visiblePicks,
  whereText,
} from './dateRules';

const date = (fields: object): DateSlot => {
  const read = dateSlot({ id: 7, stage: 'answer', them: { user_id: 2, name: 'Rudo' }, ...fields });
  if (!read) throw new Error('That is no date.');
  return read;
};

test.each([
  [{ stage: 'again_wait', both_again: true }, 'Rudo is picking a time'],
  [{ stage: 'answer', answer_by_label: '6 PM' }, 'Answer by 6 PM'],
  [{ stage: 'place_check', suggested_place: { id: null, name: 'Amanzi' } }, 'Rudo suggested Amanzi'],
  [{ stage: 'waiting_for_them', my_role: 'first' }, 'Waiting for their answer'],
  [{ stage: 'waiting_for_them', my_role: 'second', them: null }, 'Waiting for Someone'],
  [{ stage: 'waiting_for_them', them: { user_id: 2, name: 'N&#39;Dri' } }, "Waiting for N'Dri"],
  [{ stage: 'on', place: { id: null, name: 'Rudo&#39;s &amp; Co' } }, "Rudo's & Co"],
  [{ stage: 'on' }, "It's a date"],
  [{ stage: 'off', off_reason: 'cancelled' }, "Rudo can't make it."],
  [{ stage: 'off', off_reason: 'not_confirmed', them: null }, "They didn't confirm."],
  [{ stage: 'something_new' }, 'This date is off.'],
])('a date with %j says: %s', (fields, line) => {
  expect(dateCardLine(date(fields))).toBe(line);
});

test.each([
  [{ stage: 'confirm', status: 'on' }, 'on'],
  [{ stage: 'confirm' }, null],
  [{ my_role: 'second', them: { user_id: 2, said_yes: true } }, 'said_yes'],
  [{ my_role: 'second' }, null],
  [{ my_role: 'first' }, 'found'],
  [{ my_role: 'first', kind: 'invite' }, null],
])('a date with %j celebrates: %s', (fields, moment) => {
  expect(dateMomentFor(date(fields))).toBe(moment);
});

test('the answer that is due first is asked for first, and none that is too late or given', () => {
  const now = Date.parse('2026-12-25T12:00:00Z');
  const waiting = (...dates: object[]) =>
    dateWaitingForMyAnswer(
      dateSlotsState({ enabled: true, dates: dates.map((fields, id) => date({ id, ...fields })) }) ?? raise(),
      now,
    )?.id;
  const at = (hour: number) => ({ answer_by: `2026-12-25T${hour}:00:00Z` });
  expect(waiting({}, at(18), at(15), at(11))).toBe(2);
  expect(waiting({ my_answer: true }, { them: null }, { answer_by: 'soon' }, at(10))).toBeUndefined();
  expect(waiting({ stage: 'on' }, {})).toBe(1);
});

const raise = (): never => {
  throw new Error('That is no state.');
};

test('places, days and the hour to say so', () => {
  expect([
    placeChoiceReady({ placeId: null, text: ' ab ' }),
    placeChoiceReady({ placeId: null, text: ' abc ' }),
    placeChoiceReady({ placeId: 4, text: '' }),
  ]).toEqual([false, true, true]);
  expect([whereText(null), whereText({ name: 'Amanzi', address: '' })]).toEqual(['', 'Amanzi']);
  const time = (day_label: string) => ({ at: '', label: '', time_label: '', entry_id: null, day_label });
  expect(timesByDay(['Mon', 'Mon', 'Tue', 'Mon'].map(time)).map(({ day, times }) => `${day} ${times.length}`)).toEqual([
    'Mon 2',
    'Tue 1',
    'Mon 1',
  ]);
  expect(comingByLine(date({ slot_label: 'Today, 6 PM', confirm_by_label: '4 PM' }))).toBe(
    "Tap I'm coming by 4 PM today.",
  );
});

const EIGHT_PLACES = Array.from({ length: 8 }, (_, index) => ({
  id: index + 1,
  name: index === 7 ? 'Kopje Café' : `Garden ${index + 1}`,
  address: index === 7 ? 'Market Road' : null,
}));

test.each([
  { name: 'seven fit', places: 7, shown: [1, 2, 3, 4, 5, 6, 7] },
  { name: 'eight are shortened', shown: [1, 2, 3, 4, 5, 6], isShortened: true },
  { name: 'until all are asked for', showsAll: true, shown: [1, 2, 3, 4, 5, 6, 7, 8] },
  { name: 'the picked one stays', choice: { placeId: 8 }, shown: [1, 2, 3, 4, 5, 6, 8], isShortened: true },
  { name: 'words match in any order', choice: { text: ' road  kop' }, shown: [8] },
  { name: 'as many match as are shown', choice: { text: 'garden' }, shown: [1, 2, 3, 4, 5, 6] },
  { name: 'blanks ask for nothing', choice: { text: '  ' }, shown: [1, 2, 3, 4, 5, 6], isShortened: true },
])('places on offer: $name', ({ places = 8, choice, showsAll = false, shown, isShortened = false }) => {
  const picks = visiblePicks(EIGHT_PLACES.slice(0, places), { placeId: null, text: '', ...choice }, showsAll);
  expect({ ...picks, shown: picks.shown.map(({ id }) => id) }).toEqual({ shown, isShortened });
});

test.each([
  ['077 212-3456', 'tel:0772123456'],
  [' (+263) 77 212', 'tel:+26377212'],
  ['*100#,1', 'tel:1001'],
  ['ask me there', null],
])('a number given as "%s" calls %s', (phone, link) => {
  expect(phoneLink(phone)).toBe(link);
});
