import { feedProfile } from '../services/api/feedApi';
import { feedProfileToLocalFeedCard, feedProfileToProfileCard, localFeedCardToProfileCard } from './buildProfileCard';

test.each([
  { shown: undefined, school: 'Midlands State' },
  { shown: true, school: 'Midlands State' },
  { shown: false, school: undefined },
])('a school that its member shows ($shown) stands on the card, also on a stored one', ({ shown, school }) => {
  const profile = feedProfile({ user_id: 2, name: 'Rudo', university: 'Midlands State', show_university: shown });
  if (!profile) throw new Error('The profile could not be read.');
  const stored = localFeedCardToProfileCard(feedProfileToLocalFeedCard(profile, 0));
  expect([feedProfileToProfileCard(profile).university, stored?.university]).toEqual([school, school]);
});
