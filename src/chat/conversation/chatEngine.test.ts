import { keyValueStore } from '../../device/keyValueStore';
import { restartApp, startPhoneWith } from '../../device/scriptedDatabase.web';
import { settle } from '../../device/scriptedSettle';
import { openDatabase } from '../../device/sqlite';
import { clearMatchesData, getMatchSummary, upsertMatchSummary } from '../../people/matchesStore';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { makeSession, makeToken, playService, reply } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { sendQueuedChatMessage } from '../outbox/messageSender';
import { flushOpenChat } from '../outbox/outboxFlush';
import { clearAllQueuedChatMessages, loadQueuedChatMessages, updateQueuedChatMessages } from '../outbox/outboxStore';
import { queueOwnMessage, showQueuedMessages } from '../outbox/ownMessages';
import {
  clearMessageCache,
  forgetChatConversation,
  ingestChatReactionEvent,
  ingestChatSocketEvent,
  prewarmChatMessageCache,
} from './chatEngine';
import type { OutboxItem } from './chatTypes';
import { getHeldMessages, isChatEnded } from './conversations';
import { deleteMessage, tellWaitingDeletions } from './messageDeletion';
import { clearAllMessages, hideMessage, loadMessages } from './messagesStore';
import { openChat, retryOwnMessage } from './openChat';
import { type LiveMessage, markChatMounted } from './openChats';
import { reactToMessage } from './ownReactions';
import { readOwnUserId } from './ownUserId';

const MATCH = 12;
const ME = 1;
const THEM = 2;

const signIn = (name = 'rudo', userId = ME) => saveSession(makeSession(name, makeToken(3600, String(userId))));

async function signOut(): Promise<void> {
  await clearSession();
  await clearAllQueuedChatMessages();
  clearAllMessages();
  clearMessageCache();
  clearMatchesData();
}

beforeEach(async () => {
  await startPhoneWith();
  await signOut();
  await signIn();
  await readOwnUserId();
});

afterEach(() => jest.restoreAllMocks());

const held = () => getHeldMessages(MATCH) ?? [];
const stored = () => loadMessages(MATCH);
const queued = async () => (await loadQueuedChatMessages(MATCH)).map(({ clientId }) => clientId);

const fromService = (id: number, fields: object = {}) => ({
  id,
  sender_id: THEM,
  client_id: null,
  body: `m${id}`,
  message_type: 'text',
  created_at: new Date(Date.UTC(2026, 2, 1) + id * 1000).toISOString(),
  ...fields,
});

const frame = (id: number, { sender_id: from, id: _id, ...fields }: ReturnType<typeof fromService>) => ({
  ...fields,
  type: from === ME ? 'message_sent' : 'message',
  match_id: MATCH,
  message_id: id,
  from,
});
const live = (id: number, fields: object = {}) => ingestChatSocketEvent(frame(id, fromService(id, fields)));

/** A service whose answers a test gives later, each call apart. */
function heldService() {
  const waiting: { method: string; answer: (response: Response) => void }[] = [];
  const asked = playService(({ method }) => new Promise((answer) => waiting.push({ method, answer })));
  return {
    asked,
    async answer(method: string, status: number, body: unknown): Promise<void> {
      for (let tries = 0; !waiting.some((call) => call.method === method); tries += 1) {
        if (tries > 100) throw new Error(`No ${method} was asked`);
        await settle();
      }
      const [call] = waiting.splice(
        waiting.findIndex((candidate) => candidate.method === method),
        1,
      );
      call?.answer(reply(status, body));
      await settle();
    },
  };
}

async function queue(body = 'Mhoro'): Promise<OutboxItem> {
  const item = await queueOwnMessage(MATCH, { body });
  if (!item) throw new Error('Nothing was queued');
  return item;
}

