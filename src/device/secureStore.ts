import * as SecureStore from 'expo-secure-store';

const options: SecureStore.SecureStoreOptions = {
  keychainAccessible: SecureStore.WHEN_UNLOCKED_THIS_DEVICE_ONLY,
};

/** Written before, and deleted after, what must not be lost. */
const PROBE_KEY = 'livoza_write_probe';

/** Secrets, readable only on this phone while it is unlocked. */
export const secureStore = {
  getItem: (key: string): Promise<string | null> => SecureStore.getItemAsync(key, options),
  setItem: (key: string, value: string): Promise<void> => SecureStore.setItemAsync(key, value, options),
  /**
   * Rejects when the disk refused. The library says "done" even then, but not of a deletion; and all entries lie in one
   * file that each change writes whole.
   */
  async keepItems(entries: readonly (readonly [key: string, value: string])[]): Promise<void> {
    await SecureStore.setItemAsync(PROBE_KEY, '1', options);
    for (const [key, value] of entries) await SecureStore.setItemAsync(key, value, options);
    await SecureStore.deleteItemAsync(PROBE_KEY, options);
    for (const [key, value] of entries) {
      if ((await SecureStore.getItemAsync(key, options)) !== value) throw new Error('The secure store lost a write.');
    }
  },
  deleteItem: (key: string): Promise<void> => SecureStore.deleteItemAsync(key, options),
};
