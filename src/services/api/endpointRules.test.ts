import { makeSession, playService, reply } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import {
  closeDailyIntroduction,
  fetchDailyToday,
  fetchIncomingDailyIntroductions,
  reachOutDailyIntroduction,
} from './dailyApi';
import { checkAccountVerified, checkEmailVerified } from './emailApi';
import { sendSwipe } from './feedApi';
import { fetchMatchesHydrated, fetchMatchSummaryDelta } from './matchesApi';
import { fetchMessages, sendMessageRest } from './messagesApi';
import { fetchMyProfile, fetchMyProfileForSync, fetchProfile } from './profileApi';

beforeEach(async () => {
  await clearSession();
  await saveSession(makeSession('rudo'));
});

afterEach(() => jest.restoreAllMocks());

test.each([
  { status: 503, text: 'Cannot reach the server right now. Check your connection and try again.' },
  { status: 404, text: 'Profile not found' },
  { status: 403, text: 'Profile not found' },
  { status: 429, text: 'Slow down.' },
  { status: 400, text: "Couldn't load this profile. Please try again." },
])("another member's profile: $status", async ({ status, text }) => {
  jest.useFakeTimers();
  playService(() => reply(status, { detail: 'Slow down.' }));
  const outcome = fetchProfile(2).catch((error: Error) => error.message);
  await jest.runAllTimersAsync();
  expect(await outcome).toBe(text);
  jest.useRealTimers();
});

test('an account without a profile is no failure for the sync, also when both reads share the request', async () => {
  const asked = playService(() => reply(404, { detail: 'PROFILE not found' }));
  const plain = fetchMyProfile().catch((error: Error) => error.message);
  expect(await Promise.all([plain, fetchMyProfileForSync()])).toEqual(['PROFILE not found', null]);
  expect(asked).toHaveLength(1);
  playService(() => reply(404, { detail: 'No such page' }));
  await expect(fetchMyProfileForSync('rudo')).rejects.toThrow('No such page');
});

test('a refused chat call tells the chat why', async () => {
  const detail = 'Match not found';
  playService(() => reply(404, { detail }));
  await expect(fetchMessages(3)).rejects.toMatchObject({ message: 'Failed to load messages', status: 404, detail });
  await expect(sendMessageRest(3, 'Hi')).rejects.toMatchObject({ message: detail, status: 404 });
  playService(() => reply(200, '<html>'));
  // The message may have arrived: to the chat this is a network that failed, not a refusal.
  await expect(sendMessageRest(3, 'Hi')).rejects.toMatchObject({ message: 'Send failed', status: undefined });
});

test('a double tap swipes once; the other answer is sent at once', async () => {
  const asked = playService((_, count) => reply(200, { swipe_id: count }));
  const swipes = await Promise.all([sendSwipe(2, 'like'), sendSwipe(2, 'like'), sendSwipe(2, 'pass')]);
  expect(swipes.map(({ swipe_id }) => swipe_id)).toEqual([1, 1, 2]);
  await sendSwipe(2, 'like');
  expect(asked).toHaveLength(3);
});

test('an introduction whose answer got lost stands as the day tells', async () => {
  const introduction = { id: 4, status: 'reached_out', match_id: 9, profile: { user_id: 2 } };
  const today = { enabled: true, profile_ready: true, quiz_completed: true, introductions: [introduction] };
  playService(({ method }) => (method === 'POST' ? reply(502) : reply(200, today)));
  await expect(reachOutDailyIntroduction(4, 'Hi')).resolves.toMatchObject({ match_id: 9 });
  await expect(closeDailyIntroduction(4)).rejects.toThrow('Daily introductions are unavailable right now.');
});

test('one bad row costs nobody the others, and a missing detail has its harmless value', async () => {
  const row = { match_id: 3, user_id: 2, matched_at: 'T', photo_url: 42, badge: 'gold' };
  const rows = [null, { ...row, match_id: '3' }, row, 'x', { match_id: 4 }];
  playService(() => reply(200, rows));
  const [match, ...others] = await fetchMatchesHydrated();
  expect(others).toEqual([]);
  expect(match).toMatchObject({ match_id: 3, name: '', photo_url: null, unread: 0, is_online: false, badge: 'gold' });

  playService(() => reply(200, [{ match_id: 3, user_id: 2 }]));
  expect(await fetchMatchesHydrated()).toMatchObject([{ match_id: 3, matched_at: '' }]);

  // Of a change, what is left out or can't be read is no news; null is.
  const changes = [{ match_id: 3, photo_url: 42, source: null }, { match_id: 4, unread: 2 }, { unread: 1 }];
  playService(() => reply(200, { matches: changes, removed_match_ids: [5] }));
  expect(await fetchMatchSummaryDelta('T', [3])).toEqual({
    matches: [
      { match_id: 3, source: null },
      { match_id: 4, unread: 2 },
    ],
    removed_match_ids: [5],
  });

  playService(() => reply(200, { removed_match_ids: [3] }));
  await expect(fetchMatchSummaryDelta(null, [3])).rejects.toThrow('Failed to load match summary updates');
});

const request = (id: number, changes = {}) => ({
  id,
  status: 'reached_out',
  reached_out_at: new Date().toISOString(),
  profile: { user_id: id, name: 'Tariro', photo_urls: ['https://media/1.jpg', 7] },
  ...changes,
});

test('only Daily requests that can still be answered come through', async () => {
  const gone = [
    request(2, { match_id: 9 }),
    request(3, { expires_at: '2020-01-01T00:00:00Z' }),
    request(4, { profile: 0 }),
  ];
  playService(() => reply(200, [...gone, request(1)]));
  const requests = await fetchIncomingDailyIntroductions();
  expect(requests.map(({ id }) => id)).toEqual([1]);
  expect(requests[0]).toMatchObject({ message: '', match_id: null, profile: { photo_urls: ['https://media/1.jpg'] } });
});

test('Daily asks for nobody while nobody is signed in', async () => {
  await clearSession();
  const asked = playService(() => reply(200));
  await expect(fetchDailyToday()).rejects.toThrow('Unable to load Daily without a signed-in account.');
  expect(asked).toEqual([]);
});

test.each([
  { name: 'the account counts first', status: { account_verified: true, email_verified: false }, gives: [true, false] },
  { name: 'else the address', status: { account_verified: null, email_verified: true }, gives: [true, true] },
  { name: 'else the profile knows', profile: { email_verified: true }, gives: [true, true] },
  { name: 'nobody knows', gives: [false, false] },
  { name: 'nobody can tell', profile: '<html>', gives: Array(2).fill('Unable to check email verification status.') },
])('verified or not: $name', async ({ status, profile, gives }) => {
  playService(({ path }) => {
    const body = path === '/profiles/me' ? profile : status;
    return body ? reply(200, body) : reply(400);
  });
  const checks = [checkAccountVerified(), checkEmailVerified()];
  expect(await Promise.all(checks.map((check) => check.catch((error: Error) => error.message)))).toEqual(gives);
});
