import { readFile, writeFile } from '../../device/files.web';
import { keyValueStore } from '../../device/keyValueStore';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { settle } from '../../device/scriptedSettle';
import { uploadChatImage } from '../../media/chatImageUpload';
import { getCachedImagePathSync, keepUploadedImage } from '../../media/imageCache';
import { getMatchSummary } from '../../people/matchesStore';
import { makeSession, playService, reply } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { addWsHandler, removeWsHandler } from '../../services/webSocket';
import { type ChatActivityEvent, onChatActivity } from '../conversation/chatActivity';
import { clearMessageCache } from '../conversation/chatEngine';
import type { OutboxItem } from '../conversation/chatTypes';
import { getHeldMessages } from '../conversation/conversations';
import { retryOwnMessage } from '../conversation/openChat';
import { markChatMounted } from '../conversation/openChats';
import { sendQueuedChatMessage } from './messageSender';
import { flushOpenChat, flushQueuedChatMessagesInBackground, startChatOutboxBackgroundFlush } from './outboxFlush';
import { changeQueuedChatMessage, clearAllQueuedChatMessages, loadQueuedChatMessages } from './outboxStore';
import { type OwnMessageDraft, queueOwnMessage } from './ownMessages';

jest.mock('../../services/webSocket');
jest.mock('../../media/chatImageUpload', () => ({
  ...jest.requireActual('../../media/chatImageUpload'),
  uploadChatImage: jest.fn(),
}));

/** Only the clock is played: the stores need their own timers. */
const REAL_TIMERS = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'setImmediate', 'clearImmediate'];
const KEEP = [...REAL_TIMERS, 'nextTick', 'queueMicrotask', 'performance'] as 'setTimeout'[];

let isOnline = true;

beforeEach(async () => {
  await startPhoneWith();
  await clearSession();
  await clearAllQueuedChatMessages();
  clearMessageCache();
  jest.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z'), doNotFake: KEEP });
  isOnline = true;
  jest.spyOn(navigator, 'onLine', 'get').mockImplementation(() => isOnline);
  await saveSession(makeSession('rudo'));
});

afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

const pass = (milliseconds: number) => jest.setSystemTime(Date.now() + milliseconds);

async function queue(matchId: number, draft: OwnMessageDraft, fields: Partial<OutboxItem> = {}): Promise<OutboxItem> {
  pass(1);
  const item = await queueOwnMessage(matchId, draft);
  if (!item) throw new Error('Nothing was queued');
  await changeQueuedChatMessage(matchId, item.clientId, (queued) => ({ ...queued, ...fields }));
  return { ...item, ...fields };
}

type Verdict = number | 'lost';

/** Answers each text by its verdict, 200 by default, and lists the texts that came in. */
function listen(verdicts: Readonly<Record<string, Verdict>> = {}, onSend = (_body: string) => {}): string[] {
  const heard: string[] = [];
  playService(({ path, body }) => {
    const sent = JSON.parse(String(body));
    heard.push(sent.body);
    onSend(sent.body);
    const verdict = verdicts[sent.body] ?? 200;
    if (verdict === 'lost') throw new TypeError('Network request failed');
    const message = { ...sent, id: 500 + heard.length, sender_id: 1, created_at: new Date().toISOString() };
    return reply(verdict, verdict === 200 ? message : { detail: `No ${path}` });
  });
  return heard;
}

const waiting = async (matchId: number) =>
  (await loadQueuedChatMessages(matchId)).map(
    ({ body, status, retry_count = 0 }) => `${body} ${status} ${retry_count}`,
  );

const PHOTO = { body: 'file:///photo.jpg', message_type: 'image' };

