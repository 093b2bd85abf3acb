import AsyncStorage from '@react-native-async-storage/async-storage';
import { noted } from './noted';

/** Texts under keys, kept over restarts. Not for secrets: those go to the secure store. */
export const keyValueStore = {
  getItem: (key: string): Promise<string | null> => AsyncStorage.getItem(key),
  setItem: (key: string, value: string): Promise<void> => noted(AsyncStorage.setItem(key, value)),
  removeItem: (key: string): Promise<void> => noted(AsyncStorage.removeItem(key)),
  getAllKeys: (): Promise<readonly string[]> => AsyncStorage.getAllKeys(),
  async multiGet(keys: readonly string[]): Promise<Map<string, string | null>> {
    return new Map(await AsyncStorage.multiGet([...keys]));
  },
  multiSet: (entries: readonly (readonly [string, string])[]): Promise<void> =>
    noted(AsyncStorage.multiSet(entries.map(([key, value]) => [key, value]))),
  multiRemove: (keys: readonly string[]): Promise<void> => noted(AsyncStorage.multiRemove([...keys])),
};