describe('an own message has four copies and ends as one', () => {
  const orders = [
    ['reply', 'echo', 'page'],
    ['reply', 'page', 'echo'],
    ['echo', 'reply', 'page'],
    ['echo', 'page', 'reply'],
    ['page', 'reply', 'echo'],
    ['page', 'echo', 'reply'],
  ] as const;

  test.each(orders)('%s, %s, %s', async (...order) => {
    const service = heldService();
    const item = await queue();
    const sending = sendQueuedChatMessage(MATCH, item);
    const warming = prewarmChatMessageCache(MATCH);
    const copy = fromService(501, { sender_id: ME, client_id: item.clientId, body: 'Mhoro' });
    const bring = {
      reply: () => service.answer('POST', 200, copy),
      echo: async () => live(501, copy),
      page: () => service.answer('GET', 200, [copy]),
    };
    expect(held()).toEqual([expect.objectContaining({ id: item.localId, pending: true, queued: true })]);
    for (const name of order) {
      await bring[name]();
      expect(held()).toEqual([expect.objectContaining({ id: 501, sender: 'me', pending: false, queued: false })]);
    }
    await Promise.all([sending, warming]);
    expect(await queued()).toEqual([]);
    expect(getMatchSummary(MATCH)).toMatchObject({
      last_message: 'Mhoro',
      last_message_at: copy.created_at,
      unread: 0,
    });
    await restartApp();
    expect(stored()).toEqual([expect.objectContaining({ id: 501, client_id: item.clientId, pending: false })]);
  });

  test('the answer is lost but the echo comes: it counts as sent, and nothing is sent again', async () => {
    const service = heldService();
    const item = await queue();
    const sending = sendQueuedChatMessage(MATCH, item);
    live(501, { sender_id: ME, client_id: item.clientId });
    await service.answer('POST', 502, {});
    expect(await sending).toBe('sent');
    expect(held()).toEqual([expect.objectContaining({ id: 501, failed: false })]);
    expect(await queued()).toEqual([]);
    expect(await sendQueuedChatMessage(MATCH, item)).toBe('sent');
    expect(service.asked).toHaveLength(1);
    expect(getMatchSummary(MATCH)?.last_message_at).toBe(fromService(501).created_at);
  });
});

test('live frames are taken once, in any order, and damaged ones cost nothing', async () => {
  const seen: LiveMessage[] = [];
  const close = markChatMounted(MATCH, (message) => seen.push(message));
  expect([live(503), live(501), live(502), live(501)]).toEqual([true, true, true, true]);
  expect(seen.map(({ before, message }) => [message.id, before === message])).toEqual([
    [503, false],
    [501, false],
    [502, false],
    [501, true],
  ]);
  close();

  hideMessage(MATCH, 504);
  expect(live(504)).toBe(false);
  // An own message in the clothes of the other person's.
  expect(ingestChatSocketEvent({ ...frame(505, fromService(505)), from: String(ME) })).toBe(false);
  expect(ingestChatSocketEvent({ type: 'message', match_id: MATCH, message_id: 'x' })).toBe(false);
  expect(held().map(({ id }) => id)).toEqual([501, 502, 503]);
  await restartApp();
  expect(stored().map(({ id }) => id)).toEqual([501, 502, 503]);
});

test('reactions reach messages in memory and stay with them', async () => {
  const reactions = [{ emoji: '🔥', count: 1, mine: false }];
  const reaction = { type: 'message_reaction', match_id: String(MATCH), message_id: 501, reactions };
  expect(ingestChatReactionEvent(reaction)).toBe(false);
  live(501);
  expect(ingestChatReactionEvent({ ...reaction, reactions_changed_at: '2026-03-01T10:05' })).toBe(true);
  live(501, { read_at: '2026-03-01T10:06' });
  clearMessageCache();
  await restartApp();

  // The page brings one that nobody knew of, to a message that was stored without.
  playService(() => reply(200, [fromService(502, { reactions }), { id: 'damaged' }]));
  expect(await prewarmChatMessageCache(MATCH)).toBe(1);
  expect(held().map((message) => message.reactions)).toEqual([reactions, reactions]);
  expect(stored().map(({ reactions_json }) => reactions_json)).toEqual(Array(2).fill(JSON.stringify(reactions)));
});

