import { PROFILE_HANDLE_REJECTION_DETAIL } from '../../answers/text/profileTextPolicy';
import { keyValueStore } from '../../device/keyValueStore';
import { saveOnboardingDraftStep } from '../../services/api/profileApi';
import type { OnboardingSaveTrigger } from '../../services/onboardingDraftValues';
import type { OnboardingDraftValues } from '../../services/profileRecords';
import { buildAuthSession } from '../../services/session/session';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { moveQueuedDraft } from './onboardingDraftQueue';
import {
  clearQueuedOnboardingDraftSync,
  flushQueuedOnboardingDraftSync,
  queueOnboardingDraftSync,
  saveOnboardingStepDraft,
} from './onboardingDraftSync';

jest.mock('../../services/api/profileApi', () => ({ saveOnboardingDraftStep: jest.fn() }));
const service = jest.mocked(saveOnboardingDraftStep);

const OWNER = 'tariro@x.example';
const KEY = `livoza_onboarding_draft_sync:${OWNER}`;
const START = Date.parse('2026-01-05T10:00:00Z');
const SECOND = 1000;
const DAY = 24 * 60 * 60 * SECOND;

const signIn = (email: string) =>
  saveSession(buildAuthSession({ email, access_token: 'a', refresh_token: 'r' }, 'device', email));

const draft = (step: number, values: OnboardingDraftValues, trigger: OnboardingSaveTrigger = 'next') => ({
  step,
  values,
  trigger,
});

const stored = async () => JSON.parse((await keyValueStore.getItem(KEY)) ?? 'null');
const sentValues = () => service.mock.calls.map(([, values]) => values);

/** The service's next answer waits until the test gives it. */
function holdAnswer() {
  let answer: { accept: () => void; refuse: (error: Error) => void } | undefined;
  service.mockImplementationOnce(
    () =>
      new Promise((resolve, reject) => {
        answer = { accept: () => resolve(true), refuse: reject };
      }),
  );
  return async () => {
    while (!answer) await jest.advanceTimersByTimeAsync(0);
    return answer;
  };
}

beforeEach(async () => {
  jest.useFakeTimers({ now: START });
  service.mockReset().mockResolvedValue(true);
  await keyValueStore.removeItem(KEY);
  await signIn(OWNER);
});
afterEach(() => jest.useRealTimers());

test('saves of several steps leave together, for the right account', async () => {
  await queueOnboardingDraftSync(' Tariro@X.example ', draft(12, { bio: 'I sing.' }));
  await queueOnboardingDraftSync(OWNER, draft(13, { bio: '', interests: ['Music'] }));
  expect(await stored()).toMatchObject({ step: 13, values: { interests: ['Music'] }, retryCount: 0 });

  const answers = await Promise.all([flushQueuedOnboardingDraftSync(OWNER), flushQueuedOnboardingDraftSync(OWNER)]);
  expect(answers).toEqual([true, true]);
  expect(service.mock.calls).toEqual([[13, { interests: ['Music'] }, { accountScope: OWNER }]]);
  expect(await stored()).toBeNull();
  expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(false);
});

test('saves queued at the same moment lose no field, and each is a new version', async () => {
  await Promise.all([
    queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: false })),
    queueOnboardingDraftSync(OWNER, draft(14, { photos: ['https://photos.example/1.jpg'] }, 'photo')),
    queueOnboardingDraftSync(OWNER, draft(7, { showChildren: false })),
  ]);
  const { values, updatedAt } = await stored();
  expect(values).toEqual({ showEthnicity: false, photos: ['https://photos.example/1.jpg'], showChildren: false });
  expect(Date.parse(updatedAt)).toBe(START + 2);
});

