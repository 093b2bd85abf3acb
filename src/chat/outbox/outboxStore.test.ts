/*
 * Exercises the outbox store against the key-value store beneath it. One pair of helpers writes
 * and reads the raw entries directly, so a test can plant damaged or foreign data and compare what
 * the store reports with what is on the disk. Each test starts with an empty outbox and one
 * signed-in account; those about failing disks or account changes then disturb that state midway.
 */
import { keyValueStore } from '../../device/keyValueStore';
import { settle } from '../../device/scriptedSettle';
import { makeSession } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import type { OutboxItem } from '../conversation/chatTypes';
import {
  clearAllQueuedChatMessages,
  clearQueuedChatMessagesForMatch,
  listQueuedChatMatchIds,
  loadQueuedChatMessages,
  rekeyQueuedChatMessagesOwner,
  removeQueuedChatMessages,
  updateQueuedChatMessages,
} from './outboxStore';

const WEEK_MS = 604_800_000;

/**
 * The fresh updatedAt keeps an item from expiring. The shared createdAt leaves items level in
 * time, so they are expected in the order they were added.
 */
const item = (clientId: string, fields: Partial<OutboxItem> = {}): OutboxItem => ({
  localId: -1,
  clientId,
  body: clientId,
  createdAt: '2026-03-01T10:00:00Z',
  updatedAt: Date.now(),
  message_type: 'text',
  status: 'sending',
  ...fields,
});

const signIn = (name: string) => saveSession(makeSession(name));
/**
 * A string is written as it stands, which lets a test store broken JSON.
 */
const keep = (matchId: number | string, items: unknown) =>
  keyValueStore.setItem(`livoza_chat_outbox:${matchId}`, typeof items === 'string' ? items : JSON.stringify(items));
/**
 * A missing entry gives null, which differs from a stored empty list.
 */
const kept = async (matchId: number): Promise<OutboxItem[] | null> =>
  JSON.parse((await keyValueStore.getItem(`livoza_chat_outbox:${matchId}`)) ?? 'null');
const names = (items: readonly OutboxItem[] | null) => items?.map(({ clientId }) => clientId) ?? null;
const add = (matchId: number, ...items: OutboxItem[]) =>
  updateQueuedChatMessages(matchId, (queued) => [...queued, ...items]);

beforeEach(async () => {
  await clearAllQueuedChatMessages();
  await signIn('Rudo@x.example');
});

test('what is damaged or a week old leaves the outbox, the rest stays in order', async () => {
  // With its offset this is 11:00 UTC, an hour after the default 10:00, so it must come after
  // "early" although it is stored first.
  const late = item('late', { createdAt: '2026-03-01T12:00:00+01:00' });
  // One millisecond past the week.
  const old = item('old', { updatedAt: Date.now() - WEEK_MS - 1 });
  await keep(12, [late, null, { clientId: 'half' }, item(''), old, item('early')]);
  expect(names(await loadQueuedChatMessages(12))).toEqual(['early', 'late']);
  // Nothing was changed in between: loading alone wrote the cleaned list back.
  expect(names(await kept(12))).toEqual(['early', 'late']);
  await updateQueuedChatMessages(12, () => [old]);
  // When no item survives, the entry itself goes instead of staying as an empty list.
  expect(await kept(12)).toBeNull();
});

test('a damaged entry loads as empty and still takes new messages', async () => {
  await keep(12, '[{');
  expect(await loadQueuedChatMessages(12)).toEqual([]);
  await add(12, item('new'));
  expect(names(await loadQueuedChatMessages(12))).toEqual(['new']);
});

test('changes of one match follow each other, also after one that throws', async () => {
  // The error stays inside the store: if this promise rejected, the Promise.all below would fail
  // the test.
  const failing = updateQueuedChatMessages(12, () => {
    throw new Error('no');
  });
  await Promise.all([add(12, item('one')), failing, add(12, item('two')), add(13, item('other'))]);
  expect(names(await loadQueuedChatMessages(12))).toEqual(['one', 'two']);
  await clearQueuedChatMessagesForMatch(12);
  // Keys that are not positive whole numbers must not be listed as matches.
  for (const key of ['0', '-4', '2.5', 'x']) await keep(key, []);
  expect(await listQueuedChatMatchIds()).toEqual([13]);
});

