import { showAlert } from '../device/alert';
import { keyValueStore } from '../device/keyValueStore';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { settle } from '../device/scriptedSettle';
import { steerPhone } from '../device/steering';
import {
  closeDailyIntroduction,
  type DailyIntroduction,
  type DailyQuiz,
  type DailyToday,
  fetchDailyQuiz,
  fetchDailyToday,
  reachOutDailyIntroduction,
  updateDailyQuiz,
} from '../services/api/dailyApi';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { ApiError } from '../services/requests/apiErrors';
import { makeSession } from '../services/requests/scriptedService';
import { clearSession, saveSession } from '../services/session/sessionStore';
import { refreshLoad } from '../services/sharedLoad';
import { closeIntroduction, followDailyNews, openDailyDay, reachOut, visitDailyDay } from './dailyDay';
import { typeMessage } from './dailyMessages';
import { chooseAnswer, goBack } from './dailyQuiz';
import { readDailyQuizDraft, saveDailyQuizDraft } from './dailyQuizDraft';
import { type DailyDay, waitingIntroductions } from './dailyState';
import { clearDailyData, loadDailySnapshot, saveDailyQuiz, saveDailyToday } from './dailyStore';
import { selectDailyView } from './dailyView';

jest.mock('../device/alert');
jest.mock('../services/api/dailyApi', () => ({
  ...jest.requireActual('../services/api/dailyApi'),
  fetchDailyToday: jest.fn(),
  fetchDailyQuiz: jest.fn(),
  updateDailyQuiz: jest.fn(),
  reachOutDailyIntroduction: jest.fn(),
  closeDailyIntroduction: jest.fn(),
}));

const RUDO = { accountKey: 'rudo', ageRange: { min: 25, max: 31 } };
const ADVANCE_MS = 280;

const introduction = (id: number): DailyIntroduction => ({
  id,
  status: 'pending',
  match_id: null,
  expires_at: null,
  compatibility_score: null,
  compatibility_reasons: [],
  profile: { user_id: id, name: `Person ${id}`, is_verified: false } as DailyIntroduction['profile'],
});
const today = (given: Partial<DailyToday> = {}): DailyToday => ({
  enabled: true,
  profile_ready: true,
  quiz_completed: true,
  next_batch_at: null,
  introductions: [1, 2, 3].map(introduction),
  ...given,
});
const quiz = (given: Partial<DailyQuiz> = {}): DailyQuiz => ({
  quiz_version: '1',
  questions: ['a', 'b', 'c'].map((id) => ({ id, prompt: `${id}?`, options: ['1', '2'] })),
  completed: true,
  answers: { a: '1', b: '1', c: '1' },
  ...given,
});
const OPEN_QUIZ = quiz({ completed: false, answers: {} });

/** Each call of the function waits until the test answers it. */
function held<Reply>(request: (...values: never[]) => Promise<Reply>) {
  const waiting: { answer: (reply: Reply) => void; refuse: (error: Error) => void }[] = [];
  jest
    .mocked(request)
    .mockImplementation(() => new Promise<Reply>((answer, refuse) => waiting.push({ answer, refuse })));
  return async (index: number) => {
    await settle();
    const call = waiting[index];
    if (!call) throw new Error(`Only ${waiting.length} calls were made.`);
    return call;
  };
}

const waitingIds = (day: DailyDay) => waitingIntroductions(day.state.getState()).map(({ id }) => id);

let stop = () => {};
function open(visitor = RUDO): DailyDay {
  const day = openDailyDay(visitor);
  const stops = [followDailyNews(day), visitDailyDay(day, visitor)];
  stop = () => {
    for (const end of stops) end();
  };
  return day;
}

beforeEach(async () => {
  await startPhoneWith();
  await keyValueStore.multiRemove(await keyValueStore.getAllKeys());
  await saveSession(makeSession('rudo'));
  jest.mocked(fetchDailyToday).mockImplementation(async () => today());
  jest.mocked(fetchDailyQuiz).mockImplementation(async () => quiz());
});
afterEach(() => {
  stop();
  jest.resetAllMocks();
});

test('a range that arrives while the first load runs is asked for as well, and its people are shown', async () => {
  const call = held(fetchDailyToday);
  const day = open();
  const first = await call(0);
  stop();
  stop = visitDailyDay(day, { ...RUDO, ageRange: { min: 30, max: 40 } });
  first.answer(today());
  (await call(1)).answer(today({ introductions: [introduction(9)] }));
  await settle();
  expect(fetchDailyToday).toHaveBeenLastCalledWith({ minAge: 30, maxAge: 40 });
  expect(waitingIds(day)).toEqual([9]);
});

