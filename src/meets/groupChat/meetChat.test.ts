/*
 * Tries the chat's store against a service that holds each request until the test answers it, so a
 * test decides which answer comes first. Entering a chat follows it and answers the search and the
 * first page; refreshing and sending build on that. The tests then compare the message ids, the
 * unsent messages, the draft and what lies in the phone's store. Most of them are about order:
 * late answers, gaps between pages, and a chat that is left and opened again.
 */
import { keyValueStore } from '../../device/keyValueStore';
import { type HeldService, holdService, makeSession } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import {
  changeMeetDraft,
  followMeetChat,
  loadMeetChat,
  loadOlderMeetMessages,
  type MeetChat,
  openMeetChat,
  sendMeetDraft,
  sendMeetMessageAgain,
} from './meetChat';

/**
 * Requests are awaited by these exact words; the 4 is the conversation id that the search is
 * answered with.
 */
const FIND = 'GET /events/conversations?limit=50';
const NEWEST = 'GET /events/conversations/4/messages?limit=50';
const SEND = 'POST /events/conversations/4/messages';

/**
 * The given fields come last and so replace the ones above them.
 */
const message = (id: number, given: object = {}) => ({
  id,
  conversation_id: 4,
  sender: { user_id: 9, display_name: 'Farai' },
  body: `m${id}`,
  client_id: `farai-${id}`,
  ...given,
});
const own = (id: number, client_id: unknown) => message(id, { client_id, is_mine: true });
/** The messages from the first id to the last, and where to go on from there. */
const page = (first: number, last: number, next_cursor: string | null = null) => ({
  items: Array.from({ length: last - first + 1 }, (_, index) => message(last - index)),
  next_cursor,
});

let service: HeldService;
let eventId = 0;
let stop = () => {};

beforeEach(async () => {
  // A new event for each test, so that no chat held in memory or kept on the phone by an earlier
  // test is found again.
  eventId += 1;
  await saveSession(makeSession('rudo'));
  service = holdService();
});
// A chat that is still followed would go on asking for messages during the next test.
afterEach(() => stop());

async function enter(first: object): Promise<MeetChat> {
  const view = openMeetChat(eventId, 'rudo');
  // Following sends the requests by itself. The search has to be answered first, as the request
  // for messages needs the id it brings.
  stop = followMeetChat(view);
  const found = { id: 4, kind: 'group', event: { id: eventId, title: 'Hike' }, participant_count: 3 };
  await (await service.next(FIND)).answer(200, { items: [found] });
  await (await service.next(NEWEST)).answer(200, first);
  return view;
}

async function refresh(view: MeetChat, answer: object): Promise<void> {
  // Not awaited yet: the promise settles only after the answer below, so waiting here would never
  // end.
  const loading = loadMeetChat(view);
  await (await service.next(NEWEST)).answer(200, answer);
  await loading;
}

/**
 * Gives back the request still unanswered; the test chooses when and how it ends.
 */
function send(view: MeetChat, text: string) {
  changeMeetDraft(view, text);
  sendMeetDraft(view);
  return service.next(SEND);
}

/**
 * The store keeps the oldest first, while the service answers with the newest first: page(1, 3)
 * carries 3, 2, 1 and is read here as 1, 2, 3.
 */
const ids = (view: MeetChat) => view.state.getState().history.messages.map(({ id }) => id);
const unsent = (view: MeetChat) =>
  view.state.getState().unsent.map(({ body, isSending }) => `${body}: ${isSending ? 'sending' : 'failed'}`);

test('a message that the chat already shows is not marked failed by its lost answer', async () => {
  const view = await enter(page(1, 3));
  const call = await send(view, ' Hello ');
  expect([call.body.body, unsent(view)]).toEqual(['Hello', ['Hello: sending']]);
  // The refresh brings the message under its client id while the sending is still open. It then
  // counts as sent, and the 503 that follows finds nothing left to mark.
  await refresh(view, { items: [own(4, call.body.client_id), ...page(1, 3).items] });
  await call.answer(503, { detail: 'Busy' });
  expect([ids(view), unsent(view), view.state.getState().sendProblem]).toEqual([[1, 2, 3, 4], [], null]);
});

