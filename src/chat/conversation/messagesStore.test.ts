import { restartApp, startPhoneWith } from '../../device/scriptedDatabase.web';
import { openDatabase } from '../../device/sqlite';
import { displayToLocal, localToDisplay } from './messageRows';
import {
  clearMatchMessages,
  getHiddenMessageIds,
  getWithdrawnClientIds,
  hideMessage,
  loadMessages,
  removeMessage,
  saveMessages,
  withdrawMessage,
} from './messagesStore';

const row = (id: number, fields: object = {}) =>
  displayToLocal(1, {
    id,
    sender: 'me',
    body: `m${id}`,
    message_type: 'text',
    media_width: null,
    media_height: null,
    delivered_at: null,
    read_at: null,
    created_at: `2026-03-01T10:00:00.${String(Math.abs(id)).padStart(3, '0')}Z`,
    ...fields,
  });
const storedIds = (...page: [limit?: number, beforeId?: number]) => loadMessages(1, ...page).map(({ id }) => id);

beforeEach(() => startPhoneWith());

test('rows come back after a restart as they were, oldest first and page by page', async () => {
  const full = row(7, {
    client_id: 'c',
    reactions: [{ emoji: '🔥', count: 1, mine: true }],
    reply_preview: { id: 3, sender_id: 2, body: "It's on" },
    pending: true,
  });
  saveMessages(1, [full, ...[5, 6, 8, 9].map((id) => row(id))]);
  saveMessages(2, [row(7, { body: 'elsewhere' })]);
  await restartApp();
  expect(storedIds()).toEqual([5, 6, 7, 8, 9]);
  expect(storedIds(2)).toEqual([8, 9]);
  expect(storedIds(2, 8)).toEqual([6, 7]);
  expect(loadMessages(1)[2]).toEqual(full);
});

test.each([
  { name: 'unsent first', ids: [-5, 501] },
  { name: 'a late write of the unsent copy', ids: [501, -5] },
])('of one own message only the confirmed row stays: $name', ({ ids }) => {
  saveMessages(1, [row(502, { sender: 'them', client_id: 'c' })]);
  for (const id of ids) saveMessages(1, [row(id, { client_id: 'c' })]);
  expect(storedIds()).toEqual([501, 502]);
});

test('a hidden message stays away, also when the service sends it again; an unsent one can only be removed', async () => {
  saveMessages(1, [row(-5), row(6), row(7)]);
  for (const id of [-5, 6, 6]) hideMessage(1, id);
  saveMessages(1, [row(6)]);
  expect(storedIds()).toEqual([-5, 7]);
  removeMessage(1, -5);
  expect(storedIds()).toEqual([7]);
  hideMessage(2, 6);
  for (const matchId of [1, 2]) withdrawMessage(matchId, 'c');
  await restartApp();
  clearMatchMessages(1);
  expect([storedIds(), getHiddenMessageIds(1).size, getHiddenMessageIds(2).size]).toEqual([[], 0, 1]);
  expect([1, 2].map((matchId) => getWithdrawnClientIds(matchId).size)).toEqual([0, 1]);
});

test('a failing write leaves everything as it was', () => {
  saveMessages(1, [row(6)]);
  expect(() => saveMessages(1, [row(7), row(8, { sender: 'nobody' })])).toThrow();
  expect(storedIds()).toEqual([6]);
});

test('a file from before reactions and picture sizes opens, and a damaged quote costs only the quote', async () => {
  await startPhoneWith({
    'livoza_messages.db': `
      CREATE TABLE messages (id INTEGER NOT NULL, match_id INTEGER NOT NULL, client_id TEXT, sender TEXT NOT NULL,
        body TEXT NOT NULL DEFAULT '', message_type TEXT NOT NULL DEFAULT 'text', reply_to_id INTEGER,
        reply_preview_json TEXT, delivered_at TEXT, read_at TEXT, created_at TEXT, pending INTEGER NOT NULL DEFAULT 0,
        failed INTEGER NOT NULL DEFAULT 0, queued INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (match_id, id));
      INSERT INTO messages (id, match_id, sender, body, reply_preview_json) VALUES (6, 1, 'them', 'Old', '{"id":');`,
  });
  expect(loadMessages(1).map(localToDisplay)).toEqual([
    expect.objectContaining({ id: 6, body: 'Old', reply_preview: null, reactions: null, media_width: null }),
  ]);
});

test('pages are read, and unsent copies found, by the index that fits', () => {
  const database = openDatabase('livoza_messages.db');
  const reads = jest.spyOn(database, 'all');
  const writes = jest.spyOn(database, 'runMany');
  saveMessages(1, [row(6)]);
  loadMessages(1);
  loadMessages(1, 200, 501);
  const statements = [...reads.mock.calls, ...writes.mock.calls].map(([statement]) => statement);
  jest.restoreAllMocks();
  const plans = statements.flatMap((statement) =>
    database.all<{ detail: string }>(`EXPLAIN QUERY PLAN ${statement}`).map(({ detail }) => detail),
  );
  const found = plans.filter((detail) => / messages /.test(detail)).map((detail) => detail.replace(/.* INDEX /, ''));
  expect(found).toEqual([
    'idx_messages_match_created (match_id=?)',
    'sqlite_autoindex_messages_1 (match_id=? AND id>? AND id<?)',
    'idx_messages_match_client_id (match_id=? AND client_id=?)',
    'idx_messages_match_client_id (match_id=? AND client_id=?)',
  ]);
});
