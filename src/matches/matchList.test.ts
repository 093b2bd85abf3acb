import { emitChatActivity } from '../chat/conversation/chatActivity';
import { clearMessageCache } from '../chat/conversation/chatEngine';
import { patchUnsentMessage } from '../chat/conversation/chatSummary';
import type { DisplayMessage } from '../chat/conversation/chatTypes';
import { beginChatWork, isChatEnded } from '../chat/conversation/conversations';
import { forgetMatch } from '../chat/conversation/forgetPerson';
import { deleteMessage, withdrawArrived } from '../chat/conversation/messageDeletion';
import { displayToLocal } from '../chat/conversation/messageRows';
import {
  listUntoldReads,
  loadMessages,
  noteReads,
  saveMessages,
  withdrawMessage,
} from '../chat/conversation/messagesStore';
import { readOwnUserId } from '../chat/conversation/ownUserId';
import { loadQueuedChatMessages } from '../chat/outbox/outboxStore';
import { queueOwnMessage } from '../chat/outbox/ownMessages';
import { showAlert } from '../device/alert';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { steering, steerPhone } from '../device/steering.web';
import {
  loadMatches,
  replaceAllMatches,
  replaceIncomingDailyRequests,
  stampMatchRequest,
} from '../people/matchesStore';
import { defaultMatch } from '../people/matchMerge';
import {
  acceptDailyIntroduction,
  fetchIncomingDailyIntroductions,
  type IncomingDailyRequest,
  rejectDailyIntroduction,
} from '../services/api/dailyApi';
import {
  fetchMatchesHydrated,
  fetchMatchSummaryDelta,
  type MatchSummary,
  type MatchSummaryDelta,
} from '../services/api/matchesApi';
import { clearFreshnessTraceBuffer, getFreshnessTraceBuffer } from '../services/freshnessTrace';
import { emitMatchmakingEvent, onMatchmakingEvent } from '../services/matchmakingBus';
import { makeSession, playService, reply, silence } from '../services/requests/scriptedService';
import { noteAnswerTime } from '../services/serviceClock';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { addWsHandler } from '../services/webSocket';
import { acceptRequest, rejectRequest, reviewRequest } from './dailyAnswers';
import { followMatchNews, visitMatchList } from './matchList';
import { holdRows, type MatchList, openMatchList, waitingRequests } from './matchListState';
import { refreshMatchList } from './matchRefresh';

jest.mock('../device/alert');
jest.mock('../media/imageCache');
jest.mock('../services/webSocket');
jest.mock('../services/api/matchesApi', () => ({
  ...jest.requireActual('../services/api/matchesApi'),
  fetchMatchesHydrated: jest.fn(),
  fetchMatchSummaryDelta: jest.fn(),
}));
jest.mock('../services/api/dailyApi', () => ({
  ...jest.requireActual('../services/api/dailyApi'),
  fetchIncomingDailyIntroductions: jest.fn(),
  acceptDailyIntroduction: jest.fn(),
  rejectDailyIntroduction: jest.fn(),
}));

const at = (minute: number) => `2031-01-01T10:${String(minute).padStart(2, '0')}:00Z`;
const match = (id: number, given: Partial<MatchSummary> = {}): MatchSummary => ({
  ...defaultMatch(id),
  user_id: id + 100,
  name: `Match ${id}`,
  matched_at: at(id),
  summary_updated_at: at(id),
  ...given,
});
const request = (id: number): IncomingDailyRequest => ({
  id,
  status: 'reached_out',
  message: '',
  reached_out_at: new Date(Date.now() - id * 1000).toISOString(),
  expires_at: null,
  match_id: null,
  profile: {
    user_id: id + 200,
    name: `Person ${id}`,
    age: null,
    intent: null,
    bio: null,
    photo_urls: [],
    is_verified: false,
    location: null,
  },
});

const NOTHING_NEW: MatchSummaryDelta = { matches: [], removed_match_ids: [] };

/** Lets whatever waits for an answer go on; the clock is the test's. */
const settle = () => jest.advanceTimersByTimeAsync(0);
const idsOf = (list: MatchList) => list.state.getState().matches.map(({ match_id }) => match_id);
const requestIds = (list: MatchList) => waitingRequests(list.state.getState()).map(({ id }) => id);
const asked = () => jest.mocked(fetchMatchSummaryDelta).mock.calls;