test('the next people are asked for once when their time has come, however late the service or the phone is', async () => {
  jest.useFakeTimers({ now: Date.now() });
  const comeAfter = (minutes: number) =>
    jest
      .mocked(fetchDailyToday)
      .mockResolvedValue(today({ next_batch_at: new Date(Date.now() + minutes * 60_000).toISOString() }));
  const asked = () => jest.mocked(fetchDailyToday).mock.calls.length;
  const pass = (minutes: number) => jest.advanceTimersByTimeAsync(minutes * 60_000);
  comeAfter(30);
  open();
  await pass(29);
  expect(asked()).toBe(1);
  await pass(30);
  expect(asked()).toBe(2);

  comeAfter(30);
  emitMatchmakingEvent({ type: 'daily_changed' });
  await pass(1);
  steerPhone('appState', 'background');
  await pass(60);
  expect(asked()).toBe(3);
  steerPhone('appState', 'active');
  await pass(60);
  expect(asked()).toBe(4);

  comeAfter(0.5);
  emitMatchmakingEvent({ type: 'daily_changed' });
  await pass(0.6);
  comeAfter(30);
  // The service's push is faster than the clock.
  emitMatchmakingEvent({ type: 'daily_changed' });
  await pass(0.1);
  expect(asked()).toBe(6);
  jest.useRealTimers();
});

test('a pull during a load that fails is a new try', async () => {
  const call = held(fetchDailyToday);
  const day = open();
  const first = await call(0);
  const pull = refreshLoad(day);
  first.refuse(new Error('No network.'));
  (await call(1)).answer(today());
  await pull;
  expect([waitingIds(day), day.state.getState().problem]).toEqual([[1, 2, 3], null]);
});

test('an answered card leaves at once; refused, it is back in its place with the message', async () => {
  const day = open();
  await settle();
  const reach = held(reachOutDailyIntroduction);
  const close = held(closeDailyIntroduction);
  typeMessage(day, 2, ' Mhoro! ');
  void reachOut(day, introduction(2));
  void closeIntroduction(day, introduction(1));
  // The first card's request still runs: neither a second tap nor the other card's end frees it.
  void reachOut(day, introduction(2));
  expect(waitingIds(day)).toEqual([3]);
  (await close(0)).answer({ match_id: null });
  await settle();
  void closeIntroduction(day, introduction(2));
  expect(waitingIds(day)).toEqual([3]);
  expect(closeDailyIntroduction).toHaveBeenCalledTimes(1);
  expect(jest.mocked(reachOutDailyIntroduction).mock.calls).toEqual([[2, 'Mhoro!']]);

  jest.mocked(fetchDailyToday).mockRejectedValue(new Error('Offline'));
  (await reach(0)).refuse(new ApiError('Try later.', 429));
  await settle();
  expect(waitingIds(day)).toEqual([2, 3]);
  expect(day.messages.getState()[2]).toBe(' Mhoro! ');
  expect(showAlert).toHaveBeenCalledWith({ title: 'Message not sent', message: 'Try later.' });

  // The member looks away, and the system closes the app.
  void closeIntroduction(day, introduction(3));
  stop();
  (await close(1)).refuse(new Error('Try later.'));
  await settle();
  expect(showAlert).toHaveBeenLastCalledWith({ title: 'Daily intro with Person 3', message: 'Try later.' });
  const reopened = open();
  await settle();
  expect(reopened.messages.getState()).toEqual({ 2: ' Mhoro! ' });
});

test('a message is kept although the member was back for a moment only before the system closed the app', async () => {
  const day = open();
  await settle();
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  typeMessage(day, 2, 'Mhoro!');
  steerPhone('appState', 'background');
  await settle();
  const reopened = openDailyDay(RUDO);
  await settle();
  expect(reopened.messages.getState()).toEqual({ 2: 'Mhoro!' });
  steerPhone('appState', 'active');
});

test('a message that an earlier version kept is there, beside what is typed before it is read', async () => {
  await keyValueStore.setItem('livoza_daily_messages_v1:rudo', '{"2":"Mhoro!","3":"Hi"}');
  const day = open();
  typeMessage(day, 3, 'Hello');
  await settle();
  expect(day.messages.getState()).toEqual({ 2: 'Mhoro!', 3: 'Hello' });
});

