import { clearApiCache, getCached } from '../requests/apiCache';
import { makeSession, playService, reply } from '../requests/scriptedService';
import { clearSession, saveSession } from '../session/sessionStore';
import { fetchAppBootstrap } from './appBootstrap';
import {
  clearProfileStatusBundleSnapshot,
  getProfileStatusBundle,
  getProfileStatusBundleSnapshot,
  invalidateProfileStatusBundle,
  isProfileStatusBundleStale,
  type ProfileStatusBundle,
  primeProfileStatusBundle,
  restoreProfileStatusBundleSnapshot,
  subscribeProfileStatusBundle,
} from './statusBundle';

const CHANGED = 'The signed-in account changed. Please try again.';
const bundle = (status: string): ProfileStatusBundle => ({ profile: { status }, auth: {} });
const RUDO = makeSession('rudo');

let published: (string | undefined)[] = [];
let stop = () => {};

beforeEach(async () => {
  jest.useFakeTimers();
  clearProfileStatusBundleSnapshot();
  clearApiCache();
  await saveSession(RUDO);
  published = [];
  stop = subscribeProfileStatusBundle(({ profile }) => published.push(profile.status));
});

afterEach(async () => {
  stop();
  await clearSession();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test('a bundle is fetched once for all who ask, kept for 30 seconds, and told to subscribers', async () => {
  const asked = playService((_, count) => reply(200, bundle(`load ${count}`)));
  const [one, other] = await Promise.all([getProfileStatusBundle(), getProfileStatusBundle()]);
  expect([one.profile.status, other, asked.length]).toEqual(['load 1', one, 1]);
  jest.setSystemTime(Date.now() + 30_000);
  expect(isProfileStatusBundleStale()).toBe(false);
  jest.setSystemTime(Date.now() + 1);
  expect(isProfileStatusBundleStale()).toBe(true);
  expect((await getProfileStatusBundle()).profile.status).toBe('load 2');
  invalidateProfileStatusBundle();
  expect([getProfileStatusBundleSnapshot()?.profile.status, isProfileStatusBundleStale()]).toEqual(['load 2', true]);
  expect((await getProfileStatusBundle()).profile.status).toBe('load 3');
  expect((await getProfileStatusBundle(true)).profile.status).toBe('load 4');
  expect(new Set(published)).toEqual(new Set(['load 1', 'load 2', 'load 3', 'load 4']));
});

test('a load that an invalidation overtook is for its caller only', async () => {
  playService((_, count) => {
    if (count === 1) invalidateProfileStatusBundle();
    return reply(200, bundle(`load ${count}`));
  });
  expect((await getProfileStatusBundle()).profile.status).toBe('load 1');
  expect([published, getProfileStatusBundleSnapshot()]).toEqual([[], null]);
  expect((await getProfileStatusBundle()).profile.status).toBe('load 2');
});

test.each([
  { name: 'a bundle', load: () => getProfileStatusBundle(), body: bundle('old') },
  {
    name: 'a start-up reply',
    load: fetchAppBootstrap,
    body: { auth: { status: 'active' }, profile_status: bundle('old'), privacy: { show_location: true } },
  },
])('$name that comes after a sign-out and a new sign-in fills nothing', async ({ load, body }) => {
  playService(async () => {
    await clearSession();
    await saveSession(makeSession('rudo'));
    return reply(200, body);
  });
  await expect(load()).rejects.toThrow(CHANGED);
  expect([published, getProfileStatusBundleSnapshot(), getCached('/privacy/status')]).toEqual([[], null, null]);
});

test('a stored bundle is shown at once and replaced at the first chance; another account gets none', async () => {
  const stored = bundle('stored');
  expect(restoreProfileStatusBundleSnapshot(stored, makeSession('farai'))).toBe(false);
  expect(restoreProfileStatusBundleSnapshot(stored, RUDO)).toBe(true);
  expect([getProfileStatusBundleSnapshot(), isProfileStatusBundleStale(), published]).toEqual([stored, true, []]);
  playService(() => reply(200, bundle('new')));
  expect((await getProfileStatusBundle()).profile.status).toBe('new');

  await saveSession(makeSession('farai'));
  expect(getProfileStatusBundleSnapshot()).toBeNull();
  expect(primeProfileStatusBundle(stored)).toBe(false);
  await expect(getProfileStatusBundle(false, 'rudo')).rejects.toThrow(CHANGED);
});

test('a start-up reply without some members leaves what is known of them, and one without a status is no reply', async () => {
  playService((_, count) =>
    count < 3
      ? reply(200, { auth: { status: 'active' }, ...(count === 1 && { blocks: { blocked_ids: [7] } }), privacy: 7 })
      : reply(200, { profile_status: bundle('x') }),
  );
  await Promise.all([fetchAppBootstrap(), fetchAppBootstrap()]);
  expect(await fetchAppBootstrap()).not.toHaveProperty('privacy');
  expect(getCached('/blocks/relationships')).toMatchObject({ blocked_ids: [7] });
  await expect(fetchAppBootstrap()).rejects.toThrow('Failed to load app bootstrap');
  expect(published).toEqual([]);
});
