import { PASSWORD_RULES, passwordProblem, usernameProblem } from './credentialRules';

const ALL_MISSING =
  'Password must be at least 8 characters and include an uppercase letter, a lowercase letter, a number and a special character (such as ! or #).';

test.each([
  ['', ALL_MISSING],
  ['abcdefgh', 'Password must include an uppercase letter, a number and a special character (such as ! or #).'],
  ['Abcdefgh', 'Password must include a number and a special character (such as ! or #).'],
  ['Abcdef1 ', 'Password must include a special character (such as ! or #).'],
  ['Abc1!', 'Password must be at least 8 characters.'],
  ['abc1!', 'Password must be at least 8 characters and include an uppercase letter.'],
  ['Abcdef1!', null],
  // The service's special characters leave out the backslash and the double quote.
  ['Abcdef1\\"', 'Password must include a special character (such as ! or #).'],
  // Other alphabets are left to the service.
  ['é', null],
  ['密码', null],
])('password %j', (password, problem) => {
  expect(passwordProblem(password)).toBe(problem);
});

test('the checklist counts letters of every alphabet, and digits only of ours', () => {
  const metBy = (password: string) => PASSWORD_RULES.filter((rule) => rule.met(password)).map(({ key }) => key);
  expect(metBy('É')).toEqual(['uppercase']);
  expect(metBy('𐐨')).toEqual(['lowercase']);
  expect(metBy('٣')).toEqual([]);
  expect(metBy('😀😀😀😀')).toEqual(['length']);
});

test.each([
  ['ab', false],
  ['abc', true],
  ['a'.repeat(30), true],
  ['a'.repeat(31), false],
  ['  Tendai_M.  ', true],
  ['_..', true],
  ['.abc', false],
  ['ten dai', false],
  ['ten-dai', false],
  ['tendaí', false],
])('user name %j: %s', (username, isGood) => {
  expect(usernameProblem(username) === null).toBe(isGood);
});
