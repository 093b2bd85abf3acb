/*
 * Checks the score, the labels and the resume step of a profile, and where the wizard opens. The
 * cases start from one complete profile and spoil single answers, so each expected label and step
 * can be traced to its change. Photo queue items are passed in where their upload status matters.
 */
import type { ProfilePhotoQueueItem } from '../media/photoReferences';
import {
  clampOnboardingStep,
  getInitialOnboardingStep,
  getProfileCompletionState,
  hasMeaningfulOnboardingProgress,
  type ProfileAnswers,
} from './profileCompletion';
import { finishedProfile } from './scriptedProfile';

/**
 * The completion flag is taken out, so the profile has all its answers but doesn't claim a
 * finished onboarding.
 */
const { hasCompletedOnboarding, ...finished } = finishedProfile();
/**
 * One hosted photo and one local file make exactly the two that are needed, so the fate of the
 * file decides whether the photo check passes.
 */
const complete: ProfileAnswers = { ...finished, photos: ['https://photos.example/1.jpg', 'file:///queued.jpg'] };

const queued = (status: ProfilePhotoQueueItem['status']): ProfilePhotoQueueItem => ({
  localUri: 'file:///queued.jpg',
  mimeType: 'image/jpeg',
  status,
  errorMessage: null,
  progress: null,
  remoteUrl: null,
  photoId: null,
  retryCount: 0,
  nextRetryAt: null,
  createdAt: '',
  updatedAt: '',
});

test('a complete profile is ready for the review; nothing at all starts at the beginning', () => {
  expect(getProfileCompletionState(complete, [queued('uploading')])).toEqual({
    score: 100,
    missing: [],
    missingItems: [],
    resumeStep: 22,
    usablePhotoCount: 2,
    answeredPromptCount: 1,
    interestCount: 3,
    isReviewReady: true,
  });
  expect(getProfileCompletionState(null)).toMatchObject({
    score: 0,
    missingItems: [{ key: 'name', label: 'Add your profile details' }],
    resumeStep: 0,
    isReviewReady: false,
  });
  expect(getProfileCompletionState({})).toMatchObject({ score: 0, resumeStep: 0 });
  // An empty object runs through the whole list and fails all 17 checks, whereas null gives the
  // single general item above.
  expect(getProfileCompletionState({}).missing).toHaveLength(17);
});

test.each<[ProfileAnswers, step: number, ...labels: string[]]>([
  [{ name: ' ' }, 0, 'Add your first name'],
  [{ dob: '2020-01-01' }, 1, 'Confirm your birthday'],
  [{ locationPermission: 'unknown' }, 4, 'Choose or skip location'],
  [JSON.parse('{"locationPermission":null}'), 4, 'Choose or skip location'],
  [{ interests: ['Music', 'Art'] }, 13, 'Add 1 more interest'],
  [{ interests: [], photos: [] }, 13, 'Add 3 more interests', 'Add 2 more photos'],
  [{ photos: ['https://photos.example/1.jpg', ' https://photos.example/1.jpg'] }, 14, 'Add 1 more photo'],
  [{ heightCm: 221 }, 15, 'Add your height'],
  [{ prompts: [{ question: 'My totem is…', answer: ' ' }] }, 17, 'Answer 1 more prompt'],
])('%j leads back to step %d', (answers, resumeStep, ...missing) => {
  // With several gaps the step is that of the first one: no interests and no photos lead to 13,
  // not 14.
  expect(getProfileCompletionState({ ...complete, ...answers })).toMatchObject({ resumeStep, missing });
});

test('a photo that the service refused does not count', () => {
  // One usable photo of two fails one check of 17, and 16 / 17 rounds to 94 percent.
  expect(getProfileCompletionState(complete, [queued('failed')])).toMatchObject({ score: 94, usablePhotoCount: 1 });
});

test('the wizard opens where the member left it, or earlier at a missing answer', () => {
  const withoutPreferences = { ...complete, datingPrefs: [] };
  // Dating preferences belong to step 3, which is earlier than the stored step 5 and so wins.
  expect(getInitialOnboardingStep({ ...withoutPreferences, onboardingStep: 5 })).toBe(3);
  expect(
    [18, undefined, 40].map((onboardingStep) => getInitialOnboardingStep({ ...complete, onboardingStep })),
  ).toEqual([18, 22, 22]);
  // Fractions are cut off, not rounded, and numbers outside 0 to 22 move to the nearer end. Null
  // means that no step could be read, which differs from step 0.
  expect([5.9, -3, 40, ' 7.9 ', '', null, undefined, 'x', Number.NaN].map(clampOnboardingStep)).toEqual([
    5,
    0,
    22,
    7,
    null,
    null,
    null,
    null,
    null,
  ]);
});

// Neither a children answer nor a refused location counts as a trace of the wizard by itself. A
// height of 0 does, as any number is enough there.
test.each<[ProfileAnswers, boolean]>([
  [{ children: 'Have children' }, false],
  [{ locationPermission: 'denied', onboardingStep: 0, name: ' ', prompts: [], photos: [] }, false],
  [{ heightCm: 0 }, true],
  [{ locationPermission: 'manual' }, true],
  [{ onboardingStep: 1 }, true],
  [{ interests: ['Music'] }, true],
])('%j shows that the member has been in the wizard: %p', (answers, expected) => {
  expect(hasMeaningfulOnboardingProgress(answers)).toBe(expected);
});
