/*
 * Checks the launch rules without any screen: which action each launch phase and set of photo
 * counts leads to, how long a step save is waited for, which message a failure gets, and when a
 * result of Continue still counts. The waiting tests run on fake timers, so they can look at the
 * exact millisecond of the decision.
 */
import {
  isContinueResultCurrent,
  ONBOARDING_STEP_SAVE_FALLBACK_MESSAGE,
  type ProfileLaunchPhase,
  resolveOnboardingReviewLaunchAction,
  stepSaveErrorMessage,
  waitForStepSave,
} from './launchRules';

// The minimum is 2 in each row. Enough saved photos win over a failed one (idle, 2, 0, 1), but
// below the minimum one failure wins over a photo still pending (idle, 1, 1, 1).
test.each<[ProfileLaunchPhase, saved: number, pending: number, failed: number, action: string]>([
  ['idle', 2, 0, 0, 'submit'],
  ['idle', 2, 0, 1, 'submit'],
  ['idle', 1, 1, 0, 'wait_for_photos'],
  ['idle', 1, 0, 0, 'show_photo_error'],
  ['idle', 1, 1, 1, 'show_photo_error'],
  ['waiting_for_photos', 1, 1, 0, 'none'],
  ['waiting_for_photos', 2, 0, 0, 'submit'],
  ['waiting_for_photos', 1, 0, 1, 'show_photo_error'],
  ['submitting', 2, 0, 0, 'none'],
  ['photo_error', 2, 0, 0, 'none'],
])('%s with %d saved, %d pending and %d failed photos: %s', (phase, saved, pending, failed, action) => {
  const counts = { savedPhotoCount: saved, pendingPhotoCount: pending, failedPhotoCount: failed, minimumPhotoCount: 2 };
  expect(resolveOnboardingReviewLaunchAction({ phase, ...counts })).toBe(action);
});

describe('the wait for a step save', () => {
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());

  // Columns: name, how long the save takes, its error or null, when the wait must decide, and the
  // outcome. In the last row the save needs 3000 ms, so the default limit of 1500 ms decides
  // first.
  test.each([
    ['saved in time', 100, null, 100, { kind: 'saved' }],
    ['refused in time', 100, new Error(' No '), 100, { kind: 'refused', message: ' No ' }],
    ['refused too late', 3000, new Error('No'), 1500, { kind: 'pending' }],
  ])('%s', async (_, takesMs, error, decidedAfterMs, outcome) => {
    const save = new Promise<void>((resolve, reject) => {
      setTimeout(() => (error ? reject(error) : resolve()), takesMs);
    });
    const decided = jest.fn();
    const wait = waitForStepSave(save).then(decided);
    // Stops one millisecond short to prove that the decision isn't early; the next step of 1 ms
    // must then bring it.
    await jest.advanceTimersByTimeAsync(decidedAfterMs - 1);
    expect(decided).not.toHaveBeenCalled();
    await jest.advanceTimersByTimeAsync(1);
    await wait;
    expect(decided).toHaveBeenCalledWith(outcome);
    // An early outcome must leave no timer, which shows that the time limit was cleared. In the
    // late case one remains: the save's own, due at 3000 ms.
    expect(jest.getTimerCount()).toBe(takesMs > decidedAfterMs ? 1 : 0);
    await jest.runAllTimersAsync();
  });

  test('a failure without words gets some', () => {
    // Covers values that aren't objects, a blank message and an empty one. The set shrinks to a
    // single entry only if all of them get the fallback.
    const silent = ['plain text', { message: '  ' }, new Error(''), null, undefined];
    expect(new Set(silent.map(stepSaveErrorMessage))).toEqual(new Set([ONBOARDING_STEP_SAVE_FALLBACK_MESSAGE]));
    expect(stepSaveErrorMessage({ message: 'Too long' })).toBe('Too long');
  });

  test('a result counts only for the latest press on the same step', () => {
    const press = { token: 5, latestToken: 5, stepAtStart: 3, currentStep: 3 };
    expect(isContinueResultCurrent(press)).toBe(true);
    expect(isContinueResultCurrent({ ...press, token: 4 })).toBe(false);
    expect(isContinueResultCurrent({ ...press, currentStep: 4 })).toBe(false);
  });
});