test.each([
  { name: 'both arrive', answers: [200, 200], ends: '🔥', told: [null, null] },
  { name: 'the first fails', answers: [400, 200], ends: '🔥', told: [null, null] },
  { name: 'the second fails', answers: [200, 400], ends: '👀', told: [null, 'No'] },
  { name: 'both fail', answers: [400, 400], ends: '😂', told: [null, 'No'] },
])('of two quick reactions the last one that arrived stands: $name', async ({ answers, ends, told }) => {
  const mine = (emoji: string) => [{ emoji, count: 1, mine: true }];
  live(501);
  ingestChatReactionEvent({ type: 'message_reaction', match_id: MATCH, message_id: 501, reactions: mine('😂') });
  playService(async ({ body }, count) => {
    await settle();
    const status = answers[count - 1] ?? 200;
    return reply(status, status === 200 ? { reactions: mine(JSON.parse(String(body)).emoji) } : { detail: 'No' });
  });
  const first = reactToMessage(MATCH, 501, '👀');
  await settle();
  const second = reactToMessage(MATCH, 501, '🔥');
  expect(held()[0]?.reactions).toEqual(mine('🔥'));
  expect(await Promise.all([first, second])).toEqual(told);
  expect(held()[0]?.reactions).toEqual(mine(ends));
});

test('a reaction that the other one sees stays, though its answer got lost', async () => {
  const reactions = [{ emoji: '🔥', count: 1, mine: true }];
  live(501);
  playService(({ method }) => (method === 'GET' ? reply(200, fromService(501, { reactions })) : reply(502)));
  expect(await reactToMessage(MATCH, 501, '🔥')).toBeNull();
  expect(held()[0]?.reactions).toEqual(reactions);
});

test('a page that brings no news is neither drawn nor written again, also after a restart', async () => {
  const reactions = [{ emoji: '🔥', count: 1, mine: false }];
  const answer = { id: 501, sender_id: ME, body: 'm501' };
  playService(() =>
    reply(200, [
      fromService(501, { sender_id: ME, client_id: 'local-1', reactions: [] }),
      fromService(502, { reactions, reply_to_id: 501, reply_preview: answer }),
    ]),
  );
  await prewarmChatMessageCache(MATCH);
  clearMessageCache();
  await restartApp();
  const writes = jest.spyOn(openDatabase('livoza_messages.db'), 'runMany');
  await prewarmChatMessageCache(MATCH);
  const shown = held();
  await prewarmChatMessageCache(MATCH);
  expect(shown).toHaveLength(2);
  expect(held()).toBe(shown);
  expect(writes).not.toHaveBeenCalled();
});

describe('a conversation that ends', () => {
  test('takes everything along, and no late answer brings it back', async () => {
    const service = heldService();
    live(501);
    const item = await queue();
    const sending = sendQueuedChatMessage(MATCH, item);
    const warming = prewarmChatMessageCache(MATCH);
    await settle();
    forgetChatConversation(MATCH);
    await service.answer('POST', 200, fromService(502, { sender_id: ME, client_id: item.clientId }));
    await service.answer('GET', 200, [fromService(501)]);
    expect([await sending, await warming]).toEqual(['stale', 0]);
    expect(await queueOwnMessage(MATCH, { body: 'Hello?' })).toBeNull();
    expect([isChatEnded(MATCH), stored(), getMatchSummary(MATCH), await queued()]).toEqual([true, [], null, []]);
  });

  test('can begin anew, and what is still under way from before can neither fill nor end it', async () => {
    const service = heldService();
    const item = await queue();
    const sending = sendQueuedChatMessage(MATCH, item);
    forgetChatConversation(MATCH);
    emitMatchmakingEvent({ type: 'match_created', matchId: MATCH });
    const again = await queue('Again');
    await service.answer('POST', 404, { detail: 'Match not found' });
    expect(await sending).toBe('stale');
    expect(held().map(({ body }) => body)).toEqual(['Again']);
    expect(await queued()).toEqual([again.clientId]);
  });

  test('is noticed by a refused send, which tells the lists', async () => {
    playService(() => reply(403, { detail: 'User blocked.' }));
    expect(await sendQueuedChatMessage(MATCH, await queue())).toBe('ended');
    expect([isChatEnded(MATCH), getMatchSummary(MATCH)]).toEqual([true, null]);
  });

  test('begins anew with any live message, and with a page that the service still gives', async () => {
    forgetChatConversation(MATCH);
    expect([live(501), isChatEnded(MATCH)]).toEqual([true, false]);
    forgetChatConversation(MATCH);
    playService(() => reply(200, [fromService(502)]));
    expect([await prewarmChatMessageCache(MATCH), held().length]).toEqual([1, 1]);
  });
});

