import { showAlert } from '../device/alert';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { settle } from '../device/scriptedSettle';
import { steerPhone } from '../device/steering.web';
import { loadLikes, loadLikesMeta, saveLikes } from '../people/likesStore';
import { type SwipeResult, sendSwipe } from '../services/api/feedApi';
import { fetchLikedYou, type LikedYouEntry } from '../services/api/likesApi';
import { emitMatchmakingEvent, onMatchmakingEvent } from '../services/matchmakingBus';
import { makeSession } from '../services/requests/scriptedService';
import { invalidateAuthSessionScope } from '../services/session/authScope';
import { saveSession } from '../services/session/sessionStore';
import { answerLike } from './likeAnswers';
import {
  followReceivedLikes,
  openReceivedLikes,
  pullLikes,
  type ReceivedLikes,
  shownLikes,
  visitReceivedLikes,
} from './likesReceived';

jest.mock('../device/alert');
jest.mock('../media/imageCache', () => ({ prefetchImages: async () => {} }));
jest.mock('../services/api/likesApi', () => ({
  ...jest.requireActual('../services/api/likesApi'),
  fetchLikedYou: jest.fn(),
}));
jest.mock('../services/api/feedApi', () => ({
  ...jest.requireActual('../services/api/feedApi'),
  sendSwipe: jest.fn(),
}));

const like = (id: number): LikedYouEntry => ({
  entry_id: id * 10,
  user_id: id,
  name: `Person${id}`,
  photo_url: null,
  created_at: `2026-03-0${9 - id}T10:00:00Z`,
  gold_reach_out_id: null,
  gold_reach_out_status: null,
  gold_message_preview: null,
  last_active: null,
  is_verified: false,
});
const received = (...ids: number[]) => ({ count: ids.length, total_count: ids.length, likes: ids.map(like) });
const TAKEN: SwipeResult = { swipe_id: 1, match: false, match_id: null };

/** Each call of the function waits until the test answers it. */
function held<Reply>(request: (...values: never[]) => Promise<Reply>) {
  const calls: { answer: (reply: Reply) => Promise<void>; refuse: (words: string) => Promise<void> }[] = [];
  jest.mocked(request).mockImplementation(
    () =>
      new Promise<Reply>((resolve, reject) =>
        calls.push({
          answer: (reply) => {
            resolve(reply);
            return settle();
          },
          refuse: (words) => {
            reject(new Error(words));
            return settle();
          },
        }),
      ),
  );
  return (index: number) => calls[index] ?? { answer: fail, refuse: fail };
}
const fail = async () => {
  throw new Error('Nobody asked.');
};

const ids = (likes: ReceivedLikes) => shownLikes(likes.state.getState())?.likes.map(({ user_id }) => user_id);
const savedIds = () => loadLikes().map(({ user_id }) => user_id);
const press = (likes: ReceivedLikes, id: number) =>
  void answerLike(likes, { like: like(id), action: 'like', openChat: () => {} });

let stops: (() => void)[] = [];
function open(): ReceivedLikes {
  const likes = openReceivedLikes();
  stops = [followReceivedLikes(likes), visitReceivedLikes(likes)];
  return likes;
}

beforeEach(async () => {
  await startPhoneWith();
  await saveSession(makeSession('rudo'));
  saveLikes([1, 2, 3].map(like), { total_count: 3 });
  jest.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  for (const stop of stops) stop();
  jest.restoreAllMocks();
  jest.resetAllMocks();
});

test('an answered card stays away, although a list asked for before it still has it', async () => {
  const lists = held(fetchLikedYou);
  const swipes = held(sendSwipe);
  const likes = open();
  expect(ids(likes)).toEqual([1, 2, 3]);
  press(likes, 2);
  expect([ids(likes), savedIds()]).toEqual([
    [1, 3],
    [1, 3],
  ]);
  await swipes(0).answer(TAKEN);
  await lists(0).answer(received(1, 2, 3));
  expect([ids(likes), savedIds(), loadLikesMeta()?.total_count]).toEqual([[1, 3], [1, 3], 2]);
});

test.each([
  { name: 'in the order of the presses', refusals: [0, 1], list: [1, 2, 3], after: [1, 2, 3] },
  { name: 'the other way round', refusals: [1, 0], list: [1, 2, 3], after: [1, 2, 3] },
  { name: 'after a list without them', refusals: [0, 1], list: [4], after: [1, 2, 4] },
])('refused cards are back in their places, once: $name', async ({ refusals, list, after }) => {
  const lists = held(fetchLikedYou);
  const swipes = held(sendSwipe);
  const likes = open();
  press(likes, 1);
  press(likes, 2);
  await lists(0).answer(received(...list));
  expect(ids(likes)).toEqual(after.slice(2));
  for (const refusal of refusals) await swipes(refusal).refuse('Too many requests');
  expect(ids(likes)).toEqual(after);
  expect(savedIds()).toEqual(after);
  expect(showAlert).toHaveBeenCalledTimes(2);
});

