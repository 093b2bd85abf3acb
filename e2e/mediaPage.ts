import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { bundlePage, type CommandResult, ROOT } from '../scripts/bundle';

const FOLDER = join(ROOT, 'output', 'mediaLab');

const HTML = `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <style>html, body, #root { height: 100%; margin: 0; } #root { display: flex; }</style>
  </head>
  <body><div id="root"></div><script src="/lab/page.js"></script></body>
</html>`;

/** Built by the app's own bundler: no other one knows the code that runs on the animation thread. */
export const bundleMediaLab = (): Promise<CommandResult> =>
  bundlePage({ entry: 'e2e/mediaLab.tsx', script: join(FOLDER, 'page.js'), assets: FOLDER });

/** For a journey that runs alone; `npm test` has built the page before the first one. */
export async function buildMediaLab(): Promise<void> {
  if (process.env.MEDIA_LAB === 'built') return;
  const built = await bundleMediaLab();
  if (!built.ok) throw new Error(built.output);
}

/** Shows the lab on the service's own origin, with the files and databases that the phone keeps there. */
export async function openMediaLab(page: Page, origin: string, query = ''): Promise<void> {
  await page.route(`${origin}/lab**`, (route) => route.fulfill({ contentType: 'text/html', body: HTML }));
  await page.route(`${origin}/lab/page.js`, (route) => route.fulfill({ path: join(FOLDER, 'page.js') }));
  await page.route(`${origin}/assets/**`, async (route) => {
    const { pathname } = new URL(route.request().url());
    await route.fulfill({ path: join(FOLDER, decodeURIComponent(pathname)) });
  });
  await page.goto(`${origin}/lab?${query}`);
  await page.waitForFunction(() => 'mediaLab' in globalThis);
}
