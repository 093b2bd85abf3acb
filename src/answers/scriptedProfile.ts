/*
 * Builds a profile for tests with every required answer filled in, on top of the empty profile of
 * one fixed member. The changes are spread last, so a test's own values win, and an explicit
 * undefined takes an answer away again.
 */
import type { UserProfile } from '../services/profileRecords';
import { emptyUserProfile } from '../services/userProfileStore';

export const RUDO = 'rudo@x.example';

/** A profile from which nothing is missing, for tests. */
export const finishedProfile = (changes: Partial<UserProfile> = {}): UserProfile => ({
  ...emptyUserProfile(RUDO),
  name: 'Rudo',
  dob: '1998-02-03',
  gender: 'Woman',
  heightCm: 168,
  datingPrefs: ['Men'],
  locationPermission: 'denied',
  relationshipType: 'Monogamy',
  ethnicity: ['African'],
  children: 'None',
  familyPlans: 'Open',
  religion: 'Christian',
  drinking: 'Never',
  intent: 'Long-term',
  bio: 'Baker of bread',
  interests: ['Baking', 'Chess', 'Running'],
  photos: ['https://media/1.jpg', 'https://media/2.jpg'],
  prompts: [{ question: 'Sundays', answer: 'Slow' }],
  hasCompletedOnboarding: true,
  profileStatus: 'active',
  ...changes,
});
