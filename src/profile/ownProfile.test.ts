import type { UserProfile } from '../services/profileRecords';
import { emptyUserProfile } from '../services/userProfileStore';
import { calculateAge, locationCardWords } from './ownProfileDisplay';
import { ownProfileToCard } from './previewCard';

test.each([
  ['birthday today', '1998-03-05', 28],
  ['birthday tomorrow', '1998-03-06', 27],
  ['less than a year ago', '2025-12-01', null],
  ['not three parts', '1998-03', null],
  ['no date', 'a-b-c', null],
  ['none', undefined, null],
])('age: %s', (_, dob, age) => {
  expect(calculateAge(dob, new Date(2026, 2, 5, 12))).toBe(age);
});

const HARARE = { lat: -17.8, lng: 31, city: 'Harare', state: null, country: 'Zimbabwe' };

test.each([
  ['granted', null, undefined],
  ['unknown', HARARE, undefined],
  ['unknown', null, 'Enable location'],
  ['denied', null, 'Update your location'],
  ['manual', HARARE, 'Improve your location'],
] as const)('location card: %s', (locationPermission, location, title) => {
  const profile = { ...emptyUserProfile('a@x.example'), locationPermission, location };
  expect(locationCardWords(profile)?.title).toBe(title);
});

test('others see neither hidden answers, nor the place without leave, nor photos that still wait', () => {
  const [one, two] = ['https://media/1.jpg', 'https://media/2.jpg'];
  const asset = (url: string, width: number) => ({
    ...{ url, width, height: 100, focusX: null, focusY: null },
    variants: { feed: url, full: url, thumb: url },
  });
  const profile: UserProfile = {
    ...emptyUserProfile('a@x.example'),
    location: HARARE,
    religion: 'None',
    showReligion: false,
    drinking: 'Never',
    university: 'Africa University',
    photos: [two, 'file:///queue/3.jpg', one],
    // From before the photos changed places.
    photoAssets: [asset(one, 1), asset(two, 2)],
  };
  const card = ownProfileToCard(profile, { showsLocation: false, verified: false });
  expect(card).toMatchObject({ name: 'Your Name', drinking: 'Never', location: null, photos: [two, one] });
  expect([card.religion, card.university, card.photoAssets.map(({ width }) => width)]).toEqual([
    undefined,
    undefined,
    [2, 1],
  ]);
  expect(ownProfileToCard(profile, { showsLocation: true, verified: true }).location).toEqual(HARARE);
});
