import { noted } from './noted';
import { steering } from './steering';

async function change(work: () => void): Promise<void> {
  if (steering.failures.keyValueWrites) throw new Error('database or disk is full');
  work();
}

const write = (work: () => void): Promise<void> => noted(change(work));

export const keyValueStore = {
  getItem: async (key: string): Promise<string | null> => localStorage.getItem(key),
  setItem: (key: string, value: string): Promise<void> => keyValueStore.multiSet([[key, value]]),
  removeItem: (key: string): Promise<void> => keyValueStore.multiRemove([key]),
  getAllKeys: async (): Promise<readonly string[]> => Object.keys(localStorage),
  multiGet: async (keys: readonly string[]): Promise<Map<string, string | null>> =>
    new Map(keys.map((key) => [key, localStorage.getItem(key)])),
  multiSet: (entries: readonly (readonly [string, string])[]): Promise<void> =>
    write(() => {
      for (const [key, value] of entries) localStorage.setItem(key, value);
    }),
  multiRemove: (keys: readonly string[]): Promise<void> =>
    write(() => {
      for (const key of keys) localStorage.removeItem(key);
    }),
};
