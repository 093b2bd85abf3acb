import { keyValueStore } from '../device/keyValueStore';
import { isPromptMarker, promptMarkersOf } from './promptKeys';

/** With the email address the account's key changes. */
export async function movePromptMarkers(oldKey: string, newKey: string): Promise<void> {
  const oldMarkers = promptMarkersOf(oldKey);
  const seen = await keyValueStore.multiGet(oldMarkers);
  const moved = promptMarkersOf(newKey).flatMap((marker, index): [string, string][] => {
    const value = seen.get(oldMarkers[index] ?? '');
    return value ? [[marker, value]] : [];
  });
  await keyValueStore.multiSet(moved);
  await keyValueStore.multiRemove(oldMarkers);
}

/** For an account that is no more. */
export async function forgetPromptMarkers(): Promise<void> {
  await keyValueStore.multiRemove((await keyValueStore.getAllKeys()).filter(isPromptMarker));
}