test.each<{
  name: string;
  first?: OwnMessageDraft;
  fields?: Partial<OutboxItem>;
  verdicts?: Record<string, Verdict>;
  heard: string[];
  left: string[];
}>([
  { name: 'all is well', heard: ['one', 'two', 'other'], left: [] },
  {
    name: 'a refusal costs only its message',
    verdicts: { one: 400 },
    heard: ['one', 'two', 'other'],
    left: ['one failed 0'],
  },
  {
    name: 'a passing fault holds back the conversation, not the others',
    verdicts: { one: 503 },
    heard: ['one', 'other'],
    left: ['one sending 1', 'two sending 0'],
  },
  {
    name: 'a limit passes too',
    verdicts: { one: 429 },
    heard: ['one', 'other'],
    left: ['one sending 1', 'two sending 0'],
  },
  {
    name: 'a refused photo holds nothing back',
    first: PHOTO,
    fields: { status: 'failed' },
    heard: ['two', 'other'],
    left: [`${PHOTO.body} failed 0`],
  },
  {
    name: 'a sticker leaves like a text',
    first: { body: 'https://x.example/stickers/cats/lion.webp', message_type: 'image', sticker_id: 4 },
    heard: ['https://x.example/stickers/cats/lion.webp', 'two', 'other'],
    left: [],
  },
  {
    name: 'what is not due yet lets nothing overtake it',
    fields: { retry_count: 2, next_retry_at: Date.parse('2026-03-01T10:00:05Z') },
    heard: ['other'],
    left: ['one sending 2', 'two sending 0'],
  },
  {
    name: 'a time that a wrong clock set holds nothing back',
    fields: { retry_count: 2, next_retry_at: Date.parse('2036-03-01T10:00:00Z') },
    heard: ['one', 'two', 'other'],
    left: [],
  },
  {
    name: 'a photo that is uploaded leaves like a text',
    first: PHOTO,
    fields: { status: 'sending', upload_id: 7 },
    heard: [PHOTO.body, 'two', 'other'],
    left: [],
  },
  {
    name: 'a network that swallows everything never uses up the last try',
    fields: { retry_count: 4 },
    verdicts: { one: 'lost' },
    heard: ['one', 'other'],
    left: ['one sending 4', 'two sending 0'],
  },
  { name: 'tried five times', fields: { retry_count: 5 }, heard: ['two', 'other'], left: ['one sending 5'] },
])('what leaves by itself: $name', async ({ first = { body: 'one' }, fields, verdicts, heard, left }) => {
  await queue(12, first, fields);
  await queue(12, { body: 'two' });
  await queue(13, { body: 'other' });
  const arrived = listen(verdicts);
  await flushQueuedChatMessagesInBackground();
  expect(arrived).toEqual(heard);
  expect(await waiting(12)).toEqual(left);
  expect(await waiting(13)).toEqual([]);
});

test('a photo of a closed chat holds back only what was written after it, until it is uploaded', async () => {
  let end = (_: { error?: Error }) => {};
  jest.mocked(uploadChatImage).mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        end = ({ error }) =>
          error ? reject(error) : resolve({ kind: 'session', uploadId: 7, uploadUrl: 'https://s/7' });
      }),
  );
  await queue(12, PHOTO);
  await queue(12, { body: 'two' });
  await queue(13, { body: 'other' });
  const heard = listen();
  await flushQueuedChatMessagesInBackground();
  await settle();
  end({ error: new Error('Signed upload failed: HTTP 500') });
  await settle();
  expect([heard, await waiting(12)]).toEqual([['other'], [`${PHOTO.body} uploading 0`, 'two sending 0']]);

  pass(1000);
  await flushQueuedChatMessagesInBackground();
  await settle();
  await queue(13, { body: 'third' });
  await flushQueuedChatMessagesInBackground();
  expect(heard).toEqual(['other', 'third']);
  end({});
  await settle();
  expect([heard, await waiting(12)]).toEqual([['other', 'third', PHOTO.body, 'two'], []]);
  expect(uploadChatImage).toHaveBeenCalledTimes(2);
});

test('in an open chat a photo on its way holds back its answers alone', async () => {
  let end = () => {};
  jest.mocked(uploadChatImage).mockImplementation(
    () =>
      new Promise((resolve) => {
        end = () => resolve({ kind: 'session', uploadId: 7, uploadUrl: 'https://s/7' });
      }),
  );
  const close = markChatMounted(12);
  const photo = await queue(12, PHOTO);
  const answer = await queue(12, { body: 'That was me', reply_to_id: photo.localId });
  await queue(12, { body: 'And I still do', reply_to_id: answer.localId });
  await queue(12, { body: 'I am downstairs' });
  const heard = listen();
  await flushOpenChat(12);
  await settle();
  expect(heard).toEqual(['I am downstairs']);
  end();
  await settle();
  expect([heard, await waiting(12)]).toEqual([['I am downstairs', PHOTO.body, 'That was me', 'And I still do'], []]);
  close();
});

test.each([
  { gaveUp: 'during its upload', status: 'uploading', uploads: 1 },
  { gaveUp: 'after its upload', status: 'sending', uploads: 0 },
  { gaveUp: 'because the service refused it', status: 'failed', uploads: 0 },
] as const)('the member retries a photo that gave up $gaveUp', async ({ status, uploads }) => {
  const session = { uploadId: 7, uploadUrl: 'https://s/7' };
  jest
    .mocked(uploadChatImage)
    .mockReset()
    .mockResolvedValue({ kind: 'session', ...session });
  const fields = { status, retry_count: 5, upload_id: session.uploadId, upload_url: session.uploadUrl };
  const { clientId } = await queue(12, PHOTO, fields);
  const heard = listen();
  const close = markChatMounted(12);
  await retryOwnMessage(12, clientId);
  await settle();
  expect(jest.mocked(uploadChatImage).mock.calls).toEqual(Array(uploads).fill([PHOTO.body, undefined, session]));
  expect([heard, await waiting(12)]).toEqual([[PHOTO.body], []]);
  close();
});

