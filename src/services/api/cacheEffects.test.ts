import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { getCached, invalidateCachePrefix, setCache } from '../requests/apiCache';
import { whileSeeding } from '../requests/bootstrapSeed';
import { holdService, makeSession, playService, reply } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import { fetchAppBootstrap } from './appBootstrap';
import { fetchDailyQuiz, updateDailyQuiz } from './dailyApi';
import { markCommunicationThreadRead } from './inboxApi';
import { getPrivacyStatusSnapshot, pauseAccount, toggleStealth, updatePrivacySettings } from './privacyApi';
import { getProfileStatusBundle, getProfileStatusBundleSnapshot } from './statusBundle';
import { fetchMatchingBadgeCounts, invalidateMatchingBadgeCountsCache } from './tabBadgesApi';

const counts = { likes_count: 1, unread_count: 2, pending_daily_count: 0, communications_unread_count: 0 };
const privacy = { paused_until: '2031-01-01T00:00:00Z', show_last_active: true, show_location: true };

beforeAll(() => startPhoneWith());

beforeEach(async () => {
  await clearSession();
  await saveSession(makeSession('rudo'));
});

afterEach(() => jest.restoreAllMocks());

async function signInAs(accountKey: string): Promise<void> {
  await clearSession();
  await saveSession(makeSession(accountKey));
}

const BADGES = 'GET /matching/badge-counts';

test('tab badges are kept for a moment, but not past a sign-out', async () => {
  const { next } = holdService();
  const together = [fetchMatchingBadgeCounts(), fetchMatchingBadgeCounts()];
  await (await next(BADGES)).answer(200, counts);
  expect(await Promise.all(together)).toEqual([counts, counts]);
  await expect(fetchMatchingBadgeCounts()).resolves.toEqual(counts);

  invalidateMatchingBadgeCountsCache();
  const overtaken = fetchMatchingBadgeCounts();
  const held = await next(BADGES);
  await signInAs('tariro');
  await held.answer(200, { ...counts, unread_count: 50 });
  await overtaken;
  expect(getCached('/matching/badge-counts')).toBeNull();
});

test('badges and the quiz wait for the start-up reply and are answered by it', async () => {
  const asked = playService(() => reply(500));
  const quiz = { quiz_version: '1', questions: [], completed: true, answers: {} };
  let finish = () => {};
  const seeding = whileSeeding(
    new Promise<void>((resolve) => {
      finish = resolve;
    }),
  );
  const reads = [fetchMatchingBadgeCounts(), fetchDailyQuiz()];
  setCache('/matching/badge-counts', counts);
  setCache('/daily/quiz#account=rudo', quiz);
  finish();
  await seeding;
  expect(await Promise.all(reads)).toEqual([counts, quiz]);
  expect(asked).toEqual([]);
});

test('answers that were taken are not replaced by a quiz that was asked for before', async () => {
  const { next } = holdService();
  const open = { quiz_version: '1', questions: [], completed: false, answers: {} };
  const early = fetchDailyQuiz();
  const update = updateDailyQuiz({ q: 'Yes' });
  const done = { ...open, completed: true };
  await (await next('PUT /daily/quiz')).answer(200, done);
  await update;
  await (await next('GET /daily/quiz')).answer(200, open);
  await early;
  expect(await fetchDailyQuiz()).toEqual(done);
});

test('a changed pause is known at once; a refused change leaves everything', async () => {
  playService(() => reply(200, privacy));
  setCache('/matching/badge-counts', counts);
  await pauseAccount('1w');
  expect(getPrivacyStatusSnapshot()).toEqual(privacy);
  expect(getCached('/matching/badge-counts')).toBeNull();

  playService(() => reply(429, { detail: 'rate limit exceeded' }));
  await expect(updatePrivacySettings({ show_location: false })).rejects.toThrow(
    'Too many changes too quickly. Wait a minute and try again.',
  );
  expect(getPrivacyStatusSnapshot()).toEqual(privacy);
});

test("a pause that is confirmed after a sign-out says nothing of the next member's", async () => {
  const { next } = holdService();
  const late = pauseAccount('1w');
  const held = await next('POST /privacy/pause');
  await signInAs('tariro');
  await held.answer(200, privacy);
  await late;
  expect(getPrivacyStatusSnapshot()).toBeNull();
});

test('what changed while the start-up reply was on its way holds against it', async () => {
  const { next } = holdService();
  const bootstrap = fetchAppBootstrap();
  const startUp = await next('GET /app/bootstrap');
  const changes = [pauseAccount('1w'), toggleStealth(true)];
  await (await next('POST /privacy/pause')).answer(200, privacy);
  await (await next('POST /subscriptions/stealth')).answer(200, { enabled: true });
  await Promise.all(changes);
  invalidateCachePrefix('/blocks');
  invalidateMatchingBadgeCountsCache();
  const stealthOf = (enabled: boolean) => ({ profile: {}, auth: {}, stealth: { enabled } });
  const late = {
    auth: { status: 'active' },
    profile_status: stealthOf(false),
    privacy: { ...privacy, paused_until: null },
    matching_badges: counts,
    blocks: { blocked_ids: [2], blocked_by_ids: [], blocked_relationship_ids: [] },
  };
  await startUp.answer(200, late);
  await bootstrap;
  expect(getPrivacyStatusSnapshot()).toEqual(privacy);
  expect(['/blocks/relationships', '/matching/badge-counts'].map((path) => getCached(path))).toEqual([null, null]);
  expect(getProfileStatusBundleSnapshot()).toBeNull();

  // Another call that was begun later brings its news first.
  await (await next('GET /profiles/me/status-bundle')).answer(200, stealthOf(true));
  const second = fetchAppBootstrap();
  const secondStartUp = await next('GET /app/bootstrap');
  const newest = getProfileStatusBundle(true);
  await (await next('GET /profiles/me/status-bundle')).answer(200, stealthOf(true));
  await newest;
  await secondStartUp.answer(200, late);
  await second;
  expect(getProfileStatusBundleSnapshot()?.stealth).toEqual({ enabled: true });
});

test('an inbox thread that was read renews the badges, one that was not keeps them', async () => {
  setCache('/matching/badge-counts', counts);
  playService(() => reply(500));
  await expect(markCommunicationThreadRead(5)).rejects.toThrow('Failed to mark message read');
  expect(getCached('/matching/badge-counts')).toEqual(counts);
  playService(() => reply(200));
  await markCommunicationThreadRead(5);
  expect(getCached('/matching/badge-counts')).toBeNull();
});
