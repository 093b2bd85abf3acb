import { keyValueStore } from '../../device/keyValueStore';
import { parseJsonRecord } from '../jsonRecord';
import { sessionAccountKey, toAccountKey } from './authScope';
import { readJwtSubject } from './jwt';
import type { AuthSession } from './session';

const OWNER_KEY = 'livoza_data_owner';
const LEAVING_KEY = 'livoza_data_owner_leaving';
const LAST_SUBJECT_KEY = 'livoza_last_subject';

/** Whose matches, messages and answers lie on this phone. It outlives the session, which can lapse or get lost. */
export interface DataOwner {
  accountKey: string;
  /** The account's lasting name: an account key changes with the email address. */
  subject: string | null;
}

interface DataHolding {
  /** Null on a new phone, and on one where an earlier version kept no note. */
  owner: DataOwner | null;
  /** A sign-out has begun and not ended. */
  isLeaving: boolean;
}

function parseOwner(text: string | null | undefined): DataOwner | null {
  const stored = parseJsonRecord(text ?? '');
  const accountKey = typeof stored?.accountKey === 'string' ? toAccountKey(stored.accountKey) : '';
  return accountKey ? { accountKey, subject: typeof stored?.subject === 'string' ? stored.subject : null } : null;
}

export async function readDataHolding(): Promise<DataHolding> {
  const stored = await keyValueStore.multiGet([OWNER_KEY, LEAVING_KEY]).catch(() => null);
  return { owner: parseOwner(stored?.get(OWNER_KEY)), isLeaving: Boolean(stored?.get(LEAVING_KEY)) };
}

export const ownerOf = (session: AuthSession): DataOwner => ({
  accountKey: sessionAccountKey(session),
  subject: readJwtSubject(session.accessToken),
});

export function isOwnerOf({ accountKey, subject }: DataOwner, session: AuthSession): boolean {
  const own = ownerOf(session);
  return subject && own.subject ? subject === own.subject : accountKey === own.accountKey;
}

export const saveDataOwner = (session: AuthSession): Promise<void> =>
  keyValueStore.setItem(OWNER_KEY, JSON.stringify(ownerOf(session)));

/** Notes whose data the phone holds where an earlier version stored the session: it kept no note. */
export async function noteDataOwner(session: AuthSession): Promise<void> {
  const { owner } = await readDataHolding();
  if (!owner) await saveDataOwner(session);
}

/** Notes a sign-out before its first step: if the app is closed in its middle, the next start goes on with it. */
export const markLeaving = (): Promise<void> =>
  keyValueStore
    .setItem(LEAVING_KEY, '1')
    .catch((error: unknown) => console.warn('[auth] the sign-out could not be noted', error));

/** Nothing of the member is left but the lasting name, which only the service can tell a person by. */
export async function forgetDataOwner(): Promise<void> {
  const { owner } = await readDataHolding();
  if (owner?.subject) await keyValueStore.setItem(LAST_SUBJECT_KEY, owner.subject).catch(() => {});
  await keyValueStore.multiRemove([OWNER_KEY, LEAVING_KEY]);
}

/** Who was signed in last, be it that they have left: what the service sent them may still lie on the phone. */
export async function findLastMember(): Promise<DataOwner | null> {
  const { owner } = await readDataHolding();
  const subject = owner ? null : await keyValueStore.getItem(LAST_SUBJECT_KEY).catch(() => null);
  return subject ? { accountKey: '', subject } : owner;
}
