import { showAlert } from '../device/alert';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { steerPhone } from '../device/steering';
import { uploadCommunicationAttachment } from '../media/chatImageUpload';
import type { CommunicationThreadDetail } from '../services/api/inboxApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { type HeldService, holdService, makeSession } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { loadCommunicationThread } from './communicationsStore';
import { changeDraft, followInboxThread, type InboxThread, NOT_REFRESHED, openInboxThread } from './inboxThread';
import { mergeCommunicationThreadDetail } from './threadMerge';
import { restoreDraft, sendMessage } from './threadSending';

jest.mock('../device/alert');
jest.mock('../media/chatImageUpload');

const THREAD = 'GET /communications/threads/4';
const REPLY = 'POST /communications/threads/4/reply';
const READ = 'POST /communications/threads/4/read';

const thread = (texts: readonly string[], given: object = {}) =>
  ({
    id: 4,
    subject: 'Help',
    user_reply_enabled: true,
    user_unread_count: 0,
    messages: texts.map((body, index) => ({ id: index + 1, sender_type: 'user', body })),
    ...given,
  }) as unknown as CommunicationThreadDetail;

let service: HeldService;
let stop = () => {};
const open = (threadId: number | null = 4, onThreadRead?: () => void): InboxThread =>
  openInboxThread({ accountKey: 'rudo', threadId, onThreadRead });
const follow = (view: InboxThread) => {
  stop = followInboxThread(view);
};
const texts = (view: InboxThread) => view.state.getState().thread?.messages.map(({ body }) => body);
const draftOf = (view: InboxThread) => view.state.getState().draft;

beforeEach(async () => {
  await startPhoneWith();
  await saveSession(makeSession('rudo'));
  service = holdService();
});
afterEach(() => stop());

test('a thread that doesn’t say whether it takes replies takes them, also from the phone’s copy', async () => {
  follow(open());
  await (await service.next(THREAD)).answer(200, thread(['Yes'], { user_reply_enabled: undefined }));
  expect(loadCommunicationThread('rudo', 4)?.user_reply_enabled).toBe(true);
});

test('a message whose answer was lost is found in the thread, also after a restart, and is not sent again', async () => {
  const view = open();
  follow(view);
  await (await service.next(THREAD)).answer(200, thread(['Yes']));
  changeDraft(view, { body: ' Yes ' });
  const sending = sendMessage(view);
  await (await service.next(REPLY)).answer(503);
  await sending;
  expect(draftOf(view).body).toBe(' Yes ');
  stop();

  const reopened = open();
  await restoreDraft(reopened);
  expect([texts(reopened), draftOf(reopened).body]).toEqual([['Yes'], ' Yes ']);
  const retry = sendMessage(reopened);
  await (await service.next(THREAD)).answer(200, thread(['Yes', 'Yes']));
  await retry;
  expect([await service.waiting(), texts(reopened), draftOf(reopened).body]).toEqual([[], ['Yes', 'Yes'], '']);
});

test('a thread whose answer was lost is not begun again, and what was typed since goes on in it', async () => {
  const view = open(null);
  changeDraft(view, { subject: 'Help ', body: 'Please' });
  const sending = sendMessage(view);
  await (await service.next('POST /communications/support')).answer(503);
  await sending;
  const retry = sendMessage(view);
  const list = await service.next('GET /communications/threads');
  changeDraft(view, { body: 'Please, soon' });
  await list.answer(200, [thread([])]);
  await (await service.next(THREAD)).answer(200, thread(['Please']));
  expect([await retry, await service.waiting()]).toEqual([4, []]);
  const begun = open();
  await restoreDraft(begun);
  expect([texts(begun), draftOf(begun).body]).toEqual([['Please'], 'Please, soon']);
});

test('a check that ends after the sign-out neither stores the thread nor sends', async () => {
  const view = open();
  changeDraft(view, { body: 'Mine', sentAfter: 0 });
  const sending = sendMessage(view);
  const check = await service.next(THREAD);
  await clearSession();
  await saveSession(makeSession('farai'));
  await check.answer(200, thread([]));
  expect([await sending, await service.waiting(), loadCommunicationThread('rudo', 4)]).toEqual([null, [], null]);
});

