/*
 * Checks how the phone's copy of the member's own profile and the service's answer become one
 * profile. Each test builds a local profile, lays what was served over it and compares the
 * outcome. The cases begin with single fields and photos, go on to whether onboarding counts as
 * finished and where the wizard resumes, and end with answers that are marked as unsent.
 */
import { calculateResumeStep } from '../../answers/profileCompletion';
import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import type { MyProfilePayload } from '../../services/api/profileReplies';
import type { UserProfile } from '../../services/profileRecords';
import { emptyUserProfile } from '../../services/userProfileStore';
import { mergeHostedPhotos, mergeServerProfile } from './serverProfileMerge';

test('the service’s words win, its blanks don’t', () => {
  const local = finishedProfile({ authProvider: 'google', photos: ['file:///a.jpg', 'https://media/1.jpg'] });
  // A blank text, an empty list, a height of 0 and a prompt without an answer say nothing, so the
  // phone's values stay. Null is different for the provider: it takes 'google' away.
  const merged = mergeServerProfile(local, {
    has_profile: true,
    status: 'active',
    name: ' ',
    bio: 'Reader',
    dob: '',
    height_cm: 0,
    auth_provider: null,
    interests: [' ', 'Tea '],
    ethnicity: [],
    photo_urls: ['http://media/0.jpg', ' https://media/2.jpg'],
    prompts: [{ question: 'Sundays', answer: ' ' }],
    show_religion: false,
    email_verified: true,
  });
  // The http address is dropped and the padded one trimmed, which leaves 2.jpg as the only hosted
  // photo. The file photo goes back to its own place 0, and 1.jpg, which the service no longer
  // lists, disappears.
  expect(merged).toEqual({
    ...local,
    bio: 'Reader',
    authProvider: null,
    interests: ['Tea'],
    photos: ['file:///a.jpg', 'https://media/2.jpg'],
    showReligion: false,
    emailVerified: true,
    onboardingDraftActive: false,
  });
});

test('a photo that was replaced at the service is replaced in its place, also in an order that is yet to be sent', () => {
  const photo = (id: number) => `https://media/${id}.jpg`;
  const profile = finishedProfile({ photos: [3, 1, 2].map(photo), unsent: ['photos'] });
  // 3 is gone and 4 is the only newcomer, so 4 takes the first place. Without the unsent mark the
  // service's order 1, 2, 4 would win.
  expect(mergeHostedPhotos([1, 2, 4].map(photo), profile)).toEqual([4, 1, 2].map(photo));
});

/**
 * One text is enough content to keep a served draft from counting as blank.
 */
const texts: MyProfilePayload = { has_profile: true, bio: 'Reader' };
/**
 * The empty name keeps the resume step short of the review, so only a status that counts as
 * completed can finish this profile.
 */
const begun: Partial<UserProfile> = { hasCompletedOnboarding: false, onboardingStep: 7, name: '' };

test.each<{
  name: string;
  local?: Partial<UserProfile>;
  server: MyProfilePayload | null;
  isOnboarded: boolean;
  step?: number;
}>([
  { name: 'the service has no profile', server: null, isOnboarded: true },
  { name: 'nor has the phone', local: begun, server: null, isOnboarded: false, step: 7 },
  { name: 'it was deleted there', server: { has_profile: false }, isOnboarded: false },
  {
    name: 'it never heard of what was just finished here',
    local: { onboardingDraftActive: true },
    server: { has_profile: false },
    isOnboarded: true,
  },
  { name: 'deleted, but begun anew', server: { has_profile: false, onboarding_draft_active: true }, isOnboarded: true },
  { name: 'an empty draft', server: { has_profile: true, status: 'draft' }, isOnboarded: false },
  { name: 'a draft with content', server: { ...texts, status: 'draft' }, isOnboarded: true },
  { name: 'finished there', local: begun, server: { ...texts, status: 'active' }, isOnboarded: true },
  {
    name: 'finished there, and being changed in the wizard',
    local: begun,
    server: { ...texts, status: 'active', onboarding_draft_active: true },
    isOnboarded: false,
    step: 7,
  },
  {
    name: 'of another status, with nothing missing',
    local: { hasCompletedOnboarding: false, onboardingStep: 7 },
    server: { ...texts, status: 'paused', photo_urls: ['https://media/1.jpg', 'https://media/2.jpg'] },
    isOnboarded: true,
  },
  {
    name: 'of another status, unfinished',
    local: begun,
    server: { ...texts, status: 'paused' },
    isOnboarded: false,
    step: 7,
  },
])('onboarding: $name', ({ local, server, isOnboarded, step }) => {
  const merged = mergeServerProfile(finishedProfile(local), server);
  // A case without a step expects undefined: finishing clears the step, and a finished local
  // profile has none to begin with.
  expect([merged.hasCompletedOnboarding, merged.onboardingStep]).toEqual([isOnboarded, step]);
});

test.each([
  {
    name: 'goes on after a location that was skipped',
    type: 'Monogamy',
    status: 'draft',
    permission: 'denied',
    step: 6,
  },
  { name: 'is asked for one that was not reached', type: null, status: 'draft', permission: 'unknown', step: 4 },
  { name: 'is asked anew once the profile is out', type: 'Monogamy', status: 'active', permission: 'unknown', step: 4 },
])('on another phone the member $name', ({ type, status, permission, step }) => {
  const { name, dob, gender, datingPrefs } = finishedProfile();
  const served = { name, dob, gender, dating_preferences: datingPrefs, relationship_type: type, has_profile: true };
  // The relationship type is asked after the location, so a served type in a draft means that the
  // location was skipped: 'unknown' becomes 'denied'. An active profile gets no such conclusion.
  const merged = mergeServerProfile(emptyUserProfile(RUDO), { ...served, status });
  expect([merged.locationPermission, calculateResumeStep(merged)]).toEqual([permission, step]);
});

test('answers that the service has yet to hear stay as they are, hidden ones also when it never kept such flags', () => {
  const unsent = ['bio', 'showChildren'] as const;
  const local = finishedProfile({ unsent, showChildren: false, showReligion: false, showDrinking: false });
  const served = { has_profile: true, status: 'active', bio: 'Older', intent: 'Casual' };
  const merged = mergeServerProfile(local, { ...served, show_children: true, show_drinking: true });
  // The unsent bio and showChildren beat the served values, while intent and showDrinking follow
  // the service. It sent no flag for religion, so the hidden answer stays hidden and joins the
  // unsent ones.
  expect(merged).toMatchObject({
    bio: 'Baker of bread',
    intent: 'Casual',
    showChildren: false,
    showReligion: false,
    showDrinking: true,
    unsent: [...unsent, 'showReligion'],
  });
});
