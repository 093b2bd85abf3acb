import { createReadStream } from 'node:fs';
import { copyFile, mkdir, stat } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { ROOT, runExpo } from './bundle';
import { findChromium } from './chromium';

/**
 * `npx tsx scripts/gallery.ts`: builds the gallery of our controls and takes its pictures into output/gallery/.
 * With names of shelves it takes only theirs; with `--open` it serves the gallery to a browser instead.
 */
const FOLDER = join(ROOT, 'output', 'gallery');
const PAGE = join(FOLDER, 'page');
const SHELVES = ['Typography', 'Buttons', 'Choices', 'Lists', 'Wheels', 'Bars', 'Photos', 'Profile'];
const WIDTHS = [360, 390, 430];
const CONTENT_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
};

async function main(words: readonly string[]): Promise<void> {
  await build();
  const server = await serve();
  const origin = `http://localhost:${(server.address() as AddressInfo).port}`;
  if (words.includes('--open')) return console.log(`The gallery: ${origin}`);
  const named = words.filter((word) => SHELVES.includes(word));
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  await Promise.all((named.length > 0 ? named : SHELVES).map((shelf) => photograph(browser, origin, shelf)));
  await browser.close();
  server.close();
}

async function build(): Promise<void> {
  await mkdir(PAGE, { recursive: true });
  const built = await runExpo([
    'export:embed',
    ...['--platform', 'web'],
    ...['--dev', 'false'],
    ...['--entry-file', 'gallery/entry.tsx'],
    ...['--bundle-output', join(PAGE, 'gallery.js')],
    ...['--assets-dest', PAGE],
  ]);
  if (!built.ok) throw new Error(built.output);
  for (const name of ['index.html', 'page.html']) await copyFile(join(ROOT, 'gallery', name), join(PAGE, name));
}

async function serve(): Promise<Server> {
  const server = createServer(async (request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://localhost');
    const file = join(PAGE, pathname === '/' ? 'index.html' : normalize(pathname));
    const found = await stat(file).catch(() => null);
    if (!found?.isFile()) return response.writeHead(404).end();
    response.writeHead(200, { 'content-type': CONTENT_TYPES[extname(file)] ?? 'application/octet-stream' });
    createReadStream(file).pipe(response);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return server;
}

async function photograph(browser: Browser, origin: string, shelf: string): Promise<void> {
  for (const theme of ['light', 'dark']) {
    for (const width of WIDTHS) {
      const page = await browser.newPage({ viewport: { width, height: 844 }, reducedMotion: 'reduce' });
      page.on('pageerror', (error) => console.error(`${shelf}, ${theme}, ${width}: ${error.message}`));
      page.on('console', (message) => {
        if (message.type() !== 'log') console.error(`${shelf}, ${theme}, ${width}: ${message.text()}`);
      });
      await page.goto(`${origin}/page.html?shelf=${shelf}&theme=${theme}`);
      await page.locator('#ready').waitFor();
      // Photos load when they come near the window.
      await page.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
      await page.waitForTimeout(600);
      await page.screenshot({ path: join(FOLDER, `${shelf}-${theme}-${width}.png`), fullPage: true });
      await page.close();
    }
  }
}

void main(process.argv.slice(2));
