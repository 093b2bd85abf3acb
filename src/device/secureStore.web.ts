import { steering } from './steering';

const named = (key: string): string => `secure:${key}`;

/** True for a write that is lost without a word. */
function isRefused(): boolean {
  if (steering.failures.secureWrites === true) throw new Error('The secure store refused the write.');
  return steering.failures.secureWrites === 'lost';
}

/** The browser has no place for secrets; what lies here belongs to the members of the local service. */
export const secureStore = {
  getItem: async (key: string): Promise<string | null> => localStorage.getItem(named(key)),
  async setItem(key: string, value: string): Promise<void> {
    if (isRefused()) return;
    localStorage.setItem(named(key), value);
  },
  async keepItems(entries: readonly (readonly [key: string, value: string])[]): Promise<void> {
    for (const [key, value] of entries) {
      await secureStore.setItem(key, value);
      if ((await secureStore.getItem(key)) !== value) throw new Error('The secure store lost a write.');
    }
  },
  async deleteItem(key: string): Promise<void> {
    if (isRefused()) return;
    localStorage.removeItem(named(key));
  },
};