test('a write that the disk refuses counts all the same, and is made 2 seconds later', async () => {
  await add(12, item('stored'));
  // Each write fails until mockRestore, while reads still work.
  const refused = jest.spyOn(keyValueStore, 'setItem').mockRejectedValue(new Error('The disk is full.'));
  await add(12, item('refused'));
  await add(13, item('alone'));
  expect(names(await loadQueuedChatMessages(12))).toEqual(['stored', 'refused']);
  // Match 13 has never reached the disk, so the listing must include changes that are still
  // waiting.
  expect(await listQueuedChatMatchIds()).toEqual([12, 13]);
  expect(names(await kept(12))).toEqual(['stored']);
  refused.mockRestore();
  await settle(2000);
  expect([names(await kept(12)), names(await kept(13))]).toEqual([['stored', 'refused'], ['alone']]);
});

test('a list that the disk does not give is not empty: changes wait for it', async () => {
  await add(12, item('stored'), item('removed'));
  const refused = jest.spyOn(keyValueStore, 'getItem').mockRejectedValue(new Error('The disk does not answer.'));
  // Giving an empty list here would pass off an unreadable queue as one with no messages.
  await expect(loadQueuedChatMessages(12)).rejects.toThrow();
  await add(12, item('late'));
  // Both changes resolve although the list can't be read; they are held until it can.
  await removeQueuedChatMessages(12, new Set(['removed']));
  refused.mockRestore();
  expect(names(await kept(12))).toEqual(['stored', 'removed']);
  await settle(2000);
  // The held changes were applied in turn to the stored list: "late" was added, "removed" was
  // taken out.
  expect(names(await kept(12))).toEqual(['stored', 'late']);
});

test('each account sees its own, and what nobody owns becomes its own with the next write', async () => {
  await keep(12, [
    item('nobody'),
    item('mine', { ownerKey: ' rudo@X.example ' }),
    item('theirs', { ownerKey: 'farai' }),
  ]);
  expect(names(await loadQueuedChatMessages(12))).toEqual(['nobody', 'mine']);
  // The second item names another owner, so the write must leave it out.
  await add(12, item('new'), item('slipped in', { ownerKey: 'farai' }));
  // "theirs" is gone from the disk as well, and "mine" keeps its spelling because only items
  // without an owner are stamped.
  expect((await kept(12))?.map(({ clientId, ownerKey }) => [clientId, ownerKey])).toEqual([
    ['nobody', 'rudo@x.example'],
    ['mine', ' rudo@X.example '],
    ['new', 'rudo@x.example'],
  ]);
});

test('a write that meets a sign-out or another account changes nothing', async () => {
  await add(12, item('mine'));
  // Not awaited, so that the account changes while the write is still under way.
  const late = add(12, item('late'));
  const switching = signIn('farai');
  await Promise.all([late, switching]);
  expect(names(await kept(12))).toEqual(['mine']);

  const beforeSignOut = add(12, item('private'));
  await clearSession();
  await clearAllQueuedChatMessages();
  // The write must not bring back the entry that was just cleared.
  await beforeSignOut;
  await add(12, item('signed out'));
  expect([await kept(12), await loadQueuedChatMessages(12)]).toEqual([null, []]);
});

test('a new email address keeps the queue, and leaves that of others alone', async () => {
  await keep(12, [item('mine', { ownerKey: 'Rudo@x.example' }), item('theirs', { ownerKey: 'farai' }), item('nobody')]);
  // A damaged entry of another match must not stop the move.
  await keep(13, '[{');
  // An empty new owner moves nothing; otherwise the next call would find no items under the old
  // address.
  await rekeyQueuedChatMessagesOwner('rudo@x.example', '');
  await rekeyQueuedChatMessagesOwner('rudo@x.example', ' New@x.example');
  // The new key is stored trimmed and in lower case, and the item of nobody stays without an
  // owner.
  expect((await kept(12))?.map(({ ownerKey }) => ownerKey)).toEqual(['new@x.example', 'farai', undefined]);
});
