/** Shows a journey what lies on the phone. */
import { readAllFromBrowser } from '../src/device/browserDatabase.web';
import { openDatabase } from '../src/device/sqlite';
import { isSeenMark } from '../src/services/session/seenMarks';

/** Pictures are kept by their address alone, and for whoever uses the phone. */
const IMAGE_CACHE = 'livoza_image_cache.db';

function rowsOf(fileName: string): unknown[] {
  const database = openDatabase(fileName);
  const tables = database.all<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'");
  return tables.flatMap(({ name }) => database.all(`SELECT * FROM ${name}`));
}

const lab = {
  countImages: (): number => rowsOf(IMAGE_CACHE).length,
  /** But for what accounts were asked once, which a sign-out leaves. */
  async readAll(): Promise<string> {
    const snapshots = await readAllFromBrowser<string, unknown>('sqliteSnapshots');
    const journal = await readAllFromBrowser<number, { fileName: string }>('sqliteJournal');
    const fileNames = new Set([...snapshots.map(([name]) => name), ...journal.map(([, { fileName }]) => fileName)]);
    fileNames.delete(IMAGE_CACHE);
    const entries = Object.entries(localStorage).filter(([key]) => !isSeenMark(key));
    return JSON.stringify([entries, ...[...fileNames].map(rowsOf)]);
  },
};

Object.assign(globalThis, { storageLab: lab });
