import { announce } from '../../device/accessibility';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { steerPhone } from '../../device/steering.web';
import { clearMatchesData, getMatchSummary, upsertMatchSummary } from '../../people/matchesStore';
import { emitMatchmakingEvent, type MatchmakingEvent, onMatchmakingEvent } from '../../services/matchmakingBus';
import {
  type AskedCall,
  makeSession,
  makeToken,
  playService,
  reply,
  silence,
} from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { addWsHandler, isWsReady } from '../../services/webSocket';
import type { WsEvent } from '../../services/webSocketRules';
import { queueOwnMessage } from '../outbox/ownMessages';
import { readOutMessages } from '../readOutMessages';
import { onChatActivity } from './chatActivity';
import { clearMessageCache, ingestChatSocketEvent, prewarmChatMessageCache } from './chatEngine';
import { createConversation, type OpenConversation } from './conversation';
import { tellWaitingReads } from './conversationReads';
import { getHeldMessages, isChatEnded } from './conversations';
import { displayToLocal } from './messageRows';
import { toDisplayMessage } from './messageRules';
import { clearAllMessages, hideMessage, listUntoldReads, saveMessages } from './messagesStore';

jest.mock('../../device/accessibility');
jest.mock('../../services/webSocket');

const MATCH = 12;
const ME = 1;
const THEM = 2;
const NOW = Date.UTC(2026, 2, 1, 10);

const message = (id: number, fields: object = {}) => ({
  id,
  sender_id: THEM,
  client_id: null,
  body: `m${id}`,
  message_type: 'text',
  media_width: null,
  media_height: null,
  reply_to_id: null,
  reply_preview: null,
  reactions: [],
  reactions_changed_at: null,
  delivered_at: null,
  read_at: new Date(NOW).toISOString(),
  created_at: new Date(NOW - 100_000_000 + id * 1000).toISOString(),
  ...fields,
});
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => message(from + index));
const store = (messages: readonly ReturnType<typeof message>[]) =>
  saveMessages(
    MATCH,
    messages.map((entry) => displayToLocal(MATCH, toDisplayMessage(entry, 'them'))),
  );

let service: ReturnType<typeof message>[] = [];
let answer: (call: AskedCall) => Response | Promise<Response> | null;
let asked: AskedCall[] = [];
let stops: (() => void)[] = [];
let events: MatchmakingEvent[] = [];

/** As the real one pages. */
function answerByBook({ path, method }: AskedCall): Response {
  if (method === 'PATCH') return reply(200);
  const url = new URL(path, 'https://service.example');
  const single = /\/messages\/\d+\/(\d+)$/.exec(url.pathname)?.[1];
  if (single) {
    const found = service.find(({ id }) => id === Number(single));
    return found ? reply(200, found) : reply(404, { detail: 'Message not found' });
  }
  const since = url.searchParams.get('since_id');
  const before = Number(url.searchParams.get('before_id') ?? Number.POSITIVE_INFINITY);
  if (since) return reply(200, service.filter(({ id }) => id > Number(since)).slice(0, 200));
  return reply(200, service.filter(({ id }) => id < before).slice(-200));
}

beforeEach(async () => {
  await startPhoneWith();
  await clearSession();
  clearAllMessages();
  clearMessageCache();
  clearMatchesData();
  await saveSession(makeSession('rudo', makeToken(3600 * 24 * 365 * 10, String(ME))));
  jest.useFakeTimers({ now: NOW });
  service = [];
  answer = () => null;
  jest.mocked(announce).mockClear();
  jest.mocked(isWsReady).mockReturnValue(true);
  asked = playService((call) => answer(call) ?? answerByBook(call));
  events = [];
  stops = [onMatchmakingEvent((event) => events.push(event))];
});

afterEach(() => {
  for (const stop of stops.reverse()) stop();
  steerPhone('appState', 'active');
  jest.useRealTimers();
  jest.restoreAllMocks();
});

