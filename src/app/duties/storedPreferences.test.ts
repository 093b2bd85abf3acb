/*
 * Runs restoring, resetting and storing of the match preferences against the key-value store and
 * the shell. Each test begins with a signed-in member, a stored set and the keeper subscribed, so
 * a setShell in a test is written to the store too.
 */
import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { keyValueStore } from '../../device/keyValueStore';
import { settle } from '../../device/scriptedSettle';
import { beginSignOut, signInMember } from '../scriptedMember';
import { getShell, setShell, showProfile } from '../shellState';
import { discoveryCriteriaKey, keepMatchPreferences, restoreMatchPreferences } from './storedPreferences';

/**
 * Has to equal the key of the tested module, or the stored set would never be read.
 */
const KEY = 'livoza_user_prefs';
const STORED = { maxDistance: 40, heightDisplayUnit: 'ft', ageRange: { min: 25, max: 35 } };

const stored = async () => JSON.parse((await keyValueStore.getItem(KEY)) ?? 'null');
const shown = () => {
  const { maxDistance, heightDisplayUnit, ageRange } = getShell();
  return { maxDistance, heightDisplayUnit, ageRange };
};
let stop = () => {};

beforeEach(async () => {
  await signInMember(finishedProfile());
  await keyValueStore.setItem(KEY, JSON.stringify(STORED));
  // Subscribed last, so that nothing the sign-in puts in the shell overwrites the stored set.
  stop = keepMatchPreferences();
});

afterEach(() => stop());

test('preferences come back, until the service resets them; a reset counts once', async () => {
  await restoreMatchPreferences(null, RUDO);
  expect(shown()).toEqual(STORED);

  setShell({ advancedFilters: { religion: 'None' } });
  // An unseen stamp clears distance, age range and filters, but keeps the unit, which only
  // concerns display.
  await restoreMatchPreferences('2031-01-01', RUDO);
  expect([shown(), getShell().advancedFilters]).toEqual([
    { maxDistance: 0, heightDisplayUnit: 'ft', ageRange: null },
    {},
  ]);
  // The keeper also stores the cleared values when the shell changes; the reset's own write comes
  // after it and leaves the unit alone.
  expect(await stored()).toEqual({ heightDisplayUnit: 'ft' });

  setShell({ maxDistance: 20 });
  // The keeper's write isn't awaited by anyone, so it gets time to land before the next read.
  await settle();
  // The stamp is now known, so this is a plain restore and the 20 survives.
  await restoreMatchPreferences('2031-01-01', RUDO);
  expect(await stored()).toMatchObject({ maxDistance: 20 });
  expect(shown()).toEqual({ maxDistance: 20, heightDisplayUnit: 'ft', ageRange: null });
});

test('a choice made while the phone reads the stored ones stays', async () => {
  // Runs up to its first read and waits there, so the 7 is set in between and wins over the stored
  // 40.
  const restoring = restoreMatchPreferences(null, RUDO);
  setShell({ maxDistance: 7 });
  await restoring;
  await settle();
  expect([shown().maxDistance, (await stored()).maxDistance]).toEqual([7, 7]);
});

test('damaged preferences are skipped one by one, and none come back after a sign-out', async () => {
  // 'far' is no number and [1] has no min and max, so only the unit is taken over.
  await keyValueStore.setItem(KEY, JSON.stringify({ ...STORED, maxDistance: 'far', ageRange: [1] }));
  await restoreMatchPreferences(null, RUDO);
  expect(shown()).toEqual({ maxDistance: 0, heightDisplayUnit: 'ft', ageRange: null });
  // With its new stamp this would set the distance to 0, had the sign-out not begun during the
  // read.
  const restoring = restoreMatchPreferences('2031-01-01', RUDO);
  setShell({ heightDisplayUnit: 'm', maxDistance: 7 });
  beginSignOut();
  await restoring;
  expect(shown()).toEqual({ maxDistance: 7, heightDisplayUnit: 'm', ageRange: null });
});

test('the feed’s criteria are a text that stored decks are compared with', () => {
  setShell({ advancedFilters: { ethnicity: 'Shona,Ndebele' }, ageRange: { min: 25, max: 35 } });
  showProfile(finishedProfile({ datingPrefs: ['Women', 'Men'] }));
  // Compared as exact text: the order of members counts, missing filters are empty strings, and
  // the dating preferences are sorted, so choosing them in another order changes nothing.
  expect(discoveryCriteriaKey(getShell())).toBe(
    '{"orderVersion":4,"maxDistance":0,"minAge":25,"maxAge":35,"religion":"","ethnicity":"Shona,Ndebele",' +
      '"intent":"","relationshipType":"","drinking":"","gender":"Woman","datingPrefs":["Men","Women"]}',
  );
});
