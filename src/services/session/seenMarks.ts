import { keyValueStore } from '../../device/keyValueStore';
import { renameEntries } from './memberEntry';

/**
 * What an account was asked, told or celebrated once on this phone is known there for good, also after it signed out.
 * Behind the first colon stands the account.
 */
const SEEN_MARK = /^livoza_(?:\w+_seen(?:_v1)?|date_moment_v1):/;

export const isSeenMark = (name: string): boolean => SEEN_MARK.test(name);

/** With the email address the account's key changes. */
export const moveSeenMarks = (oldKey: string, newKey: string): Promise<void> =>
  renameEntries((name) => {
    const mark = SEEN_MARK.exec(name)?.[0];
    const rest = mark && name.slice(mark.length);
    return rest === oldKey || rest?.startsWith(`${oldKey}:`) ? mark + newKey + rest.slice(oldKey.length) : null;
  });

/** For an account that is no more. */
export async function forgetSeenMarks(): Promise<void> {
  await keyValueStore.multiRemove((await keyValueStore.getAllKeys()).filter(isSeenMark));
}
