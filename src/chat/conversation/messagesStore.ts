import { clearTables, createTable, localStore, putRows } from '../../device/localStore';
import type { LocalChatMessage } from './messageRows';

const messages = {
  name: 'messages',
  columns: {
    id: 'INTEGER NOT NULL',
    match_id: 'INTEGER NOT NULL',
    client_id: 'TEXT',
    sender: "TEXT NOT NULL CHECK (sender IN ('me', 'them'))",
    body: "TEXT NOT NULL DEFAULT ''",
    message_type: "TEXT NOT NULL DEFAULT 'text'",
    media_width: 'INTEGER',
    media_height: 'INTEGER',
    reply_to_id: 'INTEGER',
    reply_preview_json: 'TEXT',
    delivered_at: 'TEXT',
    read_at: 'TEXT',
    created_at: 'TEXT',
    pending: 'INTEGER NOT NULL DEFAULT 0',
    failed: 'INTEGER NOT NULL DEFAULT 0',
    queued: 'INTEGER NOT NULL DEFAULT 0',
    reactions_json: 'TEXT',
    reactions_changed_at: 'TEXT',
  },
  primaryKey: 'match_id, id',
};

const hiddenMessages = {
  name: 'hidden_messages',
  columns: {
    match_id: 'INTEGER NOT NULL',
    message_id: 'INTEGER NOT NULL',
    /** When the message was written. */
    created_at: 'TEXT',
    /** The service has heard of it, as it had of those that an older file holds. */
    is_told: 'INTEGER NOT NULL DEFAULT 1',
  },
  primaryKey: 'match_id, message_id',
};

/** Own messages that were deleted before they were known to be sent: an earlier try may still arrive. */
const withdrawnMessages = {
  name: 'withdrawn_messages',
  columns: { match_id: 'INTEGER NOT NULL', client_id: 'TEXT NOT NULL' },
  primaryKey: 'match_id, client_id',
};

/** Messages before which the service may have others that the phone never got. */
const historyGaps = {
  name: 'history_gaps',
  columns: { match_id: 'INTEGER NOT NULL', message_id: 'INTEGER NOT NULL' },
  primaryKey: 'match_id, message_id',
};

/** What the member has read and the service hasn't heard of. */
const untoldReads = {
  name: 'untold_reads',
  columns: { match_id: 'INTEGER NOT NULL', message_id: 'INTEGER NOT NULL' },
  primaryKey: 'match_id, message_id',
};

const TABLES = [messages, hiddenMessages, withdrawnMessages, historyGaps, untoldReads];

const messagesDatabase = localStore('livoza_messages.db', (database) => {
  createTable(database, messages);
  createTable(database, hiddenMessages);
  createTable(database, withdrawnMessages);
  createTable(database, historyGaps);
  createTable(database, untoldReads);
  database.exec(`
    CREATE INDEX IF NOT EXISTS idx_messages_match_created ON messages (match_id, created_at);
    CREATE INDEX IF NOT EXISTS idx_messages_match_client_id ON messages (match_id, client_id)
      WHERE client_id IS NOT NULL;
  `);
});

export function initMessageDb(): void {
  messagesDatabase();
}

/**
 * A confirmed message takes the place of the unsent row with its client id, in whichever order the two are written.
 * Only own rows: the other person chooses the client ids of theirs. The plus signs keep SQLite from walking through the
 * match by its ids.
 */
const DROP_UNSENT_COPIES = `
  DELETE FROM messages WHERE match_id = ?1 AND client_id = ?2 AND sender = 'me' AND +id < (
    SELECT MAX(+id) FROM messages WHERE match_id = ?1 AND client_id = ?2 AND sender = 'me'
  )`;

export function saveMessages(matchId: number, rows: readonly LocalChatMessage[]): void {
  if (rows.length === 0) return;
  const database = messagesDatabase();
  database.transaction(() => {
    putRows(
      database,
      messages,
      rows.map((row) => ({
        ...row,
        match_id: matchId,
        pending: Number(row.pending),
        failed: Number(row.failed),
        queued: Number(row.queued),
      })),
    );
    database.runMany(
      DROP_UNSENT_COPIES,
      rows.filter(({ sender, client_id }) => sender === 'me' && client_id).map(({ client_id }) => [matchId, client_id]),
    );
  });
}

/**
 * The newest rows, oldest first, or the newest confirmed ones below the cursor. Ids grow with time, so an older page is
 * found by them: by time, SQLite would read everything that is newer than the page.
 */
export function loadMessages(matchId: number, limit = 200, beforeId?: number): LocalChatMessage[] {
  const hidden = getHiddenMessageIds(matchId);
  const database = messagesDatabase();
  const rows =
    beforeId === undefined
      ? database.all<LocalChatMessage>(
          'SELECT * FROM messages WHERE match_id = ? ORDER BY created_at DESC, id DESC LIMIT ?',
          [matchId, limit],
        )
      : database.all<LocalChatMessage>(
          `SELECT * FROM (SELECT * FROM messages WHERE match_id = ? AND id > 0 AND id < ? ORDER BY id DESC LIMIT ?)
           ORDER BY created_at DESC, id DESC`,
          [matchId, beforeId, limit],
        );
  return rows
    .filter(({ id }) => id < 0 || !hidden.has(id))
    .map(readRow)
    .reverse();
}