test('a failed message stays over a restart, and its repeat is the same message', async () => {
  const view = await enter(page(1, 1));
  const call = await send(view, 'Hello');
  await call.answer(422, { detail: 'No links, please.' });
  // The draft is written after the failure, so both a failed message and a new text must come
  // through the restart.
  changeMeetDraft(view, 'And');
  expect([unsent(view), view.state.getState().sendProblem]).toEqual([['Hello: failed'], 'No links, please.']);
  stop();
  // Another chat takes the place in memory.
  openMeetChat(0, 'rudo');

  const again = await enter(page(1, 1));
  expect([unsent(again), again.state.getState().draft]).toEqual([['Hello: failed'], 'And']);
  void sendMeetMessageAgain(again, String(call.body.client_id));
  const repeat = await service.next(SEND);
  // The whole body is compared, client id included: a new id would make the repeat a second
  // message.
  expect(repeat.body).toEqual(call.body);
  await repeat.answer(200, own(2, call.body.client_id));
  expect([ids(again), unsent(again)]).toEqual([[1, 2], []]);
  // The message must leave the phone's store too, or it would be back as unsent after the next
  // start.
  expect(await keyValueStore.getItem(`livoza_meet_chat:${eventId}:rudo`)).toContain('"unsent":[]');
});

test('what an earlier version kept of a chat is there, and no longer lies in its old place', async () => {
  const place = `livoza_meet_chat:${eventId}`;
  // Kept as still sending, but expected as failed: the request did not outlive the app, and only a
  // failed message can be tried again. The old place has no account in its name, unlike the one
  // used above.
  const left = { clientId: 'meet-1', body: 'Hello', writtenAt: '2026-03-07T12:00:00Z', isSending: true };
  await keyValueStore.setItem(place, JSON.stringify({ draft: 'And', unsent: [left] }));
  const view = await enter(page(1, 1));
  expect([unsent(view), view.state.getState().draft]).toEqual([['Hello: failed'], 'And']);
  expect(await keyValueStore.getItem(place)).toBeNull();
});

test('a late answer to a message leaves what was written since, also after a look at another chat', async () => {
  const call = await send(await enter(page(1, 1)), 'Hello');
  stop();
  openMeetChat(0, 'rudo');
  // The view opened here is the one that the late answer must reach, although the message was sent
  // through the earlier one.
  const again = openMeetChat(eventId, 'rudo');
  await keyValueStore.getItem('');
  changeMeetDraft(again, 'And then');
  await call.answer(200, own(2, call.body.client_id));
  expect([unsent(again), again.state.getState().draft]).toEqual([[], 'And then']);
  // The answer also writes to the phone's store, and must not put back the draft from the time of
  // sending.
  expect(await keyValueStore.getItem(`livoza_meet_chat:${eventId}:rudo`)).toContain('And then');
});

test('another try at a message opens the chat first, where that failed', async () => {
  const call = await send(await enter(page(1, 1)), 'Hello');
  await call.answer(422);
  stop();
  openMeetChat(0, 'rudo');
  const view = openMeetChat(eventId, 'rudo');
  stop = followMeetChat(view);
  await (await service.next(FIND)).answer(422, { detail: 'Closed for a minute.' });
  expect([unsent(view), view.state.getState().problem]).toEqual([['Hello: failed'], 'Closed for a minute.']);
  // The retry sets off three requests in turn: the search, the newest messages, and only then the
  // message itself, since without the search there is no conversation to send it to.
  void sendMeetMessageAgain(view, String(call.body.client_id));
  await (await service.next(FIND)).answer(200, { items: [{ id: 4, kind: 'group', event: { id: eventId } }] });
  await (await service.next(NEWEST)).answer(200, page(1, 1));
  const repeat = await service.next(SEND);
  expect(repeat.body).toEqual(call.body);
  await repeat.answer(200, own(2, call.body.client_id));
});

test('messages leave in the order in which they were written, also after one that failed', async () => {
  const view = await enter(page(1, 1));
  const first = await send(view, 'One');
  changeMeetDraft(view, 'Two');
  sendMeetDraft(view);
  // The second message makes no request while the first is unanswered. The failure of the first
  // then lets it go, rather than holding up the queue.
  expect(await service.waiting()).toEqual([]);
  await first.answer(422);
  expect(unsent(view)).toEqual(['One: failed', 'Two: sending']);
  const second = await service.next(SEND);
  expect(second.body.body).toBe('Two');
  await second.answer(200, own(2, second.body.client_id));
});

