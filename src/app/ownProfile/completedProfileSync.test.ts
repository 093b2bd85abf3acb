import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { PROFILE_PHONE_NUMBER_REJECTION_DETAIL } from '../../answers/text/profileTextPolicy';
import { keyValueStore } from '../../device/keyValueStore';
import type { UserProfile } from '../../services/profileRecords';
import { type HeldService, holdService } from '../../services/requests/scriptedService';
import { selectGate } from '../account/gates';
import { beginSignOut, nextSave, signInMember } from '../scriptedMember';
import { getShell, showProfile } from '../shellState';
import { isCompletedProfileSyncDue, restoreCompletedOnboarding, syncCompletedProfile } from './completedProfileSync';
import { readOnboardingStartedMarker } from './onboardingMarker';
import { changeSession } from './profileCommit';
import { onRefreshProfile } from './profileRefresh';

const HIDE = 'PATCH /profiles/me/visibility';
const BUNDLE = 'GET /profiles/me/status-bundle';
const launched = (changes: Partial<UserProfile> = {}) =>
  finishedProfile({ profileStatus: 'draft', onboardingDraftActive: true, ...changes });

let service: HeldService;
const latest = () => getShell().latestProfile;

async function answerPut(status: number, body: unknown = {}): Promise<void> {
  await (await nextSave(service)).answer(status, body);
}

async function syncRefused(detail: string): Promise<void> {
  const sync = syncCompletedProfile({ force: true });
  await answerPut(422, { detail });
  await sync;
}

beforeEach(() => {
  service = holdService();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
});

afterEach(() => jest.restoreAllMocks());

test('a finished profile is sent until the service holds it as finished, then no more', async () => {
  await signInMember(
    launched({
      unsent: ['bio', 'showReligion'],
      showReligion: false,
      requiresProfileVerification: true,
      preOnboardingSelfieUrl: 'https://media/me.jpg',
    }),
  );
  const draftKey = `livoza_onboarding_draft_sync:${RUDO}`;
  await keyValueStore.setItem(draftKey, JSON.stringify({ step: 9, values: { showReligion: false } }));
  const sync = syncCompletedProfile();
  // Others see the profile as soon as it is taken. This service can't hide answers of a profile that it doesn't have.
  await (await service.next(HIDE)).answer(404, { detail: 'Profile not found' });
  const put = await nextSave(service);
  await syncCompletedProfile();
  expect(await service.waiting()).toEqual([]);
  await put.answer(200, { status: 'active', onboarding_draft_active: false, dob: ' ', photo_urls: [] });

  const hide = await service.next(HIDE);
  expect(hide.body).toEqual({ show_religion: false });
  await hide.answer(200, {});
  const selfie = await service.next('POST /verification');
  expect(selfie.body).toEqual({ selfie_key: 'https://media/me.jpg' });
  await selfie.answer(422, { detail: 'No Face Detected in the photo' });
  await (await service.next(BUNDLE)).answer(200, { profile: {}, auth: {}, verification_status: 'approved' });
  await sync;
  expect(latest()).toMatchObject({
    profileStatus: 'active',
    onboardingDraftActive: false,
    dob: '1998-02-03',
    photos: finishedProfile().photos,
    unsent: undefined,
    preOnboardingSelfieUrl: undefined,
    profileVerificationPrechecked: true,
    isVerified: true,
  });
  expect([await keyValueStore.getItem(draftKey), isCompletedProfileSyncDue(latest())]).toEqual([null, false]);
  await syncCompletedProfile();
  expect(await service.waiting()).toEqual([]);
});

