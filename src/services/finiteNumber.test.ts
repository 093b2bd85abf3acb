/*
 * Pins the edges of the reading: a blank text gives 0, null gives undefined.
 */
import { toFiniteNumber } from './finiteNumber';

test.each([
  [7, 7],
  [' 12 ', 12],
  ['', 0],
  ['seven', undefined],
  [Number.NaN, undefined],
  [null, undefined],
  [undefined, undefined],
])('%p is read as %p', (value, number) => {
  expect(toFiniteNumber(value)).toBe(number);
});
