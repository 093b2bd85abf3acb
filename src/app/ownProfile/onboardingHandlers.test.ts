import { steering } from '../../device/steering';
import { finishedProfile, RUDO } from '../../onboarding/finishedProfile';
import { PROFILE_PHONE_NUMBER_REJECTION_DETAIL } from '../../onboarding/text/profileTextPolicy';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { emptyUserProfile, getUserProfile } from '../../services/userProfileStore';
import { selectGate } from '../account/gates';
import { beginSignOut, nextSave, signInMember } from '../scriptedMember';
import { getShell, setShell } from '../shellState';
import { onComplete, onDraftChange, onStepChange, onStepDraftSave } from './onboardingHandlers';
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
