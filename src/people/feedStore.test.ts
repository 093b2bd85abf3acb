/*
 * Runs the feed store against a scripted database and checks what it shows, forgets and keeps.
 * Cards, swipes and blocks live in separate tables, and loading cards leaves out whoever is in the
 * other two. Restarting the app within a test proves that a result is in the stored file and not
 * just in memory.
 */
import { restartApp, startPhoneWith } from '../device/scriptedDatabase.web';
import { openDatabase } from '../device/sqlite';
import {
  clearFeedData,
  getBlockedUserIds,
  getDiscoveryCriteriaCacheKey,
  getSwipedUserIds,
  type LocalFeedCard,
  loadFeedCards,
  markSwiped,
  pruneOldCards,
  removeFeedCards,
  replaceBlockedUsers,
  saveFeedCards,
  setDiscoveryCriteriaCacheKey,
  unmarkSwiped,
  upsertBlockedUsers,
} from './feedStore';

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

/**
 * The default age grows with the id: card 1 was fetched about 14 minutes ago, card 4 about 58.
 * Lower ids are therefore newer and come first unless a test sets fetched_at.
 */
const card = (user_id: number, changes: Partial<LocalFeedCard> = {}): LocalFeedCard => ({
  user_id,
  name: 'Rudo',
  age: null,
  gender: 'Woman',
  height_cm: null,
  location_json: null,
  university: null,
  show_university: true,
  intent: '',
  bio: null,
  interests_json: '[]',
  photo_urls_json: '[]',
  photo_assets_json: null,
  prompts_json: null,
  is_verified: false,
  distance_km: 2.5,
  last_active: null,
  relationship_type: null,
  ethnicity_json: null,
  children: null,
  family_plans: null,
  religion: null,
  drinking: null,
  same_campus: true,
  song_json: null,
  fetched_at: daysAgo(user_id / 100),
  ...changes,
});

const shownIds = () => loadFeedCards().map(({ user_id }) => user_id);

/**
 * A file as an earlier table layout left it, with one row in each table. It has no song_json,
 * same_campus or photo_assets_json column, and its age can't be null.
 */
const OLD_FILE = `
  CREATE TABLE feed_cards (user_id INTEGER PRIMARY KEY, name TEXT NOT NULL DEFAULT '', age INTEGER NOT NULL,
    gender TEXT NOT NULL DEFAULT '', height_cm INTEGER, location TEXT NOT NULL DEFAULT '', university TEXT,
    show_university INTEGER NOT NULL DEFAULT 1, intent TEXT NOT NULL DEFAULT '', bio TEXT,
    interests_json TEXT NOT NULL DEFAULT '[]', photo_urls_json TEXT NOT NULL DEFAULT '[]', prompts_json TEXT,
    is_verified INTEGER NOT NULL DEFAULT 0, distance_km REAL, last_active TEXT, relationship_type TEXT,
    ethnicity_json TEXT, children TEXT, family_plans TEXT, religion TEXT, drinking TEXT, fetched_at TEXT NOT NULL);
  CREATE TABLE swiped_users (user_id INTEGER PRIMARY KEY, action TEXT NOT NULL DEFAULT 'seen', swiped_at TEXT NOT NULL);
  CREATE TABLE blocked_users (user_id INTEGER PRIMARY KEY, blocked_at TEXT NOT NULL);
  INSERT INTO feed_cards (user_id, age, fetched_at) VALUES (1, 30, '2026-01-01T00:00:00.000Z');
  INSERT INTO swiped_users VALUES (2, 'like', '2026-01-01T00:00:00.000Z');
  INSERT INTO blocked_users VALUES (3, '2026-01-01T00:00:00.000Z');
`;

beforeEach(() => startPhoneWith());

test.each([
  { name: 'age was required', script: OLD_FILE },
  { name: 'age could be missing', script: OLD_FILE.replace('age INTEGER NOT NULL', 'age INTEGER') },
])('an older file loses its cards, whose texts may be outdated, and nothing else: $name', async ({ script }) => {
  await startPhoneWith({ 'livoza_feed.db': script });
  expect(shownIds()).toEqual([]);
  expect([getSwipedUserIds(), getBlockedUserIds()]).toEqual([[2], [3]]);
  // This card has no age and carries a song, neither of which the old table could hold, so saving
  // it shows that the table was made anew.
  saveFeedCards([card(4, { song_json: '{}' })]);
  // Opening the file a second time must not throw the cards away again.
  await restartApp();
  expect(loadFeedCards()).toMatchObject([{ age: null, song_json: '{}', same_campus: true, is_verified: false }]);
});

test('swiped and blocked people are left out, the newest cards come first', () => {
  saveFeedCards([card(4), card(3), card(2), card(1)]);
  markSwiped(1, 'like');
  upsertBlockedUsers([2, Number.NaN]);
  // 1 is swiped and 2 is blocked, which leaves 3 and 4. The NaN among the blocked ids does no
  // harm.
  expect(shownIds()).toEqual([3, 4]);
  unmarkSwiped(1);
  replaceBlockedUsers([]);
  removeFeedCards([4, 4, Number.NaN]);
  saveFeedCards([card(3, { fetched_at: daysAgo(0) })]);
  // 1 and 2 are back once the swipe and the block are lifted, 4 was removed, and 3 leads because
  // it was saved again with the present time.
  expect(shownIds()).toEqual([3, 1, 2]);
  expect(loadFeedCards(1)).toHaveLength(1);
});

test('one unusable card leaves the cache as it was', () => {
  saveFeedCards([card(1)]);
  const unusable = { ...card(3), name: undefined as unknown as string };
  expect(() => saveFeedCards([card(1, { name: 'Tendai' }), card(2), unusable])).toThrow();
  // Card 1 was to be renamed before the nameless card failed. It is still Rudo and card 2 is
  // absent, so a batch is saved whole or not at all.
  expect(loadFeedCards()).toMatchObject([{ user_id: 1, name: 'Rudo' }]);
});

test('after a week cards and swipes are forgotten, blocks never', () => {
  saveFeedCards([card(1, { fetched_at: daysAgo(8) }), card(2, { fetched_at: daysAgo(2) })]);
  const database = openDatabase('livoza_feed.db');
  // The rows go straight into the table so that they can carry a past date: 8 days is beyond the
  // week, 2 days within it.
  database.run('INSERT INTO swiped_users VALUES (5, ?, ?), (6, ?, ?)', ['pass', daysAgo(8), 'pass', daysAgo(2)]);
  database.run('INSERT INTO blocked_users VALUES (7, ?)', [daysAgo(800)]);
  pruneOldCards();
  expect([shownIds(), getSwipedUserIds(), getBlockedUserIds()]).toEqual([[2], [6], [7]]);
});

test('after sign-out nothing of the member is left', async () => {
  saveFeedCards([card(1)]);
  markSwiped(2);
  replaceBlockedUsers([3]);
  setDiscoveryCriteriaCacheKey('women|20-30');
  expect(getDiscoveryCriteriaCacheKey()).toBe('women|20-30');
  clearFeedData();
  // Without the restart, data left in the file could go unnoticed behind an emptied memory.
  await restartApp();
  expect([shownIds(), getSwipedUserIds(), getBlockedUserIds(), getDiscoveryCriteriaCacheKey()]).toEqual([
    [],
    [],
    [],
    null,
  ]);

  // Clearing must leave a usable database behind: the next card is saved and outlives a restart
  // too.
  saveFeedCards([card(4)]);
  await restartApp();
  expect(shownIds()).toEqual([4]);
});
