import { FORMER_STORAGE_ORIGIN, MEDIA_ORIGIN } from '../../config';
import { keyValueStore } from '../../device/keyValueStore';
import { openDatabase } from '../../device/sqlite';
import type { Database } from '../../device/sqliteTypes';
import { SESSION_KEY } from '../../services/session/sessionKeys';

/** Photos moved to a new address. Copies of the old ones lie in every store, and would not load any more. */
const DATABASES_ID = 'legacy-media-urls-sqlite-2026-09';
const KEY_VALUES_ID = 'legacy-media-urls-async-storage-2026-09';

const DATABASES = [
  'livoza_feed.db',
  'livoza_likes.db',
  'livoza_matches.db',
  'livoza_messages.db',
  'livoza_daily.db',
  'livoza_communications.db',
  'livoza_meets_events.db',
  'livoza_profile_photo_queue.db',
  'livoza_image_cache.db',
];

const withoutSlash = (origin: string): string => origin.replace(/\/+$/, '');

const MEDIA_BASE_URL = `${withoutSlash(MEDIA_ORIGIN)}/`;
const LEGACY_MEDIA_PREFIXES = ['object', 'render/image'].map(
  (kind) => `${withoutSlash(FORMER_STORAGE_ORIGIN)}/storage/v1/${kind}/public/profile-photos/`,
);

export const hasLegacyMediaUrl = (value: unknown): value is string =>
  typeof value === 'string' && LEGACY_MEDIA_PREFIXES.some((prefix) => value.includes(prefix));

export const rewriteLegacyMediaUrls = (text: string): string =>
  LEGACY_MEDIA_PREFIXES.reduce((rewritten, prefix) => rewritten.replaceAll(prefix, MEDIA_BASE_URL), text);

const quoted = (name: string): string => `"${name.replaceAll('"', '""')}"`;

/** Gives the number of changed rows. A row that would collide with another one stays as it is. */
export function rewriteLegacyMediaUrlsInDatabase(database: Database): number {
  const tables = database.all<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'",
  );
  let changed = 0;
  for (const table of tables.map(({ name }) => quoted(name))) {
    const columns = database.all<{ name: string; type: string }>(`PRAGMA table_info(${table})`);
    for (const { name, type } of columns) {
      if (type && !/TEXT|CHAR|CLOB|JSON/i.test(type)) continue;
      const column = quoted(name);
      for (const prefix of LEGACY_MEDIA_PREFIXES) {
        const { changes } = database.run(
          `UPDATE OR IGNORE ${table} SET ${column} = replace(${column}, ?, ?) WHERE instr(${column}, ?) > 0`,
          [prefix, MEDIA_BASE_URL, prefix],
        );
        changed += changes;
      }
    }
  }
  return changed;
}

function rewriteDatabases(): boolean {
  let isComplete = true;
  for (const fileName of DATABASES) {
    try {
      const database = openDatabase(fileName);
      database.transaction(() => rewriteLegacyMediaUrlsInDatabase(database));
    } catch {
      isComplete = false;
    }
  }
  return isComplete;
}

/** Value by value, each read just before it is written: what the app stores meanwhile must not go back. */
async function rewriteKeyValues(): Promise<void> {
  for (const key of await keyValueStore.getAllKeys()) {
    if (key.startsWith(SESSION_KEY)) continue;
    const value = await keyValueStore.getItem(key);
    if (hasLegacyMediaUrl(value)) await keyValueStore.setItem(key, rewriteLegacyMediaUrls(value));
  }
}

function openLedger(): Database {
  const ledger = openDatabase('livoza_app_migrations.db');
  ledger.exec('CREATE TABLE IF NOT EXISTS app_migrations (id TEXT PRIMARY KEY NOT NULL, done_at INTEGER NOT NULL)');
  return ledger;
}

const record = (ledger: Database, id: string): void => {
  ledger.run('INSERT OR REPLACE INTO app_migrations (id, done_at) VALUES (?, ?)', [id, Date.now()]);
};

let moving: Promise<void> = Promise.resolve();

/** The app reads nothing of the member before this, so that it neither shows nor stores an old address again. */
export const whenMediaUrlsMoved = (): Promise<void> => moving;

/**
 * Runs once in the life of an installation; what fails is done again at the next start. The databases are done when
 * this returns, so call it before any store opens. Never throws.
 */
export function runLegacyMediaUrlMigrationOnce(): void {
  if (!FORMER_STORAGE_ORIGIN) return;
  try {
    const ledger = openLedger();
    const done = new Set(ledger.all<{ id: string }>('SELECT id FROM app_migrations').map(({ id }) => id));
    if (!done.has(DATABASES_ID) && rewriteDatabases()) record(ledger, DATABASES_ID);
    if (done.has(KEY_VALUES_ID)) return;
    moving = rewriteKeyValues()
      .then(() => record(ledger, KEY_VALUES_ID))
      .catch(() => {});
  } catch {
    // Without its ledger the work would run at every start.
  }
}
