import { writeToBrowser } from '../device/browserDatabase.web';
import { files, loadBrowserFiles, readFile } from '../device/files';
import { deleteDatabase, loadBrowserDatabases, openDatabase } from '../device/sqlite';
import { stringHash } from '../services/session/sessionKeys';
import {
  clearImageCache,
  getCachedImage,
  getCachedImagePathSync,
  hashUrl,
  IMAGE_FOLDER,
  invalidateCachedImage,
  moveCachedImage,
  prefetchImages,
} from './imageCache';
import { getCachedImageCount, getCacheSize } from './imageCacheMaintenance';
import { isTerminalMissingImageUrl, markTerminalMissingImageUrl } from './missingUrls';

const MIB = 1024 * 1024;
const WEEK_MS = 7 * 24 * 60 * 60 * 1000;
const URL_A = 'https://media/a.jpg';

/** The remote side: each address answers with its own name, unless told otherwise. */
let answers: Record<string, number> = {};
let asked: string[] = [];
let openDownloads = 0;
let mostOpenDownloads = 0;

beforeEach(async () => {
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
  await clearImageCache();
  answers = {};
  asked = [];
  mostOpenDownloads = 0;
  globalThis.fetch = async (url) => {
    asked.push(String(url));
    openDownloads += 1;
    mostOpenDownloads = Math.max(mostOpenDownloads, openDownloads);
    await new Promise((resolve) => setTimeout(resolve, 2));
    openDownloads -= 1;
    const status = answers[String(url)] ?? 200;
    return new Response(status === 204 ? null : String(url), { status });
  };
});

afterEach(() => {
  jest.restoreAllMocks();
});

const index = () => openDatabase('livoza_image_cache.db');
const addOld = (name: string, mib: number, lastAccessed: number) =>
  index().run('INSERT INTO image_cache_entries VALUES (?, ?, ?, 1, ?, ?, NULL)', [
    name,
    IMAGE_FOLDER + name,
    `https://media/${name}`,
    lastAccessed,
    mib * MIB,
  ]);
const contentOf = (path: string | null) => readFile(path ?? '').text();

test.each([
  ['https://media/photos/one.JPEG?size=full', 'jpg'],
  ['https://media/one.heic', 'jpg'],
  ['https://media/one', 'jpg'],
  ['https://media/one.webp/', 'webp'],
  ['https://media/one.GIF#x', 'gif'],
  ['http//nowhere', 'jpg'],
])('%s is kept as %s', (url, extension) => {
  expect(hashUrl(url)).toBe(`${stringHash(url)}.${extension}`);
});

test('an image is downloaded once, also when asked for twice at a time, and found without waiting', async () => {
  expect(stringHash('abc')).toBe('22ci');
  expect(getCachedImagePathSync(URL_A)).toBeNull();
  const [first, second] = await Promise.all([getCachedImage(URL_A), getCachedImage(URL_A)]);
  expect(first).toBe(`${IMAGE_FOLDER}${hashUrl(URL_A)}`);
  expect(second).toBe(first);
  expect(await getCachedImage(URL_A)).toBe(first);
  expect(asked).toEqual([URL_A]);
  expect(getCachedImagePathSync(URL_A)).toBe(first);
  expect(files.list(IMAGE_FOLDER)).toEqual([first]);
  expect(await getCachedImage('file:///documents/own.jpg')).toBe('file:///documents/own.jpg');
});

test('two addresses with one key never show each other: the newer one takes the place', async () => {
  // The hash can't tell "Aa" from "BB".
  const [rudo, farai] = ['https://media/Aa.jpg', 'https://media/BB.jpg'];
  expect(hashUrl(rudo)).toBe(hashUrl(farai));
  const [ofRudo, ofFarai] = await Promise.all([getCachedImage(rudo), getCachedImage(farai)]);
  expect(ofFarai).toBe(ofRudo);
  expect(await contentOf(ofFarai)).toBe(farai);
  expect(getCachedImagePathSync(rudo)).toBeNull();
  await invalidateCachedImage(rudo);
  expect(getCachedImagePathSync(farai)).toBe(ofFarai);
  expect(await contentOf(await getCachedImage(rudo))).toBe(rudo);
  expect(getCachedImagePathSync(farai)).toBeNull();
  expect(getCachedImageCount()).toBe(1);
});

test('an uploaded image moves to its lasting address, and stays where that is the one it was sent to', async () => {
  await getCachedImage(URL_A);
  await moveCachedImage(URL_A, URL_A);
  expect(await contentOf(getCachedImagePathSync(URL_A))).toBe(URL_A);
  await moveCachedImage(URL_A, 'https://media/lasting.jpg');
  expect(await contentOf(getCachedImagePathSync('https://media/lasting.jpg'))).toBe(URL_A);
  expect(getCachedImagePathSync(URL_A)).toBeNull();
});

test('an image that was on its way when the cache was cleared leaves nothing behind', async () => {
  const late = getCachedImage(URL_A);
  await Promise.resolve();
  await clearImageCache();
  expect(await late).toBe(URL_A);
  expect([files.list(IMAGE_FOLDER), getCachedImageCount()]).toEqual([[], 0]);
  expect(await getCachedImage(URL_A)).toMatch(/^file:/);
});