test('failures put the next try off, longer each time, and a new save is due at once', async () => {
  service.mockRejectedValue(new Error('offline'));
  await queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: false }));
  for (const [index, delay] of [15, 45, 120, 300, 600, 600].entries()) {
    expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(false);
    const { retryCount, nextRetryAt, lastError } = await stored();
    expect({ retryCount, lastError }).toEqual({ retryCount: index + 1, lastError: 'offline' });
    const wait = Date.parse(nextRetryAt) - Date.now();
    expect(wait).toBeGreaterThanOrEqual(delay * SECOND);
    expect(wait).toBeLessThan((delay + 5) * SECOND);

    jest.advanceTimersByTime(wait - 1);
    await flushQueuedOnboardingDraftSync(OWNER);
    expect(service).toHaveBeenCalledTimes(index + 1);
    jest.advanceTimersByTime(1);
  }
  await queueOnboardingDraftSync(OWNER, draft(7, {}));
  expect(await stored()).toMatchObject({ retryCount: 0, nextRetryAt: null, values: { showEthnicity: false } });
});

test.each([
  ['many failures in six days', { retryCount: 288, updatedAt: new Date(START - 6 * DAY).toISOString() }, 1],
  ['few failures in eight days', { retryCount: 287, updatedAt: new Date(START - 8 * DAY).toISOString() }, 1],
  ['an entry without a version', {}, 1],
  ['a next try set by a clock that ran ahead', { nextRetryAt: new Date(START + DAY).toISOString() }, 1],
  ['many failures in seven days', { retryCount: 288, updatedAt: new Date(START - 7 * DAY).toISOString() }, 0],
  ['values that are no record', { values: [] }, 0],
])('%s: tried %3$d times, then gone', async (_, entry, tries) => {
  await keyValueStore.setItem(KEY, JSON.stringify({ step: 6, values: {}, trigger: 'next', ...entry }));
  expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(tries > 0);
  expect(service).toHaveBeenCalledTimes(tries);
  expect(await keyValueStore.getItem(KEY)).toBeNull();
});

test('damaged text goes, an unreadable store keeps its draft', async () => {
  await keyValueStore.setItem(KEY, '{"step":');
  expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(false);
  expect(await keyValueStore.getItem(KEY)).toBeNull();

  await queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: false }));
  jest.spyOn(keyValueStore, 'getItem').mockRejectedValueOnce(new Error('busy'));
  expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(false);
  expect(await stored()).toMatchObject({ values: { showEthnicity: false } });
});

test.each(['accept', 'refuse'] as const)('a draft queued during a send outlives it: %s', async (end) => {
  const answerOf = holdAnswer();
  await queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: false }));
  const flush = flushQueuedOnboardingDraftSync(OWNER);
  const answer = await answerOf();
  await queueOnboardingDraftSync(OWNER, draft(7, { showChildren: false }));
  answer[end](new Error('offline'));
  expect(await flush).toBe(end === 'accept');
  expect(await stored()).toMatchObject({
    values: { showEthnicity: false, showChildren: false },
    retryCount: 0,
    nextRetryAt: null,
  });
});

test("a draft waits while another member is signed in, and is never sent in that member's name", async () => {
  await queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: false }));
  const flush = flushQueuedOnboardingDraftSync(OWNER);
  await signIn('rudo@x.example');
  expect(await flush).toBe(false);
  expect(service).not.toHaveBeenCalled();
  await clearSession();
  expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(false);
  await signIn(OWNER);
  expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(true);
});

test('a blank owner has no queue; clearing forgets a draft, also one on its way', async () => {
  await queueOnboardingDraftSync('  ', draft(6, {}));
  await clearQueuedOnboardingDraftSync(null);
  expect(await flushQueuedOnboardingDraftSync('  ')).toBe(false);

  const answerOf = holdAnswer();
  await queueOnboardingDraftSync(OWNER, draft(6, {}));
  const flush = flushQueuedOnboardingDraftSync(OWNER);
  const answer = await answerOf();
  await clearQueuedOnboardingDraftSync(OWNER);
  answer.refuse(new Error('offline'));
  await flush;
  expect(await stored()).toBeNull();
});

