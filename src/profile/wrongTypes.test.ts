import { parseEligibleBirthday } from '../answers/birthdayRules';
import { resolveLegacyIdentityRepairFields } from '../answers/identityRepair';
import {
  getInitialOnboardingStep,
  getProfileCompletionState,
  hasMeaningfulOnboardingProgress,
  type ProfileAnswers,
} from '../answers/profileCompletion';
import { isServerDefaultPrompt, resolveRestoredPrompts, withoutServerDefaultPrompts } from '../answers/serverPrompts';
import {
  findFirstOnboardingTextIssue,
  resolveFixableProfileRejection,
  serverFirstName,
} from '../answers/text/profileTextPolicy';
import { isActiveIncomingDailyRequest } from '../services/incomingRequestExpiry';
import { toAccountKey } from '../services/session/authScope';
import { acceptInterestSelection, findProfileEditIssue } from './edit/profileEditRules';

const TEXTS = ['name', 'dob', 'bio', 'university', 'gender', 'intent'];
const LISTS = ['interests', 'prompts', 'photos', 'datingPrefs', 'ethnicity', 'identity_repair_fields'];
const TIMES = ['expires_at', 'reached_out_at'];

/** Each value by itself, as every field of a record, and within its lists. */
const WRONG_VALUES = [undefined, null, 0, 7, Number.NaN, true, 'text', [], [null, 7, 'x', {}], {}, 10n].flatMap(
  (value) => {
    const fields = [...TEXTS, ...LISTS, ...TIMES];
    const state = { hasCompletedOnboarding: true, identity_repair_required: true, profileStatus: 'active' };
    const record = Object.fromEntries(fields.map((field) => [field, value]));
    return [
      value,
      { ...state, ...record },
      { ...record, ...Object.fromEntries(LISTS.map((field) => [field, [value]])) },
    ];
  },
);

/** What a damaged record of the phone brings, whatever the types say. */
const given = (value: unknown) => value as never;

test.each<[name: string, rule: (value: never) => unknown, ofNothing: unknown]>([
  ['account key', toAccountKey, ''],
  ['birthday', parseEligibleBirthday, null],
  ['first name', serverFirstName, ''],
  ['texts', findFirstOnboardingTextIssue, null],
  ['refusal', (detail) => resolveFixableProfileRejection(detail, {}), null],
  ['texts of a refused name', (texts) => resolveFixableProfileRejection('First name must be', texts)?.step, 0],
  [
    'texts with a refused number',
    (texts) => resolveFixableProfileRejection("Phone numbers aren't allowed", texts)?.step,
    22,
  ],
  ['placeholder', isServerDefaultPrompt, false],
  ['prompts', withoutServerDefaultPrompts, []],
  [
    'restored prompts',
    (prompts) =>
      resolveRestoredPrompts({
        remotePrompts: prompts,
        localPrompts: prompts,
        remoteHasPromptList: false,
        hasCompletedOnboarding: false,
      }),
    null,
  ],
  ['edited profile', (draft) => findProfileEditIssue(draft)?.section, 'interests'],
  ['chosen interests', (interests) => acceptInterestSelection(interests, interests), true],
  ['completion', (profile) => getProfileCompletionState(profile, []).isReviewReady, false],
  ['first step', (profile) => getInitialOnboardingStep(profile, []), 0],
  ['progress', (profile) => hasMeaningfulOnboardingProgress(profile as ProfileAnswers), false],
  ['identity', (record) => resolveLegacyIdentityRepairFields(record, record), []],
  ['Daily request', isActiveIncomingDailyRequest, false],
])('%s: a value of any type is read, not thrown at', (_, rule, ofNothing) => {
  for (const value of WRONG_VALUES) expect(() => rule(given(value))).not.toThrow();
  expect(rule(given(undefined))).toEqual(ofNothing);
});