test('what is typed during a long send stays, and goes on in the thread that the message began', async () => {
  const view = open(null);
  changeDraft(view, { subject: ' My photo ', body: 'It is sideways' });
  const sending = sendMessage(view);
  const call = await service.next('POST /communications/support');
  expect(call.body).toEqual({ subject: 'My photo', body: 'It is sideways' });
  changeDraft(view, { body: 'It is sideways, and dark' });
  await call.answer(200, thread(['It is sideways']));
  expect(await sending).toBe(4);
  const begun = open();
  await restoreDraft(begun);
  expect([texts(begun), draftOf(begun)]).toMatchObject([['It is sideways'], { body: 'It is sideways, and dark' }]);
  const next = open(null);
  await restoreDraft(next);
  expect(draftOf(next)).toMatchObject({ subject: '', body: '' });
});

test.each([
  { status: 503, uploads: 1, cancels: [] },
  { status: 422, uploads: 2, cancels: ['POST /communications/attachments/cancel'] },
])('after a $status a photo was uploaded $uploads times for two tries', async ({ status, uploads, cancels }) => {
  const upload = jest.mocked(uploadCommunicationAttachment);
  upload.mockReset().mockResolvedValue({ attachmentPath: 'staged/1.jpg', mimeType: 'image/jpeg' });
  const view = open();
  changeDraft(view, { photo: { uri: 'file:///1.png', mimeType: 'image/png' } });
  const first = sendMessage(view);
  await (await service.next(REPLY)).answer(status, { detail: 'Not now.' });
  await first;
  expect([view.state.getState().problem, await service.waiting()]).toEqual(['Not now.', cancels]);

  const second = sendMessage(view);
  if (status === 503) await (await service.next(THREAD)).answer(200, thread([]));
  const call = await service.next(REPLY);
  expect([call.body, upload.mock.calls.length]).toEqual([{ body: '', attachment_path: 'staged/1.jpg' }, uploads]);
  await call.answer(200, thread(['']));
  await second;
  expect(draftOf(view).photo).toBeNull();
});

test('news that comes during a load is loaded after it; that the thread was read is no news', async () => {
  const onThreadRead = jest.fn(() => emitMatchmakingEvent({ type: 'communications_changed' }));
  const view = open(4, onThreadRead);
  follow(view);
  const first = await service.next(THREAD);
  emitMatchmakingEvent({ type: 'communications_changed' });
  await first.answer(200, thread(['One'], { user_unread_count: 1 }));
  expect(texts(view)).toEqual(['One']);
  await (await service.next(READ)).answer(200);
  await (await service.next(THREAD)).answer(200, thread(['One', 'Two'], { user_unread_count: 1 }));
  await (await service.next(READ)).answer(200);
  expect([texts(view), await service.waiting(), onThreadRead.mock.calls.length]).toEqual([['One', 'Two'], [], 2]);
  expect(loadCommunicationThread('rudo', 4)?.user_unread_count).toBe(0);
});

test('a thread whose refresh failed is asked for again over the next network', async () => {
  const view = open();
  follow(view);
  await (await service.next(THREAD)).answer(400);
  window.dispatchEvent(new Event('online'));
  await (await service.next(THREAD)).answer(200, thread(['Yes']));
  expect(texts(view)).toEqual(['Yes']);
});

test('an answer that came while the phone was in a pocket shows when it comes out', async () => {
  const view = open();
  follow(view);
  await (await service.next(THREAD)).answer(200, thread(['Help']));
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await (await service.next(THREAD)).answer(200, thread(['Help', 'Here it is']));
  expect(texts(view)).toEqual(['Help', 'Here it is']);
});

test('a thread that can’t load anew at a return doesn’t say so as if the last message had not been sent', async () => {
  const view = open();
  follow(view);
  await (await service.next(THREAD)).answer(200, thread(['Help']));
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await (await service.next(THREAD)).answer(500);
  expect(view.state.getState().problem).toBe(NOT_REFRESHED);
});