test('a look at the day that ends before its messages are read, or without a day to show, leaves them alone', async () => {
  const day = open();
  await settle();
  typeMessage(day, 2, 'Mhoro!');
  stop();
  await settle();
  open();
  stop();
  await settle();
  clearDailyData();
  jest.mocked(fetchDailyToday).mockRejectedValue(new Error('Offline'));
  open();
  await settle();
  stop();
  await settle();
  const reopened = open();
  await settle();
  expect(reopened.messages.getState()).toEqual({ 2: 'Mhoro!' });
});

test('an older answer of the service brings nobody back who was answered meanwhile', async () => {
  const day = open();
  await settle();
  const call = held(fetchDailyToday);
  emitMatchmakingEvent({ type: 'daily_changed' });
  const older = await call(0);
  jest.mocked(reachOutDailyIntroduction).mockResolvedValue({ match_id: 77 });
  await reachOut(day, introduction(1));
  // On a full profile, the service having taken it.
  emitMatchmakingEvent({ type: 'daily_changed', userId: 2, action: 'pass' });
  older.answer(today());
  await settle();
  expect(waitingIds(day)).toEqual([3]);
  expect(loadDailySnapshot('rudo').today?.introductions[0]).toMatchObject({ status: 'reached_out', match_id: 77 });
  (await call(1)).answer(today({ introductions: [introduction(3)] }));
  await settle();
  expect(waitingIds(day)).toEqual([3]);
});

test('the quiz moves on by itself, goes back within the moment, and is sent with its last answer', async () => {
  jest.mocked(fetchDailyToday).mockResolvedValue(today({ quiz_completed: false, introductions: [] }));
  jest.mocked(fetchDailyQuiz).mockResolvedValue(OPEN_QUIZ);
  const day = open();
  await settle();
  const { getState } = day.state;
  chooseAnswer(day, 'a', '1');
  chooseAnswer(day, 'a', '2');
  await settle(ADVANCE_MS);
  expect(getState().progress).toEqual({ answers: { a: '1' }, index: 1 });
  chooseAnswer(day, 'b', '2');
  goBack(day);
  await settle(ADVANCE_MS);
  expect(getState().progress).toEqual({ answers: { a: '1', b: '2' }, index: 0 });
  expect(await readDailyQuizDraft(OPEN_QUIZ)).toEqual(getState().progress);

  // An answer that the service gave before the quiz was sent comes in after it.
  const call = held(fetchDailyToday);
  emitMatchmakingEvent({ type: 'daily_changed' });
  const older = await call(0);
  jest.mocked(updateDailyQuiz).mockResolvedValue(quiz());
  jest.mocked(fetchDailyQuiz).mockResolvedValue(quiz());
  for (const question of ['a', 'b', 'c']) {
    chooseAnswer(day, question, '1');
    await settle(ADVANCE_MS);
  }
  expect(updateDailyQuiz).toHaveBeenCalledWith({ a: '1', b: '1', c: '1' });
  older.answer(today({ quiz_completed: false, introductions: [] }));
  await settle();
  expect(selectDailyView(getState())).toBe('loading');
  (await call(1)).answer(today());
  (await call(2)).answer(today());
  await settle();
  expect(selectDailyView(getState())).toBe('people');
  expect(await readDailyQuizDraft(OPEN_QUIZ)).toBeNull();
});

test('offline, the saved quiz opens with its unfinished answers, and the next one joins them', async () => {
  saveDailyQuiz('rudo', OPEN_QUIZ);
  await saveDailyQuizDraft(OPEN_QUIZ, { answers: { a: '2', b: '2' }, index: 2 });
  jest.mocked(fetchDailyToday).mockRejectedValue(new Error('Offline'));
  jest.mocked(fetchDailyQuiz).mockRejectedValue(new Error('Offline'));
  const day = open();
  expect(selectDailyView(day.state.getState())).toBe('quiz');
  await settle();
  expect(day.state.getState()).toMatchObject({ progress: { index: 2 }, problem: 'Offline' });
  chooseAnswer(day, 'c', '1');
  // Closed before the quiz could go on.
  expect((await readDailyQuizDraft(OPEN_QUIZ))?.answers).toEqual({ a: '2', b: '2', c: '1' });
});

test('a day that arrives after the sign-out is neither shown nor kept', async () => {
  saveDailyToday('rudo', today({ introductions: [introduction(1)] }));
  const call = held(fetchDailyToday);
  const day = open();
  const late = await call(0);
  await clearSession();
  await saveSession(makeSession('tariro'));
  late.answer(today());
  await settle();
  expect(waitingIds(day)).toEqual([1]);
  expect(loadDailySnapshot('rudo').today?.introductions).toHaveLength(1);
});
