import type { Database } from './sqliteTypes';

/** Makes a database's `transaction` from a function that runs "BEGIN", "COMMIT" and "ROLLBACK". */
export function transactionRunner(run: (command: 'BEGIN' | 'COMMIT' | 'ROLLBACK') => void): Database['transaction'] {
  let running = false;
  return (work) => {
    if (running) return work();
    run('BEGIN');
    running = true;
    try {
      const result = work();
      run('COMMIT');
      return result;
    } catch (error) {
      try {
        run('ROLLBACK');
      } catch {
        // SQLite already rolled back by itself, as on a full disk; the first error is the one to tell.
      }
      throw error;
    } finally {
      running = false;
    }
  };
}
