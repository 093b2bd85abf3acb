import {
  accountScopedApiCachePath,
  cachedFetch,
  clearApiCache,
  getCached,
  getCachedFresh,
  invalidateCache,
  invalidateCachePrefix,
  setCache,
} from './apiCache';

beforeEach(() => {
  jest.useFakeTimers();
  clearApiCache();
});
afterEach(() => jest.useRealTimers());

const after = (ms: number) => jest.setSystemTime(Date.now() + ms);

test.each([
  { path: '/privacy/status', fresh: 10_000, gone: 15_000 },
  { path: '/matching/badge-counts', fresh: 15_000, gone: 25_000 },
  { path: '/profiles/me', fresh: 60_000, gone: 90_000 },
  { path: '/verification/me', fresh: 120_000, gone: 180_000 },
])('$path is fresh for $fresh ms, then renewed behind the scenes until $gone ms', async ({ path, fresh, gone }) => {
  let loads = 0;
  const read = () => cachedFetch(path, async () => `load ${++loads}`);
  expect(await Promise.all([read(), read()])).toEqual(['load 1', 'load 1']);
  after(fresh - 1);
  expect([await read(), loads]).toEqual(['load 1', 1]);
  after(1);
  expect([await read(), loads]).toEqual(['load 1', 2]);
  expect(await read()).toBe('load 2');
  after(gone - 1);
  expect(getCached(path)).toBe('load 2');
  expect(getCachedFresh(path, gone - 2)).toBeNull();
  after(1);
  expect(getCached(path)).toBeNull();
  expect(await read()).toBe('load 3');
});

test('a clock that is set back keeps nothing fresh', async () => {
  setCache('/x', 'old');
  after(-86_400_000);
  expect([getCached('/x'), getCachedFresh('/x', 30_000)]).toEqual([null, null]);
  expect(await cachedFetch('/x', async () => 'new')).toBe('new');
});

test.each([
  { name: 'the path', invalidate: () => invalidateCache('/blocks') },
  { name: 'a part of it', invalidate: () => invalidateCachePrefix('lock') },
  { name: 'everything', invalidate: clearApiCache },
])('a load that an invalidation overtook serves its callers only: $name', async ({ invalidate }) => {
  const finish: ((value: string) => void)[] = [];
  const read = () => cachedFetch('/blocks', () => new Promise<string>((resolve) => finish.push(resolve)));
  const before = read();
  invalidate();
  const afterwards = read();
  expect(finish).toHaveLength(2);
  finish[1]?.('new');
  expect(await afterwards).toBe('new');
  finish[0]?.('old');
  expect(await before).toBe('old');
  expect(getCached('/blocks')).toBe('new');
});

test('a failed load is told to all who wait and not kept; a stale value outlives a failed renewal', async () => {
  const fail = () => Promise.reject(new Error('500'));
  await expect(Promise.all([cachedFetch('/x', fail), cachedFetch('/x', fail)])).rejects.toThrow('500');
  setCache('/x', 'kept');
  after(12_000);
  expect(await cachedFetch('/x', fail)).toBe('kept');
  await Promise.resolve();
  expect(await cachedFetch('/x', fail)).toBe('kept');
  expect(await cachedFetch('/x', async () => 'asked', { skipCache: true })).toBe('asked');
  expect(getCached('/x')).toBe('kept');
});

test('the cache tells accounts apart', () => {
  expect(accountScopedApiCachePath('/daily/quiz', '')).toBe('/daily/quiz#account=anonymous');
  expect(accountScopedApiCachePath('/daily/quiz', 'r@x.example')).toBe('/daily/quiz#account=r%40x.example');
});