test('after a sign-out, nothing of the old account arrives at the next one', async () => {
  const service = heldService();
  const item = await queue('For you only');
  const sending = sendQueuedChatMessage(MATCH, item);
  const warming = prewarmChatMessageCache(MATCH);
  await settle();
  await signOut();
  expect(live(503)).toBe(false);
  await signIn('farai', 3);
  await service.answer('POST', 200, fromService(501, { sender_id: ME, client_id: item.clientId }));
  await service.answer('GET', 200, [fromService(502)]);
  expect([await sending, await warming.catch(() => 0)]).toEqual(['stale', 0]);
  expect([held(), stored(), getMatchSummary(MATCH), await queued()]).toEqual([[], [], null, []]);
});

test('the opened chat shows what waits, and offers a retry for what nothing stands behind', async () => {
  const lost = await queue('Lost');
  const kept = await queue('Kept');
  const refused = await queue('Refused');
  const items = await loadQueuedChatMessages(MATCH);
  const left = items.filter(({ clientId }) => clientId !== lost.clientId);
  const changed = left.map((item) => (item.clientId === refused.clientId ? { ...item, status: 'failed' } : item));
  await keyValueStore.setItem(`livoza_chat_outbox:${MATCH}`, JSON.stringify(changed));
  clearMessageCache();
  await restartApp();

  const opening = showQueuedMessages(MATCH);
  const late = queue('Written while the chat opens');
  await Promise.all([opening, late]);
  const flags = held().map(({ body, pending, failed, queued }) => ({ body, pending, failed, queued }));
  expect(flags).toEqual([
    { body: 'Lost', pending: false, failed: true, queued: false },
    { body: kept.body, pending: true, failed: false, queued: true },
    { body: 'Refused', pending: false, failed: true, queued: true },
    { body: 'Written while the chat opens', pending: true, failed: false, queued: true },
  ]);
});

test('what nothing stands behind offers its retry, however many newer messages there are', async () => {
  const lost = await queue('Lost');
  await clearAllQueuedChatMessages();
  for (let id = 600; id < 850; id += 1) live(id, { created_at: '2040-01-01T10:00:00Z' });
  clearMessageCache();
  await restartApp();

  const asked = playService(({ body }) => reply(200, fromService(900, { ...JSON.parse(String(body)), sender_id: ME })));
  const close = openChat(MATCH);
  await settle();
  expect(held()[0]).toMatchObject({ body: 'Lost', pending: false, failed: true, queued: false });
  expect(asked).toEqual([]);
  await retryOwnMessage(MATCH, lost.clientId);
  await flushOpenChat(MATCH);
  expect(held().filter(({ id }) => id < 0)).toEqual([]);
  expect(asked).toHaveLength(1);
  close();
});

