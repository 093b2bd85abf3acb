import { keyValueStore } from '../../device/keyValueStore';
import { getNetworkState } from '../../device/network';
import { secureStore } from '../../device/secureStore';
import { inTurn } from '../inTurn';
import { authSessionTracker, sessionAccountKey, toAccountKey } from './authScope';
import { getOrCreateDeviceId } from './deviceId';
import { type AuthSession, parseStoredSession } from './session';
import {
  DEVICE_ID_KEY,
  LAST_AUTH_KEY,
  NAMESPACED_LAST_AUTH_KEYS,
  NAMESPACED_SESSION_KEYS,
  OLDEST_SESSION_KEY,
  SESSION_KEY,
} from './sessionKeys';

const SESSION_LAPSE_MS = 30 * 24 * 60 * 60 * 1000;

const SESSION_KEYS = [SESSION_KEY, ...NAMESPACED_SESSION_KEYS];
const LAST_AUTH_KEYS = [LAST_AUTH_KEY, ...NAMESPACED_LAST_AUTH_KEYS];

/**
 * The session of this run while the secure store refuses writes. Tokens never go to the plain store, so such a phone
 * asks for sign-in after a restart.
 */
let unsavedSession: { text: string; savedAt: string } | null = null;

/** Changes of the stored session run one after another, so that none overwrites what another one just wrote. */
const changeInTurn = <Result>(change: () => Promise<Result>): Promise<Result> => inTurn(SESSION_KEY, change);

type ClearListener = () => void | Promise<void>;
const clearListeners = new Set<ClearListener>();

/** Has something forgotten together with the session. */
export function onSessionCleared(listener: ClearListener): () => void {
  clearListeners.add(listener);
  return () => clearListeners.delete(listener);
}

/** What is done with a session just before it is deleted. */
type Farewell = (stored: AuthSession) => Promise<void>;

let lapseFarewell: Farewell | undefined;

/** A lapse is found by whichever call needs the session first, also in the middle of a run. */
export function onSessionLapsing(farewell: Farewell): () => void {
  lapseFarewell = farewell;
  return () => {
    lapseFarewell = undefined;
  };
}

const readSecure = (key: string): Promise<string | null> => secureStore.getItem(key).catch(() => null);
const readPlain = (key: string): Promise<string | null> => keyValueStore.getItem(key).catch(() => null);

async function firstValue(keys: readonly string[], read: typeof readSecure): Promise<string | null> {
  for (const key of keys) {
    const value = await read(key);
    if (value) return value;
  }
  return null;
}

interface StoredSessionValue {
  text: string;
  /** The session lies where an earlier version left it. */
  needsMigration: boolean;
}

async function readStoredSessionValue(): Promise<StoredSessionValue | null> {
  if (unsavedSession) return { text: unsavedSession.text, needsMigration: false };
  const [secured, plain] = await Promise.all([readSecure(SESSION_KEY), readPlain(SESSION_KEY)]);
  if (secured || plain) return { text: secured || plain || '', needsMigration: Boolean(plain) };
  const earlier =
    (await firstValue(NAMESPACED_SESSION_KEYS, readSecure)) ??
    (await firstValue(NAMESPACED_SESSION_KEYS, readPlain)) ??
    (await readSecure(OLDEST_SESSION_KEY));
  return earlier ? { text: earlier, needsMigration: true } : null;
}

async function toSession({ text }: StoredSessionValue): Promise<AuthSession | null> {
  const session = parseStoredSession(text);
  if (!session) return null;
  if (!session.deviceId) {
    const deviceId = await getOrCreateDeviceId().catch(() => null);
    if (!deviceId) return null;
    session.deviceId = deviceId;
  }
  authSessionTracker.initialize(sessionAccountKey(session));
  return session;
}

/** The stored session as it lies there: neither lapse nor migration. */
export async function getSessionRaw(): Promise<AuthSession | null> {
  const stored = await readStoredSessionValue();
  return stored && toSession(stored);
}

/** Ends a session that no longer works. The member signs in again, and finds everything as it was. */
export const lapseSession = (): Promise<boolean> => clearSession(lapseFarewell);

/** The stored session, unless 30 days went by without a save. */
export async function getSession(): Promise<AuthSession | null> {
  // The first screen waits for both, and a secure read takes its time.
  const [isExpired, stored] = await Promise.all([isSessionExpired(), readStoredSessionValue()]);
  if (isExpired) {
    await lapseSession();
    return null;
  }
  const session = stored && (await toSession(stored));
  if (!session || !stored.needsMigration) return session;

  const scope = authSessionTracker.capture(sessionAccountKey(session));
  return changeInTurn(async () => {
    // A sign-out or a refresh may have run since the text was read: then what is stored now holds.
    const now = await readStoredSessionValue();
    const unchanged = now?.text === stored.text && scope && authSessionTracker.isCurrent(scope, scope.accountKey);
    if (!unchanged) return now && toSession(now);
    await writeSession(session)
      .then(() => secureStore.deleteItem(OLDEST_SESSION_KEY))
      .catch((error: unknown) => console.warn('[auth] the session stays in its earlier place', error));
    return session;
  });
}

