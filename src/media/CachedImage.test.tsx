import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { files, loadBrowserFiles } from '../device/files';
import { settle } from '../device/scriptedSettle';
import { loadBrowserDatabases } from '../device/sqlite';
import { CachedImage, type CachedImageProps } from './CachedImage';
import { getCachedImage, getCachedImagePathSync, prefetchImages } from './imageCache';
import { markTerminalMissingImageUrl } from './missingUrls';

const RUDO = 'https://media/rudo.jpg';
const FARAI = 'https://media/farai.jpg';

let root: Root;
let box: HTMLElement;
let told: string[] = [];

const show = (props: CachedImageProps) =>
  act(async () => {
    const onError = ({ error }: { error: string }) => told.push(error);
    root.render(<CachedImage onError={onError} onLoadEnd={() => told.push('load end')} {...props} />);
  });
/** The view keeps the last image until the next has loaded. */
const image = () => [...box.querySelectorAll('img')].at(-1) ?? null;
const fire = (name: 'load' | 'error') =>
  act(async () => {
    image()?.dispatchEvent(new Event(name));
  });

beforeEach(async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  URL.createObjectURL = (blob) => `blob:${(blob as Blob).size}`;
  URL.revokeObjectURL = () => {};
  globalThis.fetch = async (url) => new Response(String(url));
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
  told = [];
  box = document.createElement('div');
  root = createRoot(box);
});

afterEach(() => act(async () => root.unmount()));

test('a cached file that is gone gives way to the address, and the member sees one load', async () => {
  files.delete(await getCachedImage(RUDO));
  await show({ uri: RUDO });
  expect(image()?.src).toContain('file:///cache/livoza_images/');
  await fire('error');
  expect(image()?.src).toBe(RUDO);
  expect(told).toEqual([]);
  expect(getCachedImagePathSync(RUDO)).toBeNull();
  await fire('load');
  expect(told).toEqual(['load end']);
});

test('a row that is used again never shows the last person, and a late download does not bring them back', async () => {
  await show({ uri: RUDO, backgroundCache: true });
  await show({ uri: FARAI });
  expect(image()?.src).toBe(FARAI);
  await act(async () => void (await getCachedImage(RUDO)));
  expect(image()?.src).toBe(FARAI);
  await show({ uri: null });
  expect(image()).toBeNull();
});

test('with background caching the downloaded file takes the place of the address', async () => {
  await show({ uri: 'https://media/tendai.jpg', backgroundCache: true });
  await act(async () => void (await getCachedImage('https://media/tendai.jpg')));
  expect(image()?.src).toMatch(/^blob:/);
});

test.each([
  { name: 'takes the file of the one download', status: 200, shown: /^blob:/ },
  { name: 'falls back to the address when that fails', status: 500, shown: /three-500\.jpg$/ },
])('a picture that a list is fetching ahead $name', async ({ status, shown }) => {
  const asked: string[] = [];
  const answers: (() => void)[] = [];
  globalThis.fetch = (url) => {
    asked.push(String(url));
    return new Promise((resolve) => answers.push(() => resolve(new Response('picture', { status }))));
  };
  const urls = ['one', 'two', 'three'].map((name) => `https://media/${name}-${status}.jpg`);
  const ahead = prefetchImages(urls, { concurrency: 1 });
  await show({ uri: urls[2] });
  expect(image()).toBeNull();
  // What is in sight doesn't wait for its turn in the list.
  expect(asked).toEqual([urls[0], urls[2]]);
  await act(async () => {
    while (answers.length > 0) {
      answers.shift()?.();
      await settle();
    }
    await ahead;
  });
  expect(image()?.src).toMatch(shown);
  expect(asked.filter((url) => url === urls[2])).toHaveLength(1);
});

test('a picture whose download stands still is loaded from its address', async () => {
  const clock = jest.spyOn(globalThis, 'setInterval').mockImplementation((tick) => setTimeout(tick, 20) as never);
  globalThis.fetch = (_, options) =>
    new Promise((_resolve, reject) => options?.signal?.addEventListener('abort', () => reject(new Error('aborted'))));
  await show({ uri: 'https://media/never.jpg', backgroundCache: true });
  expect(image()).toBeNull();
  await act(async () => void (await getCachedImage('https://media/never.jpg')));
  expect(image()?.src).toBe('https://media/never.jpg');
  clock.mockRestore();
});

test('an address that is known to be missing draws nothing and says so once', async () => {
  markTerminalMissingImageUrl('https://media/gone.jpg');
  const gone = { uri: 'https://media/gone.jpg', suppressTerminalMissingUrl: true };
  await show(gone);
  await show({ ...gone, backgroundCache: true });
  expect(image()).toBeNull();
  expect(told).toEqual(['Image URL previously returned HTTP 400/404']);
  await show({ uri: null });
  await show(gone);
  expect(told).toHaveLength(2);
  await show({ uri: gone.uri });
  expect(image()?.src).toBe(gone.uri);
});
