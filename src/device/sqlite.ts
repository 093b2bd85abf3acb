/*
 * Gives the app its databases on the phone through the synchronous calls of expo-sqlite.
 * `openDatabase` wraps each native connection once and shares it, so all callers of a file work on
 * the same connection and inside the same transaction.
 */
import { deleteDatabaseSync, openDatabaseSync, type SQLiteBindParams, type SQLiteDatabase } from 'expo-sqlite';
import { transactionRunner } from './sqliteTransaction';
import type { Database, SqlValue } from './sqliteTypes';

const open = new Map<string, { native: SQLiteDatabase; database: Database }>();

/** Opens a database file of the app, or gives the one that is open already. */
export function openDatabase(fileName: string): Database {
  const known = open.get(fileName);
  if (known) return known.database;
  const native = openDatabaseSync(fileName);
  const database = wrap(native);
  open.set(fileName, { native, database });
  return database;
}

/** Closes a database and deletes its file, with everything in it. */
export function deleteDatabase(fileName: string): void {
  // Closed before the file goes. A `Database` handed out earlier is of no use afterwards; the next
  // `openDatabase` makes a new one.
  open.get(fileName)?.native.closeSync();
  open.delete(fileName);
  deleteDatabaseSync(fileName);
}

function wrap(native: SQLiteDatabase): Database {
  return {
    exec: (script) => native.execSync(script),
    run(statement, values = []) {
      const { changes, lastInsertRowId } = native.runSync(statement, bound(values));
      return { changes, lastInsertRowId };
    },
    all: (statement, values = []) => native.getAllSync(statement, bound(values)),
    first: (statement, values = []) => native.getFirstSync(statement, bound(values)),
    runMany(statement, rows) {
      const prepared = native.prepareSync(statement);
      // One prepared statement serves all rows and is released even if a row fails. Rows before
      // the failing one stay, unless the call runs inside a transaction.
      try {
        for (const row of rows) prepared.executeSync(bound(row));
      } finally {
        prepared.finalizeSync();
      }
    },
    transaction: transactionRunner((command) => native.execSync(command)),
  };
}

/**
 * Copied because the library's type wants an array it may change, and the caller's is read-only.
 */
const bound = (values: readonly SqlValue[]): SQLiteBindParams => [...values];
