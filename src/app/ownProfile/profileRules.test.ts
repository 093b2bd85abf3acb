import type { UserProfile } from '../../services/profileRecords';
import { emptyUserProfile } from '../../services/userProfileStore';
import {
  firstNameFromProviderName,
  mergeProfileAuthSnapshot,
  mergeProfileStatusBundleState,
  mergeVerifiedFlag,
  resolveEmailVerifiedState,
  restoreCompletedServerProfileState,
  sanitizeHostedPhotoUrls,
} from './profileRules';

const profile = (changes: Partial<UserProfile>): UserProfile => ({ ...emptyUserProfile('rudo'), ...changes });

test('a flag that was verified once stays so', () => {
  const merged = [
    mergeVerifiedFlag(true, false),
    mergeVerifiedFlag(undefined, null),
    mergeVerifiedFlag(undefined, undefined),
    mergeVerifiedFlag(false, true),
  ];
  expect(merged).toEqual([true, false, undefined, true]);
  const auth = { email_verified: false, username: null, profile_verification_prechecked: false };
  const local = profile({ emailVerified: true, username: 'rudo', profileVerificationPrechecked: true });
  expect(mergeProfileAuthSnapshot(local, auth)).toMatchObject({
    emailVerified: true,
    username: 'rudo',
    profileVerificationPrechecked: false,
  });
});

test('the email gate opens for the verified, and for those who were past it when nobody can tell', () => {
  const begun = profile({ name: 'Rudo' });
  expect([
    resolveEmailVerifiedState(begun, false),
    resolveEmailVerifiedState(begun, null),
    resolveEmailVerifiedState(profile({})),
    resolveEmailVerifiedState(profile({ emailVerified: true }), false),
  ]).toEqual([false, true, false, true]);
});

test.each([
  { name: 'held as finished', local: { profileStatus: ' ACTIVE' }, isOnboarded: true },
  { name: 'in the middle of a step', local: { profileStatus: 'active', onboardingStep: 3 }, isOnboarded: false },
  { name: 'a draft is open', local: { profileStatus: 'active', onboardingDraftActive: true }, isOnboarded: false },
  { name: 'a draft', local: { profileStatus: 'draft' }, isOnboarded: false },
  {
    name: 'finished, with a step left over',
    local: { profileStatus: 'active', hasCompletedOnboarding: true, onboardingStep: 3 },
    isOnboarded: true,
  },
])('onboarding: $name', ({ local, isOnboarded }) => {
  const restored = restoreCompletedServerProfileState(profile(local));
  expect(restored.hasCompletedOnboarding).toBe(isOnboarded);
  if (isOnboarded) expect(restored.onboardingStep).toBeUndefined();
});

test('a status bundle brings status and verification, and takes no verification away', () => {
  const merged = mergeProfileStatusBundleState(profile({ isVerified: true }), {
    profile: { status: 'active' },
    auth: {},
    verification_status: 'rejected',
  });
  expect(merged).toMatchObject({ profileStatus: 'active', isVerified: true, hasCompletedOnboarding: true });
});

test.each([
  { name: 'nothing is said of the check', auth: {}, isWanted: true },
  { name: 'it was passed on another phone', auth: { profile_verification_prechecked: true }, isWanted: false },
  { name: 'the service gave it up', auth: { requires_profile_verification: false }, isWanted: false },
])('the new selfie of a verified member: $name', ({ auth, isWanted }) => {
  const merged = mergeProfileStatusBundleState(profile({ needsNewSelfie: true }), { profile: {}, auth });
  expect(merged.needsNewSelfie).toBe(isWanted);
});

test('small readers', () => {
  expect([' ', 'Rudo Moyo', 'x'.repeat(40)].map(firstNameFromProviderName)).toEqual(['', 'Rudo', 'x'.repeat(30)]);
  const urls = Array.from({ length: 8 }, (_, index) => `HTTPS://media/${index}`);
  expect(sanitizeHostedPhotoUrls(['file:///a.jpg', ...urls])).toEqual(urls.slice(0, 6));
});
