import { startPhoneWith } from '../../device/storeLab.web';
import { getBlockedUserIds, getSwipedUserIds, markSwiped, replaceBlockedUsers } from '../../discovery/feedStore';
import { clearApiCache, getCached, setCache } from '../requests/apiCache';
import { whileSeeding } from '../requests/bootstrapSeed';
import { makeSession, playService, reply } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import { fetchAppBootstrap } from './appBootstrap';
import { fetchDailyQuiz, updateDailyQuiz } from './dailyApi';
import { markCommunicationThreadRead } from './inboxApi';
import { getPrivacyStatusSnapshot, pauseAccount, toggleStealth, updatePrivacySettings } from './privacyApi';
import { updateProfileGender } from './profileApi';
import { blockUser, syncBlockedRelationshipCache } from './safetyApi';
import { getProfileStatusBundle, getProfileStatusBundleSnapshot } from './statusBundle';
import { fetchMatchingBadgeCounts, invalidateMatchingBadgeCountsCache } from './tabBadgesApi';

const counts = { likes_count: 1, unread_count: 2, pending_daily_count: 0, communications_unread_count: 0 };
const privacy = { paused_until: '2031-01-01T00:00:00Z', show_last_active: true, show_location: true };

beforeAll(() => startPhoneWith());

beforeEach(async () => {
  await clearSession();
  await saveSession(makeSession('rudo'));
  replaceBlockedUsers([]);
});

afterEach(() => jest.restoreAllMocks());

/** A service that answers a call when the test says so. */
function holdService() {
  const waiting = new Map<string, (response: Response) => void>();
  playService(({ method, path }) => new Promise((resolve) => waiting.set(`${method} ${path}`, resolve)));
  const isAsked = async (call: string) => {
    while (!waiting.has(call)) await new Promise((resolve) => setTimeout(resolve));
  };
  return {
    isAsked,
    async answer(call: string, body: unknown) {
      await isAsked(call);
      waiting.get(call)?.(reply(200, body));
      waiting.delete(call);
    },
  };
}

async function signInAs(accountKey: string): Promise<void> {
  await clearSession();
  await saveSession(makeSession(accountKey));
}

const BADGES = 'GET /matching/badge-counts';

test('tab badges are kept for a moment, but not past a sign-out', async () => {
  const { isAsked, answer } = holdService();
  const together = [fetchMatchingBadgeCounts(), fetchMatchingBadgeCounts()];
  await answer(BADGES, counts);
  expect(await Promise.all(together)).toEqual([counts, counts]);
  await expect(fetchMatchingBadgeCounts()).resolves.toEqual(counts);

  invalidateMatchingBadgeCountsCache();
  const overtaken = fetchMatchingBadgeCounts();
  await isAsked(BADGES);
  await signInAs('tariro');
  await answer(BADGES, { ...counts, unread_count: 50 });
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
  const { answer } = holdService();
  const open = { quiz_version: '1', questions: [], completed: false, answers: {} };
  const early = fetchDailyQuiz();
  const update = updateDailyQuiz({ q: 'Yes' });
  const done = { ...open, completed: true };
  await answer('PUT /daily/quiz', done);
  await update;
  await answer('GET /daily/quiz', open);
  await early;
  expect(await fetchDailyQuiz()).toEqual(done);
});

test('a pause is known at once and empties the deck; a refused change leaves everything', async () => {
  playService(() => reply(200, privacy));
  setCache('/matching/badge-counts', counts);
  markSwiped(7);
  await pauseAccount('1w');
  expect(getPrivacyStatusSnapshot()).toEqual(privacy);
  expect(getCached('/matching/badge-counts')).toBeNull();
  expect(getSwipedUserIds()).toEqual([]);

  playService(() => reply(429, { detail: 'rate limit exceeded' }));
  await expect(updatePrivacySettings({ show_location: false })).rejects.toThrow(
    'Too many changes too quickly. Wait a minute and try again.',
  );
  expect(getPrivacyStatusSnapshot()).toEqual(privacy);
});

