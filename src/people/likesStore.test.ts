import { restartApp, startPhoneWith } from '../device/scriptedDatabase.web';
import { openDatabase } from '../device/sqlite';
import {
  clearLikesData,
  countLikes,
  loadLikes,
  loadLikesMeta,
  removeLike,
  type StoredLike,
  saveLikes,
} from './likesStore';

const like = (entry_id: number, user_id: number): StoredLike => ({
  entry_id,
  user_id,
  name: 'Rudo',
  photo_url: null,
  created_at: `2026-03-0${entry_id}T10:00:00Z`,
  gold_reach_out_id: null,
  gold_reach_out_status: null,
  gold_message_preview: null,
  last_active: null,
});

const tablesAndIndexes = () =>
  openDatabase('livoza_likes.db')
    .all<{ name: string }>("SELECT name FROM sqlite_master WHERE name NOT LIKE 'sqlite_%' ORDER BY name")
    .map(({ name }) => name);

const SOUND_FILE = ['idx_likes_created', 'idx_likes_user_id', 'likes_received', 'likes_received_meta'];

beforeEach(() => startPhoneWith());

test.each([
  {
    name: 'without entry ids',
    script: `
      CREATE TABLE likes_received (user_id INTEGER, name TEXT, photo_url TEXT, created_at TEXT);
      CREATE INDEX idx_likes_created ON likes_received (created_at DESC);
      INSERT INTO likes_received (rowid, user_id, name, created_at) VALUES (7, 70, 'Rudo', '2026-01-02'), (8, NULL, NULL, NULL);
    `,
    kept: [
      { entry_id: 8, user_id: 0, name: '', created_at: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/) },
      { entry_id: 7, user_id: 70, name: 'Rudo', created_at: '2026-01-02' },
    ],
  },
  {
    name: 'without reach-outs',
    script: `
      CREATE TABLE likes_received (entry_id INTEGER PRIMARY KEY, user_id INTEGER NOT NULL DEFAULT 0,
        name TEXT NOT NULL DEFAULT '', photo_url TEXT, created_at TEXT NOT NULL);
      INSERT INTO likes_received VALUES (7, 70, 'Rudo', NULL, '2026-01-02');
    `,
    kept: [{ entry_id: 7, user_id: 70, gold_reach_out_id: null, last_active: null }],
  },
  {
    name: 'whose upgrade was cut off',
    script: `
      CREATE TABLE likes_received_legacy (user_id INTEGER, name TEXT);
      INSERT INTO likes_received_legacy VALUES (70, 'Rudo');
    `,
    kept: [],
  },
])('an older file $name is brought up to date', async ({ script, kept }) => {
  await startPhoneWith({ 'livoza_likes.db': script });
  expect(loadLikes()).toMatchObject(kept);
  expect(tablesAndIndexes()).toEqual(SOUND_FILE);
  await restartApp();
  expect(loadLikes()).toHaveLength(kept.length);
  expect(tablesAndIndexes()).toEqual(SOUND_FILE);
});

test('an old file that can not be read fails once and then works', async () => {
  await startPhoneWith({ 'livoza_likes.db': 'CREATE TABLE likes_received (liker INTEGER)' });
  expect(loadLikes).toThrow('user_id');
  expect(loadLikes()).toEqual([]);
  expect(tablesAndIndexes()).toEqual(SOUND_FILE);
});

test('a save replaces list and total, or nothing at all', () => {
  saveLikes([like(1, 10), like(2, 20), like(2, 21)], { total_count: 9 });
  const { created_at, ...unusable } = like(3, 30);
  expect(() => saveLikes([like(4, 40), unusable as StoredLike], { total_count: 1 })).toThrow();
  expect(loadLikes()).toEqual([like(2, 21), like(1, 10)]);
  expect(loadLikesMeta()).toEqual({ total_count: 9 });
  saveLikes([]);
  expect(loadLikesMeta()).toBeNull();
});

test('the total follows removed people and never goes below 0', () => {
  saveLikes([like(1, 10), like(2, 10), like(3, 30), like(4, 40)], { total_count: 3 });
  removeLike(99);
  removeLike(10);
  expect(loadLikesMeta()).toEqual({ total_count: 1 });
  removeLike(30);
  removeLike(40);
  expect([countLikes(), loadLikesMeta()]).toEqual([0, { total_count: 0 }]);
});

test.each([
  { value: 'abc', total_count: 1 },
  { value: '-4', total_count: 0 },
])('a damaged total "$value" reads as $total_count', ({ value, total_count }) => {
  saveLikes([like(1, 10)], { total_count: 5 });
  openDatabase('livoza_likes.db').run('UPDATE likes_received_meta SET value = ?', [value]);
  expect(loadLikesMeta()).toEqual({ total_count });
  clearLikesData();
  expect([loadLikes(), loadLikesMeta()]).toEqual([[], null]);
});