test('a copy serves for seven days, and only while its file is there', async () => {
  const path = await getCachedImage(URL_A);
  const cachedAt = index().first<{ cached_at: number }>('SELECT cached_at FROM image_cache_entries')?.cached_at ?? 0;
  const clock = jest.spyOn(Date, 'now').mockReturnValue(cachedAt + WEEK_MS);
  expect(getCachedImagePathSync(URL_A)).toBe(path);
  clock.mockReturnValue(cachedAt + WEEK_MS + 1);
  expect(getCachedImagePathSync(URL_A)).toBeNull();
  await getCachedImage(URL_A);
  clock.mockRestore();
  expect(asked).toHaveLength(2);
  files.delete(path);
  await getCachedImage(URL_A);
  expect(asked).toHaveLength(3);
  await getCachedImage(URL_A, true);
  expect(asked).toHaveLength(4);
});

test('a copy serves although its access time cannot be written', async () => {
  const path = await getCachedImage(URL_A);
  index().exec("CREATE TRIGGER full BEFORE UPDATE ON image_cache_entries BEGIN SELECT RAISE(FAIL, 'disk full'); END");
  expect(await getCachedImage(URL_A)).toBe(path);
  expect(asked).toHaveLength(1);
  index().exec('DROP TRIGGER full');
});

test('a damaged index is built anew with the next image, and leaves no file that it does not name', async () => {
  const lost = await getCachedImage('https://media/lost.jpg');
  deleteDatabase('livoza_image_cache.db');
  await writeToBrowser(['sqliteSnapshots'], (store) => {
    store('sqliteSnapshots').put(new Uint8Array(8192).fill(7), 'livoza_image_cache.db');
  });
  await loadBrowserDatabases();
  expect(getCachedImagePathSync(URL_A)).toBeNull();
  const path = await getCachedImage(URL_A);
  expect(getCachedImagePathSync(URL_A)).toBe(path);
  expect(files.exists(lost)).toBe(false);
});

test('the images that nobody looked at longest make room', async () => {
  addOld('oldest.jpg', 15, 1);
  addOld('middle.jpg', 10, 2);
  addOld('newest.jpg', 75, 3);
  addOld('empty.jpg', 0, 0);
  await getCachedImage('https://media/b.jpg');
  expect(index().all('SELECT url_hash FROM image_cache_entries ORDER BY last_accessed')).toEqual([
    { url_hash: 'newest.jpg' },
    { url_hash: hashUrl('https://media/b.jpg') },
  ]);
  expect(getCacheSize()).toBe(75);
});

test.each([
  { status: 404, missing: true },
  { status: 400, missing: true },
  { status: 500, missing: false },
  { status: 204, missing: false },
])('an answer of $status leaves no file; the address counts as missing: $missing', async ({ status, missing }) => {
  answers[URL_A] = status;
  const url = URL_A;
  const tracked = { trackTerminalMissingUrls: true };
  expect(await getCachedImage(url)).toBe(url);
  expect(isTerminalMissingImageUrl(url)).toBe(false);
  await prefetchImages([url], tracked);
  await prefetchImages([url], tracked);
  expect(asked).toHaveLength(missing ? 2 : 3);
  expect(files.list(IMAGE_FOLDER)).toEqual([]);
  expect(isTerminalMissingImageUrl(url, Date.now() + 15 * 60_000)).toBe(false);
});

test('the 201st missing address pushes out the oldest, and a marked one counts as new', () => {
  const urls = Array.from({ length: 201 }, (_, number) => `https://gone/${number}`);
  for (const url of urls.slice(0, 200)) markTerminalMissingImageUrl(url);
  markTerminalMissingImageUrl(urls[0] ?? '');
  markTerminalMissingImageUrl(urls[200] ?? '');
  expect(urls.filter((url) => !isTerminalMissingImageUrl(url))).toEqual([urls[1]]);
});

test('warming up takes each address once, in order, with few at a time, and can be stopped', async () => {
  const urls = Array.from({ length: 9 }, (_, number) => `https://media/${number}.jpg`);
  await prefetchImages(['', 'file:///own.jpg', ...urls, ...urls], { concurrency: 9 });
  expect(asked).toEqual(urls);
  expect(mostOpenDownloads).toBe(4);

  asked = [];
  mostOpenDownloads = 0;
  await clearImageCache();
  await prefetchImages(urls, { concurrency: 0, limit: 5.9, shouldContinue: () => asked.length < 3 });
  expect(asked).toEqual(urls.slice(0, 3));
  expect(mostOpenDownloads).toBe(1);
  await prefetchImages(urls, { limit: 0 });
  expect(asked).toHaveLength(3);
});

test('what a row asks for before its turn comes is not downloaded again when that failed', async () => {
  const urls = ['a', 'b', 'c', 'd'].map((name) => `https://media/${name}.jpg`);
  for (const url of urls) answers[url] = 404;
  const warmingUp = prefetchImages(urls, { concurrency: 1, trackTerminalMissingUrls: true });
  const [, , , last = ''] = urls;
  await getCachedImage(last);
  expect(isTerminalMissingImageUrl(last)).toBe(true);
  await warmingUp;
  expect([...asked].sort()).toEqual(urls);
});
