import { PROFILE_PHONE_NUMBER_REJECTION_DETAIL as PHONE } from '../../answers/text/profileTextPolicy';
import { acceptInterestSelection, findProfileEditIssue, PROFILE_EDIT_MIN_INTERESTS_MESSAGE } from './profileEditRules';

const NUMBER = '0771234567';
const interests = ['Music', 'Art', 'Books'];

test.each([
  ['the bio goes first', { bio: NUMBER, interests: [] }, 'name_bio', PHONE],
  ['too few interests', { university: NUMBER }, 'interests', PROFILE_EDIT_MIN_INTERESTS_MESSAGE],
  ['an interest', { interests: [...interests, NUMBER] }, 'interests', PHONE],
  ['the school', { interests, university: NUMBER }, 'university', PHONE],
  ['a prompt question', { interests, prompts: [{ question: NUMBER, answer: '' }] }, 'prompts', PHONE],
])('refused: %s', (_, draft, section, message) => {
  expect(findProfileEditIssue(draft)).toEqual({ section, message });
});

test('a profile without numbers passes', () => {
  const prompts = [{ question: 'My totem is…', answer: 'Shumba' }];
  expect(findProfileEditIssue({ bio: 'Born 12/05/1998', interests, university: null, prompts })).toBeNull();
});

test.each([
  [2, 1, false],
  [5, 2, false],
  [2, 2, true],
  [0, 1, true],
  [5, 3, true],
])('from %d interests to %d: %p', (current, proposed, accepted) => {
  const some = (count: number) => Array.from({ length: count }, (_, index) => `${current}${proposed}${index}`);
  expect(acceptInterestSelection(some(current), some(proposed))).toBe(accepted);
});
