/** The one IndexedDB database in which the browser keeps what a phone keeps in files. */
const NAME = 'livoza-device';

type StoreName = 'files' | 'sqliteSnapshots' | 'sqliteJournal';

/**
 * The promise is kept rather than the database, so calls that come while it still opens share one
 * request. A failed opening is kept too: later calls reject with the same error until the page is
 * loaded anew.
 */
let opening: Promise<IDBDatabase> | null = null;

function open(): Promise<IDBDatabase> {
  opening ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(NAME, 1);
    // Runs only where the browser has no database of this version yet. A further store needs a
    // higher version in `open`, or browsers that already have the database never get it.
    request.onupgradeneeded = () => {
      request.result.createObjectStore('files');
      request.result.createObjectStore('sqliteSnapshots');
      request.result.createObjectStore('sqliteJournal', { autoIncrement: true });
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
  return opening;
}

/** Runs `work` in one transaction; resolves once all of it is stored. */
export async function writeToBrowser(
  names: readonly StoreName[],
  work: (store: (name: StoreName) => IDBObjectStore) => void,
): Promise<void> {
  const database = await open();
  await new Promise<void>((resolve, reject) => {
    const transaction = database.transaction([...names], 'readwrite');
    transaction.oncomplete = () => resolve();
    // A request that fails unhandled aborts the whole transaction, so this also covers errors of
    // single requests.
    transaction.onabort = () => reject(transaction.error);
    work((name) => transaction.objectStore(name));
  });
}

export async function readAllFromBrowser<Key extends IDBValidKey, Value>(name: StoreName): Promise<[Key, Value][]> {
  const database = await open();
  return new Promise((resolve, reject) => {
    const store = database.transaction(name).objectStore(name);
    const keys = store.getAllKeys();
    const values = store.getAll();
    // Both requests belong to one transaction and finish in the order they were made, so the keys
    // are there by now. Both lists are in key order, which makes the same index a pair.
    values.onsuccess = () => resolve(keys.result.map((key, index) => [key as Key, values.result[index] as Value]));
    values.onerror = () => reject(values.error);
  });
}
