import { forgetPerson } from '../chat/conversation/forgetPerson';
import { keyValueStore } from '../device/keyValueStore';
import { startPhoneWith } from '../device/scriptedDatabase.web';
import { settle } from '../device/scriptedSettle';
import { steerPhone } from '../device/steering';
import { createGoldReachOut, fetchLikedProfiles, type LikedProfile } from '../services/api/likesApi';
import { FOREGROUND_SETTLE_MS } from '../services/lifecycleBus';
import { emitMatchmakingEvent } from '../services/matchmakingBus';
import { makeSession } from '../services/requests/scriptedService';
import { saveSession } from '../services/session/sessionStore';
import {
  followSentLikes,
  loadSentLikes,
  openReachOutComposer,
  openSentLikes,
  type SentLikes,
  sendReachOut,
  visitSentLikes,
} from './likesSent';

jest.mock('../services/api/likesApi', () => ({
  ...jest.requireActual('../services/api/likesApi'),
  createGoldReachOut: jest.fn(),
  fetchLikedProfiles: jest.fn(),
}));

const profile = (user_id: number): LikedProfile => ({
  entry_id: user_id,
  user_id,
  name: `Person${user_id}`,
  photo_url: null,
  age: 28,
  location_label: null,
  gold_reach_out_id: null,
  gold_reach_out_status: null,
});

const ids = (likes: SentLikes) => likes.state.getState().profiles?.map(({ user_id }) => user_id);

function writeTo(likes: SentLikes, userId: number, text: string) {
  openReachOutComposer(likes, profile(userId));
  const { composer } = likes.state.getState();
  if (!composer) throw new Error('The sheet stayed closed.');
  composer.draft.write(text);
  return composer;
}

/** What the sheet holds that is opened for this person after a restart. */
async function textTo(to: LikedProfile) {
  const likes = openSentLikes();
  openReachOutComposer(likes, to);
  await settle();
  return likes.state.getState().composer?.draft.state.getState().text;
}

beforeEach(async () => {
  await startPhoneWith();
  await keyValueStore.multiRemove(await keyValueStore.getAllKeys());
  await saveSession(makeSession('rudo'));
  jest.mocked(fetchLikedProfiles).mockImplementation(async () => ({ profiles: [profile(1), profile(2)] }));
});

test('a message that arrives leaves alone what is being written to somebody else', async () => {
  const likes = openSentLikes();
  await loadSentLikes(likes);
  let arrive = () => {};
  jest.mocked(createGoldReachOut).mockReturnValue(
    new Promise((resolve) => {
      arrive = () => resolve({ reach_out_id: 7, status: 'pending' });
    }),
  );
  const openReachOut = jest.fn();
  const sending = sendReachOut(likes, writeTo(likes, 1, ' Mhoro! '), openReachOut);
  const other = writeTo(likes, 2, 'Half a thought');
  arrive();
  await sending;
  await settle();

  const { composer, profiles } = likes.state.getState();
  expect(composer).toBe(other);
  expect(other.draft.state.getState().text).toBe('Half a thought');
  expect(openReachOut).not.toHaveBeenCalled();
  expect(profiles?.map(({ gold_reach_out_id }) => gold_reach_out_id)).toEqual([7, null]);

  // It is there after a restart, too; the message that has arrived is not.
  expect([await textTo(profile(1)), await textTo(profile(2))]).toEqual(['', 'Half a thought']);
});

test('a message that arrived as the app ended is not taken for the next one', async () => {
  jest.mocked(createGoldReachOut).mockReturnValue(new Promise(() => {}));
  const likes = openSentLikes();
  void sendReachOut(likes, writeTo(likes, 1, 'Mhoro!'), () => {});
  await settle();
  const declined = { ...profile(1), gold_reach_out_id: 7, gold_reach_out_status: 'declined' };
  expect([await textTo(profile(1)), await textTo(declined)]).toEqual(['Mhoro!', '']);
});

test('whoever was blocked is gone at once, and a list that was on its way does not bring them back', async () => {
  const likes = openSentLikes();
  const stop = followSentLikes(likes);
  await loadSentLikes(likes);
  void loadSentLikes(likes);
  jest.mocked(fetchLikedProfiles).mockImplementation(async () => ({ profiles: [profile(2)] }));
  forgetPerson(1);
  expect(ids(likes)).toEqual([2]);
  await settle();
  expect(ids(likes)).toEqual([2]);
  stop();
});

test('a list whose refresh failed is asked for again over the next network', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  const likes = openSentLikes();
  await loadSentLikes(likes);
  jest.mocked(fetchLikedProfiles).mockRejectedValueOnce(new Error('No network.'));
  const leave = visitSentLikes(likes);
  await settle();
  jest.mocked(fetchLikedProfiles).mockImplementation(async () => ({ profiles: [profile(3)] }));
  window.dispatchEvent(new Event('online'));
  await settle();
  expect(ids(likes)).toEqual([3]);
  leave();
});

test('whoever comes back to the app sees whom they still wait for', async () => {
  jest.useFakeTimers();
  jest.mocked(fetchLikedProfiles).mockResolvedValueOnce({ profiles: [profile(1), profile(2)] });
  const likes = openSentLikes();
  const leave = visitSentLikes(likes);
  await settle();
  jest.mocked(fetchLikedProfiles).mockResolvedValueOnce({ profiles: [profile(2)] });
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  jest.advanceTimersByTime(FOREGROUND_SETTLE_MS);
  await settle();
  expect(ids(likes)).toEqual([2]);
  leave();
  jest.useRealTimers();
});

test('whoever likes back leaves the list in view, although the push names no one', async () => {
  jest.mocked(fetchLikedProfiles).mockResolvedValueOnce({ profiles: [profile(1), profile(2)] });
  const likes = openSentLikes();
  const leave = visitSentLikes(likes);
  await settle();
  expect(ids(likes)).toEqual([1, 2]);
  jest.mocked(fetchLikedProfiles).mockResolvedValueOnce({ profiles: [profile(2)] });
  emitMatchmakingEvent({ type: 'match_created', matchId: 5 });
  await settle();
  expect(ids(likes)).toEqual([2]);
  leave();
});
