import { openDatabase } from './sqlite';
import type { Database, SqlValue } from './sqliteTypes';

/** One table of a store. Phones in use have its names. */
export interface Table<Column extends string> {
  name: string;
  /** Each column with its declaration. A column that an older file lacks is added when the store opens. */
  columns: Readonly<Record<Column, string>>;
  /** The columns of a key that is made of several. */
  primaryKey?: string;
}

/** Gives the function that opens a store's file; `setUp` runs on the first use, and again after it failed. */
export function localStore(fileName: string, setUp: (database: Database) => void): () => Database {
  let ready: Database | null = null;
  return () => {
    const database = openDatabase(fileName);
    if (database !== ready) {
      setUp(database);
      ready = database;
    }
    return database;
  };
}

/** Makes a table where it is missing and adds the columns that a later version brought. */
export function createTable<Column extends string>(database: Database, table: Table<Column>): void {
  const columns = Object.entries<string>(table.columns);
  const present = new Set(readColumns(database, table.name).map(({ name }) => name));
  if (present.size === 0) {
    const lines = columns.map(([name, declaration]) => `${name} ${declaration}`);
    if (table.primaryKey) lines.push(`PRIMARY KEY (${table.primaryKey})`);
    database.exec(`CREATE TABLE ${table.name} (${lines.join(', ')})`);
    return;
  }
  for (const [name, declaration] of columns) {
    if (!present.has(name)) database.exec(`ALTER TABLE ${table.name} ADD COLUMN ${name} ${declaration}`);
  }
}

/** The columns as the file has them; none when the table is missing. */
export const readColumns = (database: Database, tableName: string) =>
  database.all<{ name: string; notnull: number }>(`SELECT name, "notnull" FROM pragma_table_info('${tableName}')`);

/**
 * Writes whole rows, each in place of the one with its key; to write all or none, call it in a transaction.
 * "INSERT OR REPLACE" would quietly store a column's default for a missing value that must be there: this fails.
 */
export function putRows<Column extends string>(
  database: Database,
  table: Table<Column>,
  rows: readonly Readonly<Record<Column, SqlValue | undefined>>[],
): void {
  const columns = Object.keys(table.columns) as Column[];
  database.runMany(
    `INSERT INTO ${table.name} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
     ON CONFLICT DO UPDATE SET ${columns.map((column) => `${column} = excluded.${column}`).join(', ')}`,
    rows.map((row) => columns.map((column) => row[column] ?? null)),
  );
}

/** Empties tables, all or none. */
export function clearTables(database: Database, tables: readonly { name: string }[]): void {
  database.transaction(() => {
    for (const { name } of tables) database.run(`DELETE FROM ${name}`);
  });
}

/** Reads a JSON column; null when it is empty or damaged. */
export function parseJson(text: string | null | undefined): unknown {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** Guards work with a store whose failure the member doesn't notice: the screen then works from memory alone. */
export function quietly<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch (error) {
    console.warn('[local-store] works from memory alone', error);
    return undefined;
  }
}