// Each case starts from 11 to 60 with the cursor c11. A page of 20 to 69 overlaps, so the chat
// holds 11 to 69 and goes on from c11. A page of 71 to 120 doesn't: 61 to 70 are unknown, so the
// old messages go and c71 leads back through the gap.
test.each([
  { name: 'some new ones', newest: page(20, 69, 'c20'), held: [11, 69], before: 'c11' },
  { name: 'more than a page of new ones', newest: page(71, 120, 'c71'), held: [71, 120], before: 'c71' },
  { name: 'the same again', newest: page(11, 60, 'c11'), held: [11, 60], before: 'c11' },
])('the chat has no hole after $name', async ({ newest, held: [first = 0, last = 0], before }) => {
  const view = await enter(page(11, 60, 'c11'));
  await refresh(view, newest);
  expect(ids(view)).toEqual(Array.from({ length: last - first + 1 }, (_, index) => first + index));
  void loadOlderMeetMessages(view);
  // The older page fills up everything before the first held id: 1 to 10 joins 11 to 69, which
  // makes 69 messages, the same number as the last id.
  await (await service.next(`${NEWEST}&before=${before}`)).answer(200, page(1, first - 1));
  expect(ids(view)).toHaveLength(last);
  // At the beginning: neither a scroll nor the next look at the newest ones loads old pages again.
  await refresh(view, newest);
  // The newest page still brings its own cursor, such as c71, which must not bring back a way to
  // pages that are already held.
  await loadOlderMeetMessages(view);
  expect(await service.waiting()).toEqual([]);
});

test('an own message that arrives before those written while the member was away hides none of them', async () => {
  const view = await enter(page(1, 10));
  // This request is open before the message is sent, so its answer comes to a chat that already
  // shows 90.
  const loading = loadMeetChat(view);
  const newest = await service.next(NEWEST);
  const call = await send(view, 'Back');
  await call.answer(200, own(90, call.body.client_id));
  expect(ids(view).at(-1)).toBe(90);
  // The page holds 90 and 41 to 89, the chat 1 to 10 and 90. The shared 90 looks like an overlap,
  // yet 11 to 40 are missing, so an own message just sent can't prove that the two meet. The chat
  // has to start at 41 and go on from c41.
  await newest.answer(200, { items: [own(90, call.body.client_id), ...page(41, 89).items], next_cursor: 'c41' });
  await loading;
  expect([ids(view)[0], view.state.getState().history.older]).toEqual([41, 'c41']);
});

test('an older page that was asked for before the gap is left out', async () => {
  const view = await enter(page(11, 60, 'c11'));
  void loadOlderMeetMessages(view);
  const older = await service.next(`${NEWEST}&before=c11`);
  await refresh(view, page(71, 120, 'c71'));
  // By now the chat begins at 71. Putting 1 to 10 before it would hide that 11 to 70 are missing,
  // and the cursor c71 would be lost.
  await older.answer(200, page(1, 10));
  expect([ids(view)[0], view.state.getState().history.older]).toEqual([71, 'c71']);
});

test('answers that come after the sign-out change nothing, and the next member finds an empty chat', async () => {
  const view = await enter(page(1, 1));
  const call = await send(view, 'Hello');
  await clearSession();
  await saveSession(makeSession('farai'));
  // The answer belongs to the member who has left, so the old view keeps its one message, and the
  // same event opens as another view for the next account.
  await call.answer(200, own(2, call.body.client_id));
  expect(ids(view)).toEqual([1]);
  expect(openMeetChat(eventId, 'farai')).not.toBe(view);
});

test('who gives up the place finds the chat closed', async () => {
  const view = await enter(page(1, 1));
  stop();
  // The view is still the one in memory, messages included, so the emptiness below comes from the
  // search and not from a fresh start.
  expect(openMeetChat(eventId, 'rudo')).toBe(view);
  const loading = loadMeetChat(view);
  // The search succeeds but finds no chat. That is no problem to report: the chat becomes null and
  // its messages go, as the member may not read them any more.
  await (await service.next(FIND)).answer(200, { items: [] });
  await loading;
  expect(view.state.getState()).toMatchObject({ chat: null, isOpening: false, problem: null });
  expect(ids(view)).toEqual([]);
});
