import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { PROFILE_PHONE_NUMBER_REJECTION_DETAIL } from '../../answers/text/profileTextPolicy';
import { steering } from '../../device/steering';
import type { OnboardingSaveTrigger } from '../../services/onboardingDraftValues';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { emptyUserProfile, getUserProfile } from '../../services/userProfileStore';
import { selectGate } from '../account/gates';
import { beginSignOut, nextSave, signInMember } from '../scriptedMember';
import { getShell, setShell } from '../shellState';
import { followAcceptedDrafts, onComplete, onDraftChange, onStepChange, onStepDraftSave } from './onboardingHandlers';
import { readOnboardingStartedMarker, writeOnboardingStartedMarker } from './onboardingMarker';

const DRAFT = 'PATCH /profiles/me/onboarding-draft';

let service: HeldService;
const latest = () => getShell().latestProfile;

beforeEach(async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  service = holdService();
  await signInMember({ ...emptyUserProfile(RUDO), name: 'Rudo', onboardingStep: 2 });
});

afterEach(() => {
  steering.failures.keyValueWrites = false;
  jest.restoreAllMocks();
});

test('every answer is kept on the phone, and a step not reached yet wipes none', async () => {
  await onDraftChange({ name: '', bio: 'Reader', heightCm: null }, 12);
  await onStepChange(40);
  expect(await getUserProfile(RUDO)).toMatchObject({ name: 'Rudo', bio: 'Reader', onboardingStep: 22 });
  await onStepChange(Number.NaN);
  expect(latest()?.onboardingStep).toBe(22);
  expect(await service.waiting()).toEqual([]);
});

test('a refused text comes back to its step; other saves go in the background', async () => {
  const save = onStepDraftSave({ step: 12, values: { bio: '0771234567' }, trigger: 'next' });
  const refused = save.catch((error: Error) => error.message);
  await (await service.next(DRAFT)).answer(422, { detail: PROFILE_PHONE_NUMBER_REJECTION_DETAIL });
  expect(await refused).toBe(PROFILE_PHONE_NUMBER_REJECTION_DETAIL);

  await onStepDraftSave({ step: 7, values: { children: 'None' }, trigger: 'next' });
  const sent = await service.next(DRAFT);
  expect(sent.body).toMatchObject({ step: 7, values: { children: 'None' } });
  expect(sent.body.values).not.toHaveProperty('bio');
  await sent.answer(200);
});

test.each<{ name: string; step: number; trigger: OnboardingSaveTrigger; change: object; sent: object }>([
  {
    name: 'an answer that was changed here, and no other',
    step: 12,
    trigger: 'next',
    change: { bio: 'Reader' },
    sent: { bio: 'Reader' },
  },
  {
    name: 'an answer that Continue confirms',
    step: 2,
    trigger: 'next',
    change: {},
    sent: { gender: 'Woman' },
  },
  { name: 'nothing by Back', step: 2, trigger: 'back', change: {}, sent: {} },
  { name: 'nothing of a question that was left open', step: 16, trigger: 'next', change: {}, sent: {} },
  {
    name: 'a question that was skipped on purpose',
    step: 16,
    trigger: 'skip',
    change: {},
    sent: { university: '' },
  },
  {
    name: 'a photo that was added on another step',
    step: 12,
    trigger: 'photo',
    change: { photos: ['https://media/1.jpg'] },
    sent: { photos: ['https://media/1.jpg'] },
  },
])('a wizard that was left open tells the service $name', async ({ step, trigger, change, sent }) => {
  const draft = { name: 'Rudo', gender: 'Woman', university: '', bio: '', interests: [], prompts: [], photos: [] };
  const { university, ...stored } = draft;
  // The photos were put in another order before: that is told with the finished profile.
  await signInMember({ ...emptyUserProfile(RUDO), ...stored, onboardingStep: step, unsent: ['photos'] });
  // The whole draft comes with every step; on another phone the rest may have been answered meanwhile.
  void onStepDraftSave({ step, values: { ...draft, ...change }, trigger });
  const call = await service.next(DRAFT);
  expect(call.body.values).toEqual(sent);
  await call.answer(200);
});

test('an answer that a profile finished elsewhere didn’t take is told with the whole profile', async () => {
  const stop = followAcceptedDrafts();
  const save = (bio: string) => onStepDraftSave({ step: 12, values: { bio }, trigger: 'back' });
  await save('Reader');
  await (await service.next(DRAFT)).answer(200, { status: 'active' });
  await service.waiting();
  expect(latest()?.unsent).toEqual(['bio']);
  await save('Baker');
  await (await service.next(DRAFT)).answer(200, { status: 'draft' });
  await service.waiting();
  expect(latest()?.unsent).toBeUndefined();
  stop();
});

test('Finish on a wizard that was left open undoes nothing of the other phone', async () => {
  steering.permissions.location = { status: 'denied', canAskAgain: true };
  const { hasCompletedOnboarding, profileStatus, ...answers } = finishedProfile();
  await signInMember({
    ...finishedProfile({ hasCompletedOnboarding: false, profileStatus: 'draft' }),
    onboardingStep: 22,
  });
  await onComplete({ ...answers, intent: 'Casual' });
  const elsewhere = { has_profile: true, status: 'active', bio: 'Of the other phone', intent: 'Long-term' };
  await (await service.next('GET /profiles/me')).answer(200, elsewhere);
  expect((await service.next('PUT /profiles/me')).body).toMatchObject({ bio: 'Of the other phone', intent: 'Casual' });
});

test('nothing is written for a member who is signing out or has finished', async () => {
  const edit = () =>
    Promise.all([
      onDraftChange({ name: 'x' }, 0),
      onStepChange(5),
      onStepDraftSave({ step: 0, values: { name: 'x' }, trigger: 'next' }),
    ]);
  beginSignOut();
  await edit();
  await onComplete({ name: 'x' });
  expect([latest()?.name, (await getUserProfile(RUDO))?.name]).toEqual(['Rudo', 'Rudo']);
  await signInMember(finishedProfile());
  await edit();
  expect([latest(), await service.waiting()]).toEqual([finishedProfile(), []]);
});

test('a finished wizard opens the app on the day’s quiz and sends the profile', async () => {
  steering.permissions.location = { status: 'denied', canAskAgain: true };
  await writeOnboardingStartedMarker();
  setShell({ resumeNotice: { step: 12, message: 'x' } });
  const { hasCompletedOnboarding, ...answers } = finishedProfile();
  await onComplete(answers);
  expect([selectGate(getShell()).kind, getShell().landingTab, getShell().resumeNotice]).toEqual([
    'main',
    'Daily',
    null,
  ]);
  expect((await nextSave(service)).body).toMatchObject({ name: 'Rudo', bio: 'Baker of bread' });
  expect(await readOnboardingStartedMarker()).toBeNull();
});

test('a full disk keeps no finished profile from the service', async () => {
  steering.permissions.location = { status: 'denied', canAskAgain: true };
  steering.failures.keyValueWrites = true;
  const { hasCompletedOnboarding, ...answers } = finishedProfile();
  await onComplete(answers);
  await (await nextSave(service)).answer(200, { status: 'active' });
  await service.waiting();
  expect(latest()).toMatchObject({ hasCompletedOnboarding: true, profileStatus: 'active' });
});