const pass = (milliseconds = 50) => jest.advanceTimersByTimeAsync(milliseconds);
const heldIds = () => (getHeldMessages(MATCH) ?? []).map(({ id }) => id);
const fetches = () => asked.filter(({ method, path }) => method === 'GET' && path.startsWith('/messages/'));
const readMarks = () => asked.filter(({ method }) => method === 'PATCH').length;

function open(): OpenConversation {
  const conversation = createConversation(MATCH, { userId: THEM, name: 'Tendai' });
  stops.push(conversation.open());
  return conversation;
}

function focus(conversation: OpenConversation): () => void {
  const leave = conversation.focus();
  stops.push(leave);
  return leave;
}

/** As the live connection brings it: the shell first, then the open chat. */
function hear(frame: WsEvent): void {
  ingestChatSocketEvent(frame);
  for (const [handler] of jest.mocked(addWsHandler).mock.calls) handler(frame);
}
const hearMessage = (id: number) => {
  const { sender_id: from, ...fields } = message(id, { read_at: null });
  service.push(message(id, { read_at: null }));
  hear({ ...fields, type: 'message', match_id: MATCH, message_id: id, from });
};

test('saved messages are there before the service is asked; a slow answer of the last account changes nothing', async () => {
  store(range(1, 3));
  const conversation = open();
  expect([heldIds(), conversation.state.getState().hasLoaded, fetches().length]).toEqual([[1, 2, 3], true, 0]);

  let give = (_: Response) => {};
  answer = () => new Promise((resolve) => (give = resolve));
  focus(conversation);
  await pass();
  expect(fetches()).toHaveLength(1);
  await clearSession();
  clearAllMessages();
  clearMessageCache();
  give(reply(200, range(1, 9)));
  await pass();
  expect(getHeldMessages(MATCH)).toBeNull();
});

test('an announced message is asked for by its number, three more times, and then again only when the member wants it', async () => {
  store(range(1, 3));
  service = range(1, 3);
  const conversation = open();
  conversation.awaitMessage(9);
  const single = () => fetches().filter(({ path }) => path.endsWith('/9')).length;
  await pass();
  expect([single(), conversation.state.getState().problem]).toEqual([1, null]);
  await pass(1100);
  await pass(3100);
  await pass(7100);
  expect([single(), conversation.state.getState().problem]).toEqual([
    4,
    'That notified message hasn’t loaded yet. Tap to try again.',
  ]);
  focus(conversation);
  await pass(21_000);
  expect([single(), conversation.state.getState().problem]).toEqual([
    4,
    'That notified message hasn’t loaded yet. Tap to try again.',
  ]);
  service.push(message(9));
  conversation.tryAgain();
  await pass();
  expect([heldIds(), conversation.state.getState().problem]).toEqual([[1, 2, 3, 9], null]);
});

test('an announced message may come after others that are live, but over a network that swallows calls nobody waits for ever', async () => {
  store(range(1, 3));
  service = range(1, 3);
  const conversation = open();
  conversation.awaitMessage(9);
  focus(conversation);
  for (const id of [10, 11]) {
    hearMessage(id);
    await pass(500);
  }
  expect(conversation.state.getState().problem).toBeNull();
  answer = silence;
  await pass(300_000);
  expect(conversation.state.getState().problem).toBe('That notified message hasn’t loaded yet. Tap to try again.');
});

test('an announced message that came live is not called missing over a network that fails', async () => {
  store(range(1, 3));
  answer = () => reply(500);
  const conversation = open();
  conversation.awaitMessage(9);
  hearMessage(9);
  await pass(20_000);
  expect(conversation.state.getState().problem).toBe('Messages couldn’t refresh. Tap to try again.');
});

test('who tries again on an empty screen still waits for the announced message', async () => {
  answer = () => reply(500);
  const conversation = open();
  conversation.awaitMessage(9);
  await pass();
  answer = () => null;
  conversation.tryAgain();
  await pass();
  expect(fetches().at(-1)?.path).toBe(`/messages/${MATCH}/9`);
});

