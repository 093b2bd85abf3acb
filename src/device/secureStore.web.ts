import { steering } from './steering';

const named = (key: string): string => `secure:${key}`;

/** The browser has no place for secrets; what lies here belongs to the members of the local service. */
export const secureStore = {
  getItem: async (key: string): Promise<string | null> => localStorage.getItem(named(key)),
  async setItem(key: string, value: string): Promise<void> {
    if (steering.failures.secureWrites) throw new Error('The secure store refused the write.');
    localStorage.setItem(named(key), value);
  },
  async deleteItem(key: string): Promise<void> {
    if (steering.failures.secureWrites) throw new Error('The secure store refused the deletion.');
    localStorage.removeItem(named(key));
  },
};
