import { chromium, type Page } from 'playwright-core';
import { buildMediaLab, openMediaLab } from '../e2e/mediaPage';
import { findChromium } from '../scripts/chromium';
import { plantSeed } from '../standin/seeds';
import { startStandin } from '../standin/server';

/**
 * `npx tsx bench/photos.ts 4`: scrolls through 500 cached photos as fast as a finger throws them, on a processor that
 * seems four times slower, and says how many rows were blank and how large the photos were decoded.
 */
const PHOTOS = 500;
/** How many times slower the processor is to seem. */
const SLOWDOWN = Number(process.argv[2] ?? 1);
/**
 * Has to match the height of the list's rows on the lab page: the counting works out from it which
 * row lies where.
 */
const ROW_HEIGHT = 72;
/** In points a second, as a quick finger leaves the list. */
const THROW_SPEED = 4000;
/**
 * How long a throw takes to come to rest. With the speed above it covers 4,000 points, half of
 * what it would without slowing down.
 */
const THROW_SECONDS = 2;

async function main(): Promise<void> {
  await buildMediaLab();
  const standin = await startStandin({ world: plantSeed('empty'), port: 0 });
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  const context = await browser.newContext({ ignoreHTTPSErrors: true, viewport: { width: 390, height: 844 } });
  const page = await context.newPage();
  await openMediaLab(page, standin.origin);

  const drawn = await drawPhotos(page);
  // Photos 0, 20, 40 and so on share their bytes, but each has its own address, so the cache has
  // 500 entries to keep apart.
  const urls = Array.from({ length: PHOTOS }, (_, index) => {
    const picture = `bench-${index}`;
    standin.world.pictures.set(picture, { mimeType: 'image/jpeg', bytes: drawn[index % drawn.length] as Buffer });
    return `${standin.origin}/media/${picture}/full.jpg`;
  });
  const cached = await page.evaluate(async (all) => {
    const startedAt = performance.now();
    await mediaLab.prefetchImages(all, { concurrency: 4 });
    const downloadedAt = performance.now();
    // The first look at each address is timed apart from the second one below, which shows what a
    // repeated look costs. Both times are divided by the number of photos.
    const found = all.filter((url) => mediaLab.getCachedImagePathSync(url)).length;
    const foundAt = performance.now();
    for (const url of all) mediaLab.getCachedImagePathSync(url);
    const again = (performance.now() - foundAt) / all.length;
    // Session storage outlives a new page load in the same tab, which is how the addresses get to
    // the list.
    sessionStorage.setItem('list', JSON.stringify(all));
    return { found, download: downloadedAt - startedAt, lookup: (foundAt - downloadedAt) / all.length, again };
  }, urls);
  console.log(`${cached.found} photos of 1080 × 1350 cached in ${(cached.download / 1000).toFixed(1)} s`);
  console.log(`one look into the index: ${cached.lookup.toFixed(3)} ms, the next one ${cached.again.toFixed(4)} ms`);

  // The browser writes its files and databases a moment after the app did.
  await page.waitForTimeout(1000);
  // Filled from before the page opens again, so it shows which photos the cache failed to provide.
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('/media/') && asked.push(request.url()));
  await openMediaLab(page, standin.origin, 'list');
  await page.getByText('Member 5', { exact: true }).waitFor();
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  // These categories carry the decoding events that `describeDecodings` looks for.
  await browser.startTracing(page, { categories: ['cc', 'disabled-by-default-cc.debug'] });
  const seen = await scrollThrough(page);
  const trace = (await browser.stopTracing()).toString();

  console.log(`${seen.frames} frames, ${seen.slow} of them over 32 ms, the longest ${seen.longest.toFixed(0)} ms`);
  console.log(`rows looked at: ${seen.rows}; without their photo: ${seen.blank}; not drawn in time: ${seen.missing}`);
  console.log(`photos asked of the network while scrolling: ${asked.length}`);
  console.log(`photos decoded: ${describeDecodings(trace)}`);
  await browser.close();
  await standin.close();
}