test('pictures are fetched ahead, but not the own stickers, which the panel has shown', async () => {
  const image = (id: number, sender_id: number, path: string) =>
    message(id, { sender_id, message_type: 'image', body: `https://media.example${path}` });
  service = [
    image(1, THEM, '/stickers/cats/lion.webp'),
    image(2, ME, '/chat/2.jpg'),
    image(3, ME, '/stickers/cats/owl.webp'),
  ];
  focus(open());
  await pass();
  const pictures = asked.filter(({ path }) => /(webp|jpg)$/.test(path)).map(({ path }) => path);
  expect(pictures).toEqual(['/chat/2.jpg', '/stickers/cats/lion.webp']);
});

test('an announced message that the member had hidden is no failure', async () => {
  store(range(1, 3));
  hideMessage(MATCH, 3);
  service = range(1, 2);
  const conversation = open();
  conversation.awaitMessage(3);
  await pass();
  expect([heldIds(), fetches().length, conversation.state.getState().problem]).toEqual([[1, 2], 1, null]);
});

test('a chat that was closed during a failing refresh asks no more', async () => {
  let fail = (_: Error) => {};
  answer = () => new Promise((_, reject) => (fail = reject));
  focus(open());
  await pass();
  for (const stop of stops.splice(1).reverse()) stop();
  fail(new TypeError('Network request failed'));
  answer = () => null;
  await pass(2000);
  const count = fetches().length;
  await pass(60_000);
  expect(fetches()).toHaveLength(count);
});

test('the network is back: what came meanwhile is fetched', async () => {
  const onLine = jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  focus(open());
  await pass();
  service = range(1, 3);
  onLine.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await pass();
  expect(heldIds()).toEqual([1, 2, 3]);
});

test.each([
  ['after others', 2],
  ['as the first answer', 0],
])('a screen reader says what arrives %s, but not what the chat opens with', async (_name, count) => {
  service = range(1, count);
  const conversation = open();
  stops.push(readOutMessages(MATCH, 'Tendai', conversation));
  focus(conversation);
  await pass();
  expect(announce).not.toHaveBeenCalled();
  hearMessage(3);
  expect(jest.mocked(announce).mock.calls).toEqual([['Tendai: m3']]);
});

test('what is asked for during a refresh follows it once', async () => {
  service = range(1, 3);
  let give = (_: Response) => {};
  answer = () => new Promise((resolve) => (give = resolve));
  focus(open());
  await pass();
  hear({ type: 'ws_open' });
  hear({ type: 'ws_open' });
  await pass();
  answer = () => null;
  give(reply(200, range(1, 2)));
  await pass();
  expect([heldIds(), fetches().length]).toEqual([[1, 2, 3], 2]);
});

test('the past comes from the phone first, also without network, and then from the service to its very beginning', async () => {
  service = range(1, 900);
  store(service.slice(400));
  const conversation = open();
  focus(conversation);
  await pass();
  expect(heldIds()[0]).toBe(701);
  answer = () => Promise.reject(new TypeError('Network request failed'));
  await Promise.all([conversation.loadOlder(), pass(60_000)]);
  expect([heldIds()[0], conversation.state.getState().olderPages]).toEqual([501, 'failed']);

  answer = () => null;
  expect((await Promise.all([conversation.loadBackTo(30), pass(5000)]))[0]).toBe(true);
  expect(heldIds()).toEqual(service.slice(heldIds()[0] === 1 ? 0 : (heldIds()[0] ?? 0) - 1).map(({ id }) => id));
  for (let page = 0; page < 5; page += 1) await Promise.all([conversation.loadOlder(), pass()]);
  expect([heldIds().length, conversation.state.getState().olderPages]).toEqual([900, 'none']);
});