/** The next call waits until the test answers it. */
function hold<Reply>(call: (...values: never[]) => Promise<Reply>): (reply: Reply | Error) => Promise<void> {
  let end = (_: Reply | Error) => {};
  jest.mocked(call).mockImplementationOnce(
    () =>
      new Promise<Reply>((resolve, reject) => {
        end = (reply) => (reply instanceof Error ? reject(reply) : resolve(reply));
      }),
  );
  return async (reply) => {
    end(reply);
    await settle();
  };
}

let stops: (() => void)[] = [];
function open(): MatchList {
  const list = openMatchList();
  stops = [followMatchNews(list), visitMatchList(list)];
  return list;
}

beforeEach(async () => {
  await startPhoneWith();
  clearMessageCache();
  await saveSession(makeSession('rudo'));
  replaceAllMatches([match(1), match(2), match(3)], stampMatchRequest());
  replaceIncomingDailyRequests([request(1), request(2)]);
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValue(NOTHING_NEW);
  jest.mocked(fetchIncomingDailyIntroductions).mockImplementation(async () => [request(1), request(2)]);
  jest.useFakeTimers();
});
afterEach(() => {
  for (const stop of stops) stop();
  jest.useRealTimers();
  jest.resetAllMocks();
});

test('saved rows are there at once; the first refresh names them without a time, which may be the phone’s own', async () => {
  jest
    .mocked(fetchMatchSummaryDelta)
    .mockResolvedValueOnce({ matches: [match(1, { unread: 2 })], removed_match_ids: [3] });
  const list = open();
  expect(idsOf(list)).toEqual([3, 2, 1]);
  await settle();
  expect(idsOf(list)).toEqual([2, 1]);
  expect(loadMatches().map(({ match_id, unread }) => [match_id, unread])).toEqual([
    [2, 0],
    [1, 2],
  ]);
  await jest.advanceTimersByTimeAsync(300_000);
  expect(asked()).toEqual([
    [null, [3, 2, 1]],
    [at(1), [2, 1]],
  ]);
  // The next start asks on from there: two years' matches are a long answer.
  for (const stop of stops) stop();
  open();
  await settle();
  expect(asked().at(-1)).toEqual([at(1), [2, 1]]);
});

test('a burst of news makes one request, and never two within four seconds', async () => {
  const list = open();
  await settle();
  for (let second = 0; second < 3; second += 1) {
    emitMatchmakingEvent({ type: 'unread_changed', matchId: 1 });
    emitChatActivity({
      type: 'message_received',
      matchId: 1,
      lastMessage: `Hello ${second}`,
      createdAt: at(30 + second),
    });
    await jest.advanceTimersByTimeAsync(1000);
  }
  expect(list.state.getState().matches[0]).toMatchObject({ match_id: 1, last_message: 'Hello 2' });
  expect(asked()).toHaveLength(1);
  await jest.advanceTimersByTimeAsync(60_000);
  expect(asked()).toHaveLength(2);

  // News that comes while a refresh runs is asked for after it, once.
  const answer = hold(fetchMatchSummaryDelta);
  emitMatchmakingEvent({ type: 'match_created' });
  await jest.advanceTimersByTimeAsync(250);
  for (const type of ['match_created', 'daily_changed'] as const) {
    emitMatchmakingEvent({ type });
    await jest.advanceTimersByTimeAsync(300);
  }
  expect(asked()).toHaveLength(3);
  await answer(NOTHING_NEW);
  await jest.advanceTimersByTimeAsync(60_000);
  expect(asked()).toHaveLength(4);
});

/** Written by the other one at that minute. */
const theirs = (id: number, read_at: string | null = null): DisplayMessage => ({
  id,
  sender: 'them',
  body: `At ${id}`,
  message_type: 'text',
  media_width: null,
  media_height: null,
  delivered_at: null,
  read_at,
  created_at: at(id),
});

