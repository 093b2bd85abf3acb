import { clearMessageCache, forgetChatConversation, ingestChatSocketEvent } from '../chat/conversation/chatEngine';
import { readChatMessages } from '../chat/conversation/conversations';
import { restartApp, startPhoneWith } from '../device/scriptedDatabase.web';
import { settle } from '../device/scriptedSettle';
import { openDatabase } from '../device/sqlite';
import { makeSession, playService, reply } from '../services/requests/scriptedService';
import { saveSession } from '../services/session/sessionStore';
import { fetchUnreadChats } from './unreadChats';

afterEach(() => jest.restoreAllMocks());

const at = (minute: number) => `2026-03-01T10:0${minute}:00Z`;

const refuse = () => {
  throw new Error('The disk is full');
};

test('an unread chat is fetched again only if it has news, also after the app was closed', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await startPhoneWith();
  await saveSession(makeSession('rudo'));
  const message = { sender_id: 2, body: 'Mhoro', created_at: at(2) };
  const failing = new Set(['13']);
  const asked = playService(({ path }) => reply(failing.has(path.slice(10, 12)) ? 400 : 200, [{ ...message, id: 1 }]));
  const restart = async () => {
    await restartApp();
    clearMessageCache();
  };
  /** Gives the chats that are asked for, of those with a last message at that minute. */
  const fetched = async (lastMinutes: Readonly<Record<string, number>>, unread = 1): Promise<string[]> => {
    asked.length = 0;
    const chats = Object.entries(lastMinutes).map(([id, last]) => ({ id: Number(id), last }));
    fetchUnreadChats(chats.map(({ id, last }) => ({ match_id: id, last_message_at: at(last), unread })));
    await settle();
    return asked.map(({ path }) => path.slice(10, 12));
  };
  jest.spyOn(openDatabase('livoza_messages.db'), 'transaction').mockImplementation(refuse);
  expect(await fetched({ 11: 1 })).toEqual(['11']);
  await restart();
  expect(await fetched({ 11: 1, 12: 1, 13: 1 })).toEqual(['11', '12', '13']);
  failing.clear();
  await restart();
  expect(await fetched({ 11: 1, 12: 2, 13: 1 })).toEqual(['12', '13']);
  expect(readChatMessages(11)).toMatchObject([{ body: 'Mhoro' }]);

  const takeLive = (id: number) =>
    ingestChatSocketEvent({ ...message, type: 'message', match_id: 11, message_id: id, from: 2, created_at: at(id) });
  takeLive(3);
  expect(await fetched({ 11: 3 }, 2)).toEqual([]);
  // Another one came before it while the app was closed.
  takeLive(5);
  expect(await fetched({ 11: 5 }, 4)).toEqual(['11']);

  // The two found each other again.
  forgetChatConversation(12);
  await restart();
  expect(await fetched({ 12: 2, 13: 1 })).toEqual(['12']);
});