test('a list with likes that nobody told of has them counted anew, and only such a list', async () => {
  const lists = held(fetchLikedYou);
  const events: string[] = [];
  const likes = open();
  stops.push(onMatchmakingEvent(({ type }) => events.push(type)));
  await lists(0).answer(received(1, 2, 3));
  expect(events).toEqual([]);
  void pullLikes(likes);
  await lists(1).answer(received(1, 2, 3, 4));
  expect(events).toEqual(['likes_counted']);
});

test('a pull during a load that fails is a new try', async () => {
  const lists = held(fetchLikedYou);
  const likes = open();
  const pull = pullLikes(likes);
  await lists(0).refuse('No network.');
  await lists(1).answer(received(4));
  await pull;
  expect([ids(likes), likes.state.getState()]).toEqual([[4], expect.objectContaining({ hasFailed: false })]);
});

test('a pull during a load that succeeds asks no second time', async () => {
  const lists = held(fetchLikedYou);
  const likes = open();
  const pull = pullLikes(likes);
  await lists(0).answer(received(4));
  await pull;
  expect([ids(likes), jest.mocked(fetchLikedYou).mock.calls.length]).toEqual([[4], 1]);
});

test('a list whose refresh failed is asked for again over the next network', async () => {
  const lists = held(fetchLikedYou);
  const likes = open();
  await lists(0).refuse('No network.');
  window.dispatchEvent(new Event('online'));
  await lists(1).answer(received(4));
  expect(ids(likes)).toEqual([4]);
});

test('news that come while the list is on its way are asked for after it, and so are those of an absence', async () => {
  const lists = held(fetchLikedYou);
  const likes = open();
  jest.useFakeTimers({ now: Date.now() });
  emitMatchmakingEvent({ type: 'likes_changed' });
  await jest.advanceTimersByTimeAsync(1000);
  void lists(0).answer(received(1));
  await jest.advanceTimersByTimeAsync(10);
  void lists(1).answer(received(1, 4));
  await jest.advanceTimersByTimeAsync(10);
  expect(ids(likes)).toEqual([1, 4]);

  steerPhone('appState', 'background');
  await jest.advanceTimersByTimeAsync(60_000);
  steerPhone('appState', 'active');
  await jest.advanceTimersByTimeAsync(5000);
  void lists(2).answer(received(1, 4, 5));
  await jest.advanceTimersByTimeAsync(10);
  jest.useRealTimers();
  expect(ids(likes)).toEqual([1, 4, 5]);
});

test('what comes after the sign-out changes nothing on the phone', async () => {
  const lists = held(fetchLikedYou);
  const swipes = held(sendSwipe);
  const likes = open();
  press(likes, 1);
  invalidateAuthSessionScope();
  saveLikes([]);
  await lists(0).answer(received(1, 2, 3));
  await swipes(0).refuse('Swipe failed');
  expect(savedIds()).toEqual([]);
  expect(showAlert).not.toHaveBeenCalled();
});

test('several changes lead to one request, and one made under another screen is not forgotten', async () => {
  jest.mocked(fetchLikedYou).mockImplementation(async () => received(1, 3));
  const likes = open();
  await settle();
  jest.useFakeTimers();
  emitMatchmakingEvent({ type: 'likes_changed' });
  jest.advanceTimersByTime(500);
  emitMatchmakingEvent({ type: 'match_created', userId: 3 });
  expect(ids(likes)).toEqual([1]);
  jest.advanceTimersByTime(799);
  expect(fetchLikedYou).toHaveBeenCalledTimes(1);
  jest.advanceTimersByTime(1);
  expect(fetchLikedYou).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
  await settle();

  const leave = stops.pop();
  leave?.();
  stops.push(visitReceivedLikes(likes));
  expect(fetchLikedYou).toHaveBeenCalledTimes(2);
  stops.pop()?.();
  emitMatchmakingEvent({ type: 'likes_changed', userId: 1, action: 'pass' });
  stops.push(visitReceivedLikes(likes));
  expect(fetchLikedYou).toHaveBeenCalledTimes(3);
  await settle();
  await pullLikes(likes);
  expect(fetchLikedYou).toHaveBeenCalledTimes(4);
});
