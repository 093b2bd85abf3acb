/*
 * Measures how complete a profile is and where the wizard should continue. The answers are first
 * reduced to counts and then run through a list of checks in step order; score, labels and resume
 * step all come from the checks that fail. The resume step then limits how far into the wizard a
 * stored step may lead. Nothing is stored here, but without a queue argument the photo count
 * depends on the current upload queue.
 */
import { getProfilePhotoQueueSnapshot } from '../media/photoQueueNews';
import { countUsableProfilePhotoUrls, type ProfilePhotoQueueItem } from '../media/photoReferences';
import { decidedLocationPermission, toOnboardingStep } from '../services/onboardingDraftValues';
import type { UserProfile } from '../services/profileRecords';
import { listed, recordOrEmpty, textOrEmpty } from '../services/requests/replyShapes';
import { normalizeStructuredLocation } from '../services/structuredLocation';
import { parseEligibleBirthday } from './birthdayRules';
import { isHeightInRange } from './heightRules';
import { ONBOARDING_REVIEW_STEP } from './text/profileTextPolicy';

export const PROFILE_MIN_INTERESTS = 3;
export const PROFILE_MAX_INTERESTS = 8;
export const PROFILE_MIN_PHOTOS = 2;
export const PROFILE_MIN_PROMPTS = 1;
export const PROFILE_MAX_PROMPTS = 3;
/**
 * Also the highest step that clampOnboardingStep returns, and the resume step of a profile that
 * lacks nothing.
 */
export const PROFILE_REVIEW_STEP = ONBOARDING_REVIEW_STEP;

/** The stored profile, or the wizard's answers so far. */
export type ProfileAnswers = Partial<UserProfile>;

/**
 * One requirement of a profile. The label is written as a request to the member, because it is
 * shown only while the check fails.
 */
interface ProfileCheck {
  key: string;
  label: string;
  /** The wizard's step that asks for it. */
  step: number;
  passes: boolean;
}

export type ProfileMissingItem = Pick<ProfileCheck, 'key' | 'label'>;

export interface ProfileCompletionState {
  /** Percent. */
  score: number;
  /**
   * The labels of the failing checks, in wizard order; missingItems holds the same entries with
   * their keys.
   */
  missing: string[];
  missingItems: ProfileMissingItem[];
  /**
   * The step of the first failing check, or the review step when none fails.
   */
  resumeStep: number;
  usablePhotoCount: number;
  answeredPromptCount: number;
  interestCount: number;
  isReviewReady: boolean;
}

const isFilled = (value: unknown): boolean => textOrEmpty(value).trim() !== '';

/**
 * A prompt counts by its answer alone: one with a question and a blank answer adds nothing.
 */
const countAnsweredPrompts = (prompts: unknown): number =>
  listed(prompts).filter((prompt) => isFilled(recordOrEmpty(prompt).answer)).length;

/** Going on without a location is an answer, too. */
const hasLocationAnswer = ({ location, locationPermission }: ProfileAnswers): boolean =>
  normalizeStructuredLocation(location) !== null || decidedLocationPermission(locationPermission) !== undefined;

/**
 * Builds a check for a minimum number and words what is still lacking. With 2 interests of 3,
 * short is 1 and the label reads "Add 1 more interest"; with none it reads "Add 3 more interests".
 * At 5 of 3, short is -2 and the check passes, so its odd label is dropped with the other passing
 * ones.
 */
function countedCheck(key: string, step: number, have: number, need: number, words: readonly [string, string]) {
  const short = need - have;
  const label = `${words[0]} ${short} more ${words[1]}${short === 1 ? '' : 's'}`;
  return { key, label, step, passes: short <= 0 };
}

type Counts = Pick<ProfileCompletionState, 'usablePhotoCount' | 'answeredPromptCount' | 'interestCount'>;

/** What a profile needs, in the order of the wizard's steps. */
function checkProfile(profile: ProfileAnswers, counts: Counts): ProfileCheck[] {
  // The order of the list below matters: the first failing entry becomes the resume step, so a new
  // check has to go where its step number belongs. Step 16 has no check and therefore can't hold a
  // member back.
  const check = (key: string, step: number, label: string, passes: boolean) => ({ key, label, step, passes });
  return [
    check('name', 0, 'Add your first name', isFilled(profile.name)),
    check('dob', 1, 'Confirm your birthday', parseEligibleBirthday(profile.dob) !== null),
    check('gender', 2, 'Choose your gender', isFilled(profile.gender)),
    check('datingPrefs', 3, 'Choose dating preferences', listed(profile.datingPrefs).length > 0),
    check('location', 4, 'Choose or skip location', hasLocationAnswer(profile)),
    check('relationshipType', 5, 'Add relationship type', isFilled(profile.relationshipType)),
    check('ethnicity', 6, 'Choose your ethnicity', listed(profile.ethnicity).length > 0),
    check('children', 7, 'Choose children preference', isFilled(profile.children)),
    check('familyPlans', 8, 'Choose family plans', isFilled(profile.familyPlans)),
    check('religion', 9, 'Add your religion', isFilled(profile.religion)),
    check('drinking', 10, 'Add your drinking preference', isFilled(profile.drinking)),
    check('intent', 11, 'Set your dating intent', isFilled(profile.intent)),
    check('bio', 12, 'Add a bio', isFilled(profile.bio)),
    countedCheck('interests', 13, counts.interestCount, PROFILE_MIN_INTERESTS, ['Add', 'interest']),
    countedCheck('photos', 14, counts.usablePhotoCount, PROFILE_MIN_PHOTOS, ['Add', 'photo']),
    check('height', 15, 'Add your height', isHeightInRange(profile.heightCm)),
    countedCheck('prompts', 17, counts.answeredPromptCount, PROFILE_MIN_PROMPTS, ['Answer', 'prompt']),
  ];
}

