import { calculateDiscoveryAgeFromDob, getEffectiveDiscoveryAgeRange } from './discoveryAgeRange';

test.each([
  { dob: '2000-06-15', today: [2025, 6, 14], age: 24 },
  { dob: '2000-06-15T00:00:00Z', today: [2025, 6, 15], age: 25 },
  { dob: '2004-02-29', today: [2025, 2, 28], age: 20 },
  { dob: '2004-02-29', today: [2025, 3, 1], age: 21 },
  { dob: '2000-02-31', today: [2025, 3, 1], age: 25 },
  { dob: '2000-13-01', today: [2025, 3, 1], age: null },
  { dob: '2000-01-32', today: [2025, 3, 1], age: null },
  { dob: '15/06/2000', today: [2025, 3, 1], age: null },
  { dob: undefined, today: [2025, 3, 1], age: null },
  { dob: '2008-01-01', today: [2025, 3, 1], age: null },
  { dob: '1924-01-01', today: [2025, 3, 1], age: null },
])('born $dob, on $today: $age', ({ dob, today: [year = 0, month = 0, day], age }) => {
  expect(calculateDiscoveryAgeFromDob(dob, new Date(year, month - 1, day))).toBe(age);
});

test.each([
  { chosen: { min: 20, max: 30 }, age: 40, range: [20, 30] },
  { chosen: { min: '20', max: '30' }, age: 40, range: [20, 30] },
  { chosen: { min: 30, max: 20 }, age: 40, range: [37, 43] },
  { chosen: { min: 17, max: 30 }, age: 40, range: [37, 43] },
  { chosen: { min: 20.5, max: 30 }, age: 40, range: [37, 43] },
  { chosen: { max: 30 }, age: 26.8, range: [23, 29] },
  { chosen: null, age: null, range: [22, 28] },
  { chosen: null, age: 18, range: [18, 21] },
  { chosen: null, age: 99, range: [96, 100] },
])('chosen $chosen at age $age: $range', ({ chosen, age, range: [min, max] }) => {
  expect(getEffectiveDiscoveryAgeRange(chosen, age)).toEqual({ min, max });
});