test('a profile with a hidden answer waits until the service knows what to hide', async () => {
  await signInMember(launched({ unsent: ['showReligion'], showReligion: false }));
  const draftKey = `livoza_onboarding_draft_sync:${RUDO}`;
  await keyValueStore.setItem(draftKey, JSON.stringify({ step: 9, values: { showReligion: false } }));
  const unheard = syncCompletedProfile({ force: true });
  await (await service.next(HIDE)).answer(500);
  await unheard;
  expect([await service.waiting(), await keyValueStore.getItem(draftKey)]).toEqual([[], expect.any(String)]);

  const sync = syncCompletedProfile({ force: true });
  await (await service.next(HIDE)).answer(200, { show_religion: false });
  await answerPut(200, { status: 'active', onboarding_draft_active: false, show_religion: true });
  // It went by an older draft: told once more.
  await (await service.next(HIDE)).answer(200, { show_religion: false });
  await (await service.next(BUNDLE)).answer(500);
  await sync;
  expect([latest()?.showReligion, await keyValueStore.getItem(draftKey)]).toEqual([false, null]);
});

test('a photo that is uploaded during a sync reaches the service after it', async () => {
  await signInMember(launched());
  const sync = syncCompletedProfile({ force: true });
  const put = await nextSave(service);
  const photos = [...finishedProfile().photos, 'https://media/3.jpg'];
  showProfile({ ...launched(), photos });
  await syncCompletedProfile({ force: true });
  await put.answer(200, { status: 'active', onboarding_draft_active: false, photo_urls: finishedProfile().photos });
  await (await service.next(BUNDLE)).answer(500);
  const again = await nextSave(service);
  expect(again.body).toMatchObject({ photo_urls: photos });
  await again.answer(200, { status: 'active', photo_urls: photos });
  await (await service.next(BUNDLE)).answer(500);
  await sync;
  expect(latest()?.photos).toEqual(photos);
});

test('an attempt from before the network was back is followed by another one', async () => {
  await signInMember(launched());
  const sync = syncCompletedProfile({ force: true });
  const lost = await nextSave(service);
  await syncCompletedProfile({ force: true });
  await lost.answer(503);
  await answerPut(200, { status: 'active', onboarding_draft_active: false });
  await (await service.next(BUNDLE)).answer(500);
  await sync;
  expect(isCompletedProfileSyncDue(latest())).toBe(false);
});

test('a finished profile doesn’t wait for a service that fails to read out its draft', async () => {
  await signInMember(launched());
  const sync = syncCompletedProfile({ force: true });
  await (await service.next('GET /profiles/me')).answer(500);
  await (await service.next('PUT /profiles/me')).answer(200, { status: 'active', onboarding_draft_active: false });
  await (await service.next(BUNDLE)).answer(500);
  await sync;
  expect(latest()?.profileStatus).toBe('active');
});

test('the wizard doesn’t come back because the service hadn’t heard of the profile yet', async () => {
  await signInMember(launched());
  const sync = syncCompletedProfile({ force: true });
  const put = await nextSave(service);
  const refresh = onRefreshProfile();
  await (await service.next('GET /profiles/me')).answer(200, { has_profile: false });
  await (await service.next(BUNDLE)).answer(500);
  await refresh;
  expect(latest()?.hasCompletedOnboarding).toBe(true);
  await put.answer(200, { status: 'active', onboarding_draft_active: false });
  await (await service.next(BUNDLE)).answer(500);
  await sync;
  expect(latest()).toMatchObject({ hasCompletedOnboarding: true, profileStatus: 'active' });
});