/**
 * Stands in for the whole list when there is no profile. As the only check, and a failing one, it
 * brings the score to 0 and the resume step to 0.
 */
const NO_PROFILE: ProfileCheck = { key: 'name', label: 'Add your profile details', step: 0, passes: false };

/** What a profile still lacks. Without queued photos given, it reads those of the signed-in member from the store. */
export function getProfileCompletionState(
  profile: ProfileAnswers | null | undefined,
  queuedPhotos: readonly ProfilePhotoQueueItem[] = getProfilePhotoQueueSnapshot(),
): ProfileCompletionState {
  const counts = {
    usablePhotoCount: countUsableProfilePhotoUrls(listed(profile?.photos), queuedPhotos),
    answeredPromptCount: countAnsweredPrompts(profile?.prompts),
    interestCount: listed(profile?.interests).length,
  };
  // Only null and undefined take the short way; an empty object is checked in full and lists every
  // gap.
  const checks = profile ? checkProfile(profile, counts) : [NO_PROFILE];
  const failing = checks.filter(({ passes }) => !passes);
  const resumeStep = failing[0]?.step ?? PROFILE_REVIEW_STEP;
  // All checks weigh the same in the score: with 1 of 17 failing it is 94. Readiness hangs on the
  // resume step instead, which works because no check uses the review step as its own.
  return {
    ...counts,
    score: Math.round((1 - failing.length / checks.length) * 100),
    missing: failing.map(({ label }) => label),
    missingItems: failing.map(({ key, label }) => ({ key, label })),
    resumeStep,
    isReviewReady: resumeStep === PROFILE_REVIEW_STEP,
  };
}

/**
 * An omitted queue is passed on as undefined, which makes getProfileCompletionState read the
 * current one.
 */
export const calculateResumeStep = (
  profile: ProfileAnswers | null | undefined,
  queuedPhotos?: readonly ProfilePhotoQueueItem[],
): number => getProfileCompletionState(profile, queuedPhotos).resumeStep;

/** A step of the wizard from a number or a text that holds one; null for anything else. */
export function clampOnboardingStep(value: unknown): number | null {
  const step = toOnboardingStep(value);
  // Null is kept apart from 0, so callers can tell an unreadable step from the first one and
  // choose their own fallback.
  return step === null ? null : Math.min(Math.max(step, 0), PROFILE_REVIEW_STEP);
}

/** The member has been in the wizard before. */
export function hasMeaningfulOnboardingProgress(profile: ProfileAnswers | null | undefined): boolean {
  if (!profile) return false;
  const { name, dob, gender, relationshipType, religion, drinking, intent, bio } = profile;
  const { datingPrefs, ethnicity, interests, photos } = profile;
  // Any single trace is enough. Of the location permissions only "granted" and "manual" count, so
  // a profile with nothing but "denied" reads as untouched. Any number passes as a height, even
  // one outside the allowed range.
  return (
    Boolean(profile.hasCompletedOnboarding) ||
    (clampOnboardingStep(profile.onboardingStep) ?? 0) > 0 ||
    [name, dob, gender, relationshipType, religion, drinking, intent, bio].some(isFilled) ||
    [datingPrefs, ethnicity, interests, photos].some((list) => listed(list).length > 0) ||
    profile.locationPermission === 'granted' ||
    profile.locationPermission === 'manual' ||
    typeof profile.heightCm === 'number' ||
    countAnsweredPrompts(profile.prompts) > 0
  );
}

/** Where the wizard opens: at the step the member left, unless an earlier answer is missing. */
export function getInitialOnboardingStep(
  profile: ProfileAnswers | null | undefined,
  queuedPhotos?: readonly ProfilePhotoQueueItem[],
): number {
  const resumeStep = calculateResumeStep(profile, queuedPhotos);
  // The stored step can pull the start back but not push it past a gap: stored 5 with step 3
  // unanswered opens at 3, and stored 18 on a complete profile opens at 18. Without a readable
  // stored step, the resume step is used.
  return Math.min(clampOnboardingStep(profile?.onboardingStep) ?? resumeStep, resumeStep);
}
