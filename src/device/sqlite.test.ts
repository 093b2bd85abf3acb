/*
 * Tests the browser's database through simulated restarts: each test writes, drops everything in
 * memory, and reads back what the stored snapshot and journal rebuild. Each test has a database
 * file of its own, so none sees another's rows.
 */
import { settle } from './scriptedSettle';
import { loadBrowserDatabases, openDatabase } from './sqlite.web';

/**
 * Runs at every opening, also after a restart, when the table is there already; hence IF NOT
 * EXISTS.
 */
const people = (fileName: string) => {
  const database = openDatabase(fileName);
  database.exec('CREATE TABLE IF NOT EXISTS people (id INTEGER PRIMARY KEY, name TEXT)');
  return database;
};
const namesIn = (fileName: string) =>
  people(fileName)
    .all<{ name: string }>('SELECT name FROM people ORDER BY id')
    .map(({ name }) => name);

/** Everything in memory is gone; only what reached the store is left. */
async function restartApp(): Promise<void> {
  // Writes reach the store without anybody awaiting them, so they must end before the store is
  // read again.
  await settle();
  await loadBrowserDatabases();
}

beforeAll(loadBrowserDatabases);

test('rows are there after a restart, whichever call wrote them', async () => {
  const database = people('restart.db');
  expect(database.run('INSERT INTO people (name) VALUES (?)', ['Rudo'])).toEqual({ changes: 1, lastInsertRowId: 1 });
  database.runMany('INSERT INTO people (name) VALUES (?)', [['Tendai'], ["O'Neil"]]);
  database.transaction(() => database.run('UPDATE people SET name = ? WHERE id = ?', ['Rudo M.', 1]));
  await restartApp();
  expect(namesIn('restart.db')).toEqual(['Rudo M.', 'Tendai', "O'Neil"]);
});

test('a failing transaction leaves nothing, neither now nor after a restart', async () => {
  const database = people('rollback.db');
  database.run('INSERT INTO people VALUES (1, ?)', ['Rudo']);
  const write = () =>
    database.transaction(() => {
      database.run('DELETE FROM people');
      // The inner transaction ends well, yet its row must go too when the outer one throws.
      database.transaction(() => database.run('INSERT INTO people VALUES (2, ?)', ['Farai']));
      throw new Error('no');
    });
  expect(write).toThrow('no');
  expect(namesIn('rollback.db')).toEqual(['Rudo']);
  await restartApp();
  expect(namesIn('rollback.db')).toEqual(['Rudo']);
});

test('a long history is folded into a snapshot without losing what follows', async () => {
  const database = people('fold.db');
  // Each call is a journal entry of its own, so 250 of them are far beyond the limit of 10 and the
  // next opening folds them.
  for (let id = 1; id <= 250; id += 1) database.run('INSERT INTO people VALUES (?, ?)', [id, `n${id}`]);
  await restartApp();
  // This lands in the journal after the fold; the second restart must apply it on top of the
  // snapshot, which leaves ids 1 and 2.
  people('fold.db').run('DELETE FROM people WHERE id > ?', [2]);
  await restartApp();
  expect(namesIn('fold.db')).toEqual(['n1', 'n2']);
});