test('after an older page has failed, only the reader or a refresh that went well asks again; stored rows still come', async () => {
  service = range(1, 900);
  store(service.slice(100));
  const conversation = open();
  const olderCalls = () => fetches().filter(({ path }) => path.includes('before_id')).length;
  answer = () => reply(400);
  for (let end = 0; end < 3; end += 1) await Promise.all([conversation.loadOlder(), pass()]);
  expect([olderCalls(), heldIds()[0]]).toEqual([1, 101]);

  conversation.retryOlder({ isWanted: true });
  await pass();
  expect(olderCalls()).toBe(2);

  answer = () => null;
  focus(conversation);
  await pass(1000);
  expect(heldIds()).toEqual(service.map(({ id }) => id));
});

test.each([
  { name: 'goes on further up', count: 300, olderPages: 'failed' },
  { name: 'is on the phone from its beginning', count: 3, olderPages: 'unconfirmed' },
])('without a network after a restart, the phone knows that a conversation $name', async ({ count, olderPages }) => {
  service = range(1, count);
  focus(open());
  await pass();
  for (const stop of stops.splice(1).reverse()) stop();
  clearMessageCache();
  answer = () => Promise.reject(new TypeError('Network request failed'));
  const conversation = open();
  focus(conversation);
  await Promise.all([conversation.loadOlder(), pass(60_000)]);
  expect(conversation.state.getState().olderPages).toBe(olderPages);
});

const isWhole = (ids: readonly number[]) => ids.every((id, place) => place === 0 || id === (ids[place - 1] ?? 0) + 1);

test('after more new messages than a page holds, none is missing: neither from the open chat nor on the way to a quote', async () => {
  service = range(1, 800);
  store(service.slice(0, 200));
  const conversation = open();
  focus(conversation);
  await pass(1000);
  expect(heldIds()).toEqual(service.map(({ id }) => id));
  expect(fetches()).toHaveLength(4);
});

test('a page that was fetched ahead doesn’t adjoin what is stored: the reader meets every message in its order, also after a restart', async () => {
  service = range(1, 800);
  store(service.slice(0, 200));
  await Promise.all([prewarmChatMessageCache(MATCH), pass()]);
  clearMessageCache();
  let give = () => {};
  const conversation = open();
  focus(conversation);
  await pass();
  answer = (call) => new Promise((resolve) => (give = () => resolve(answerByBook(call))));
  const older = conversation.loadOlder();
  await pass();
  expect([heldIds()[0], isWhole(heldIds())]).toEqual([601, true]);
  give();
  await Promise.all([older, pass()]);
  expect([heldIds()[0], isWhole(heldIds())]).toEqual([401, true]);

  // Without a network it is better to read on with a hole than not at all.
  answer = () => Promise.reject(new TypeError('Network request failed'));
  await Promise.all([conversation.loadOlder(), pass(60_000)]);
  expect(heldIds().slice(199, 201)).toEqual([200, 401]);
  answer = () => null;
  expect((await Promise.all([conversation.loadBackTo(30), pass()]))[0]).toBe(true);
  await pass(21_000);
  expect([heldIds()[0], isWhole(heldIds())]).toEqual([1, true]);
});

test.each([
  { name: 'none was missed: the newest page is enough', missed: 0, pages: 1 },
  { name: 'some were missed, and the newest page begins with one that came live', missed: 50, pages: 2 },
])('messages came live while the chat was closed, and $name', async ({ missed, pages }) => {
  service = range(1, 60 + missed);
  store(service.slice(0, 60));
  for (let count = 0; count < (missed ? 200 : 3); count += 1) hearMessage(service.length + 1);
  focus(open());
  await pass(1000);
  expect(heldIds()).toEqual(service.map(({ id }) => id));
  expect(fetches()).toHaveLength(pages);
});

