/*
 * Checks the matching of wished cities, the city search and the comparison of instants.
 */
import { citiesNamed, cityToBegin, isSameInstant } from './dateFindRules';

const CITIES = ['Harare', 'Bulawayo'];

test.each([
  { name: 'written in another way', cities: CITIES, wished: 'bulawayo', city: 'Bulawayo' },
  { name: 'unknown', cities: CITIES, wished: 'Gweru', city: null },
  { name: 'none, and several to choose from', cities: CITIES, wished: '', city: null },
  { name: 'unknown, and only one there', cities: ['Harare'], wished: 'Gweru', city: 'Harare' },
])('a wished city: $name', ({ cities, wished, city }) => {
  expect(cityToBegin(cities, wished)).toBe(city);
});

// " WAYO " becomes "wayo", which is part of "bulawayo". A lone blank is trimmed to nothing, which
// every name includes.
test('a search finds part of a name; without words it finds all', () => {
  expect([citiesNamed(CITIES, ' WAYO '), citiesNamed(CITIES, ' '), citiesNamed(CITIES, 'x')]).toEqual([
    ['Bulawayo'],
    CITIES,
    [],
  ]);
});

// 18:00 at +02:00 is 16:00 in UTC; "soon" cannot be read as a time, so it equals none.
test.each([
  ['2026-07-04T18:00:00+02:00', true],
  ['2026-07-04T18:00:00Z', false],
  ['soon', false],
])('the suggested time %s is that of the offer: %s', (suggested, isSame) => {
  expect(isSameInstant('2026-07-04T16:00:00Z', suggested)).toBe(isSame);
});
