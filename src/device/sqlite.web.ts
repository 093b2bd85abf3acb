/*
 * Runs SQLite in the page and keeps it across reloads. `loadBrowserDatabases` reads all stored
 * files first, since `openDatabase` is synchronous and can't wait for IndexedDB; opening then
 * rebuilds a file from its snapshot and journal. From there on, statements run in memory at once,
 * and `journaled` sends the same writes to the browser without waiting for them.
 */
import initSqlJs, { type Database as SqlJsDatabase, type SqlJsStatic } from 'sql.js';
import { readAllFromBrowser, writeToBrowser } from './browserDatabase';
import { transactionRunner } from './sqliteTransaction';
import type { Database, SqlValue } from './sqliteTypes';
import { sqlWasmUrl } from './sqlWasm';
import { steering } from './steering';

/**
 * SQLite in memory. Each committed write is also added to a journal in IndexedDB, so that a page killed a moment
 * later comes back with it; a long journal is folded into a snapshot of the file when the file is next opened.
 */
type Write = { script: string } | { statement: string; rows: (readonly SqlValue[])[] };

/**
 * One call outside a transaction, or all the writes of one committed transaction. Being a single
 * record, a transaction is stored as a whole or not at all.
 */
interface JournalEntry {
  fileName: string;
  writes: Write[];
}

interface StoredFile {
  snapshot?: Uint8Array;
  journal: { key: number; entry: JournalEntry }[];
}

/**
 * Counts entries, not rows: 10 are still replayed as they are, 11 are folded.
 */
const LONG_JOURNAL = 10;

let engine: SqlJsStatic | null = null;
/**
 * The state at the last load. Later writes go to the browser but not in here, which is enough
 * because `open` hands out the living database until the next load.
 */
let storedFiles = new Map<string, StoredFile>();
const open = new Map<string, Database>();

/** Must end before the first `openDatabase`. Called again, it reads what is stored as a restarted app would. */
export async function loadBrowserDatabases(): Promise<void> {
  const [loadedEngine, snapshots, journal] = await Promise.all([
    engine ?? initSqlJs({ locateFile: () => sqlWasmUrl }),
    readAllFromBrowser<string, Uint8Array>('sqliteSnapshots'),
    readAllFromBrowser<number, JournalEntry>('sqliteJournal'),
  ]);
  engine = loadedEngine;
  // Drops the databases in memory, so that the next opening must rebuild them from what was
  // stored. The engine stays, as it holds no rows.
  open.clear();
  storedFiles = new Map(snapshots.map(([fileName, snapshot]) => [fileName, { snapshot, journal: [] }]));
  for (const [key, entry] of journal) {
    // A file that was never folded has a journal but no snapshot.
    const file = storedFiles.get(entry.fileName) ?? { journal: [] };
    file.journal.push({ key, entry });
    storedFiles.set(entry.fileName, file);
  }
}

export function openDatabase(fileName: string): Database {
  const known = open.get(fileName);
  if (known) return known;
  if (!engine) throw new Error('The browser databases are not loaded yet.');
  const stored = storedFiles.get(fileName) ?? { journal: [] };
  const memory = new engine.Database(stored.snapshot);
  memory.exec(IN_MEMORY);
  replay(
    memory,
    stored.journal.flatMap(({ entry }) => entry.writes),
  );
  // Only after the replay: the snapshot has to contain the entries that `fold` deletes.
  if (stored.journal.length > LONG_JOURNAL) fold(fileName, memory, stored);
  const database = journaled(fileName, memory);
  open.set(fileName, database);
  return database;
}

export function deleteDatabase(fileName: string): void {
  open.delete(fileName);
  storedFiles.delete(fileName);
  store(
    writeToBrowser(['sqliteSnapshots', 'sqliteJournal'], (target) => {
      target('sqliteSnapshots').delete(fileName);
      const entries = target('sqliteJournal').openCursor();
      // Runs once for each entry of the journal, which all files share, and once more with a null
      // result at the end.
      entries.onsuccess = () => {
        if ((entries.result?.value as JournalEntry | undefined)?.fileName === fileName) entries.result?.delete();
        entries.result?.continue();
      };
    }),
  );
}

/** The file lies in memory: nobody else opens it, and no crash outlives it. */
const IN_MEMORY = 'PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF';

/**
 * Taken out because the file in memory keeps its journal in memory too. A script of nothing but
 * this line becomes empty and is skipped.
 */
const WRITE_AHEAD = /PRAGMA journal_mode\s*=\s*WAL;?/gi;

/**
 * A single transaction around all writes spares a commit for each. A recorded script must
 * therefore have no BEGIN of its own, which SQLite refuses inside a transaction.
 */