test('messages that were missed under an open chat, which could not ask for them, are there at the next visit', async () => {
  service = range(1, 60);
  store(service);
  const leave = focus(open());
  await pass();
  answer = () => Promise.reject(new TypeError('Network request failed'));
  service = range(1, 110);
  hear({ type: 'ws_open' });
  hearMessage(111);
  await pass(1000);
  leave();
  for (const stop of stops.splice(1).reverse()) stop();
  while (service.length < 310) hearMessage(service.length + 1);
  answer = () => null;
  focus(open());
  await pass(1000);
  expect(heldIds()).toEqual(service.map(({ id }) => id));
});

test('a reaction to a message from long ago doesn’t bring it without its neighbours', async () => {
  service = range(1, 500);
  focus(open());
  await pass();
  answer = ({ path }) => (path.includes('since_id') ? reply(200, [message(7), message(501)]) : null);
  hearMessage(501);
  await pass(1000);
  expect([fetches().length, heldIds()[0], heldIds().at(-1)]).toEqual([2, 301, 501]);
});

test('what the member deleted on another phone is gone here as well; what was just written or waits to be sent stays', async () => {
  service = range(1, 6);
  store(service);
  const unsent = { ...toDisplayMessage(message(-5), 'me'), client_id: 'mine', queued: true };
  saveMessages(MATCH, [displayToLocal(MATCH, unsent)]);
  const conversation = open();
  let give = (_: Response) => {};
  answer = () => new Promise((resolve) => (give = resolve));
  focus(conversation);
  await pass();
  hearMessage(7);
  service = service.filter(({ id }) => ![1, 4, 6].includes(id));
  answer = () => null;
  give(reply(200, service.slice(0, -1)));
  await pass();
  const left = [-5, 2, 3, 5, 7];
  expect(heldIds()).toEqual(left);
  clearMessageCache();
  open();
  expect(heldIds()).toEqual(left);
});

test('the last message, deleted on another phone, is no longer the last word in the list', async () => {
  service = range(1, 6);
  store(service);
  const last = service.at(-1);
  upsertMatchSummary({ match_id: MATCH, last_message: last?.body, last_message_at: last?.created_at });
  service = range(1, 5);
  focus(open());
  await pass();
  expect(getMatchSummary(MATCH)?.last_message_at).toBe(service.at(-1)?.created_at);
});

test('a service that leaves out what was deleted after it has counted the page takes no other message along', async () => {
  service = range(1, 900);
  store(service.slice(500));
  const conversation = open();
  await Promise.all([conversation.loadOlder(), pass()]);
  const deleted = 850;
  answer = (call) => {
    if (call.path.includes('since_id') || call.method !== 'GET') return null;
    const before = Number(new URL(call.path, 'https://service.example').searchParams.get('before_id') ?? 1000);
    const page = service.filter(({ id }) => id < before).slice(-200);
    return reply(
      200,
      page.filter(({ id }) => id !== deleted),
    );
  };
  focus(conversation);
  await pass(1000);
  expect(heldIds()).toEqual(
    service.slice(service.length - heldIds().length - 1).flatMap(({ id }) => (id === deleted ? [] : [id])),
  );
  expect([heldIds()[0], fetches().length]).toEqual([501, 3]);
});

test('an empty answer is no proof that everything was deleted; a second one is', async () => {
  store(range(1, 6));
  answer = ({ path }) => (path.includes('before_id') ? reply(503) : reply(200, []));
  const leave = focus(open());
  await pass(1000);
  expect(heldIds()).toEqual([1, 2, 3, 4, 5, 6]);
  leave();
  answer = () => null;
  focus(open());
  await pass(20_000);
  expect(heldIds()).toEqual([]);
});

test('a page that comes after its chat was closed leaves no hole in the next one', async () => {
  service = range(1, 800);
  store(service.slice(200));
  const conversation = open();
  focus(conversation);
  await Promise.all([conversation.loadOlder(), pass()]);
  let give = () => {};
  answer = (call) => new Promise((resolve) => (give = () => resolve(answerByBook(call))));
  void conversation.loadOlder();
  await pass();
  for (const stop of stops.splice(1).reverse()) stop();
  give();
  answer = () => null;
  await pass();
  const again = open();
  focus(again);
  for (let page = 0; page < 4; page += 1) await Promise.all([again.loadOlder(), pass()]);
  expect(heldIds()).toEqual(service.map(({ id }) => id));
});

