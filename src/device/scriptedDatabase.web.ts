import { writeToBrowser } from './browserDatabase';
import { loadBrowserDatabases, openDatabase } from './sqlite.web';

/** A phone that holds only these database files, each made by its script, for tests. */
export async function startPhoneWith(files: Readonly<Record<string, string>> = {}): Promise<void> {
  await writeToBrowser(['sqliteSnapshots', 'sqliteJournal'], (store) => {
    store('sqliteSnapshots').clear();
    store('sqliteJournal').clear();
  });
  await loadBrowserDatabases();
  for (const [fileName, script] of Object.entries(files)) openDatabase(fileName).exec(script);
  await restartApp();
}

/** A restart, for tests: what was in memory is gone, what was written is read again. */
export const restartApp = loadBrowserDatabases;
