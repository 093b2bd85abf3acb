import { clearTables, createTable, localStore, putRows, readColumns } from '../device/localStore';
import type { Database } from '../device/sqliteTypes';
import type { LikedYouEntry } from '../services/api/likesApi';

export type StoredLike = Omit<LikedYouEntry, 'is_verified'>;

interface LikesMeta {
  /** How many likes the service counted; the list may hold fewer. */
  total_count: number;
}

const likesReceived = {
  name: 'likes_received',
  columns: {
    entry_id: 'INTEGER PRIMARY KEY',
    user_id: 'INTEGER NOT NULL DEFAULT 0',
    name: "TEXT NOT NULL DEFAULT ''",
    photo_url: 'TEXT',
    created_at: 'TEXT NOT NULL',
    gold_reach_out_id: 'INTEGER',
    gold_reach_out_status: 'TEXT',
    gold_message_preview: 'TEXT',
    last_active: 'TEXT',
  },
};

const likesMeta = {
  name: 'likes_received_meta',
  columns: { key: 'TEXT PRIMARY KEY', value: 'TEXT NOT NULL' },
};

const likesDatabase = localStore('livoza_likes.db', (database) => {
  let failure: unknown = null;
  // In one piece: an upgrade cut off in the middle would leave a table of likes that sign-out never clears.
  database.transaction(() => {
    const columns = readColumns(database, likesReceived.name);
    const isOld = columns.length > 0 && !columns.some(({ name }) => name === 'entry_id');
    database.exec('DROP TABLE IF EXISTS likes_received_legacy');
    if (isOld) database.exec('ALTER TABLE likes_received RENAME TO likes_received_legacy');
    createTable(database, likesReceived);
    createTable(database, likesMeta);
    if (isOld) failure = moveOldLikes(database);
    // After the old table is gone, which may hold indexes of these names.
    database.exec(`
      CREATE INDEX IF NOT EXISTS idx_likes_created ON likes_received (created_at DESC);
      CREATE INDEX IF NOT EXISTS idx_likes_user_id ON likes_received (user_id);
    `);
  });
  if (failure) throw failure;
});

/** Old likes that can't be read are dropped, so that the next start finds a sound file. */
function moveOldLikes(database: Database): unknown {
  try {
    database.run(`
      INSERT INTO likes_received (entry_id, user_id, name, photo_url, created_at)
      SELECT rowid, COALESCE(user_id, 0), COALESCE(name, ''), photo_url, COALESCE(created_at, datetime('now'))
      FROM likes_received_legacy
    `);
    return null;
  } catch (error) {
    return error;
  } finally {
    database.exec('DROP TABLE likes_received_legacy');
  }
}

export function initLikesDb(): void {
  likesDatabase();
}

export function saveLikes(likes: readonly StoredLike[], meta?: LikesMeta): void {
  const database = likesDatabase();
  database.transaction(() => {
    database.run('DELETE FROM likes_received');
    database.run('DELETE FROM likes_received_meta');
    putRows(database, likesReceived, likes);
    if (meta) putTotal(database, meta.total_count);
  });
}

function putTotal(database: Database, total: number): void {
  putRows(database, likesMeta, [{ key: 'total_count', value: String(Math.max(0, total)) }]);
}

export function loadLikesMeta(): LikesMeta | null {
  const rows = likesDatabase().all<{ key: string; value: string }>('SELECT key, value FROM likes_received_meta');
  if (rows.length === 0) return null;
  const total = Number.parseInt(rows.find(({ key }) => key === 'total_count')?.value ?? '', 10);
  return { total_count: Number.isFinite(total) ? Math.max(0, total) : countLikes() };
}

/** Newest first. */
export function loadLikes(): StoredLike[] {
  return likesDatabase().all<StoredLike>('SELECT * FROM likes_received ORDER BY created_at DESC');
}

export function countLikes(): number {
  return likesDatabase().first<{ count: number }>('SELECT COUNT(*) AS count FROM likes_received')?.count ?? 0;
}

export function removeLike(userId: number): void {
  const database = likesDatabase();
  const { changes } = database.run('DELETE FROM likes_received WHERE user_id = ?', [userId]);
  const meta = changes > 0 ? loadLikesMeta() : null;
  if (meta) putTotal(database, meta.total_count - changes);
}

export function clearLikesData(): void {
  clearTables(likesDatabase(), [likesReceived, likesMeta]);
}
