import { NativeModules } from 'react-native';
import type * as phone from './location';

/** Android itself: after one refusal it wants a reason given, after two it refuses by itself. */
const android = { refusals: 0, isPutAside: false };

/** What the library wrote down. Earlier ones kept no note of a refusal for good. */
const notes = { wasAsked: false, isForGood: false };

const wantsReason = (): boolean => android.refusals === 1;

const known = async () => ({ status: notes.wasAsked ? 'denied' : 'undetermined', canAskAgain: !notes.isForGood });

NativeModules.PermissionsAndroid = { shouldShowRequestPermissionRationale: async () => wantsReason() };

jest.mock('expo-location', () => ({
  getForegroundPermissionsAsync: known,
  async requestForegroundPermissionsAsync() {
    if (android.refusals < 2 && !android.isPutAside) android.refusals += 1;
    Object.assign(notes, { wasAsked: true, isForGood: !wantsReason() });
    return known();
  },
}));

// The phone's own form; a plain import gives the browser's.
const { requestLocationPermission } = jest.requireActual<typeof phone>('./location.ts');

test.each([
  { name: 'never asked', noted: false, refusals: 0, isPutAside: false, wasAsked: true },
  { name: 'never asked, and the question is put aside', noted: false, refusals: 0, isPutAside: true, wasAsked: true },
  { name: 'refused once, and now for good', noted: true, refusals: 1, isPutAside: false, wasAsked: true },
  { name: 'allowed "only this time"', noted: true, refusals: 0, isPutAside: false, wasAsked: true },
  { name: 'refused for good before there were notes', noted: true, refusals: 2, isPutAside: false, wasAsked: false },
])('$name: the member saw a question: $wasAsked', async ({ noted, refusals, isPutAside, wasAsked }) => {
  Object.assign(android, { refusals, isPutAside });
  Object.assign(notes, { wasAsked: noted, isForGood: false });
  expect(await requestLocationPermission()).toMatchObject({ status: 'denied', wasAsked });
});