export function saveSession(session: AuthSession): Promise<void> {
  // Before any wait, so that work for another account sees itself stale at once.
  authSessionTracker.recordSessionSave(sessionAccountKey(session));
  return changeInTurn(() => writeSession(session));
}

/**
 * Decides by what is stored at that very moment. `change` saves through its second argument only: `saveSession` would
 * wait for its own turn for ever.
 */
export const changeStoredSession = <Result>(
  change: (stored: AuthSession | null, save: (session: AuthSession) => Promise<void>) => Promise<Result>,
): Promise<Result> => changeInTurn(async () => change(await getSessionRaw(), writeSession));

/** Lays the changed fields over the stored session; null when another account, or nobody, is signed in. */
export const updateStoredSession = (accountKey: string, change: Partial<AuthSession>): Promise<AuthSession | null> =>
  changeStoredSession(async (stored, save) => {
    if (!stored || sessionAccountKey(stored) !== toAccountKey(accountKey)) return null;
    const updated = { ...stored, ...change };
    await save(updated);
    return updated;
  });

async function writeSession(session: AuthSession): Promise<void> {
  authSessionTracker.recordSessionSave(sessionAccountKey(session));
  const text = JSON.stringify(session);
  const savedAt = String(Date.now());
  try {
    await secureStore.keepItems([
      [SESSION_KEY, text],
      [DEVICE_ID_KEY, session.deviceId],
      [LAST_AUTH_KEY, savedAt],
    ]);
    unsavedSession = null;
  } catch {
    unsavedSession = { text, savedAt };
    // What still lies there belongs to an older session.
    await deleteSecure(SESSION_KEY);
  }
  await keyValueStore.multiSet([
    [DEVICE_ID_KEY, session.deviceId],
    [LAST_AUTH_KEY, savedAt],
  ]);
  await keyValueStore.removeItem(SESSION_KEY).catch(() => {});
  const earlierKeys = [...NAMESPACED_SESSION_KEYS, ...NAMESPACED_LAST_AUTH_KEYS];
  await Promise.all(earlierKeys.map((key) => secureStore.deleteItem(key).catch(() => {})));
  await keyValueStore.multiRemove(earlierKeys);
}

/**
 * An entry that can't be deleted is emptied, so that nobody is signed in again by it. False when the disk refuses that,
 * too: the store then reads as if the entry were gone, and has it back at the next start.
 */
const deleteSecure = (key: string): Promise<boolean> =>
  secureStore
    .deleteItem(key)
    .catch(() => secureStore.keepItems([[key, '']]))
    .then(
      () => true,
      () => false,
    );

/** Signs the phone out. No failing step keeps the later ones from running. False when it stays. */
export async function clearSession(farewell?: Farewell): Promise<boolean> {
  authSessionTracker.invalidate();
  try {
    const isGone = await changeInTurn(() => deleteSession(farewell));
    for (const listener of clearListeners) {
      try {
        await listener();
      } catch (error) {
        console.warn('[auth] not everything of the session was forgotten', error);
      }
    }
    return isGone;
  } finally {
    // Whoever read the session meanwhile recorded its account again.
    authSessionTracker.invalidate();
  }
}

async function deleteSession(farewell: Farewell | undefined): Promise<boolean> {
  const stored = farewell && (await getSessionRaw());
  authSessionTracker.invalidate();
  if (stored) await farewell(stored).catch((error: unknown) => console.warn('[auth] the farewell failed', error));
  unsavedSession = null;
  const deleted = await Promise.all([...SESSION_KEYS, ...LAST_AUTH_KEYS, OLDEST_SESSION_KEY].map(deleteSecure));
  await keyValueStore
    .multiRemove([...SESSION_KEYS, ...LAST_AUTH_KEYS])
    .catch((error: unknown) => console.warn('[auth] an earlier session entry stays', error));
  const left = await Promise.all([readSecure(SESSION_KEY), readPlain(SESSION_KEY)]);
  return deleted.every(Boolean) && !left.some(Boolean);
}

export async function getLastAuthTimestamp(): Promise<number | null> {
  const text =
    unsavedSession?.savedAt ??
    (await firstValue(LAST_AUTH_KEYS, readSecure)) ??
    (await firstValue(LAST_AUTH_KEYS, readPlain));
  const time = text === null ? Number.NaN : Number(text);
  return Number.isFinite(time) ? time : null;
}

export async function isSessionExpired(): Promise<boolean> {
  const lastAuthAt = await getLastAuthTimestamp();
  return lastAuthAt !== null && Date.now() - lastAuthAt > SESSION_LAPSE_MS;
}

/** Whether the phone is online for certain: the start-up asks before it waits for the service. */
export async function isDeviceOnline(): Promise<boolean> {
  const network = await getNetworkState().catch(() => null);
  return network?.isInternetReachable === true;
}
