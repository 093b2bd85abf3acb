export type SqlValue = string | number | null | Uint8Array;

interface SqlWriteResult {
  changes: number;
  lastInsertRowId: number;
}

/** A local database. Every call is synchronous; values are always bound, never written into the statement. */
export interface Database {
  /** Runs statements without values: tables, indexes, pragmas. */
  exec(script: string): void;
  run(statement: string, values?: readonly SqlValue[]): SqlWriteResult;
  all<Row>(statement: string, values?: readonly SqlValue[]): Row[];
  first<Row>(statement: string, values?: readonly SqlValue[]): Row | null;
  /** Runs the statement once for each list of values and prepares it only once. */
  runMany(statement: string, rows: Iterable<readonly SqlValue[]>): void;
  /** All or nothing: an error rolls every write back and goes on to the caller. One inside another joins it. */
  transaction<Result>(work: () => Result): Result;
}
