import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from '../services/authScope';
import { allTurnsEnded, inTurn } from '../services/inTurn';
import { isJsonRecord } from '../services/session';
import type { OutboxItem } from './chatTypes';
import { toTs } from './messageRules';
import { filterOutboxForOwner, rekeyOutboxOwner, stampOutboxOwner } from './outboxOwner';

const KEY_PREFIX = 'livoza_chat_outbox:';
const EXPIRY_MS = 7 * 24 * 60 * 60 * 1000;

const keyOf = (matchId: number): string => `${KEY_PREFIX}${matchId}`;

/** Reads and writes of one outbox never interleave. */
const inTurnOf = <Result>(matchId: number, task: () => Promise<Result>): Promise<Result> =>
  inTurn(keyOf(matchId), task);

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

async function readAll(matchId: number): Promise<OutboxItem[]> {
  const text = await keyValueStore.getItem(keyOf(matchId));
  const stored = parseJson(text);
  if (!Array.isArray(stored)) return [];
  const usable = usableInOrder(stored);
  if (usable.length < stored.length) await store(matchId, usable);
  return usable;
}

const store = (matchId: number, items: readonly OutboxItem[]): Promise<void> =>
  items.length > 0
    ? keyValueStore.setItem(keyOf(matchId), JSON.stringify(items))
    : keyValueStore.removeItem(keyOf(matchId));

/** The member's queued messages of a match, oldest first. */
export async function loadQueuedChatMessages(matchId: number): Promise<OutboxItem[]> {
  const items = await inTurnOf(matchId, () => readAll(matchId)).catch(() => []);
  return filterOutboxForOwner(items, getCurrentAuthSessionScope()?.accountKey ?? '');
}

/**
 * The only way to write an outbox: the change gets the list as it is stored at that moment, so that no caller's older
 * copy can undo another's work. A change that gives back the same list writes nothing.
 */
export async function updateQueuedChatMessages(
  matchId: number,
  change: (items: readonly OutboxItem[]) => readonly OutboxItem[],
): Promise<void> {
  const scope = getCurrentAuthSessionScope();
  if (!scope) return;
  await inTurnOf(matchId, async () => {
    const items = filterOutboxForOwner(await readAll(matchId), scope.accountKey);
    // Whoever signed in meanwhile has a list of their own.
    if (!isAuthSessionScopeCurrent(scope)) return;
    const changed = change(items);
    if (changed !== items) await store(matchId, stampOutboxOwner(usableInOrder(changed), scope.accountKey) ?? []);
  }).catch(() => {});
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
  return keys
    .filter((key) => key.startsWith(KEY_PREFIX))
    .map((key) => Number(key.slice(KEY_PREFIX.length)))
    .filter((matchId) => Number.isInteger(matchId) && matchId > 0);
}

export const clearQueuedChatMessagesForMatch = (matchId: number): Promise<void> =>
  inTurnOf(matchId, () => store(matchId, [])).catch(() => {});

export async function clearAllQueuedChatMessages(): Promise<void> {
  // A write that is under way would come back after the removal.
  await allTurnsEnded(KEY_PREFIX);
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
    await inTurnOf(matchId, async () => {
      const stored = parseJson(await keyValueStore.getItem(keyOf(matchId)));
      const items = Array.isArray(stored) ? stored.filter(isJsonRecord) : [];
      const moved = rekeyOutboxOwner(items as unknown as OutboxItem[], oldAccountKey, newAccountKey);
      if (moved) await store(matchId, moved);
    }).catch(() => {});
  }
}