test.each<{ name: string; unread: number; lastAt: number; isHere?: boolean; left: number }>([
  { name: 'nothing newer', unread: 2, lastAt: 20, left: 0 },
  { name: 'a newer message keeps its mark', unread: 3, lastAt: 21, left: 1 },
  { name: 'the service knows of one, and its answer got lost', unread: 1, lastAt: 20, left: 0 },
  { name: 'it knows of both, and has newer messages', unread: 2, lastAt: 22, left: 1 },
  { name: 'it knows of both, and has a newer message', unread: 1, lastAt: 21, left: 1 },
  { name: 'it knows of both, and a newer message is here', unread: 1, lastAt: 21, isHere: true, left: 1 },
])('a row whose last two messages were read without a network: $name', async ({ unread, lastAt, isHere, left }) => {
  for (const id of isHere ? [19, 20, 21] : [19, 20])
    saveMessages(1, [displayToLocal(1, theirs(id, id < 21 ? at(20) : null))]);
  noteReads(1, [19, 20]);
  const matches = [match(1, { unread, last_message_at: at(lastAt), summary_updated_at: at(40) })];
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches, removed_match_ids: [] });
  const list = open();
  await settle();
  for (const [row] of [list.state.getState().matches, loadMatches()])
    expect(row).toMatchObject({ match_id: 1, unread: left });
});

test('an own message that reaches the service says nothing of what has come meanwhile', async () => {
  replaceAllMatches([match(1, { unread: 1 })], stampMatchRequest());
  const list = open();
  await queueOwnMessage(1, { body: 'On my way' });
  const frame = { type: 'message_sent', match_id: 1, message_id: 9, body: 'On my way', created_at: at(40) };
  for (const [handler] of jest.mocked(addWsHandler).mock.calls) handler(frame);
  for (const [row] of [list.state.getState().matches, loadMatches()])
    expect(row).toMatchObject({ last_message: 'On my way', unread: 1 });
});

test.each([
  { name: 'nothing else came', news: { unread: 0 }, left: 0 },
  { name: 'more has come since', news: { unread: 1 }, isHere: true, left: 0 },
  { name: 'unless the list says nothing of it', news: { is_online: true }, left: 1 },
  { name: 'unless the disk is full', news: { unread: 0 }, isFull: true, left: 1 },
])(
  'what another phone has told as read, too, isn’t taken off the number on the tab: $name',
  async ({ news, isHere, isFull = false, left }) => {
    if (isHere) saveMessages(1, [displayToLocal(1, theirs(21))]);
    noteReads(1, [20]);
    steering.failures.sqliteWrites = isFull;
    jest.spyOn(console, 'warn').mockImplementation(() => {});
    const heard = jest.fn();
    const stop = onMatchmakingEvent(heard);
    const matches = [{ match_id: 1, ...news }];
    jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches, removed_match_ids: [] });
    open();
    await settle();
    stop();
    steering.failures.sqliteWrites = false;
    expect([listUntoldReads().length, heard.mock.calls.length]).toEqual([left, 1 - left]);
  },
);

/** Gives what the row says then, on the screen and on the disk. */
const hear = (list: MatchList, minute: number, fields: object = {}) => {
  const written = { message_id: minute, body: 'Mhoro', created_at: at(minute), ...fields };
  for (const [handler] of jest.mocked(addWsHandler).mock.calls) handler({ type: 'message', match_id: 1, ...written });
  const rows = [list.state.getState().matches, loadMatches()].map((all) => all.find(({ match_id }) => match_id === 1));
  return rows.map((row) => [row?.last_message, row?.unread]);
};

