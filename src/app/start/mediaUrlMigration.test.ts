/*
 * Runs the address migration against scripted databases and a key-value store, then reads both
 * back. The first test covers which texts move and that a finished migration isn't repeated; the
 * second covers a write that comes in between and a database that fails once. Both play a restart
 * by calling the migration again, with the ledger of the earlier run still in place.
 */
import { keyValueStore } from '../../device/keyValueStore';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import * as sqlite from '../../device/sqlite';
import { runLegacyMediaUrlMigrationOnce, whenMediaUrlsMoved } from './mediaUrlMigration';

// One origin ends in a slash and the other doesn't, so the expected addresses also show that the
// joined ones get exactly one.
jest.mock('../../config', () => ({
  ...jest.requireActual('../../config'),
  FORMER_STORAGE_ORIGIN: 'https://former.example/',
  MEDIA_ORIGIN: 'https://media.example',
}));

const OBJECT = 'https://former.example/storage/v1/object/public/profile-photos/';
const IMAGE = 'https://former.example/storage/v1/render/image/public/profile-photos/';
const NEW = 'https://media.example/';

/**
 * Taken before any spy replaces the export, so that the spies can pass calls on without calling
 * themselves, and rowsOf reads past them.
 */
const { openDatabase } = sqlite;

/** As a restarted app would find it. */
async function start(): Promise<string[]> {
  const opened: string[] = [];
  const spy = jest.spyOn(sqlite, 'openDatabase').mockImplementation((fileName) => {
    opened.push(fileName);
    return openDatabase(fileName);
  });
  // The order matters: the run sets the promise that whenMediaUrlsMoved hands out, so asking first
  // would give the earlier one.
  runLegacyMediaUrlMigrationOnce();
  await whenMediaUrlsMoved();
  spy.mockRestore();
  return opened;
}

const rowsOf = (file: string, table: string) => openDatabase(`livoza_${file}.db`).all(`SELECT * FROM ${table}`);

beforeEach(() => localStorage.clear());
afterEach(() => jest.restoreAllMocks());

// The quoted table name, the column named like a keyword and the column without a type all have to
// survive the building of the SQL. The bytes column holds an old address too, but is declared
// INTEGER and is therefore skipped. In likes the photo is the primary key: moving the old "twice"
// would collide with the row already there, so it stays, while "once" moves.
test('every old address in texts moves, whatever the tables are called; anything else stays', async () => {
  await startPhoneWith({
    'livoza_feed.db': `
      CREATE TABLE "odd ""name" (id INTEGER, bytes INTEGER, photos_json VARCHAR(9), "any" , score REAL);
      INSERT INTO "odd ""name" VALUES (1, '${OBJECT}1', '["${OBJECT}a.jpg","${IMAGE}b.jpg","${OBJECT}c.jpg"]', '${IMAGE}d', 1);
      INSERT INTO "odd ""name" VALUES (2, 2, 'https://former.example/other', NULL, 2);
    `,
    'livoza_likes.db': `
      CREATE TABLE likes (photo TEXT PRIMARY KEY);
      INSERT INTO likes VALUES ('${NEW}twice'), ('${OBJECT}twice'), ('${OBJECT}once');
    `,
  });
  const old = { photos: [`${OBJECT}a.jpg`] };
  await keyValueStore.multiSet([
    ['profile', JSON.stringify(old)],
    ['other', 'https://former.example/other'],
  ]);
  await start();
  expect(rowsOf('feed', '"odd ""name"')).toEqual([
    {
      id: 1,
      bytes: `${OBJECT}1`,
      photos_json: `["${NEW}a.jpg","${NEW}b.jpg","${NEW}c.jpg"]`,
      any: `${NEW}d`,
      score: 1,
    },
    { id: 2, bytes: 2, photos_json: 'https://former.example/other', any: null, score: 2 },
  ]);
  expect(rowsOf('likes', 'likes')).toEqual([
    { photo: `${NEW}twice` },
    { photo: `${OBJECT}twice` },
    { photo: `${NEW}once` },
  ]);
  expect(localStorage.getItem('profile')).toBe(`{"photos":["${NEW}a.jpg"]}`);

  // Done once: the next start opens no store and leaves what it finds.
  await keyValueStore.setItem('late', OBJECT);
  // Both parts are in the ledger by now, so the ledger is the one database opened, and the old
  // address stored since then is left alone.
  expect(await start()).toEqual(['livoza_app_migrations.db']);
  expect(localStorage.getItem('late')).toBe(OBJECT);
});

test('what the app stores meanwhile stays, and a damaged database is tried again at the next start', async () => {
  const script = `CREATE TABLE photos (url TEXT); INSERT INTO photos VALUES ('${OBJECT}1')`;
  await startPhoneWith({ 'livoza_matches.db': script, 'livoza_image_cache.db': script });
  await keyValueStore.multiSet([
    ['first', OBJECT],
    ['outbox', OBJECT],
  ]);
  const { getItem } = keyValueStore;
  // The first read of a value makes the app write to the outbox, after the keys were listed. Had
  // the migration read all values beforehand, it would put the old outbox text back.
  jest.spyOn(keyValueStore, 'getItem').mockImplementationOnce(async (key) => {
    await keyValueStore.setItem('outbox', 'Just written');
    return getItem(key);
  });
  // The failure is caught for this file alone: the image cache, later in the list, still moves.
  // The databases are not recorded as done, so the next start goes through them again.
  const spy = jest.spyOn(sqlite, 'openDatabase').mockImplementation((fileName) => {
    if (fileName === 'livoza_matches.db') throw new Error('malformed');
    return openDatabase(fileName);
  });
  runLegacyMediaUrlMigrationOnce();
  await whenMediaUrlsMoved();
  spy.mockRestore();
  expect([localStorage.getItem('first'), localStorage.getItem('outbox')]).toEqual([NEW, 'Just written']);
  expect([rowsOf('matches', 'photos'), rowsOf('image_cache', 'photos')]).toEqual([
    [{ url: `${OBJECT}1` }],
    [{ url: `${NEW}1` }],
  ]);
  await start();
  expect(rowsOf('matches', 'photos')).toEqual([{ url: `${NEW}1` }]);
});
