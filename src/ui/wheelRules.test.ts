import { daysInMonth, rowAtOffset, withExistingDay } from './wheelRules';

test('months have the days of the calendar', () => {
  expect([daysInMonth(2024, 2), daysInMonth(1900, 2), daysInMonth(2000, 2), daysInMonth(2023, 12)]).toEqual([
    29, 28, 29, 31,
  ]);
  expect(withExistingDay({ year: 2023, month: 2, day: 29 })).toEqual({ year: 2023, month: 2, day: 28 });
});

test('a wheel settles on the nearest row, halfway on the later one, and never beyond its ends', () => {
  expect([0, 23, 24, 71, 72, 999, -40].map((offset) => rowAtOffset(offset, 10))).toEqual([0, 0, 1, 1, 2, 9, 0]);
});
