import { keyValueStore } from '../../device/keyValueStore';
import { sessionAccountKey, toAccountKey } from './authScope';
import { copyEntries, renameEntries } from './memberStorage';
import type { AuthSession } from './session';

/**
 * What an account was asked, told or celebrated once on this phone is known there for good, also after it signed out.
 * Behind the first colon stands the account.
 */
const SEEN_MARK = /^livoza_(?:\w+_seen(?:_v1)?|date_moment_v1):/;

export const isSeenMark = (name: string): boolean => SEEN_MARK.test(name);

const forAccount = (oldKey: string, newKey: string) => (name: string) => {
  const mark = SEEN_MARK.exec(name)?.[0];
  const rest = mark && name.slice(mark.length);
  return rest === oldKey || rest?.startsWith(`${oldKey}:`) ? mark + newKey + rest.slice(oldKey.length) : null;
};

/** Follows an account whose key changed, as it does with the email address. */
export const moveSeenMarks = (oldKey: string, newKey: string): Promise<void> =>
  renameEntries(forAccount(oldKey, newKey));

/**
 * Lays them under a second name as well: a first address, where some are looked for, or the next account key, where the
 * app looks for them as soon as it hears of it.
 */
export const shareSeenMarks = async (name: string, newName: string): Promise<void> => {
  await copyEntries(forAccount(name, newName));
};

/** Deletes the marks of an account that is no more. Some lie under its key, others under its email address. */
export async function forgetSeenMarks(session: AuthSession): Promise<void> {
  const names = [sessionAccountKey(session), toAccountKey(session.email)].filter(Boolean);
  const owners = names.flatMap((name) => [name, encodeURIComponent(name)]);
  const isOwn = (name: string): boolean => {
    const [mark] = SEEN_MARK.exec(name) ?? [];
    return mark !== undefined && owners.some((owner) => `${name}:`.startsWith(`${mark}${owner}:`));
  };
  await keyValueStore.multiRemove((await keyValueStore.getAllKeys()).filter(isOwn));
}