test('a message from long ago that a notification leads to comes with all that was written since', async () => {
  service = range(1, 800);
  store(service.slice(500));
  const conversation = open();
  conversation.awaitMessage(450);
  await pass(1000);
  expect(heldIds()).toContain(450);
  expect(isWhole(heldIds())).toBe(true);
});

test('who scrolls to the very beginning while new messages are still missing gets those, too', async () => {
  service = range(1, 900);
  store(service.slice(50, 200));
  const conversation = open();
  focus(conversation);
  await Promise.all([conversation.loadOlder(), pass(1000)]);
  expect(isWhole(heldIds())).toBe(true);
  await Promise.all([conversation.loadOlder(), pass(1000)]);
  expect(heldIds()).toEqual(service.map(({ id }) => id));
});

test('a conversation that fits on one page is asked for once, though its end is on the screen', async () => {
  service = range(1, 30);
  store(service);
  const conversation = open();
  focus(conversation);
  await Promise.all([conversation.loadOlder(), pass()]);
  expect([fetches().length, conversation.state.getState().olderPages]).toEqual([1, 'none']);
});

test('only who looks at a message has read it', async () => {
  upsertMatchSummary({ match_id: MATCH, user_id: THEM });
  let row = 0;
  const stopRow = onChatActivity(({ unread }) => {
    row = unread === 'one more' ? row + 1 : (unread ?? row);
  });
  const marks = () => [readMarks(), getMatchSummary(MATCH)?.unread, row];
  store(range(1, 1));
  service = range(1, 1);
  const conversation = open();
  hearMessage(2);
  await pass();
  expect(marks()).toEqual([0, 1, 1]);
  const leave = focus(conversation);
  await pass();
  expect(marks()).toEqual([1, 0, 0]);
  steerPhone('appState', 'inactive');
  hearMessage(3);
  // An answer from another phone says nothing of it here.
  ingestChatSocketEvent({ ...message(4), type: 'message_sent', match_id: MATCH, message_id: 4 });
  await pass(1000);
  expect(marks()).toEqual([1, 1, 1]);
  steerPhone('appState', 'active');
  await pass();
  expect(marks()).toEqual([2, 0, 0]);
  leave();
  hearMessage(5);
  await pass(1000);
  expect(marks()).toEqual([2, 1, 1]);
  stopRow();
});

const offline = () => Promise.reject(new TypeError('Network request failed'));
const unread = (id: number) => message(id, { read_at: null });

