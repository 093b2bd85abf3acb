import { keyValueStore } from '../../device/keyValueStore';
import { inTurn } from '../inTurn';
import { toAccountKey } from './authScope';
import { whileSameMember } from './sameMember';
import { getSession } from './sessionStore';

/**
 * Works on what the key-value store keeps for the member who is signed in, one step after another: an older save must
 * not end after a newer one. Null when nobody is signed in any more.
 */
export function inMemberEntryTurn<Result>(
  prefix: string,
  work: (key: string) => Promise<Result>,
): Promise<Result | null> {
  const isSame = whileSameMember();
  return inTurn(prefix, async () => {
    const email = toAccountKey((await getSession())?.email);
    return email && isSame() ? work(prefix + encodeURIComponent(email)) : null;
  });
}

/** Never rejects: a store that fails gives null as well. */
export const atMemberEntry = <Result>(prefix: string, work: (key: string) => Promise<Result>): Promise<Result | null> =>
  inMemberEntryTurn(prefix, work).catch(() => null);

/** Gives the name that an entry gets; null for one that is left alone. */
type Rename = (name: string) => string | null;

/** Gives the names of the entries that now have another one as well. */
export async function copyEntries(rename: Rename): Promise<string[]> {
  const moves = (await keyValueStore.getAllKeys()).flatMap((name): [string, string][] => {
    const newName = rename(name);
    // One that is renamed to its own name would be gone at the end.
    return newName && newName !== name ? [[name, newName]] : [];
  });
  const oldNames = moves.map(([name]) => name);
  const entries = await keyValueStore.multiGet(oldNames);
  await keyValueStore.multiSet(moves.map(([name, newName]) => [newName, entries.get(name) ?? '']));
  return oldNames;
}

export const renameEntries = async (rename: Rename): Promise<void> =>
  keyValueStore.multiRemove(await copyEntries(rename));

/** Follows a member whose email address changed. */
export async function moveMemberEntries(oldEmail: string, newEmail: string): Promise<void> {
  const [oldEnd, newEnd] = [oldEmail, newEmail].map((email) => `:${encodeURIComponent(toAccountKey(email))}`) as [
    string,
    string,
  ];
  await renameEntries((name) => (name.endsWith(oldEnd) ? name.slice(0, -oldEnd.length) + newEnd : null));
}