describe('the save of a step', () => {
  test('a text that is sent at once takes queued visibility choices along', async () => {
    await queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: false }));
    await saveOnboardingStepDraft(OWNER, draft(12, { bio: 'I sing.' }));
    expect(sentValues()).toEqual([{ showEthnicity: false, bio: 'I sing.' }]);
    expect(await stored()).toBeNull();
  });

  test('a refused text is told and forgotten, the choices queued beside it follow later', async () => {
    await queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: false }));
    service.mockRejectedValueOnce(new Error(PROFILE_HANDLE_REJECTION_DETAIL));
    const save = saveOnboardingStepDraft(OWNER, draft(12, { gender: 'Woman', bio: '@tariro' }));
    await expect(save).rejects.toThrow(PROFILE_HANDLE_REJECTION_DETAIL);
    jest.advanceTimersByTime(20 * SECOND);
    expect(await flushQueuedOnboardingDraftSync(OWNER)).toBe(true);
    expect(sentValues().at(-1)).toEqual({ showEthnicity: false, gender: 'Woman' });
  });

  test('the refused text of an earlier step holds back neither this one nor the member', async () => {
    service.mockImplementation(async (_step, { bio }) => {
      if (bio === '@tariro') throw new Error(PROFILE_HANDLE_REJECTION_DETAIL);
      return true;
    });
    const answers = { gender: 'Woman', bio: '@tariro', interests: ['Music'] };
    await saveOnboardingStepDraft(OWNER, draft(13, answers));
    expect(sentValues().at(-1)).toEqual({ gender: 'Woman', interests: ['Music'] });
    expect(await stored()).toBeNull();
    await expect(saveOnboardingStepDraft(OWNER, draft(12, answers))).rejects.toThrow(PROFILE_HANDLE_REJECTION_DETAIL);
  });

  test('it follows an older draft on its way, and hears its own refusal', async () => {
    const answerOf = holdAnswer();
    await queueOnboardingDraftSync(OWNER, draft(6, { showEthnicity: true }));
    const flush = flushQueuedOnboardingDraftSync(OWNER);
    const answer = await answerOf();
    service.mockRejectedValueOnce(new Error(PROFILE_HANDLE_REJECTION_DETAIL));
    const save = saveOnboardingStepDraft(OWNER, draft(12, { showEthnicity: false, bio: '@tariro' }));
    const told = expect(save).rejects.toThrow(PROFILE_HANDLE_REJECTION_DETAIL);
    await jest.advanceTimersByTimeAsync(SECOND);
    expect(service).toHaveBeenCalledTimes(1);
    answer.accept();
    await told;
    expect(await flush).toBe(true);
    expect((await stored()).values).toEqual({ showEthnicity: false });
  });

  test('any other failure leaves it queued, and the member goes on', async () => {
    service.mockRejectedValueOnce(new Error('offline'));
    await saveOnboardingStepDraft(OWNER, draft(13, { interests: ['Music'] }));
    expect(await stored()).toMatchObject({ step: 13, values: { interests: ['Music'] }, retryCount: 1 });
  });

  test('an answer without a free text is sent in the background', async () => {
    const answerOf = holdAnswer();
    await saveOnboardingStepDraft(OWNER, draft(12, { bio: 'I sing.' }, 'back'));
    (await answerOf()).accept();
    await flushQueuedOnboardingDraftSync(OWNER);
    expect(await stored()).toBeNull();
  });

  test('a full phone sends it without a queue', async () => {
    jest.spyOn(keyValueStore, 'setItem').mockRejectedValueOnce(new Error('full'));
    await saveOnboardingStepDraft(OWNER, draft(12, { bio: 'I sing.' }));
    expect(sentValues()).toEqual([{ bio: 'I sing.' }]);
  });
});

test.each([OWNER, OWNER.toUpperCase()])('a draft that is moved to its own account stays: %s', async (newKey) => {
  await queueOnboardingDraftSync(OWNER, draft(12, { bio: 'I sing.' }));
  await moveQueuedDraft(OWNER, newKey);
  expect(await stored()).toMatchObject({ values: { bio: 'I sing.' } });
});