describe('a conversation is told as read only once the phone has all that this counts as read', () => {
  let heldWhenTold: number[][] = [];
  const online = ({ method }: AskedCall) => {
    if (method === 'PATCH') heldWhenTold.push(heldIds());
    return null;
  };

  beforeEach(() => {
    heldWhenTold = [];
    store(range(1, 1));
    service = range(1, 1);
    answer = online;
  });

  test('a live message may come before those that were written earlier', async () => {
    service.push(unread(2));
    answer = offline;
    focus(open());
    hearMessage(3);
    await pass(15_000);
    answer = online;
    hearMessage(4);
    await pass(1000);
    expect(heldWhenTold).toEqual([[1, 2, 3, 4]]);
  });

  test('a slow answer may tell how it was before the live connection began', async () => {
    let give = (_: Response) => {};
    answer = () => new Promise((resolve) => (give = resolve));
    focus(open());
    await pass();
    const early = reply(200, [...service]);
    service.push(unread(2));
    hear({ type: 'ws_open' });
    hearMessage(3);
    answer = online;
    give(early);
    await pass(1000);
    expect(heldWhenTold).toEqual([[1, 2, 3]]);
  });

  test('a second try may come long after the first one', async () => {
    focus(open());
    await pass();
    let lose = (_: Error) => {};
    answer = ({ method }) => (method === 'PATCH' ? new Promise((_, reject) => (lose = reject)) : null);
    hearMessage(2);
    await pass();
    hearMessage(3);
    steerPhone('appState', 'background');
    service.push(unread(4));
    answer = online;
    lose(new TypeError('Network request failed'));
    await pass(10_000);
    expect(heldWhenTold).toEqual([]);
  });

  test.each<{ name: string; interrupt: (leave: () => void) => void; goOn?: (conversation: OpenConversation) => void }>([
    { name: 'the app was in the background', interrupt: () => steerPhone('appState', 'background') },
    {
      name: 'the service answered in the background',
      interrupt: () => {
        steerPhone('appState', 'background');
        hear({ type: 'ws_open' });
      },
    },
    {
      name: 'the connection broke',
      interrupt: () => {
        steerPhone('appState', 'inactive');
        hear({ type: 'ws_close' });
      },
    },
    {
      name: 'another screen lay over the chat',
      interrupt: (leave) => leave(),
      goOn: (conversation) => focus(conversation),
    },
  ])('messages may be missing after $name', async ({ interrupt, goOn = () => steerPhone('appState', 'active') }) => {
    const conversation = open();
    const leave = focus(conversation);
    await pass();
    answer = ({ method }) => (method === 'PATCH' ? offline() : null);
    hearMessage(2);
    await pass(1000);
    interrupt(leave);
    await pass(1000);
    service.push(unread(3));
    answer = online;
    goOn(conversation);
    await pass(21_000);
    expect(heldWhenTold).toEqual([[1, 2, 3]]);
  });
});

test.each([
  { name: 'has read what was there', written: [unread(2)], marks: 1, left: 0 },
  { name: 'hasn’t read what came since', written: [unread(2), unread(3)], marks: 0, left: 1 },
])('who leaves before the service has answered $name', async ({ written, marks, left }) => {
  upsertMatchSummary({ match_id: MATCH, user_id: THEM, unread: written.length });
  store([message(1), unread(2)]);
  let give = () => {};
  answer = ({ method }) =>
    method === 'GET' ? new Promise((resolve) => (give = () => resolve(reply(200, [message(1), ...written])))) : null;
  focus(open());
  await queueOwnMessage(MATCH, { body: 'Mhoro' });
  await pass();
  for (const stop of stops.splice(1).reverse()) stop();
  give();
  await pass();
  expect([readMarks(), getMatchSummary(MATCH)?.unread]).toEqual([marks, left]);
});

test('without a live connection nobody knows what has come since an answer: an earlier read isn’t told any more', async () => {
  jest.mocked(isWsReady).mockReturnValue(false);
  store(range(1, 1));
  service = [message(1), unread(2)];
  answer = ({ method }) => (method === 'PATCH' ? offline() : null);
  const leave = focus(open());
  await pass();
  expect(readMarks()).toBe(1);
  service.push(unread(3));
  answer = () => null;
  leave();
  await pass();
  expect(readMarks()).toBe(1);
});

test('what another call has brought into an open chat is seen there as well', async () => {
  upsertMatchSummary({ match_id: MATCH, user_id: THEM, unread: 1 });
  store(range(1, 1));
  service = [message(1), unread(2)];
  answer = offline;
  const leave = focus(open());
  await pass(15_000);
  answer = () => null;
  await Promise.all([prewarmChatMessageCache(MATCH), pass()]);
  leave();
  expect(getMatchSummary(MATCH)?.unread).toBe(0);
});

