/*
 * Runs the phone's `secureStore` against a played library whose disk can be full, and checks that
 * `keepItems` notices a write that `setItem` loses silently.
 */
import type * as phone from './secureStore';

/** As on Android: one file, written whole at each change. A refused change stays in memory, and only a deletion says so. */
const disk = { isFull: false, file: {} as Record<string, string>, memory: {} as Record<string, string> };

const commit = (): boolean => {
  if (!disk.isFull) disk.file = { ...disk.memory };
  return !disk.isFull;
};

jest.mock('expo-secure-store', () => ({
  getItemAsync: async (key: string) => disk.memory[key] ?? null,
  async setItemAsync(key: string, value: string) {
    disk.memory[key] = value;
    commit();
  },
  async deleteItemAsync(key: string) {
    delete disk.memory[key];
    if (!commit()) throw new Error('Could not delete the item');
  },
}));

test('what must not be lost is on the disk, or its loss is told', async () => {
  // The full file name, with its ending, picks the phone's code rather than the browser's.
  const { secureStore } = jest.requireActual<typeof phone>('./secureStore.ts');
  await secureStore.keepItems([['session', 'rudo']]);
  expect(disk.file).toEqual({ session: 'rudo' });
  disk.isFull = true;
  await secureStore.setItem('session', 'farai');
  // Memory already holds "farai", so reading it back would prove nothing. It is the deletion of
  // the probe entry that fails and reveals the full disk.
  await expect(secureStore.keepItems([['session', 'farai']])).rejects.toThrow('Could not delete');
  expect(disk.file).toEqual({ session: 'rudo' });
});
