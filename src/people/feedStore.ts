import { createTable, localStore, putRows, quietly, readColumns } from '../device/localStore';
import type { Database } from '../device/sqliteTypes';

/** A profile card as it is kept: texts as the service sent them, lists and objects as JSON. */
export interface LocalFeedCard {
  user_id: number;
  name: string;
  age: number | null;
  gender: string;
  height_cm: number | null;
  location_json: string | null;
  university: string | null;
  show_university: boolean;
  intent: string;
  bio: string | null;
  interests_json: string;
  photo_urls_json: string;
  photo_assets_json: string | null;
  prompts_json: string | null;
  is_verified: boolean;
  distance_km: number | null;
  last_active: string | null;
  relationship_type: string | null;
  ethnicity_json: string | null;
  children: string | null;
  family_plans: string | null;
  religion: string | null;
  drinking: string | null;
  same_campus: boolean;
  song_json: string | null;
  fetched_at: string;
}

const DAY_MS = 24 * 60 * 60 * 1000;
const CRITERIA_KEY = 'discovery_criteria_key';
const RELAXATION_KEY = 'discovery_relaxation';
const TEXT_POLICY_KEY = 'public_profile_text_policy_version';
/** Raise it when the service changes what profile texts may say: cards saved before are then never shown. */
const TEXT_POLICY_VERSION = '3';

const feedCards = {
  name: 'feed_cards',
  columns: {
    user_id: 'INTEGER PRIMARY KEY',
    name: "TEXT NOT NULL DEFAULT ''",
    age: 'INTEGER',
    gender: "TEXT NOT NULL DEFAULT ''",
    height_cm: 'INTEGER',
    /** Unused since `location_json` came; older files have it. */
    location: "TEXT NOT NULL DEFAULT ''",
    location_json: 'TEXT',
    university: 'TEXT',
    show_university: 'INTEGER NOT NULL DEFAULT 1',
    intent: "TEXT NOT NULL DEFAULT ''",
    bio: 'TEXT',
    interests_json: "TEXT NOT NULL DEFAULT '[]'",
    photo_urls_json: "TEXT NOT NULL DEFAULT '[]'",
    photo_assets_json: 'TEXT',
    prompts_json: 'TEXT',
    is_verified: 'INTEGER NOT NULL DEFAULT 0',
    distance_km: 'REAL',
    last_active: 'TEXT',
    relationship_type: 'TEXT',
    ethnicity_json: 'TEXT',
    children: 'TEXT',
    family_plans: 'TEXT',
    religion: 'TEXT',
    drinking: 'TEXT',
    same_campus: 'INTEGER NOT NULL DEFAULT 0',
    song_json: 'TEXT',
    fetched_at: 'TEXT NOT NULL',
  },
};

const swipedUsers = {
  name: 'swiped_users',
  columns: {
    user_id: 'INTEGER PRIMARY KEY',
    action: "TEXT NOT NULL DEFAULT 'seen'",
    swiped_at: 'TEXT NOT NULL',
  },
};

const blockedUsers = {
  name: 'blocked_users',
  columns: { user_id: 'INTEGER PRIMARY KEY', blocked_at: 'TEXT NOT NULL' },
};

const cacheMeta = {
  name: 'feed_cache_meta',
  columns: { key: 'TEXT PRIMARY KEY', value: 'TEXT NOT NULL' },
};

const feedDatabase = localStore('livoza_feed.db', (database) => {
  createTable(database, feedCards);
  createTable(database, swipedUsers);
  createTable(database, blockedUsers);
  createTable(database, cacheMeta);
  makeAgeNullable(database);
  dropCardsOfOldTextPolicy(database);
});

function makeAgeNullable(database: Database): void {
  if (!readColumns(database, feedCards.name).some(({ name, notnull }) => name === 'age' && notnull)) return;
  const rebuild = () => {
    database.exec('DROP TABLE IF EXISTS feed_cards');
    createTable(database, feedCards);
  };
  try {
    database.transaction(rebuild);
  } catch (error) {
    rebuild();
    console.warn('[feedDb] Rebuilt legacy feed cache for nullable age', error);
  }
}

function dropCardsOfOldTextPolicy(database: Database): void {
  try {
    if (readMeta(database, TEXT_POLICY_KEY) === TEXT_POLICY_VERSION) return;
    database.transaction(() => {
      database.run('DELETE FROM feed_cards');
      putRows(database, cacheMeta, [{ key: TEXT_POLICY_KEY, value: TEXT_POLICY_VERSION }]);
    });
  } catch (error) {
    console.warn('[feedDb] Failed to invalidate legacy public profile text', error);
  }
}

function readMeta(database: Database, key: string): string | null {
  const row = database.first<{ value: string }>('SELECT value FROM feed_cache_meta WHERE key = ? LIMIT 1', [key]);
  return row?.value ?? null;
}

const now = () => new Date().toISOString();