describe('what was read without a network', () => {
  beforeEach(async () => {
    // The list has yet to hear of the other.
    upsertMatchSummary({ match_id: MATCH, user_id: THEM, unread: 1 });
    service = [message(1), unread(2), unread(3)];
    store(service);
    answer = offline;
    const conversation = open();
    const leave = focus(conversation);
    await pass();
    leave();
    for (const stop of stops.splice(1).reverse()) stop();
    expect([getMatchSummary(MATCH)?.unread, listUntoldReads()[0]?.count]).toEqual([0, 2]);
    clearMessageCache();
    answer = () => null;
    asked.length = 0;
  });

  test('is told once the service can be reached, though the app was closed meanwhile', async () => {
    await Promise.all([tellWaitingReads(), pass()]);
    await Promise.all([tellWaitingReads(), pass()]);
    expect([readMarks(), listUntoldReads(), events.at(-1)]).toEqual([
      1,
      [],
      { type: 'unread_changed', matchId: MATCH },
    ]);
  });

  test.each([
    { name: 'a message that nobody has seen yet', isAnswered: false, isKnown: false },
    { name: 'one that came before the member’s own answer', isAnswered: true, isKnown: false },
    { name: 'one that came after the service had heard of the others', isAnswered: false, isKnown: true },
  ])('isn’t told over $name; who opens the chat reads all', async ({ isAnswered, isKnown }) => {
    if (isKnown) service = range(1, 3);
    service.push(unread(4));
    if (isAnswered) {
      service.push(message(5, { sender_id: ME }));
      ingestChatSocketEvent({ ...message(5), type: 'message_sent', match_id: MATCH, message_id: 5 });
    }
    await Promise.all([tellWaitingReads(), pass()]);
    const count = fetches().length;
    await Promise.all([tellWaitingReads(), pass()]);
    expect([readMarks(), count, fetches().length]).toEqual([0, 1, 1]);
    expect([listUntoldReads().length, getMatchSummary(MATCH)?.unread]).toEqual([isKnown ? 0 : 1, 1]);
    focus(open());
    await pass();
    expect([readMarks(), listUntoldReads()]).toEqual([1, []]);
  });

  test('waits on while the service fails', async () => {
    answer = offline;
    await Promise.all([tellWaitingReads(), pass(60_000)]);
    expect(listUntoldReads()).toHaveLength(1);
  });
});

test('a chat that was never loaded is not called empty, from the first failure on', async () => {
  upsertMatchSummary({ match_id: MATCH, user_id: THEM, last_message: 'Mhoro' });
  answer = () => Promise.reject(new TypeError('Network request failed'));
  const conversation = open();
  focus(conversation);
  const problem = 'Messages couldn’t refresh. Tap to try again.';
  await pass(5000);
  expect(conversation.state.getState()).toMatchObject({ hasLoaded: false, problem });
  await pass(60_000);
  expect(conversation.state.getState()).toMatchObject({ hasLoaded: false, problem });
  answer = () => null;
  conversation.tryAgain();
  expect(conversation.state.getState()).toMatchObject({ isAsking: true, problem });
  await pass();
  expect(conversation.state.getState()).toMatchObject({ isAsking: false, hasLoaded: true, problem: null });
});

test('"typing" ends by itself, and at once with the message', async () => {
  const { state } = open();
  hear({ type: 'typing', from: THEM });
  expect(state.getState().isTyping).toBe(true);
  await pass(3100);
  expect(state.getState().isTyping).toBe(false);
  hear({ type: 'typing', from: THEM });
  hearMessage(1);
  expect(state.getState().isTyping).toBe(false);
});

test('a conversation that has ended is told once, asks for nothing more, and begins again with a new match', async () => {
  store(range(1, 3));
  answer = () => reply(404, { detail: 'Match not found' });
  const conversation = open();
  focus(conversation);
  await pass();
  expect([isChatEnded(MATCH), events]).toEqual([true, [{ type: 'match_removed', matchId: MATCH }]]);
  const count = fetches().length;
  await pass(45_000);
  expect(fetches()).toHaveLength(count);
  answer = () => null;
  service = range(7, 8);
  emitMatchmakingEvent({ type: 'match_created', matchId: MATCH });
  await pass();
  expect(heldIds()).toEqual([7, 8]);
});
