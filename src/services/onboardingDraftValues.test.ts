/*
 * Checks which blank answers survive in a draft, which photos go to the service and how an
 * undecided location is settled. The blank draft and the earlier answers below are shared by
 * several cases.
 */
import {
  resolveOnboardingLocationNext,
  sanitizeOnboardingDraftValues,
  toServerOnboardingDraftValues,
} from './onboardingDraftValues';
import type { OnboardingDraftValues } from './profileRecords';

/**
 * The blank university stays in each result, because it isn't among the text answers that are
 * cleaned.
 */
const blank: OnboardingDraftValues = { name: ' ', gender: 'Woman', intent: '  ', bio: '', university: '' };
/**
 * The earlier intent is blank too, so it can't stand in and the field is dropped.
 */
const earlier = { name: 'Tariro', intent: '' };

// Bio belongs to step 12 and name to step 0, so each keeps its blank on that step alone; "12.7" is
// cut to 12.
test.each<[string, step: number | string | null, OnboardingDraftValues]>([
  ['its own step', 12, { name: 'Tariro', gender: 'Woman', bio: '', university: '' }],
  ['its own step, given as a text', '12.7', { name: 'Tariro', gender: 'Woman', bio: '', university: '' }],
  ['another step', 0, { name: ' ', gender: 'Woman', university: '' }],
  ['no step', null, { name: 'Tariro', gender: 'Woman', university: '' }],
])('a blank text never wipes an earlier answer, except on %s', (_, step, clean) => {
  expect(sanitizeOnboardingDraftValues(blank, step, earlier)).toEqual(clean);
});

test('without an earlier answer the blank stays away', () => {
  expect(sanitizeOnboardingDraftValues(blank, 3)).toEqual({ gender: 'Woman', university: '' });
});

test('the service gets hosted photos only', () => {
  // The check ignores letter case and outer spaces, yet the address is passed on as it was, with
  // its leading space.
  const hosted = ['https://photos.example/1.jpg', ' HTTPS://photos.example/2.jpg'];
  expect(toServerOnboardingDraftValues({ photos: [...hosted, 'file:///3.jpg'], bio: 'x' })).toEqual({
    photos: hosted,
    bio: 'x',
  });
  // A draft without photos comes back with its blanks untouched, as this function filters nothing
  // else.
  expect(toServerOnboardingDraftValues(blank)).toEqual(blank);
});

test('moving on without a decision about the location counts as a refusal', () => {
  const place = { lat: -17.8, lng: 31, city: 'Harare', state: null, country: null };
  expect(resolveOnboardingLocationNext(null, 'unknown')).toEqual({ location: null, locationPermission: 'denied' });
  expect(resolveOnboardingLocationNext(place, 'manual')).toEqual({ location: place, locationPermission: 'manual' });
});