test.each([
  {
    name: 'a text that the member can mend',
    profile: launched({ bio: 'Call me on 0771234567' }),
    detail: PROFILE_PHONE_NUMBER_REJECTION_DETAIL,
    after: { hasCompletedOnboarding: false, onboardingStep: 12, profileStatus: 'draft' },
    gate: 'onboarding',
    inWizard: true,
    sentAgain: false,
  },
  {
    name: 'the same from a profile that was finished before',
    profile: finishedProfile(),
    detail: 'Bio is required',
    after: { hasCompletedOnboarding: true, profileStatus: 'draft' },
    gate: 'main',
    inWizard: false,
    sentAgain: false,
  },
  {
    name: 'a text of a profile that was finished before, which stays as it is',
    profile: finishedProfile({ bio: 'Call me on 0771234567' }),
    detail: PROFILE_PHONE_NUMBER_REJECTION_DETAIL,
    after: finishedProfile({ bio: 'Call me on 0771234567' }),
    gate: 'main',
    inWizard: false,
    sentAgain: false,
  },
  {
    name: 'the selfie check of a finished profile',
    profile: finishedProfile({ requiresProfileVerification: true, usernameRecoverySetupCompleted: true }),
    detail: 'Selfie check is required',
    after: { hasCompletedOnboarding: true, profileStatus: 'active', profileVerificationPrechecked: false },
    gate: 'selfieCheck',
    inWizard: false,
    sentAgain: true,
  },
  {
    name: 'a selfie check that is news to the phone of a verified member, while words are yet to be sent',
    profile: finishedProfile({
      usernameRecoverySetupCompleted: true,
      isVerified: true,
      bio: 'Reader',
      unsent: ['bio'],
    }),
    detail: 'Selfie check is required',
    after: { bio: 'Reader', unsent: ['bio'] },
    gate: 'selfieCheck',
    inWizard: false,
    sentAgain: true,
  },
  {
    name: 'the recovery setup of a new profile',
    profile: launched({ requiresProfileVerification: true, usernameRecoverySetupCompleted: true }),
    detail: 'Recovery setup is required first',
    after: { hasCompletedOnboarding: false, onboardingStep: 22, usernameRecoverySetupCompleted: false },
    gate: 'recoverySetup',
    inWizard: true,
    sentAgain: false,
  },
  {
    name: 'a fault that says nothing about the profile',
    profile: launched(),
    detail: 'Try later',
    after: launched(),
    gate: 'main',
    inWizard: false,
    sentAgain: true,
  },
])('refused: $name', async ({ profile, detail, after, gate, inWizard, sentAgain }) => {
  await signInMember(profile);
  // Passed once, as the session still holds.
  await changeSession({ profileVerificationPrechecked: true, usernameRecoverySetupCompleted: true });
  await syncRefused(detail);
  expect(latest()).toMatchObject(after);
  expect(selectGate(getShell()).kind).toBe(gate);
  expect((await readOnboardingStartedMarker()) !== null).toBe(inWizard);
  expect(getShell().resumeNotice?.message ?? null).toBe(gate === 'onboarding' ? detail : null);

  void syncCompletedProfile({ force: true });
  expect(await service.waiting()).toHaveLength(sentAgain ? 1 : 0);
});

test('an unfinished profile is not sent; one that lacks only its birthday stays as the service holds it', async () => {
  for (const { changes, status } of [
    { changes: { bio: '' }, status: 'draft' },
    { changes: { dob: undefined }, status: 'active' },
  ]) {
    await signInMember(finishedProfile(changes));
    await syncCompletedProfile({ force: true });
    expect([latest()?.profileStatus, await service.waiting()]).toEqual([status, []]);
  }
});

test('a sign-out ends a sync, whatever the service answers', async () => {
  for (const status of [200, 422]) {
    await signInMember(launched());
    const sync = syncCompletedProfile({ force: true });
    const put = await nextSave(service);
    beginSignOut();
    await put.answer(status, { status: 'active', detail: 'Selfie check is required' });
    await sync;
    expect([latest(), await readOnboardingStartedMarker(), await service.waiting()]).toEqual([launched(), null, []]);
  }
});

test('a member whom the service holds as finished leaves the wizard, but not in the middle of a step', async () => {
  const profile = finishedProfile({ hasCompletedOnboarding: false, profileStatus: 'Verification_Required ' });
  await signInMember({ ...profile, onboardingStep: 12 });
  await restoreCompletedOnboarding();
  expect(selectGate(getShell()).kind).toBe('onboarding');
  await signInMember(profile);
  await restoreCompletedOnboarding();
  expect(selectGate(getShell()).kind).toBe('main');
});
