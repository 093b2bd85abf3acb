import { keyValueStore } from './keyValueStore';

/** Removes every entry whose key begins like this. */
export async function removeEntries(keyPrefix: string): Promise<void> {
  const keys = await keyValueStore.getAllKeys();
  await keyValueStore.multiRemove(keys.filter((key) => key.startsWith(keyPrefix)));
}