test('a photo that has left the phone is kept under the address that the service gives it', async () => {
  await writeFile(PHOTO.body, new Blob(['small']));
  await keepUploadedImage('https://s/7', PHOTO.body);
  await queue(12, PHOTO, { status: 'sending', upload_id: 7, upload_url: 'https://s/7' });
  playService(() => reply(200, { id: 501, sender_id: 1, body: 'https://media/7.jpg', message_type: 'image' }));
  await flushQueuedChatMessagesInBackground();
  await settle();
  const kept = getCachedImagePathSync('https://media/7.jpg');
  expect(await readFile(kept ?? '').text()).toBe('small');
  expect(getCachedImagePathSync('https://s/7')).toBeNull();
});

test('a delivered message is in its conversation and tells the lists', async () => {
  const events: ChatActivityEvent[] = [];
  const item = await queue(12, { body: 'one' });
  const stop = onChatActivity((event) => events.push(event));
  listen();
  await flushQueuedChatMessagesInBackground();
  stop();
  const createdAt = new Date().toISOString();
  expect(getHeldMessages(12)).toEqual([expect.objectContaining({ id: 501, client_id: item.clientId, queued: false })]);
  expect(getMatchSummary(12)).toMatchObject({ last_message: 'one', last_message_at: createdAt });
  // It says nothing of what came while it waited.
  expect(events).toEqual([{ type: 'message_sent', matchId: 12, lastMessage: 'one', createdAt }]);
});

test('what will not leave by itself any more does not stand in the lists as if it had been sent', async () => {
  const heard = listen({ refused: 422 });
  const lastWord = (matchId: number) => getMatchSummary(matchId)?.last_message;
  await queue(12, { body: 'refused' });
  await flushQueuedChatMessagesInBackground();
  expect(lastWord(12)).toBe('Not sent: refused');

  jest.mocked(uploadChatImage).mockRejectedValue(new Error('The phone has cleared its caches.'));
  await queue(13, PHOTO, { retry_count: 4 });
  expect(lastWord(13)).toBe('You sent a photo');
  await flushQueuedChatMessagesInBackground();
  await settle();
  expect(lastWord(13)).toBe('Not sent: Photo');

  await queue(14, { body: 'late' });
  pass(7 * 86_400_000 + 1);
  await flushQueuedChatMessagesInBackground();
  expect(lastWord(14)).toBe('Not sent: late');
  expect(heard).toEqual(['refused']);
});

test('the lost network ends a run, a lost request only its conversation', async () => {
  await queue(12, { body: 'one' });
  await queue(13, { body: 'other' });
  const heard = listen({ one: 'lost' });
  await flushQueuedChatMessagesInBackground();
  expect([heard, await waiting(12)]).toEqual([['one', 'other'], ['one sending 0']]);

  await queue(13, { body: 'third' });
  pass(60_000);
  const asked = playService(() => {
    isOnline = false;
    throw new TypeError('Network request failed');
  });
  await flushQueuedChatMessagesInBackground();
  expect([asked.length, await waiting(13)]).toEqual([1, ['third sending 0']]);
});

test('what a suspended member had written waits until the account can be used again', async () => {
  await queue(12, { body: 'one' });
  playService(() => reply(403, { detail: 'User inactive' }));
  await flushQueuedChatMessagesInBackground();
  expect(await waiting(12)).toEqual(['one sending 0']);
});

test('the return of the network sends everything at once, also what had given up', async () => {
  await queue(12, { body: 'one' }, { retry_count: 5 });
  await queue(12, { body: 'refused' }, { status: 'failed' });
  await queue(13, { body: 'other' });
  isOnline = false;
  const stop = startChatOutboxBackgroundFlush();
  await settle();
  const heard = listen();
  isOnline = true;
  window.dispatchEvent(new Event('online'));
  await settle();
  expect(heard).toEqual(['one', 'other']);
  expect(await waiting(12)).toEqual(['refused failed 0']);

  await queue(12, { body: 'late' });
  jest.mocked(addWsHandler).mock.lastCall?.[0]({ type: 'ws_open' });
  await settle();
  expect(heard.at(-1)).toBe('late');
  stop();
  expect(removeWsHandler).toHaveBeenCalledTimes(1);
  await queue(12, { body: 'after the stop' });
  window.dispatchEvent(new Event('online'));
  await settle();
  expect(heard.at(-1)).toBe('late');
});