const distinctIds = (userIds: readonly number[]) => [...new Set(userIds.filter(Number.isFinite))];

export function initFeedDb(): void {
  feedDatabase();
}

export function saveFeedCards(cards: readonly LocalFeedCard[]): void {
  if (cards.length === 0) return;
  const database = feedDatabase();
  const rows = cards.map((card) => ({
    ...card,
    location: '',
    show_university: card.show_university ? 1 : 0,
    is_verified: card.is_verified ? 1 : 0,
    same_campus: card.same_campus ? 1 : 0,
  }));
  database.transaction(() => putRows(database, feedCards, rows));
}

/** The newest cards of people whom the member neither swiped nor blocked. */
export function loadFeedCards(limit = 60): LocalFeedCard[] {
  const rows = feedDatabase().all<LocalFeedCard>(
    `SELECT feed_cards.* FROM feed_cards
     LEFT JOIN swiped_users ON swiped_users.user_id = feed_cards.user_id
     LEFT JOIN blocked_users ON blocked_users.user_id = feed_cards.user_id
     WHERE swiped_users.user_id IS NULL AND blocked_users.user_id IS NULL
     ORDER BY feed_cards.fetched_at DESC LIMIT ?`,
    [limit],
  );
  return rows.map((row) => ({
    ...row,
    show_university: Boolean(row.show_university),
    is_verified: Boolean(row.is_verified),
    same_campus: Boolean(row.same_campus),
  }));
}

export function removeFeedCards(userIds: readonly number[]): void {
  const ids = distinctIds(userIds);
  if (ids.length === 0) return;
  // In one call: whoever has many matches names them all at each visit to the deck.
  feedDatabase().run('DELETE FROM feed_cards WHERE user_id IN (SELECT value FROM json_each(?))', [JSON.stringify(ids)]);
}

export function upsertBlockedUsers(userIds: readonly number[]): void {
  const ids = distinctIds(userIds);
  if (ids.length === 0) return;
  const database = feedDatabase();
  database.transaction(() => putBlockedUsers(database, ids));
}

export function replaceBlockedUsers(userIds: readonly number[]): void {
  const database = feedDatabase();
  database.transaction(() => {
    database.run('DELETE FROM blocked_users');
    putBlockedUsers(database, distinctIds(userIds));
  });
}

function putBlockedUsers(database: Database, ids: readonly number[]): void {
  const blocked_at = now();
  putRows(
    database,
    blockedUsers,
    ids.map((user_id) => ({ user_id, blocked_at })),
  );
}

export const getBlockedUserIds = (): number[] => readUserIds('SELECT user_id FROM blocked_users');

export const getSwipedUserIds = (): number[] => readUserIds('SELECT user_id FROM swiped_users');

const readUserIds = (query: string) =>
  feedDatabase()
    .all<{ user_id: number }>(query)
    .map((row) => row.user_id);

export function markSwiped(userId: number, action = 'seen'): void {
  putRows(feedDatabase(), swipedUsers, [{ user_id: userId, action, swiped_at: now() }]);
}

export function unmarkSwiped(userId: number): void {
  feedDatabase().run('DELETE FROM swiped_users WHERE user_id = ?', [userId]);
}

/** A swipe that is forgotten lets the service offer that person again. */
export function pruneOldCards(days = 7): void {
  const database = feedDatabase();
  const oldest = new Date(Date.now() - days * DAY_MS).toISOString();
  database.transaction(() => {
    database.run('DELETE FROM feed_cards WHERE fetched_at < ?', [oldest]);
    database.run('DELETE FROM swiped_users WHERE swiped_at < ?', [oldest]);
  });
}

export const getDiscoveryCriteriaCacheKey = (): string | null => readMeta(feedDatabase(), CRITERIA_KEY);

/** Names the search under which the cached cards were fetched. */
export function setDiscoveryCriteriaCacheKey(criteriaKey: string): void {
  putRows(feedDatabase(), cacheMeta, [{ key: CRITERIA_KEY, value: criteriaKey }]);
}

/** How much further than asked the service looked for the cached cards, as JSON. */
export const getRelaxationJson = (): string | null => readMeta(feedDatabase(), RELAXATION_KEY);

export function setRelaxationJson(relaxation: string): void {
  putRows(feedDatabase(), cacheMeta, [{ key: RELAXATION_KEY, value: relaxation }]);
}

/** What can't be cleared only fills the first moments of the deck: the next page replaces it. */
export function clearFeedCardCache(): void {
  quietly(() => feedDatabase().run('DELETE FROM feed_cards'));
}

export function clearFeedData(): void {
  const database = feedDatabase();
  database.transaction(() => {
    for (const { name } of [feedCards, swipedUsers, blockedUsers]) database.run(`DELETE FROM ${name}`);
    // Without its version, the next start would take the next member's cards for outdated ones.
    database.run('DELETE FROM feed_cache_meta WHERE key <> ?', [TEXT_POLICY_KEY]);
  });
}