/** Twenty different photos with as much detail as a camera's. */
function drawPhotos(page: Page): Promise<Buffer[]> {
  return page
    .evaluate(() =>
      Array.from({ length: 20 }, (_, photo) => {
        const canvas = document.createElement('canvas');
        [canvas.width, canvas.height] = [1080, 1350];
        const context = canvas.getContext('2d');
        // The factors scatter the squares without chance, so each run draws the same photos: dot 1
        // lies at 359, 779. The hue starts 18 degrees further for each photo, which makes twenty
        // different ones in the circle of 360.
        for (let dot = 0; context && dot < 6000; dot += 1) {
          context.fillStyle = `hsl(${(photo * 18 + dot) % 360} 50% ${30 + (dot % 40)}%)`;
          context.fillRect((dot * 7919) % 1080, (dot * 104_729) % 1350, 40, 40);
        }
        // Only text comes back from the page: a data address, whose part after the comma is the
        // JPEG in base64.
        return canvas.toDataURL('image/jpeg', 0.82);
      }),
    )
    .then((addresses) => addresses.map((address) => Buffer.from(address.split(',')[1] ?? '', 'base64')));
}

/** Counts by the rows' places: to ask what lies at a point takes longer than all of the app's own work. */
function scrollThrough(page: Page) {
  // The function runs in the page, where this file's constants don't exist, so they are handed
  // over as its argument.
  return page.evaluate(
    async ([rowHeight = 0, speed = 0, throwSeconds = 0]) => {
      const seen = { frames: 0, slow: 0, longest: 0, rows: 0, blank: 0, missing: 0 };
      // The first element whose content is over ten screens high. With 500 rows of 72 points the
      // list has 36,000, against 8,440 for ten screens of 844.
      const list = [...document.querySelectorAll('div')].find(({ scrollHeight }) => scrollHeight > 10 * innerHeight);
      if (!list) throw new Error('The list is not there.');
      const startedAt = performance.now();
      let last = startedAt;
      while (list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
        // Counts throws with their fraction, by the clock and not by frames, so a late frame jumps
        // further, as in a real fling. After one second it is 0.5 and the list is at 3,000 points;
        // after three it is 1.5 and the list is at 7,000.
        const throws = (performance.now() - startedAt) / 1000 / throwSeconds;
        const sinceThrow = throws % 1;
        // Each throw slows down evenly until the list stands still.
        list.scrollTop = (speed * throwSeconds * (throws - sinceThrow + sinceThrow * (2 - sinceThrow))) / 2;
        // The promise hands its `resolve` to `requestAnimationFrame`, which calls it with the time
        // of the next frame.
        const now = await new Promise<number>(requestAnimationFrame);
        seen.frames += 1;
        seen.longest = Math.max(seen.longest, now - last);
        if (now - last > 32) seen.slow += 1;
        last = now;
        // Sorts the photos by the row that their middle lies in: scrolled to 1,000, a middle 52
        // points below the window's top gives 1,052 / 72, row 14.
        const drawn = new Map<number, Element>();
        for (const photo of list.querySelectorAll('[data-expoimage]')) {
          const { top, height } = photo.getBoundingClientRect();
          drawn.set(Math.floor((list.scrollTop + top + height / 2) / rowHeight), photo);
        }
        const end = list.scrollTop + innerHeight;
        // Only rows that are wholly in view count. Scrolled to 1,000 in a window of 844, these are
        // the rows 14 to 24.
        for (let row = Math.ceil(list.scrollTop / rowHeight); (row + 1) * rowHeight <= end; row += 1) {
          const photo = drawn.get(row);
          seen.rows += 1;
          // Missing means that the row has no photo element yet; blank means that the element is
          // there but its image hasn't finished loading.
          if (!photo) seen.missing += 1;
          else if (!photo.querySelector('img')?.complete) seen.blank += 1;
        }
      }
      return seen;
    },
    [ROW_HEIGHT, THROW_SPEED, THROW_SECONDS],
  );
}

/** The browser notes the size of each photo that it unpacks. */
function describeDecodings(trace: string): string {
  const { traceEvents }: { traceEvents: { name: string; args: { key?: string } }[] } = JSON.parse(trace);
  const sizes = traceEvents
    .filter(({ name }) => name === 'SoftwareImageDecodeCache::DecodeImageInTask')
    .map(({ args }) => /target_size\[(\d+)x(\d+)\]/.exec(args.key ?? '') ?? []);
  const pixels = sizes.map(([, width, height]) => Number(width) * Number(height));
  const [largest] = sizes.sort((one, other) => Number(other[1]) - Number(one[1]));
  // An unpacked pixel takes four bytes: a photo of 1080 × 1350 needs 5.6 MB at full size, but only
  // 0.1 MB at 144 × 180.
  const megabytes = (pixels.reduce((sum, count) => sum + count, 0) * 4) / 1024 / 1024;
  return `${sizes.length}, the largest to ${largest?.[1]} × ${largest?.[2]}, together ${megabytes.toFixed(1)} MB`;
}

void main();