test.each([
  { name: 'a pause', change: () => pauseAccount('1w'), call: 'POST /privacy/pause', body: privacy },
  {
    name: 'a new gender',
    change: () => updateProfileGender('Man'),
    call: 'PATCH /profiles/me/gender',
    body: { gender: 'Man' },
  },
])("$name that is confirmed after a sign-out leaves the next member's data alone", async ({ change, call, body }) => {
  const { isAsked, answer } = holdService();
  const late = change();
  await isAsked(call);
  await signInAs('tariro');
  markSwiped(8);
  await answer(call, body);
  await late;
  expect(getPrivacyStatusSnapshot()).toBeNull();
  expect(getSwipedUserIds()).toContain(8);
});

const relationships = { blocked_ids: [2, 3], blocked_by_ids: [4], blocked_relationship_ids: [3, 5] };

test('the phone hides whom the service says to hide', async () => {
  replaceBlockedUsers([9]);
  playService(() => reply(200, relationships));
  await expect(syncBlockedRelationshipCache()).resolves.toEqual(relationships);
  expect(getBlockedUserIds().sort()).toEqual([2, 3, 5]);

  clearApiCache();
  playService(() => reply(200, { blocked_by_ids: [4] }));
  await syncBlockedRelationshipCache();
  expect(getBlockedUserIds()).toEqual([]);
});

test.each(['<html>', '[2]', 'null', '{"blocked_ids":7}', '{"blocked_ids":[],"blocked_relationship_ids":"9"}'])(
  'a list of blocks that reads %s brings nobody back',
  async (body) => {
    replaceBlockedUsers([9]);
    playService(() => reply(200, body));
    await expect(syncBlockedRelationshipCache()).rejects.toThrow('Failed to load block list');
    expect(getBlockedUserIds()).toEqual([9]);
    expect(getCached('/blocks/relationships')).toBeNull();
  },
);

test('who is blocked while an older list is on its way stays blocked', async () => {
  const { isAsked, answer } = holdService();
  const sync = syncBlockedRelationshipCache();
  await isAsked('GET /blocks/relationships');
  const block = blockUser(6);
  await answer('POST /blocks', {});
  await block;
  await answer('GET /blocks/relationships', relationships);
  await sync;
  expect(getBlockedUserIds()).toEqual([6]);
});

test('what changed while the start-up reply was on its way holds against it', async () => {
  const { isAsked, answer } = holdService();
  const bootstrap = fetchAppBootstrap();
  await isAsked('GET /app/bootstrap');
  const changes = [blockUser(6), pauseAccount('1w'), toggleStealth(true)];
  await answer('POST /blocks', {});
  await answer('POST /privacy/pause', privacy);
  await answer('POST /subscriptions/stealth', { enabled: true });
  await Promise.all(changes);
  invalidateMatchingBadgeCountsCache();
  const stealthOf = (enabled: boolean) => ({ profile: {}, auth: {}, stealth: { enabled } });
  const late = {
    auth: { status: 'active' },
    profile_status: stealthOf(false),
    privacy: { ...privacy, paused_until: null },
    matching_badges: counts,
    blocks: relationships,
  };
  await answer('GET /app/bootstrap', late);
  await bootstrap;
  expect(getPrivacyStatusSnapshot()).toEqual(privacy);
  expect(['/blocks/relationships', '/matching/badge-counts'].map((path) => getCached(path))).toEqual([null, null]);
  expect(getProfileStatusBundleSnapshot()).toBeNull();

  // Another call that was begun later brings its news first.
  await answer('GET /profiles/me/status-bundle', stealthOf(true));
  const next = fetchAppBootstrap();
  await isAsked('GET /app/bootstrap');
  const newest = getProfileStatusBundle(true);
  await answer('GET /profiles/me/status-bundle', stealthOf(true));
  await newest;
  await answer('GET /app/bootstrap', late);
  await next;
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
