/*
 * Checks the rules for a profile's free texts: which first name remains, which wizard step has an
 * issue, and where a refusal by the service leads the member. The local checks and the refusals
 * use the same messages, so the tables compare step and message together.
 */
import {
  findFirstOnboardingTextIssue,
  findOnboardingStepTextIssue,
  PROFILE_HANDLE_REJECTION_DETAIL,
  PROFILE_NAME_NEEDS_LETTERS_MESSAGE,
  PROFILE_PHONE_NUMBER_REJECTION_DETAIL,
  type ProfileTexts,
  resolveFixableProfileRejection,
  serverFirstName,
} from './profileTextPolicy';

/**
 * A mobile number that counts without any contact word, so it is found in whichever field holds
 * it.
 */
const NUMBER = '0771234567';
const PHONE = PROFILE_PHONE_NUMBER_REJECTION_DETAIL;

// Signs outside the allowed set are dropped first and the first word is taken after that; a name
// of emoji alone ends up empty, while digits remain.
test.each([
  ['Anne-Marie Moyo', 'Anne-Marie'],
  ["  N'Golo ", "N'Golo"],
  ['Tariro 🌸', 'Tariro'],
  ['🌸Zoë🌸', 'Zoë'],
  ['🌸 ✨', ''],
  ['123', '123'],
  [undefined, ''],
])('the service keeps %p as %p', (name, kept) => {
  expect(serverFirstName(name)).toBe(kept);
});

// The name is scanned in full, so a number behind the first word counts although the service would
// keep only 'Tariro'. Interests are scanned one by one, so a split number passes.
test.each<[string, number, ProfileTexts, string | null]>([
  ['an emoji name', 0, { name: '🌸' }, PROFILE_NAME_NEEDS_LETTERS_MESSAGE],
  ['a number behind the name', 0, { name: `Tariro ${NUMBER}` }, PHONE],
  ['no name yet', 0, { name: ' ' }, null],
  ['the bio', 12, { bio: NUMBER }, PHONE],
  ['one of the interests', 13, { interests: ['Music', NUMBER] }, PHONE],
  ['a number split over two interests', 13, { interests: ['077', '1234567'] }, null],
  ['the school', 16, { university: NUMBER }, PHONE],
  ['a prompt question', 17, { prompts: [{ question: NUMBER, answer: '' }] }, PHONE],
  ['a step without texts', 14, { name: '🌸', bio: NUMBER }, null],
])('step issue: %s', (_, step, texts, message) => {
  // A null message makes the whole expectation null, which stands for no issue.
  expect(findOnboardingStepTextIssue(step, texts)).toEqual(message && { step, message });
});

// School is step 16 and prompts are step 17, so the school is reported though both hold the
// number.
test('the first issue is the one of the earliest step', () => {
  const prompts = [{ question: 'Call', answer: NUMBER }];
  expect(findFirstOnboardingTextIssue({ name: 'Tariro', university: NUMBER, prompts })).toMatchObject({ step: 16 });
  expect(findFirstOnboardingTextIssue({ name: 'Tariro' })).toBeNull();
});

// A phone refusal looks for the number itself: the emoji name in the first row is passed over for
// the bio. When no text holds one, the review step 22 is given. Other refusals go by their
// wording, whatever the texts hold, so 'Try later' finds no step.
test.each<[string, string, ProfileTexts, { step: number; message: string } | null]>([
  ['a number in the bio', PHONE, { name: '🌸', bio: NUMBER }, { step: 12, message: PHONE }],
  ['a number in the name', PHONE.toUpperCase(), { name: NUMBER, bio: NUMBER }, { step: 0, message: PHONE }],
  ['a number that only the service sees', "Phone numbers aren't allowed here", {}, { step: 22, message: PHONE }],
  ['a handle', ' Social media handles are out', {}, { step: 12, message: PROFILE_HANDLE_REJECTION_DETAIL }],
  ['a missing answer', ' Bio is required. ', {}, { step: 12, message: 'Bio is required.' }],
  ['a short name', 'First name must be 2 letters', { name: 'T' }, { step: 0, message: 'First name must be 2 letters' }],
  [
    'an emoji name',
    'First name must be 2 letters',
    { name: '🌸' },
    { step: 0, message: PROFILE_NAME_NEEDS_LETTERS_MESSAGE },
  ],
  ['something else', 'Try later', { bio: NUMBER }, null],
  ['no words', ' ', { bio: NUMBER }, null],
])('refusal: %s', (_, detail, texts, notice) => {
  expect(resolveFixableProfileRejection(detail, texts)).toEqual(notice);
});