describe('a live message that comes late', () => {
  test('isn’t counted twice when a refresh has brought it already', async () => {
    const news = { last_message: 'Mhoro', last_message_at: at(40), summary_updated_at: at(40), unread: 1 };
    jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [match(1, news)], removed_match_ids: [] });
    const list = open();
    await settle();
    expect([hear(list, 40), hear(list, 41)]).toEqual([Array(2).fill(['Mhoro', 1]), Array(2).fill(['Mhoro', 2])]);
  });

  test('isn’t counted when it was read before, unlike the next one, though another row has news of that second', async () => {
    saveMessages(1, [displayToLocal(1, theirs(40, at(41)))]);
    const matches = [match(2, { summary_updated_at: at(41) })];
    jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches, removed_match_ids: [] });
    const list = open();
    await settle();
    expect([hear(list, 40), hear(list, 41)]).toEqual([Array(2).fill(['Mhoro', 0]), Array(2).fill(['Mhoro', 1])]);
  });

  test('has its mark, but isn’t the last word when the member has written since', async () => {
    jest.setSystemTime(Date.parse(at(41)));
    const list = open();
    await queueOwnMessage(1, { body: 'On my way' });
    expect(hear(list, 40)).toEqual(Array(2).fill(['On my way', 1]));
  });

  test('isn’t the last word when the next one of the same second is here', () => {
    saveMessages(1, [displayToLocal(1, theirs(41))]);
    replaceAllMatches([match(1, { last_message: 'Second', last_message_at: at(40) })], stampMatchRequest());
    expect(hear(open(), 40)).toEqual(Array(2).fill(['Second', 1]));
  });
});

test.each([
  { name: 'without a time, on a phone whose clock is behind,', fields: { created_at: null }, unread: 1 },
  { name: 'of the same second as the one before it', fields: { created_at: at(20) }, unread: 1 },
  { name: 'that the member wrote on another phone', fields: { from: 1 }, unread: 0 },
])('a live message $name is the last word', async ({ fields, unread }) => {
  await readOwnUserId();
  replaceAllMatches([match(1, { last_message: 'Hello', last_message_at: at(20) })], stampMatchRequest());
  expect(hear(open(), 21, fields)).toEqual(Array(2).fill(['Mhoro', unread]));
});

test('a list that has yet to hear of a deletion doesn’t bring the message back, and is asked for again', async () => {
  saveMessages(
    1,
    [20, 21].map((id) => displayToLocal(1, theirs(id))),
  );
  const told = match(1, { last_message: 'At 21', last_message_at: at(21) });
  replaceAllMatches([told], stampMatchRequest());
  playService(silence);
  void deleteMessage(1, 21);
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [told], removed_match_ids: [] });
  const list = open();
  await settle();
  expect(list.state.getState().matches.map(({ last_message }) => last_message)).toEqual(['At 20']);
  await jest.advanceTimersByTimeAsync(300_000);
  expect(asked().map(([since]) => since)).toEqual([null, null]);
});

test.each([
  { name: 'left empty', held: [21] },
  { name: 'took too far back', held: [10, 21] },
])('a row that a deletion $name is asked for again as soon as the service has heard of it', async ({ held }) => {
  saveMessages(
    1,
    held.map((id) => displayToLocal(1, theirs(id))),
  );
  const told = match(1, { last_message: 'At 21', last_message_at: at(21) });
  replaceAllMatches([told], stampMatchRequest());
  let answer = (_: Response) => {};
  playService(() => new Promise((resolve) => (answer = resolve)));
  void deleteMessage(1, 21);
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [told], removed_match_ids: [] });
  const list = open();
  await jest.advanceTimersByTimeAsync(5000);
  const before = match(1, { last_message: 'At 20', last_message_at: at(20) });
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [before], removed_match_ids: [] });
  answer(reply(200));
  await jest.advanceTimersByTimeAsync(5000);
  expect(list.state.getState().matches.map(({ last_message }) => last_message)).toEqual(['At 20']);
});

test('a row that a withdrawn message has reached is asked for with all that came before it', async () => {
  saveMessages(1, [displayToLocal(1, theirs(10))]);
  const arrived = match(1, { last_message: 'On my way', last_message_at: at(21) });
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [arrived], removed_match_ids: [] });
  open();
  await settle();
  withdrawMessage(1, 'c-21');
  playService(() => reply(200));
  withdrawArrived(1, [{ ...theirs(21), sender: 'me', client_id: 'c-21' }]);
  await jest.advanceTimersByTimeAsync(5000);
  expect(asked().map(([since]) => since)).toEqual([null, null]);
});

test.each([
  { name: 'waits', flags: {}, says: 'On my way' },
  { name: 'wasn’t sent', flags: { failed: true }, says: 'Not sent: On my way' },
])('a row keeps an own last message that $name, whatever else changes there', async ({ flags, says }) => {
  jest.setSystemTime(Date.parse(at(30)));
  const item = await queueOwnMessage(1, { body: 'On my way' });
  const work = beginChatWork(1);
  if (work) patchUnsentMessage(work, item?.clientId ?? '', flags);
  const older = { last_message: 'Mhoro', last_message_at: at(20), summary_updated_at: at(40) };
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [match(1, older)], removed_match_ids: [] });
  const list = open();
  await settle();
  for (const [row] of [list.state.getState().matches, loadMatches()])
    expect(row).toMatchObject({ match_id: 1, last_message: says });
});