test('a message that the disk refused twice is written 2 seconds later, by itself', async () => {
  const database = openDatabase('livoza_messages.db');
  const refusals = [
    jest.spyOn(database, 'runMany').mockImplementation(() => {
      throw new Error('The disk is full.');
    }),
    jest.spyOn(keyValueStore, 'setItem').mockRejectedValue(new Error('The disk is full.')),
  ];
  const { clientId } = await queue();
  for (const refusal of refusals) refusal.mockRestore();
  expect(stored()).toEqual([]);
  await settle(2000);
  expect(stored()).toEqual([expect.objectContaining({ client_id: clientId })]);
  expect(await keyValueStore.getItem(`livoza_chat_outbox:${MATCH}`)).toContain(clientId);
});

test('an answer to a message that is not sent yet quotes it by its later id', async () => {
  const quoted = await queue('First');
  const answer = await queueOwnMessage(MATCH, { body: 'Second', reply_to_id: quoted.localId });
  if (!answer) throw new Error('Nothing was queued');
  const asked = playService(({ body }, count) =>
    reply(200, fromService(500 + count, { ...JSON.parse(String(body)), sender_id: ME })),
  );
  await sendQueuedChatMessage(MATCH, quoted);
  await sendQueuedChatMessage(MATCH, answer);
  expect(asked.map(({ body }) => JSON.parse(String(body)).reply_to_id)).toEqual([undefined, 501]);
});

test.each([
  { clock: 'right', ahead: 0 },
  { clock: 'an hour ahead', ahead: 3_600_000 },
])('an answer stays the last word though its question is confirmed later; the clock is $clock', async ({ ahead }) => {
  const at = (seconds: number) => new Date(Date.now() - ahead + seconds * 1000).toISOString();
  const [asked, answered] = [at(1), at(9)];
  const service = heldService();
  const item = await queue('Shall we say 6?');
  const sending = sendQueuedChatMessage(MATCH, item);
  live(502, { body: 'No, 7 is better', created_at: answered });
  // Here the list has told of the answer already.
  if (!ahead) upsertMatchSummary({ match_id: MATCH, last_message: 'No, 7 is better', last_message_at: answered });
  await service.answer('POST', 200, fromService(501, { sender_id: ME, client_id: item.clientId, created_at: asked }));
  await sending;
  expect(getMatchSummary(MATCH)).toMatchObject({ last_message: 'No, 7 is better', last_message_at: answered });
});

test('an own message that reaches the service after another’s is the last word, though it was written before', async () => {
  const at = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();
  const [theirs, confirmed] = [at(5), at(9)];
  const service = heldService();
  const item = await queue('Shall we say 6?');
  const sending = sendQueuedChatMessage(MATCH, item);
  live(502, { body: 'Where are you?', created_at: theirs });
  upsertMatchSummary({ match_id: MATCH, last_message: 'Where are you?', last_message_at: theirs });
  const reply = { sender_id: ME, client_id: item.clientId, body: item.body, created_at: confirmed };
  await service.answer('POST', 200, fromService(503, reply));
  await sending;
  expect(getMatchSummary(MATCH)).toMatchObject({ last_message: 'Shall we say 6?', last_message_at: confirmed });
});

test('over a slow network the next message stays below the one before it, which arrives after it was written', async () => {
  const service = heldService();
  const first = await queue('Shall we say 6?');
  await queue('At the market');
  const sending = sendQueuedChatMessage(MATCH, first);
  const created_at = new Date(Date.now() + 5000).toISOString();
  await service.answer('POST', 200, fromService(501, { sender_id: ME, client_id: first.clientId, created_at }));
  await sending;
  expect(held().map(({ id }) => id > 0)).toEqual([true, false]);
  expect(getMatchSummary(MATCH)?.last_message).toBe('At the market');
});

test('a message deleted on its way is taken back when it arrives', async () => {
  const service = heldService();
  const item = await queue('Oh no');
  const sending = sendQueuedChatMessage(MATCH, item);
  await deleteMessage(MATCH, item.localId);
  expect([held(), stored(), await queued()]).toEqual([[], [], []]);
  const copy = fromService(501, { sender_id: ME, client_id: item.clientId });
  await service.answer('POST', 200, copy);
  await sending;
  live(501, copy);
  await settle();
  expect([held(), service.asked.map(({ method }) => method)]).toEqual([[], ['POST', 'DELETE']]);
});