function replay(memory: SqlJsDatabase, writes: readonly Write[]): void {
  if (writes.length === 0) return;
  memory.exec('BEGIN');
  for (const write of writes) {
    if ('script' in write) memory.exec(write.script);
    else runRows(memory, write.statement, write.rows);
  }
  memory.exec('COMMIT');
}

function runRows(memory: SqlJsDatabase, statement: string, rows: Iterable<readonly SqlValue[]>): void {
  const prepared = memory.prepare(statement);
  try {
    for (const row of rows) prepared.run([...row]);
  } finally {
    prepared.free();
  }
}

function fold(fileName: string, memory: SqlJsDatabase, stored: StoredFile): void {
  const snapshot = memory.export();
  // The export has opened the file afresh.
  memory.exec(IN_MEMORY);
  store(
    writeToBrowser(['sqliteSnapshots', 'sqliteJournal'], (target) => {
      target('sqliteSnapshots').put(snapshot, fileName);
      // Deletes just the entries that went into the snapshot, by key; those added since then stay
      // for the next replay.
      for (const { key } of stored.journal) target('sqliteJournal').delete(key);
    }),
  );
}

/**
 * A failed copy is only logged: the caller has its result by then, and the row stays in memory
 * until the page ends.
 */
function store(writing: Promise<void>): void {
  writing.catch((error: unknown) => console.warn('[local-store] the browser kept no copy of a write', error));
}

/**
 * Called before memory is touched, so a refused write leaves neither a row nor a journal entry.
 */
function checkSpace(): void {
  if (steering.failures.sqliteWrites) throw new Error('database or disk is full');
}

function journaled(fileName: string, memory: SqlJsDatabase): Database {
  // Collects the writes of the running transaction; null means that none is running and each write
  // goes out by itself.
  let pending: Write[] | null = null;

  const note = (write: Write) => {
    if (pending) pending.push(write);
    else append([write]);
  };
  const append = (writes: Write[]) => {
    if (writes.length === 0) return;
    const entry: JournalEntry = { fileName, writes };
    store(writeToBrowser(['sqliteJournal'], (target) => target('sqliteJournal').add(entry)));
  };
  /** Changes with everything that a script can leave in the file. */
  const fingerprint = () =>
    ['SELECT total_changes()', 'PRAGMA schema_version', 'PRAGMA user_version']
      .map((query) => String(memory.exec(query)[0]?.values[0]?.[0]))
      .join();

  return {
    exec(given) {
      const script = given.replace(WRITE_AHEAD, '').trim();
      if (!script) return;
      const before = fingerprint();
      memory.exec(script);
      // A script that changed nothing, such as CREATE TABLE IF NOT EXISTS for a table that is
      // there, isn't recorded. Otherwise every start would lengthen the journal.
      if (fingerprint() !== before) note({ script });
    },
    run(statement, values = []) {
      checkSpace();
      memory.run(statement, [...values]);
      const changes = memory.getRowsModified();
      note({ statement, rows: [values] });
      // SQLite keeps this value per connection, so after an UPDATE it is still the id of the last
      // INSERT.
      const lastInsertRowId = Number(memory.exec('SELECT last_insert_rowid()')[0]?.values[0]?.[0] ?? 0);
      return { changes, lastInsertRowId };
    },
    all: <Row>(statement: string, values: readonly SqlValue[] = []) => readRows<Row>(memory, statement, values),
    first: <Row>(statement: string, values: readonly SqlValue[] = []) =>
      readRows<Row>(memory, statement, values, 1)[0] ?? null,
    runMany(statement, rows) {
      checkSpace();
      // The rows are walked twice, by the statement and by the journal.
      const all = [...rows];
      runRows(memory, statement, all);
      note({ statement, rows: all });
    },
    transaction: transactionRunner((command) => {
      memory.exec(command);
      if (command === 'BEGIN') {
        pending = [];
        return;
      }
      // Every command but BEGIN ends the collecting, and only COMMIT passes the writes on; after a
      // rollback they are dropped, so a replay never sees them.
      const writes = pending ?? [];
      pending = null;
      if (command === 'COMMIT') append(writes);
    }),
  };
}

function readRows<Row>(
  memory: SqlJsDatabase,
  statement: string,
  values: readonly SqlValue[],
  limit = Number.POSITIVE_INFINITY,
): Row[] {
  const prepared = memory.prepare(statement);
  try {
    prepared.bind([...values]);
    const rows: Row[] = [];
    // The limit is tested before the step, so `first` stops after one row without fetching a
    // second.
    while (rows.length < limit && prepared.step()) rows.push(prepared.getAsObject() as Row);
    return rows;
  } finally {
    // A prepared statement holds memory of the engine, which JavaScript doesn't reclaim by itself.
    prepared.free();
  }
}