test('a member’s try during a refresh that fails is a new one', async () => {
  const answer = hold(fetchMatchSummaryDelta);
  jest.mocked(fetchMatchesHydrated).mockResolvedValue([match(4)]);
  const list = open();
  const retry = refreshMatchList(list);
  await answer(new Error('No network.'));
  await retry;
  expect(idsOf(list)).toEqual([4]);
  expect(list.state.getState()).toMatchObject({ hasFailed: { matches: false }, isRefreshing: false });
});

test.each([
  { name: 'without a network is asked for again when it is back', isOnline: false },
  { name: 'over a bad network is asked for again when the phone finds another', isOnline: true },
])('a list that failed $name', async ({ isOnline }) => {
  const onLine = jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline);
  jest.mocked(fetchMatchSummaryDelta).mockRejectedValueOnce(new Error('No network.'));
  const list = open();
  await settle();
  expect(list.state.getState().hasFailed.matches).toBe(true);
  onLine.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await jest.advanceTimersByTimeAsync(4000);
  expect(list.state.getState().hasFailed.matches).toBe(false);
});

test('what happens while an answer is on its way is newer than the answer', async () => {
  const list = open();
  await settle();
  const whole = hold(fetchMatchesHydrated);
  void refreshMatchList(list);
  emitMatchmakingEvent({ type: 'match_removed', matchId: 2 });
  emitChatActivity({ type: 'message_sent', matchId: 1, lastMessage: 'On my way', createdAt: at(40), unread: 0 });
  await whole([match(1, { last_message: 'Where are you?', unread: 1 }), match(2), match(4)]);
  expect(idsOf(list)).toEqual([1, 4]);
  expect(list.state.getState().matches[0]).toMatchObject({ last_message: 'On my way', unread: 0 });
  expect(
    loadMatches()
      .map(({ match_id }) => match_id)
      .sort(),
  ).toEqual([1, 4]);
});

test('a match that begins again has its chat again', async () => {
  const list = open();
  await settle();
  forgetMatch(2, 102);
  expect([idsOf(list), isChatEnded(2)]).toEqual([[3, 1], true]);
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [match(2)], removed_match_ids: [] });
  await jest.advanceTimersByTimeAsync(10_000);
  expect([idsOf(list), isChatEnded(2)]).toEqual([[3, 2, 1], false]);
});

test('no row moves while the list is held, and each is in its place afterwards', async () => {
  const list = open();
  await settle();
  holdRows(list, { isTouched: true });
  emitChatActivity({ type: 'message_received', matchId: 1, lastMessage: 'Hi', createdAt: at(30) });
  holdRows(list, { isScrolled: true });
  holdRows(list, { isTouched: false });
  expect(list.state.getState().matches.map(({ match_id, last_message }) => [match_id, last_message])).toEqual([
    [3, ''],
    [2, ''],
    [1, 'Hi'],
  ]);
  holdRows(list, { isScrolled: false });
  expect(idsOf(list)).toEqual([1, 3, 2]);
});

test.each([
  { name: 'the member left the list', leave: () => stops.pop()?.() },
  { name: 'the app is in the background', leave: () => steerPhone('appState', 'background') },
])('what came while the list was scrolled stands at the top when $name', async ({ leave }) => {
  const list = open();
  await settle();
  holdRows(list, { isScrolled: true });
  emitChatActivity({ type: 'message_received', matchId: 1, lastMessage: 'Hi', createdAt: at(30) });
  expect(idsOf(list)).toEqual([3, 2, 1]);
  leave();
  steerPhone('appState', 'active');
  expect(idsOf(list)).toEqual([1, 3, 2]);

  // What has come meanwhile takes its place, too; then the rows that the member looks at stay again.
  jest
    .mocked(fetchMatchSummaryDelta)
    .mockResolvedValueOnce({ matches: [match(4, { last_message_at: at(40) })], removed_match_ids: [] });
  stops.push(visitMatchList(list));
  await jest.advanceTimersByTimeAsync(10_000);
  expect(idsOf(list)).toEqual([4, 1, 3, 2]);
  emitChatActivity({ type: 'message_received', matchId: 2, lastMessage: 'Hi', createdAt: at(50) });
  expect(idsOf(list)).toEqual([4, 1, 3, 2]);
});