test('what is deleted without network is told to the service later, once, also after a restart', async () => {
  live(501);
  live(502);
  playService(() => Promise.reject(new TypeError('Network request failed')));
  await deleteMessage(MATCH, 501);
  await deleteMessage(MATCH, 502);
  await restartApp();
  // The list was asked for before the service hears of it.
  const { body, created_at } = fromService(502);
  upsertMatchSummary({ match_id: MATCH, last_message: body, last_message_at: created_at });
  // Another phone was faster with the first one.
  const asked = playService((_, count) => (count === 1 ? reply(404, { detail: 'Message not found' }) : reply(200)));
  await Promise.all([tellWaitingDeletions(), tellWaitingDeletions()]);
  expect(asked.map(({ method, path }) => `${method} ${path}`)).toEqual([
    `DELETE /messages/${MATCH}/501`,
    `DELETE /messages/${MATCH}/502`,
  ]);
  expect(getMatchSummary(MATCH)?.last_message).toBe('');
});

test.each([
  { name: 'its upload lapsed', status: 400, detail: 'Image upload session EXPIRED', left: 'uploading 1', cancels: 1 },
  {
    name: 'the file is still on its way',
    status: 409,
    detail: 'Not found in storage yet',
    left: 'sending 7 1',
    cancels: 0,
  },
  {
    name: 'the file never came',
    status: 409,
    detail: 'Not found in storage yet',
    retry_count: 1,
    left: 'uploading 2',
    cancels: 1,
  },
  {
    name: 'its upload is lost every time',
    status: 400,
    detail: 'Image upload session expired',
    lost_uploads: 3,
    left: 'failed',
    cancels: 1,
  },
  { name: 'refused', status: 400, detail: 'No such pictures here', left: 'failed 7', cancels: 1 },
])(
  'an uploaded photo that an open chat can’t send: $name',
  async ({ status, detail, retry_count, lost_uploads, left, cancels }) => {
    const photo = await queueOwnMessage(MATCH, { body: 'file:///photo.jpg', message_type: 'image' });
    if (!photo) throw new Error('Nothing was queued');
    const uploaded: OutboxItem = {
      ...photo,
      status: 'sending',
      upload_id: 7,
      upload_url: 'https://up.example',
      retry_count,
      lost_uploads,
    };
    await updateQueuedChatMessages(MATCH, () => [uploaded]);
    const close = markChatMounted(MATCH);
    const asked = playService(({ method }) => (method === 'POST' ? reply(status, { detail }) : reply(200)));
    await sendQueuedChatMessage(MATCH, uploaded);
    await settle();
    close();
    const [item] = await loadQueuedChatMessages(MATCH);
    expect([item?.status, item?.upload_id, item?.retry_count].filter(Boolean).join(' ')).toBe(left);
    expect(asked.filter(({ method }) => method === 'DELETE')).toHaveLength(cancels);
    expect(held()).toEqual([
      expect.objectContaining({
        body: 'file:///photo.jpg',
        pending: false,
        failed: item?.status === 'failed',
        queued: true,
      }),
    ]);
  },
);

test('on a phone that is an hour ahead, a refused message stands above what comes after it', async () => {
  const serviceNow = Date.now() - 3_600_000;
  playService(() => reply(422, {}, { Date: new Date(serviceNow).toUTCString() }));
  await prewarmChatMessageCache(MATCH).catch(() => {});
  await sendQueuedChatMessage(MATCH, await queue('Shall we say 6?'));
  live(501, { created_at: new Date(serviceNow + 60_000).toISOString() });
  expect(held()).toMatchObject([{ body: 'Shall we say 6?', failed: true }, { id: 501 }]);
});
