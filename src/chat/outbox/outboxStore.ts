import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { allTurnsEnded, inTurn } from '../../services/inTurn';
import { isJsonRecord } from '../../services/jsonRecord';
import { getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from '../../services/session/authScope';
import type { OutboxItem } from '../conversation/chatTypes';
import { toTs } from '../conversation/messageRules';
import { writeAgainSoon } from '../conversation/writeAgain';
import { filterOutboxForOwner, rekeyOutboxOwner, stampOutboxOwner } from './outboxOwner';

const KEY_PREFIX = 'livoza_chat_outbox:';
const EXPIRY_MS = 7 * 24 * 60 * 60 * 1000;

const keyOf = (matchId: number): string => `${KEY_PREFIX}${matchId}`;

/** Reads and writes of one outbox never interleave. */
const inTurnOf = <Result>(matchId: number, task: () => Promise<Result>): Promise<Result> =>
  inTurn(keyOf(matchId), task);

type Items = readonly OutboxItem[];
type Change = (items: Items) => Items;

/** The lists that the disk refused to take, by match id: they count in place of what is stored. */
const unsaved = new Map<number, Items>();
/** The changes that wait for a list that the disk refused to give, by match id. */
const waiting = new Map<number, Change[]>();

const saveSoon = writeAgainSoon(() => {
  for (const matchId of new Set([...unsaved.keys(), ...waiting.keys()])) {
    void inTurnOf(matchId, () => takeTurn(matchId)).catch(() => {});
  }
});

function isUsable(value: unknown): value is OutboxItem {
  if (!isJsonRecord(value)) return false;
  const { localId, clientId, body, createdAt, updatedAt } = value;
  return (
    typeof localId === 'number' &&
    typeof clientId === 'string' &&
    clientId !== '' &&
    typeof body === 'string' &&
    Boolean(createdAt) &&
    typeof updatedAt === 'number' &&
    Date.now() - updatedAt <= EXPIRY_MS
  );
}

const usableInOrder = (items: readonly unknown[]): OutboxItem[] =>
  items.filter(isUsable).sort((one, other) => toTs(one.createdAt) - toTs(other.createdAt));

/** Brings the list up to date with every change that waits, and gives it. Rejects when the disk can't be read. */
async function takeTurn(matchId: number): Promise<Items> {
  let stored: readonly unknown[];
  try {
    stored = unsaved.get(matchId) ?? (await readStored(matchId));
  } catch (error) {
    if (waiting.has(matchId)) saveSoon();
    throw error;
  }
  const usable = usableInOrder(stored);
  const changed = (waiting.get(matchId) ?? []).reduce<Items>(applied, usable);
  waiting.delete(matchId);
  if (changed !== usable || usable.length < stored.length || unsaved.has(matchId)) await save(matchId, changed);
  return changed;
}

async function readStored(matchId: number): Promise<readonly unknown[]> {
  const stored = parseJson(await keyValueStore.getItem(keyOf(matchId)));
  return Array.isArray(stored) ? stored : [];
}

function applied(items: Items, change: Change): Items {
  try {
    return change(items);
  } catch {
    return items;
  }
}

async function save(matchId: number, items: Items): Promise<void> {
  try {
    if (items.length > 0) await keyValueStore.setItem(keyOf(matchId), JSON.stringify(items));
    else await keyValueStore.removeItem(keyOf(matchId));
    unsaved.delete(matchId);
  } catch {
    unsaved.set(matchId, items);
    saveSoon();
  }
}

/** Resolves when the change is made, be it only in memory because the disk refused. */
const changeAll = (matchId: number, change: Change): Promise<void> =>
  inTurnOf(matchId, async () => {
    waiting.set(matchId, [...(waiting.get(matchId) ?? []), change]);
    await takeTurn(matchId);
  }).catch(() => {});

/** The member's queued messages of a match, oldest first. Rejects when the disk can't be read: that is no empty list. */
export async function loadQueuedChatMessages(matchId: number): Promise<OutboxItem[]> {
  const items = await inTurnOf(matchId, () => takeTurn(matchId));
  return filterOutboxForOwner(items, getCurrentAuthSessionScope()?.accountKey ?? '');
}

/**
 * The only way to write an outbox: the change gets the list as it is at that moment, so that no caller's older copy can
 * undo another's work. A change that gives back the same list writes nothing.
 */
export async function updateQueuedChatMessages(matchId: number, change: Change): Promise<void> {
  const scope = getCurrentAuthSessionScope();
  if (!scope) return;
  await changeAll(matchId, (items) => {
    // Whoever signed in meanwhile has a list of their own.
    if (!isAuthSessionScopeCurrent(scope)) return items;
    const own = filterOutboxForOwner(items, scope.accountKey);
    const changed = change(own);
    return changed === own ? items : (stampOutboxOwner(usableInOrder(changed), scope.accountKey) ?? []);
  });
}

export const changeQueuedChatMessage = (
  matchId: number,
  clientId: string,
  change: (item: OutboxItem) => OutboxItem,
): Promise<void> =>
  updateQueuedChatMessages(matchId, (items) => items.map((item) => (item.clientId === clientId ? change(item) : item)));

export const removeQueuedChatMessages = (matchId: number, clientIds: ReadonlySet<string>): Promise<void> =>
  updateQueuedChatMessages(matchId, (items) => {
    const left = items.filter(({ clientId }) => !clientIds.has(clientId));
    return left.length < items.length ? left : items;
  });

/** Every match with an outbox, whoever owns it. */
export async function listQueuedChatMatchIds(): Promise<number[]> {
  const keys = await keyValueStore.getAllKeys().catch(() => []);
  const stored = keys
    .filter((key) => key.startsWith(KEY_PREFIX))
    .map((key) => Number(key.slice(KEY_PREFIX.length)))
    .filter((matchId) => Number.isInteger(matchId) && matchId > 0);
  return [...new Set([...stored, ...unsaved.keys(), ...waiting.keys()])];
}

export const clearQueuedChatMessagesForMatch = (matchId: number): Promise<void> =>
  inTurnOf(matchId, () => {
    waiting.delete(matchId);
    return save(matchId, []);
  });

export async function clearAllQueuedChatMessages(): Promise<void> {
  // A write that is under way would come back after the removal.
  await allTurnsEnded(KEY_PREFIX);
  unsaved.clear();
  waiting.clear();
  try {
    const keys = await keyValueStore.getAllKeys();
    await keyValueStore.multiRemove(keys.filter((key) => key.startsWith(KEY_PREFIX)));
  } catch {
    // The next account sees none of them: each item names its owner.
  }
}

/** A change of the email address changes the account key; what was queued under the old one stays the member's. */
export async function rekeyQueuedChatMessagesOwner(oldAccountKey: string, newAccountKey: string): Promise<void> {
  for (const matchId of await listQueuedChatMatchIds()) {
    await changeAll(matchId, (items) => rekeyOutboxOwner(items, oldAccountKey, newAccountKey) ?? items);
  }
}
