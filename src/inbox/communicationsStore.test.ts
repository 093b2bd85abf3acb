import { restartApp, startPhoneWith } from '../device/scriptedDatabase.web';
import type { CommunicationMessage, CommunicationThreadDetail } from '../services/api/inboxApi';
import {
  clearCommunicationData,
  hasCommunicationThreadsSnapshot,
  loadCommunicationThread,
  loadCommunicationThreads,
  markCommunicationThreadReadLocally,
  replaceCommunicationThreads,
  saveCommunicationThread,
} from './communicationsStore';

const OWNER = 'rudo@example.com';

const message = (id: number, created_at: string | null): CommunicationMessage => ({
  id,
  thread_id: 0,
  sender_type: 'user',
  sender_user_id: 1,
  sender_name: null,
  body: 'Hello',
  attachment_url: null,
  attachment_mime_type: null,
  created_at,
});

const thread = (id: number, changes: Partial<CommunicationThreadDetail> = {}): CommunicationThreadDetail => ({
  id,
  subject: 'Help',
  category: 'support',
  status: 'open',
  user_reply_enabled: true,
  user_unread_count: 2,
  admin_unread_count: 0,
  last_message_preview: null,
  last_message_at: '2026-03-01T10:00:00Z',
  created_at: '2026-01-01T10:00:00Z',
  messages: [message(2, 'b'), message(3, 'a'), message(1, 'b'), message(9, null)],
  actions: [{ label: 'Open' }],
  ...changes,
});

const listedIds = (owner = OWNER) => loadCommunicationThreads(owner).map(({ id }) => id);

beforeEach(() => startPhoneWith());

test('an empty list that was stored differs from one that never was, for each account', async () => {
  expect(hasCommunicationThreadsSnapshot(OWNER)).toBe(false);
  replaceCommunicationThreads(' Rudo@Example.com', []);
  replaceCommunicationThreads('  ', [thread(1)]);
  await restartApp();
  expect([hasCommunicationThreadsSnapshot(OWNER), listedIds()]).toEqual([true, []]);
  expect([hasCommunicationThreadsSnapshot('tendai'), hasCommunicationThreadsSnapshot(' ')]).toEqual([false, false]);
});

test('a thread comes back with its messages in order and without its actions', () => {
  saveCommunicationThread(OWNER, thread(4));
  const { actions, ...kept } = thread(4);
  const messages = [message(9, null), message(3, 'a'), message(1, 'b'), message(2, 'b')];
  expect(loadCommunicationThread(OWNER, 4)).toStrictEqual({
    ...kept,
    messages: messages.map((entry) => ({ ...entry, thread_id: 4 })),
  });
  saveCommunicationThread(OWNER, thread(4, { messages: [message(1, 'b')] }));
  markCommunicationThreadReadLocally(OWNER, 4);
  expect(loadCommunicationThread(OWNER, 4)).toMatchObject({ user_unread_count: 0, messages: [{ id: 1 }] });
  expect([loadCommunicationThread('tendai', 4), loadCommunicationThread(OWNER, Number.NaN)]).toEqual([null, null]);
});

test('messages live as long as their thread is listed; a list that can not be stored changes nothing', () => {
  for (const id of [1, 2, 3]) saveCommunicationThread(OWNER, thread(id));
  saveCommunicationThread('tendai', thread(3));
  const undated = thread(7, { last_message_at: null, created_at: '2026-04-01T10:00:00Z' });
  replaceCommunicationThreads(OWNER, [thread(1), thread(2), undated]);
  expect(listedIds()).toEqual([7, 2, 1]);

  const { subject, ...unusable } = thread(8);
  expect(() => replaceCommunicationThreads(OWNER, [thread(3), unusable as CommunicationThreadDetail])).toThrow();
  expect(listedIds()).toEqual([7, 2, 1]);

  replaceCommunicationThreads(OWNER, [thread(2), thread(3)]);
  expect(loadCommunicationThread(OWNER, 2)?.messages).toHaveLength(4);
  expect(loadCommunicationThread(OWNER, 3)?.messages).toEqual([]);
  expect(loadCommunicationThread('tendai', 3)?.messages).toHaveLength(4);
  clearCommunicationData();
  expect([listedIds(), listedIds('tendai'), hasCommunicationThreadsSnapshot(OWNER)]).toEqual([[], [], false]);
});

test('a file from before photos keeps its messages', async () => {
  await startPhoneWith({
    'livoza_communications.db': `
      CREATE TABLE communication_messages (owner_key TEXT NOT NULL, thread_id INTEGER NOT NULL, id INTEGER NOT NULL,
        sender_type TEXT NOT NULL DEFAULT '', sender_user_id INTEGER, sender_name TEXT, body TEXT NOT NULL DEFAULT '',
        created_at TEXT, PRIMARY KEY (owner_key, thread_id, id));
      CREATE TABLE communication_threads (owner_key TEXT NOT NULL, id INTEGER NOT NULL, subject TEXT NOT NULL DEFAULT '',
        category TEXT NOT NULL DEFAULT '', status TEXT NOT NULL DEFAULT '', user_reply_enabled INTEGER NOT NULL DEFAULT 0,
        user_unread_count INTEGER NOT NULL DEFAULT 0, admin_unread_count INTEGER NOT NULL DEFAULT 0,
        last_message_preview TEXT, last_message_at TEXT, created_at TEXT, PRIMARY KEY (owner_key, id));
      INSERT INTO communication_threads (owner_key, id) VALUES ('${OWNER}', 4);
      INSERT INTO communication_messages (owner_key, thread_id, id, body) VALUES ('${OWNER}', 4, 1, 'Hello');
    `,
  });
  expect(loadCommunicationThread(OWNER, 4)?.messages).toMatchObject([{ body: 'Hello', attachment_url: null }]);
});
