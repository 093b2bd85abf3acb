/*
 * Pins down the rules for birthdays and heights and the choice of identity fields to ask again.
 * The date is passed in, so ages don't drift with the day the tests run.
 */
import { birthdayAge, parseEligibleBirthday, serializeBirthday } from './birthdayRules';
import { convertCmToFeetAndInches, formatHeightFromCm, parseHeightCmInput } from './heightRules';
import { resolveLegacyIdentityRepairFields } from './identityRepair';

/**
 * Months count from 0 in this constructor, so this is 10 June 2026. Someone born on 2008-06-10
 * turns 18 that day and passes, while one day younger fails. At the other end, 1925-06-11 is still
 * 100 and passes, and 1925-06-10 has reached 101.
 */
const TODAY = new Date(2026, 5, 10);

test.each([
  [' 1990-05-17 ', true],
  ['1990-5-17', false],
  ['1990/05/17', false],
  ['19900517', false],
  ['1990-00-17', false],
  ['1990-13-17', false],
  ['1990-04-31', false],
  ['2007-02-29', false],
  ['2004-02-29', true],
  ['2008-06-10', true],
  ['2008-06-11', false],
  ['1925-06-11', true],
  ['1925-06-10', false],
  ['', false],
  [undefined, false],
])('birthday %p: a member can have it: %p', (text, expected) => {
  const birthday = parseEligibleBirthday(text, TODAY);
  // A refused birthday stays null through the &&, and an accepted one must come back as the
  // trimmed text it was read from.
  expect(birthday && serializeBirthday(birthday)).toBe(expected ? text?.trim() : null);
});

test('a birthday on 29 February is reached on 1 March', () => {
  const birthday = { year: 2004, month: 2, day: 29 };
  expect(birthdayAge(birthday, new Date(2025, 1, 28))).toBe(20);
  expect(birthdayAge(birthday, new Date(2025, 2, 1))).toBe(21);
  expect(serializeBirthday({ year: 987, month: 1, day: 2 })).toBe('0987-01-02');
});

test('heights are read as whole centimetres and shown in either unit', () => {
  // The empty text turns into the number 0, which is below the lowest height, so it needs no check
  // of its own.
  const typed = ['119', '120', '220', '221', '', '170.5', ' 175 ', 'tall'];
  expect(typed.map(parseHeightCmInput)).toEqual([null, 120, 220, null, null, null, 175, null]);
  const inFeet = [120, 152, 170, 175, 183, 220].map(convertCmToFeetAndInches);
  expect(inFeet.map(({ feet, inches }) => `${feet} ${inches}`)).toEqual(['3 11', '5 0', '5 7', '5 9', '6 0', '7 3']);
  expect([183, 175, undefined, '175', Number.NaN].map((height) => formatHeightFromCm(height, 'ft'))).toEqual([
    `6'0"`,
    `5'9"`,
    '',
    '',
    '',
  ]);
  expect(formatHeightFromCm(120)).toBe('1.20 m');
});

/**
 * 119 cm is one below the lowest height, so the local check reports height_cm while the birthday
 * passes.
 */
const member = { dob: '1990-05-17', heightCm: 119, profileStatus: 'active', hasCompletedOnboarding: true };

test.each([
  ['the service names fields', member, ['height_cm', 'dob', 'bio'], true, ['dob', 'height_cm']],
  ['the service names none', member, [], true, ['height_cm']],
  ['the service knows of no repair', member, undefined, undefined, ['height_cm']],
  ['the service needs none', { ...member, dob: undefined }, ['dob'], false, []],
  ['an answer waits to be told', { ...member, unsent: ['dob' as const] }, ['dob', 'height_cm'], true, ['height_cm']],
  ['onboarding is not done', { ...member, hasCompletedOnboarding: false }, ['dob'], true, []],
  ['nothing is stored', null, ['dob'], true, []],
])('identity repair: %s', (_, profile, fields, required, expected) => {
  const server = { identity_repair_required: required, identity_repair_fields: fields, status: 'active' };
  expect(resolveLegacyIdentityRepairFields(profile, server, TODAY)).toEqual(expected);
  // The service's status outranks the stored "active", so "draft" silences every case above.
  expect(resolveLegacyIdentityRepairFields(profile, { ...server, status: 'draft' }, TODAY)).toEqual([]);
});

test('without an answer of the service, the stored profile decides', () => {
  expect(resolveLegacyIdentityRepairFields(member, null, TODAY)).toEqual(['height_cm']);
  expect(resolveLegacyIdentityRepairFields({ ...member, profileStatus: 'paused' }, undefined, TODAY)).toEqual([]);
});