test('what failed in passing is tried again by itself, as long as somebody is signed in', async () => {
  const stop = startChatOutboxBackgroundFlush();
  await settle();
  await queue(12, { body: 'one' });
  const heard = listen({ one: 503, two: 503 });
  const failAndWait = async (afterFailure = () => {}) => {
    await flushQueuedChatMessagesInBackground();
    afterFailure();
    pass(1000);
    await settle(1000);
  };
  await failAndWait();
  expect(heard).toEqual(['one', 'one']);
  await queue(13, { body: 'two' });
  await failAndWait(stop);
  expect(heard).toEqual(['one', 'one', 'two']);
});

test('the last try is no use while the service is away: it waits for a sign that it is back', async () => {
  const stop = startChatOutboxBackgroundFlush();
  await settle();
  await queue(12, { body: 'one' }, { retry_count: 4, next_retry_at: Date.now() + 500 });
  const heard = listen();
  await flushQueuedChatMessagesInBackground();
  pass(1000);
  await settle(1000);
  expect(heard).toEqual([]);
  jest.mocked(addWsHandler).mock.lastCall?.[0]({ type: 'ws_open' });
  await settle();
  expect(heard).toEqual(['one']);
  stop();
});

test('whoever asks during a run has one more run follow', async () => {
  await queue(12, { body: 'one' }, { retry_count: 5 });
  await queue(13, { body: 'other' });
  const heard = listen({ other: 503 });
  const run = flushQueuedChatMessagesInBackground();
  for (const resetBackoff of [false, true, false]) {
    expect(flushQueuedChatMessagesInBackground({ resetBackoff })).toBe(run);
  }
  await run;
  await settle();
  expect(heard).toEqual(['other', 'one', 'other']);
});

test('a chat closes and opens again during a slow send: one request, one outcome, and the next message follows', async () => {
  const first = await queue(12, { body: 'one' });
  let answer = (_response: Response) => {};
  const asked = playService(({ body }) => {
    const sent = JSON.parse(String(body));
    if (sent.body !== 'one') return reply(200, { ...sent, id: 502, sender_id: 1, created_at: '2026-03-01T10:00:41Z' });
    return new Promise((resolve) => {
      answer = resolve;
    });
  });
  // The open chat sends; it closes, and the background takes over; it opens again and finds the same queue.
  let close = markChatMounted(12);
  const fromChat = sendQueuedChatMessage(12, first);
  close();
  const inBackground = flushQueuedChatMessagesInBackground();
  await settle();
  close = markChatMounted(12);
  const fromSecondChat = sendQueuedChatMessage(12, first);
  const second = await queue(12, { body: 'two' });
  pass(40_000);
  answer(reply(503));
  expect(await Promise.all([fromChat, fromSecondChat])).toEqual(['busy', 'busy']);
  await inBackground;
  expect(await waiting(12)).toEqual(['one sending 1', 'two sending 0']);

  // The chat is open, so the background leaves its queue alone.
  await flushQueuedChatMessagesInBackground({ resetBackoff: true });
  expect(asked).toHaveLength(1);
  expect(await sendQueuedChatMessage(12, second)).toBe('sent');
  expect(await waiting(12)).toEqual(['one sending 1']);
  close();
});

test('a chat that opens in the middle of a background run keeps its other messages to itself', async () => {
  await queue(12, { body: 'one' });
  await queue(12, { body: 'two' });
  await queue(13, { body: 'other' });
  let close = () => {};
  const heard = listen({}, (body) => {
    if (body === 'one') close = markChatMounted(12);
  });
  await flushQueuedChatMessagesInBackground();
  expect([heard, await waiting(12)]).toEqual([['one', 'other'], ['two sending 0']]);
  close();
});

test('what an earlier version queued without an owner leaves when its chat is opened', async () => {
  const item = await queue(12, { body: 'one' });
  await keyValueStore.setItem('livoza_chat_outbox:12', JSON.stringify([{ ...item, ownerKey: undefined }]));
  const heard = listen();
  await flushQueuedChatMessagesInBackground();
  expect(heard).toEqual([]);
  const close = markChatMounted(12);
  await flushOpenChat(12);
  expect([heard, await waiting(12)]).toEqual([['one'], []]);
  close();
});

test('an account change in the middle of a run sends and marks nothing more', async () => {
  await queue(12, { body: 'one' });
  await queue(12, { body: 'two' });
  const asked = playService(async ({ body }) => {
    await saveSession(makeSession('farai'));
    return reply(200, { ...JSON.parse(String(body)), id: 501, sender_id: 1, created_at: '2026-03-01T10:00:00Z' });
  });
  await flushQueuedChatMessagesInBackground();
  await settle();
  expect(asked).toHaveLength(1);
  expect(await waiting(12)).toEqual([]);
  await saveSession(makeSession('rudo'));
  expect(await waiting(12)).toEqual(['one sending 0', 'two sending 0']);
});
