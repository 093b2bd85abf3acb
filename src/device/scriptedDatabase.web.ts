import { writeToBrowser } from './browserDatabase';
import { loadBrowserDatabases, openDatabase } from './sqlite.web';

/** For tests: a phone that holds only these database files, each made by its script. */
export async function startPhoneWith(files: Readonly<Record<string, string>> = {}): Promise<void> {
  await writeToBrowser(['sqliteSnapshots', 'sqliteJournal'], (store) => {
    store('sqliteSnapshots').clear();
    store('sqliteJournal').clear();
  });
  await loadBrowserDatabases();
  for (const [fileName, script] of Object.entries(files)) openDatabase(fileName).exec(script);
  await restartApp();
}

/** For tests: what was in memory is gone, what was written is read again. */
export const restartApp = loadBrowserDatabases;
