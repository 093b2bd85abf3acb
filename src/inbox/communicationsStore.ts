import { clearTables, createTable, localStore, putRows } from '../device/localStore';
import type { Database } from '../device/sqliteTypes';
import type {
  CommunicationMessage,
  CommunicationThreadDetail,
  CommunicationThreadSummary,
} from '../services/api/inboxApi';
import { toAccountKey } from '../services/session/authScope';

const threads = {
  name: 'communication_threads',
  columns: {
    owner_key: 'TEXT NOT NULL',
    id: 'INTEGER NOT NULL',
    subject: "TEXT NOT NULL DEFAULT ''",
    category: "TEXT NOT NULL DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT ''",
    user_reply_enabled: 'INTEGER NOT NULL DEFAULT 0',
    user_unread_count: 'INTEGER NOT NULL DEFAULT 0',
    admin_unread_count: 'INTEGER NOT NULL DEFAULT 0',
    last_message_preview: 'TEXT',
    last_message_at: 'TEXT',
    created_at: 'TEXT',
  },
  primaryKey: 'owner_key, id',
};

/** A row tells that the account's list was stored, be it an empty one. */
const cacheState = {
  name: 'communication_cache_state',
  columns: { owner_key: 'TEXT PRIMARY KEY', inbox_synced_at: 'TEXT NOT NULL' },
};

const messages = {
  name: 'communication_messages',
  columns: {
    owner_key: 'TEXT NOT NULL',
    thread_id: 'INTEGER NOT NULL',
    id: 'INTEGER NOT NULL',
    sender_type: "TEXT NOT NULL DEFAULT ''",
    sender_user_id: 'INTEGER',
    sender_name: 'TEXT',
    body: "TEXT NOT NULL DEFAULT ''",
    attachment_url: 'TEXT',
    attachment_mime_type: 'TEXT',
    created_at: 'TEXT',
  },
  primaryKey: 'owner_key, thread_id, id',
};

const inboxDatabase = localStore('livoza_communications.db', (database) => {
  createTable(database, threads);
  createTable(database, cacheState);
  createTable(database, messages);
  database.exec(`
    CREATE INDEX IF NOT EXISTS idx_communication_threads_owner_recency
      ON communication_threads (owner_key, last_message_at DESC, id DESC);
    CREATE INDEX IF NOT EXISTS idx_communication_messages_thread_created
      ON communication_messages (owner_key, thread_id, created_at, id);
  `);
});

type Owned<Row> = Row & { owner_key: string };

const readThread = ({ owner_key, ...thread }: Owned<CommunicationThreadSummary>): CommunicationThreadSummary => ({
  ...thread,
  user_reply_enabled: Boolean(thread.user_reply_enabled),
});

function putThreads(database: Database, owner_key: string, summaries: readonly CommunicationThreadSummary[]): void {
  const rows = summaries.map((thread) => ({
    ...thread,
    owner_key,
    user_reply_enabled: thread.user_reply_enabled ? 1 : 0,
  }));
  putRows(database, threads, rows);
}

export function initCommunicationDb(): void {
  inboxDatabase();
}

/** Newest first. */
export function loadCommunicationThreads(owner: string): CommunicationThreadSummary[] {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return [];
  return inboxDatabase()
    .all<Owned<CommunicationThreadSummary>>(
      `SELECT * FROM communication_threads WHERE owner_key = ?
       ORDER BY COALESCE(last_message_at, created_at) DESC, id DESC`,
      [ownerKey],
    )
    .map(readThread);
}

export function hasCommunicationThreadsSnapshot(owner: string): boolean {
  const ownerKey = toAccountKey(owner);
  const query = 'SELECT 1 FROM communication_cache_state WHERE owner_key = ?';
  return ownerKey !== '' && inboxDatabase().first(query, [ownerKey]) !== null;
}

/** Messages of threads that left the list go with them; the others stay. */
export function replaceCommunicationThreads(owner: string, summaries: readonly CommunicationThreadSummary[]): void {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return;
  const database = inboxDatabase();
  database.transaction(() => {
    database.run('DELETE FROM communication_threads WHERE owner_key = ?', [ownerKey]);
    putThreads(database, ownerKey, summaries);
    putRows(database, cacheState, [{ owner_key: ownerKey, inbox_synced_at: new Date().toISOString() }]);
    database.run(
      `DELETE FROM communication_messages WHERE owner_key = ?
       AND thread_id NOT IN (SELECT id FROM communication_threads WHERE owner_key = ?)`,
      [ownerKey, ownerKey],
    );
  });
}

/** What the store keeps of a thread: all but its actions. */
export function loadCommunicationThread(owner: string, threadId: number): CommunicationThreadDetail | null {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey || !Number.isFinite(threadId)) return null;
  const database = inboxDatabase();
  const thread = database.first<Owned<CommunicationThreadSummary>>(
    'SELECT * FROM communication_threads WHERE owner_key = ? AND id = ?',
    [ownerKey, threadId],
  );
  if (!thread) return null;
  const rows = database.all<Owned<CommunicationMessage>>(
    'SELECT * FROM communication_messages WHERE owner_key = ? AND thread_id = ? ORDER BY created_at, id',
    [ownerKey, threadId],
  );
  return { ...readThread(thread), messages: rows.map(({ owner_key, ...message }) => message) };
}

export function saveCommunicationThread(owner: string, thread: CommunicationThreadDetail): void {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return;
  const database = inboxDatabase();
  database.transaction(() => {
    putThreads(database, ownerKey, [thread]);
    database.run('DELETE FROM communication_messages WHERE owner_key = ? AND thread_id = ?', [ownerKey, thread.id]);
    putRows(
      database,
      messages,
      thread.messages.map((message) => ({ ...message, owner_key: ownerKey, thread_id: thread.id })),
    );
  });
}

export function markCommunicationThreadReadLocally(owner: string, threadId: number): void {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return;
  inboxDatabase().run('UPDATE communication_threads SET user_unread_count = 0 WHERE owner_key = ? AND id = ?', [
    ownerKey,
    threadId,
  ]);
}

export function clearCommunicationData(): void {
  clearTables(inboxDatabase(), [messages, threads, cacheState]);
}
