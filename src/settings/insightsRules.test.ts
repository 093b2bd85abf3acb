import { finishedProfile } from '../answers/scriptedProfile';
import type { VerificationStatus } from '../profile/ownProfileDisplay';
import type { UserProfile } from '../services/profileRecords';
import { describeProgress, getFriendlyInsightsError } from './insightsRules';

const COMPLETE = finishedProfile();

test.each<{
  name: string;
  profile: UserProfile | null;
  status: VerificationStatus | null;
  score: number;
  summary: string;
  next: string[];
}>([
  {
    name: 'nothing known yet',
    profile: null,
    status: null,
    score: 0,
    summary: 'Complete your profile to get more matches',
    next: ['At least 2 photos', 'EditProfile', 'Edit Profile'],
  },
  {
    name: 'the first open step is the next one, and spaces are no bio',
    profile: { ...COMPLETE, bio: '  ', interests: [] },
    status: 'approved',
    score: 88,
    summary: 'Complete your profile to get more matches',
    next: ['Bio written', 'EditProfile', 'Edit Profile'],
  },
  {
    name: 'only the identity is missing',
    profile: COMPLETE,
    status: 'rejected',
    score: 100,
    summary: 'Your profile is complete. Verify your identity to get higher priority in Discover.',
    next: ['Identity verified', 'Verification', 'Verify Identity'],
  },
  {
    name: 'the selfie is being looked at',
    profile: COMPLETE,
    status: 'pending',
    score: 100,
    summary: 'Your profile is complete. Verify your identity to get higher priority in Discover.',
    next: ['Verification pending', 'Verification', 'Verification Pending'],
  },
  {
    name: 'all five steps are done, though the service would like to know more',
    profile: { ...COMPLETE, religion: '' },
    status: 'approved',
    score: 94,
    summary: 'Your profile is fully complete!',
    next: [],
  },
])('$name', ({ profile, status, score, summary, next }) => {
  const progress = describeProgress(profile, status);
  expect(progress).toMatchObject({ score, summary });
  expect(progress.next ? [progress.next.label, progress.next.route, progress.next.action] : []).toEqual(next);
});

test.each([
  [' Network request failed ', false],
  ['', false],
  ['Unable to resolve data for blob:1', false],
  ['The request timed out. Check your connection and try again.', true],
  ['Load failed for a reason.', true],
])('%j is shown as it came: %s', (message, isShown) => {
  expect(getFriendlyInsightsError(message) === message).toBe(isShown);
});