test('a match that ended while the phone was off takes its conversation and its unsent messages along', async () => {
  jest.setSystemTime(Date.parse(at(30)));
  for (const matchId of [2, 3]) await queueOwnMessage(matchId, { body: 'Are you there?' });
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [match(3)], removed_match_ids: [2, 3] });
  const list = open();
  await settle();
  expect(idsOf(list)).toEqual([3, 1]);
  expect([2, 3].map((id) => [isChatEnded(id), loadMessages(id).length])).toEqual([
    [true, 0],
    [false, 1],
  ]);
  expect(await loadQueuedChatMessages(2)).toEqual([]);
});

test('a whole list that lacks a match is no proof that it ended: what the member wrote there stays', async () => {
  for (const matchId of [1, 2]) await queueOwnMessage(matchId, { body: 'Are you there?' });
  const list = open();
  await settle();
  jest.mocked(fetchMatchesHydrated).mockResolvedValueOnce([match(3)]);
  jest.mocked(fetchMatchSummaryDelta).mockResolvedValueOnce({ matches: [], removed_match_ids: [1] });
  await refreshMatchList(list);
  expect([isChatEnded(1), isChatEnded(2)]).toEqual([true, false]);
  expect([await loadQueuedChatMessages(1), await loadQueuedChatMessages(2)]).toMatchObject([
    [],
    [{ status: 'sending' }],
  ]);
});

test('a deleted message is nobody’s last word, also after a restart', async () => {
  const list = open();
  await settle();
  const word = (shown: MatchList) =>
    shown.state.getState().matches.find(({ match_id }) => match_id === 1)?.last_message;
  const first = await queueOwnMessage(1, { body: 'Hello' });
  jest.advanceTimersByTime(1000);
  const second = await queueOwnMessage(1, { body: 'You cheap phone' });
  const words = [word(list)];
  for (const item of [second, first]) {
    await deleteMessage(1, item?.localId ?? 0);
    words.push(word(list), word(openMatchList()));
  }
  expect(words).toEqual(['You cheap phone', 'Hello', 'Hello', '', '']);
  // Whatever was written before this phone had the conversation: the service tells.
  await jest.advanceTimersByTimeAsync(10_000);
  expect(asked().at(-1)).toEqual([null, [3, 2, 1]]);
});

test('answers that come after the sign-out touch neither the list nor the disk', async () => {
  const news = hold(fetchMatchSummaryDelta);
  const requests = hold(fetchIncomingDailyIntroductions);
  const list = open();
  await clearSession();
  await saveSession(makeSession('tariro'));
  replaceAllMatches([], stampMatchRequest());
  replaceIncomingDailyRequests([]);
  await news({ matches: [match(7)], removed_match_ids: [] });
  await requests([request(7)]);
  expect(idsOf(list)).toEqual([3, 2, 1]);
  expect(loadMatches()).toEqual([]);
  expect(openMatchList().state.getState().requests).toEqual([]);
});

test('a summary without a name, photo or time has its row, and says again what was known', async () => {
  const bare = { name: '', photo_url: null, matched_at: '', summary_updated_at: null };
  jest
    .mocked(fetchMatchSummaryDelta)
    .mockResolvedValueOnce({ matches: [match(1, bare), match(9, bare)], removed_match_ids: [] });
  const list = open();
  await settle();
  const row = (id: number) => list.state.getState().matches.find(({ match_id }) => match_id === id);
  expect(row(1)).toMatchObject({ name: 'Match 1', matched_at: at(1) });
  expect(row(9)).toMatchObject({ name: 'Match', photo_url: null });
});

/** The buttons of the last alert. */
const press = (text: string) =>
  jest
    .mocked(showAlert)
    .mock.lastCall?.[0].buttons?.find((button) => button.text === text)
    ?.onPress?.();