test('a message that failed keeps its reason when the thread can’t load anew, and a thread that couldn’t be marked read loads again', async () => {
  const view = open();
  follow(view);
  await (await service.next(THREAD)).answer(200, thread(['Help'], { user_unread_count: 1 }));
  await (await service.next(READ)).answer(500);
  expect(view.state.getState().problem).toBeNull();
  window.dispatchEvent(new Event('online'));
  await (await service.next(THREAD)).answer(200, thread(['Help']));
  changeDraft(view, { body: 'Are you there?' });
  const sending = sendMessage(view);
  await (await service.next(REPLY)).answer(503);
  await sending;
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await (await service.next(THREAD)).answer(500, { detail: 'Not now.' });
  expect(view.state.getState().problem).toBe('Not now.');
});

test('a message that fails while the phone is in a pocket is told of, though the thread loads anew at the return', async () => {
  jest.mocked(showAlert).mockClear();
  const view = open();
  follow(view);
  await (await service.next(THREAD)).answer(200, thread([]));
  changeDraft(view, { body: 'Help' });
  const sending = sendMessage(view);
  steerPhone('appState', 'background');
  await (await service.next(REPLY)).answer(400, { detail: 'Not now.' });
  await sending;
  steerPhone('appState', 'active');
  await (await service.next(THREAD)).answer(200, thread([]));
  expect(jest.mocked(showAlert).mock.calls).toEqual([[{ title: 'Your message', message: 'Not now.' }]]);
  expect([view.state.getState().problem, draftOf(view).body]).toEqual([null, 'Help']);
});

test('messages that nobody could see yet stay unread', async () => {
  const view = open();
  const unread = thread(['One'], { user_unread_count: 1 });
  follow(view);
  const late = await service.next(THREAD);
  // The lock comes over it.
  stop();
  await late.answer(200, unread);
  expect(await service.waiting()).toEqual([]);
  steerPhone('appState', 'background');
  follow(view);
  await (await service.next(THREAD)).answer(200, unread);
  expect(await service.waiting()).toEqual([]);
  steerPhone('appState', 'active');
  await (await service.next(THREAD)).answer(200, unread);
  await (await service.next(READ)).answer(200);
});

test('what comes after the sign-out changes nothing on the phone', async () => {
  const view = open();
  follow(view);
  changeDraft(view, { body: 'Mine' });
  const sending = sendMessage(view);
  const [load, reply] = [await service.next(THREAD), await service.next(REPLY)];
  await clearSession();
  await startPhoneWith();
  await saveSession(makeSession('farai'));
  await load.answer(200, thread(['Old'], { user_unread_count: 1 }));
  await reply.answer(200, thread(['Old', 'Mine']));
  expect(await sending).toBeNull();
  changeDraft(view, { body: 'More' });
  expect([await service.waiting(), loadCommunicationThread('rudo', 4)]).toEqual([[], null]);
  const later = open();
  await restoreDraft(later);
  expect(draftOf(later).body).toBe('Mine');
});

test('merging keeps what the reply lacks and orders by time, then by id', () => {
  const at = (id: number, created_at: string | null, body = '') => ({ id, created_at, body });
  const shown = thread([], { actions: ['a'], messages: [at(1, null), at(5, '2026-03-01T10:00:00Z', 'old')] });
  const incoming = thread([], {
    subject: 'New',
    messages: [at(5, '2026-03-01T10:00:00Z', 'new'), at(3, '2026-03-01T10:00:00Z'), at(2, '2026-03-01T09:00:00Z')],
  });
  const merged = mergeCommunicationThreadDetail(shown, incoming);
  expect(merged).toMatchObject({ subject: 'New', actions: ['a'] });
  expect(merged.messages.map(({ id, body }) => `${id}${body}`)).toEqual(['1', '2', '3', '5new']);
  expect(mergeCommunicationThreadDetail({ ...shown, id: 9 }, incoming)).toBe(incoming);
});
