import { createTable, localStore, putRows, type Table } from '../device/localStore';
import type { SqlValue } from '../device/sqliteTypes';
import { getCurrentAuthSessionScope, toAccountKey } from '../services/session/authScope';
import type { ProfilePhotoQueueItem } from './photoReferences';

export interface PhotoQueueRow {
  local_uri: string;
  mime_type: string;
  status: ProfilePhotoQueueItem['status'];
  error_message: string | null;
  progress: number | null;
  remote_url: string | null;
  photo_id: number | null;
  retry_count: number;
  next_retry_at: string | null;
  created_at: string;
  updated_at: string;
  /** Null in rows written before rows had owners. */
  owner_key: string | null;
  /** The upload that the service was asked to make a photo, until its answer is known. */
  unsettled_upload_id: number | null;
  /** 1: the member has taken the photo out. Nobody sees the row, which stays until the service is sure to lack it. */
  withdrawn: 0 | 1;
}

const PHOTOS: Table<keyof PhotoQueueRow> = {
  name: 'queued_profile_photos',
  columns: {
    local_uri: 'TEXT PRIMARY KEY',
    mime_type: 'TEXT NOT NULL',
    status: "TEXT NOT NULL CHECK (status IN ('queued', 'uploading', 'failed'))",
    error_message: 'TEXT',
    progress: 'REAL',
    remote_url: 'TEXT',
    photo_id: 'INTEGER',
    retry_count: 'INTEGER NOT NULL DEFAULT 0',
    next_retry_at: 'TEXT',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    owner_key: 'TEXT',
    unsettled_upload_id: 'INTEGER',
    withdrawn: 'INTEGER NOT NULL DEFAULT 0',
  },
};

const LEGACY_ROWS_SETTLED = 'legacy_owner_rows_settled';

export const timestamp = (milliseconds = Date.now()): string => new Date(milliseconds).toISOString();

export const openPhotoQueue = localStore('livoza_profile_photo_queue.db', (database) => {
  database.exec('PRAGMA journal_mode = WAL');
  createTable(database, PHOTOS);
  database.exec('CREATE TABLE IF NOT EXISTS queue_meta (key TEXT PRIMARY KEY, value TEXT)');
  // Uploads that the last end of the app cut off.
  database.run(
    `UPDATE queued_profile_photos SET status = 'queued', progress = 0, next_retry_at = NULL, updated_at = ?,
       error_message = COALESCE(error_message, 'Waiting to retry upload')
     WHERE status = 'uploading' AND remote_url IS NULL`,
    [timestamp()],
  );
});

/** The account whose photos the queue shows and uploads; empty while nobody is signed in. */
export const currentOwner = (): string => toAccountKey(getCurrentAuthSessionScope()?.accountKey);

const numberOr = <Other>(value: unknown, other: Other): number | Other => (typeof value === 'number' ? value : other);

const toItem = (row: PhotoQueueRow): ProfilePhotoQueueItem => ({
  localUri: row.local_uri,
  mimeType: row.mime_type,
  status: row.status,
  errorMessage: row.error_message,
  progress: numberOr(row.progress, null),
  remoteUrl: row.remote_url,
  photoId: numberOr(row.photo_id, null),
  retryCount: numberOr(row.retry_count, 0),
  nextRetryAt: row.next_retry_at,
  createdAt: row.created_at,
  updatedAt: row.updated_at,
});

/** An account's photos, oldest first. */
export const readItems = (owner: string): ProfilePhotoQueueItem[] =>
  openPhotoQueue()
    .all<PhotoQueueRow>(
      'SELECT * FROM queued_profile_photos WHERE owner_key = ? AND NOT withdrawn ORDER BY created_at, rowid',
      [owner],
    )
    .map(toItem);

export function readItem(owner: string, localUri: string): ProfilePhotoQueueItem | null {
  const row = openPhotoQueue().first<PhotoQueueRow>(
    'SELECT * FROM queued_profile_photos WHERE owner_key = ? AND local_uri = ? AND NOT withdrawn',
    [owner, localUri],
  );
  return row && toItem(row);
}

export const readUnsettledUpload = (localUri: string): number | null =>
  openPhotoQueue().first<Pick<PhotoQueueRow, 'unsettled_upload_id'>>(
    'SELECT unsettled_upload_id FROM queued_profile_photos WHERE local_uri = ?',
    [localUri],
  )?.unsettled_upload_id ?? null;

export const readWithdrawnRows = (owner: string): PhotoQueueRow[] =>
  openPhotoQueue().all<PhotoQueueRow>('SELECT * FROM queued_profile_photos WHERE owner_key = ? AND withdrawn', [owner]);

/** Whether the service may still have a photo that the member took out. */
export const mayHoldWithdrawnPhoto = (owner: string): boolean =>
  readWithdrawnRows(owner).some((row) => row.photo_id || row.unsettled_upload_id);

export const readAllRows = (): PhotoQueueRow[] =>
  openPhotoQueue().all<PhotoQueueRow>('SELECT * FROM queued_profile_photos');

export const putRow = (row: PhotoQueueRow): void => putRows(openPhotoQueue(), PHOTOS, [row]);

/** Changes an account's row; one that is gone, or has another owner by now, stays as it is. */
export function changeRow(owner: string, localUri: string, change: Partial<PhotoQueueRow>): void {
  const changes: Record<string, SqlValue> = { ...change, updated_at: timestamp() };
  const columns = Object.keys(changes).map((column) => `${column} = ?`);
  openPhotoQueue().run(`UPDATE queued_profile_photos SET ${columns.join(', ')} WHERE local_uri = ? AND owner_key = ?`, [
    ...Object.values(changes),
    localUri,
    owner,
  ]);
}

export const deleteRow = (localUri: string): void => {
  openPhotoQueue().run('DELETE FROM queued_profile_photos WHERE local_uri = ?', [localUri]);
};

export const giveRow = (localUri: string, owner: string): void => {
  openPhotoQueue().run('UPDATE queued_profile_photos SET owner_key = ? WHERE local_uri = ?', [owner, localUri]);
};

/** To whoever was signed in when the app was updated. */
export function giveLegacyRows(accountKey: string): void {
  const owner = toAccountKey(accountKey);
  if (!owner || areLegacyRowsSettled()) return;
  openPhotoQueue().transaction(() => {
    openPhotoQueue().run("UPDATE queued_profile_photos SET owner_key = ? WHERE COALESCE(owner_key, '') = ''", [owner]);
    settleLegacyRows();
  });
}

export const areLegacyRowsSettled = (): boolean =>
  openPhotoQueue().first<{ value: string }>('SELECT value FROM queue_meta WHERE key = ?', [LEGACY_ROWS_SETTLED])
    ?.value === '1';

export const settleLegacyRows = (): void => {
  openPhotoQueue().run('INSERT OR REPLACE INTO queue_meta (key, value) VALUES (?, ?)', [LEGACY_ROWS_SETTLED, '1']);
};
