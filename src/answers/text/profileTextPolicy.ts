import type { PromptAnswer } from '../../services/profileRecords';
import { listed, recordOrEmpty, textOrEmpty } from '../../services/requests/replyShapes';
import { containsHighConfidencePhoneNumber, containsHighConfidencePhoneNumberInValue } from './phoneNumberDetector';

/** The first two are also the service's own words: refusals are told by them. */
export const PROFILE_PHONE_NUMBER_REJECTION_DETAIL =
  "Phone numbers aren't allowed on profiles. You can share contact details after matching in chat.";
export const PROFILE_HANDLE_REJECTION_DETAIL =
  "Social media handles, links and email addresses aren't allowed on profiles. You can share them after matching in chat.";
export const PROFILE_NAME_NEEDS_LETTERS_MESSAGE =
  "Your first name needs letters. Emoji and symbols can't be used in names.";

export const ONBOARDING_NAME_STEP = 0;
export const ONBOARDING_BIO_STEP = 12;
export const ONBOARDING_INTERESTS_STEP = 13;
export const ONBOARDING_EDUCATION_STEP = 16;
export const ONBOARDING_PROMPTS_STEP = 17;
export const ONBOARDING_REVIEW_STEP = 22;

/** The free texts of a profile. */
export interface ProfileTexts {
  name?: string | null;
  bio?: string | null;
  interests?: readonly string[] | null;
  university?: string | null;
  prompts?: readonly PromptAnswer[] | null;
}

/** A message that belongs to one wizard step. */
export interface OnboardingStepNotice {
  step: number;
  message: string;
}

type Part = Exclude<keyof ProfileTexts, 'name'>;

/** Checked for phone numbers, in the wizard's order. What is of another type is no text of the member. */
const TEXT_STEPS: readonly (readonly [step: number, field: Part, read: (value: unknown) => unknown])[] = [
  [ONBOARDING_BIO_STEP, 'bio', textOrEmpty],
  [ONBOARDING_INTERESTS_STEP, 'interests', listed],
  [ONBOARDING_EDUCATION_STEP, 'university', textOrEmpty],
  [ONBOARDING_PROMPTS_STEP, 'prompts', listed],
];

/** The wizard's steps whose texts the service may refuse. */
export const ONBOARDING_TEXT_STEPS: readonly number[] = [ONBOARDING_NAME_STEP, ...TEXT_STEPS.map(([step]) => step)];

/** What a refusal may say, and the step where the member can mend it. */
const FIXABLE_REJECTION_MARKERS: readonly (readonly [marker: string, step: number])[] = [
  ['first name is required', ONBOARDING_NAME_STEP],
  ['first name must be', ONBOARDING_NAME_STEP],
  ['please enter a valid date of birth', 1],
  ['must be 18 or older', 1],
  ['choose a valid gender option', 2],
  ['choose who you want to date', 3],
  ['choose valid dating preferences', 3],
  ['children preference is required', 7],
  ['family plans are required', 8],
  ['choose a valid dating intent', 11],
  ['bio is required', ONBOARDING_BIO_STEP],
  ['choose at least 3 interests', ONBOARDING_INTERESTS_STEP],
  ['school or institution is required when year / level is set', ONBOARDING_EDUCATION_STEP],
  ['please answer at least 1 prompt', ONBOARDING_PROMPTS_STEP],
];

/** The first name as the service keeps it; empty when nothing of it remains. */
export function serverFirstName(name: unknown): string {
  const allowed = textOrEmpty(name)
    .slice(0, 100)
    .replace(/[^\p{L}\p{N}_\s.\-']+/gu, '');
  return allowed.trim().split(/\s+/)[0] ?? '';
}

const lacksLetters = (name: unknown): boolean => textOrEmpty(name).trim() !== '' && serverFirstName(name) === '';

/** What the service would refuse on one wizard step. */
export function findOnboardingStepTextIssue(step: number, texts: ProfileTexts): OnboardingStepNotice | null {
  const given = recordOrEmpty(texts);
  if (step === ONBOARDING_NAME_STEP) {
    if (lacksLetters(given.name)) return { step, message: PROFILE_NAME_NEEDS_LETTERS_MESSAGE };
    return containsHighConfidencePhoneNumber(given.name)
      ? { step, message: PROFILE_PHONE_NUMBER_REJECTION_DETAIL }
      : null;
  }
  const [, field, read] = TEXT_STEPS.find(([textStep]) => textStep === step) ?? [];
  return field && containsHighConfidencePhoneNumberInValue(read?.(given[field]))
    ? { step, message: PROFILE_PHONE_NUMBER_REJECTION_DETAIL }
    : null;
}

export function findFirstOnboardingTextIssue(texts: ProfileTexts): OnboardingStepNotice | null {
  for (const step of ONBOARDING_TEXT_STEPS) {
    const issue = findOnboardingStepTextIssue(step, texts);
    if (issue) return issue;
  }
  return null;
}

/** Where the member can mend what the service refused; null when no wizard step can. */
export function resolveFixableProfileRejection(
  detail: string | null | undefined,
  texts: ProfileTexts,
): OnboardingStepNotice | null {
  const refusal = textOrEmpty(detail).trim();
  const { name } = recordOrEmpty(texts);
  const words = refusal.toLowerCase();
  if (words.startsWith("phone numbers aren't allowed")) {
    const message = PROFILE_PHONE_NUMBER_REJECTION_DETAIL;
    if (containsHighConfidencePhoneNumber(name)) return { step: ONBOARDING_NAME_STEP, message };
    return findFirstOnboardingTextIssue({ ...texts, name: null }) ?? { step: ONBOARDING_REVIEW_STEP, message };
  }
  if (words.startsWith('social media handles')) {
    return { step: ONBOARDING_BIO_STEP, message: PROFILE_HANDLE_REJECTION_DETAIL };
  }
  const step = FIXABLE_REJECTION_MARKERS.find(([marker]) => words.includes(marker))?.[1];
  if (step === undefined) return null;
  const isNameWithoutLetters = step === ONBOARDING_NAME_STEP && lacksLetters(name);
  return { step, message: isNameWithoutLetters ? PROFILE_NAME_NEEDS_LETTERS_MESSAGE : refusal };
}
