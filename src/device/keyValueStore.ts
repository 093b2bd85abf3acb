import AsyncStorage from '@react-native-async-storage/async-storage';

/** Texts under keys, kept over restarts. Not for secrets: those go to the secure store. */
export const keyValueStore = {
  getItem: (key: string): Promise<string | null> => AsyncStorage.getItem(key),
  setItem: (key: string, value: string): Promise<void> => AsyncStorage.setItem(key, value),
  removeItem: (key: string): Promise<void> => AsyncStorage.removeItem(key),
  getAllKeys: async (): Promise<readonly string[]> => AsyncStorage.getAllKeys(),
  async multiGet(keys: readonly string[]): Promise<Map<string, string | null>> {
    return new Map(await AsyncStorage.multiGet([...keys]));
  },
  multiSet: (entries: readonly (readonly [string, string])[]): Promise<void> =>
    AsyncStorage.multiSet(entries.map(([key, value]) => [key, value])),
  multiRemove: (keys: readonly string[]): Promise<void> => AsyncStorage.multiRemove([...keys]),
};