test('who is turned down leaves at once, and is back when the service refuses', async () => {
  const list = open();
  await settle();
  reviewRequest(list, 1);
  const answer = hold(rejectDailyIntroduction);
  rejectRequest(list, request(1));
  press('Not interested');
  expect(requestIds(list)).toEqual([2]);
  await answer(new Error('Try later.'));
  expect(requestIds(list)).toEqual([1, 2]);
  expect(showAlert).toHaveBeenLastCalledWith({ title: 'Not updated', message: 'Try later.' });
  // Whoever has left the list is told what it is about.
  const answerLate = hold(rejectDailyIntroduction);
  rejectRequest(list, request(1));
  press('Not interested');
  list.memory.isFocused = false;
  await answerLate(new Error('Try later.'));
  expect(showAlert).toHaveBeenLastCalledWith({ title: 'Daily intro from Person 1', message: 'Try later.' });
  list.memory.isFocused = true;

  const late = hold(fetchIncomingDailyIntroductions);
  jest.mocked(rejectDailyIntroduction).mockResolvedValueOnce({ match_id: null });
  jest.mocked(fetchMatchesHydrated).mockResolvedValue([]);
  void refreshMatchList(list);
  rejectRequest(list, request(1));
  press('Not interested');
  await settle();
  await late([request(1), request(2)]);
  expect(requestIds(list)).toEqual([2]);
});

test.each([
  { name: 'becomes a match', answer: { match_id: 8 }, left: [2], opened: [8] },
  {
    name: 'becomes a match, for a member in another chat',
    isAway: true,
    answer: { match_id: 8 },
    left: [2],
    opened: [],
  },
  { name: 'ran out meanwhile', answer: new Error('This request has EXPIRED.'), left: [2], opened: [] },
  { name: 'has no chat yet: stays', answer: { match_id: null }, left: [1, 2], opened: [] },
])('an accepted request $name; the card of another one stays open', async ({ answer, isAway, left, opened }) => {
  const list = open();
  await settle();
  const chats: number[] = [];
  reviewRequest(list, 1);
  const end = hold(acceptDailyIntroduction);
  void acceptRequest(list, request(1), (matchId) => chats.push(matchId));
  reviewRequest(list, 2);
  if (isAway) stops.pop()?.();
  await end(answer);
  expect([requestIds(list), chats]).toEqual([left, opened]);
  expect(list.state.getState()).toMatchObject({ reviewedId: 2, answers: {} });
});

test('a debug session can follow how the list is kept fresh', async () => {
  globalThis.__LIVOZA_DEBUG_FRESHNESS__ = true;
  clearFreshnessTraceBuffer();
  jest.spyOn(console, 'log').mockImplementation(() => {});
  const list = open();
  await settle();
  emitChatActivity({ type: 'message_received', matchId: 1, lastMessage: 'Hi' });
  jest.mocked(fetchMatchesHydrated).mockRejectedValue(new Error('No network.'));
  await refreshMatchList(list);
  globalThis.__LIVOZA_DEBUG_FRESHNESS__ = false;
  const duration_ms = expect.any(Number);
  expect(
    getFreshnessTraceBuffer()
      .filter(({ domain }) => domain === 'matches')
      .map(({ event, payload }) => [event, payload]),
  ).toEqual([
    ['hydrate:start', { silent: true }],
    ['hydrate:end', { duration_ms, silent: true, mode: 'delta', count: 0, removed: 0, pending_daily: 2 }],
    ['local_summary_update', { match_id: 1, type: 'message_received', created_at: null, unread: null }],
    ['hydrate:start', { silent: false }],
    ['hydrate:error', { duration_ms, silent: false, mode: 'full', count: 3 }],
  ]);
});

// Stays last: the service's clock is known from here on.
test('on a phone that is an hour ahead, a live message without a time hides none that comes later', () => {
  jest.setSystemTime(Date.parse(at(20)) + 3_600_000);
  noteAnswerTime(new Date(at(20)).toUTCString(), performance.now());
  const list = open();
  hear(list, 20, { created_at: null, body: 'Hello' });
  expect(hear(list, 21)).toEqual(Array(2).fill(['Mhoro', 2]));
});