/** The own messages that the service doesn't have yet. */
export const loadUnsentMessages = (matchId: number): LocalChatMessage[] =>
  messagesDatabase()
    .all<LocalChatMessage>('SELECT * FROM messages WHERE match_id = ? AND id < 0', [matchId])
    .map(readRow);

const readRow = (row: LocalChatMessage): LocalChatMessage => ({
  ...row,
  pending: Boolean(row.pending),
  failed: Boolean(row.failed),
  queued: Boolean(row.queued),
});

/**
 * The service has given all messages from the first of a page up to the one that the page was asked before. To be noted
 * before the page is saved: whether it adjoins what the phone has shows in the stored rows.
 */
export function noteHistoryPage(
  matchId: number,
  { firstId, beforeId, isLast }: { firstId: number; beforeId: number; isLast: boolean },
): void {
  const database = messagesDatabase();
  database.transaction(() => {
    database.run('DELETE FROM history_gaps WHERE match_id = ? AND message_id > ? AND message_id <= ?', [
      matchId,
      isLast ? 0 : firstId,
      beforeId,
    ]);
    const adjoins =
      isLast || database.first('SELECT 1 FROM messages WHERE match_id = ? AND id = ?', [matchId, firstId]);
    if (!adjoins) noteHistoryGap(matchId, firstId);
  });
}

/** Others may be missing before this message. */
export function noteHistoryGap(matchId: number, messageId: number): void {
  putRows(messagesDatabase(), historyGaps, [{ match_id: matchId, message_id: messageId }]);
}

/** The newest message of those from this one on before which others may be missing. */
export const findHistoryGap = (matchId: number, fromId: number): number | null =>
  messagesDatabase().first<{ id: number | null }>(
    'SELECT MAX(message_id) AS id FROM history_gaps WHERE match_id = ? AND message_id >= ?',
    [matchId, fromId],
  )?.id ?? null;

/** Deleted by the member for themselves; the row stays, and the service may send the message again. */
export function hideMessage(matchId: number, messageId: number, createdAt: string | null = null): void {
  messagesDatabase().run(
    'INSERT OR IGNORE INTO hidden_messages (match_id, message_id, created_at, is_told) VALUES (?, ?, ?, 0)',
    [matchId, messageId, createdAt],
  );
}

export interface Deletion {
  match_id: number;
  message_id: number;
  created_at: string | null;
}

/** The deletions that the service has yet to hear of. */
export const loadUntoldDeletions = (): Deletion[] =>
  messagesDatabase().all<Deletion>('SELECT match_id, message_id, created_at FROM hidden_messages WHERE is_told = 0');

export function markDeletionTold({ match_id, message_id }: Deletion): void {
  messagesDatabase().run('UPDATE hidden_messages SET is_told = 1 WHERE match_id = ? AND message_id = ?', [
    match_id,
    message_id,
  ]);
}

export function noteReads(matchId: number, messageIds: Iterable<number>): void {
  const rows = Array.from(messageIds, (message_id) => ({ match_id: matchId, message_id }));
  putRows(messagesDatabase(), untoldReads, rows);
}

export const loadUntoldReads = (matchId: number): number[] =>
  messagesDatabase()
    .all<{ message_id: number }>('SELECT message_id FROM untold_reads WHERE match_id = ?', [matchId])
    .map(({ message_id }) => message_id);

export function markReadsTold(matchId: number, messageIds: readonly number[]): void {
  messagesDatabase().runMany(
    'DELETE FROM untold_reads WHERE match_id = ? AND message_id = ?',
    messageIds.map((id) => [matchId, id]),
  );
}

interface UntoldReads {
  match_id: number;
  /** How many messages too many the service counts as unread. */
  count: number;
}

export const listUntoldReads = (): UntoldReads[] =>
  messagesDatabase().all<UntoldReads>('SELECT match_id, COUNT(*) AS count FROM untold_reads GROUP BY match_id');

export function withdrawMessage(matchId: number, clientId: string): void {
  putRows(messagesDatabase(), withdrawnMessages, [{ match_id: matchId, client_id: clientId }]);
}

export const getWithdrawnClientIds = (matchId: number): Set<string> =>
  new Set(
    messagesDatabase()
      .all<{ client_id: string }>('SELECT client_id FROM withdrawn_messages WHERE match_id = ?', [matchId])
      .map(({ client_id }) => client_id),
  );

export function removeMessage(matchId: number, messageId: number): void {
  messagesDatabase().run('DELETE FROM messages WHERE match_id = ? AND id = ?', [matchId, messageId]);
}

export function removeMessages(matchId: number, messageIds: Iterable<number>): void {
  messagesDatabase().runMany(
    'DELETE FROM messages WHERE match_id = ? AND id = ?',
    Array.from(messageIds, (id) => [matchId, id]),
  );
}

export function getHiddenMessageIds(matchId: number): Set<number> {
  const rows = messagesDatabase().all<{ message_id: number }>(
    'SELECT message_id FROM hidden_messages WHERE match_id = ?',
    [matchId],
  );
  return new Set(rows.map(({ message_id }) => message_id));
}

export function clearMatchMessages(matchId: number): void {
  const database = messagesDatabase();
  database.transaction(() => {
    for (const { name } of TABLES) database.run(`DELETE FROM ${name} WHERE match_id = ?`, [matchId]);
  });
}

export function clearAllMessages(): void {
  clearTables(messagesDatabase(), TABLES);
}
