import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { PAGE_FOLDER, ROOT } from '../scripts/bundle';
import { findChromium } from '../scripts/chromium';
import { loadCertificate } from '../standin/certificate';
import { plantSeed, type SeedName } from '../standin/seeds';
import { type Standin, startStandin } from '../standin/server';

export interface Phone {
  page: Page;
  standin: Standin;
  /** Starts the app again with everything that the phone keeps. */
  restart(): Promise<void>;
}

let browser: Browser | null = null;

/** A journey: a new phone with the app just opened, and a service of its own that starts from the named world. */
export async function onPhone(seed: SeedName, journey: (phone: Phone) => Promise<void>): Promise<void> {
  browser ??= await chromium.launch({
    executablePath: findChromium() ?? undefined,
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  });
  const standin = await startStandin({
    world: plantSeed(seed),
    certificate: await loadCertificate(join(ROOT, 'output', 'certificate.json')),
    port: 0,
    pageFolder: PAGE_FOLDER,
  });
  const context = await browser.newContext({ ignoreHTTPSErrors: true, viewport: { width: 390, height: 844 } });
  context.setDefaultTimeout(10_000);
  const page = await context.newPage();
  const crashes: string[] = [];
  page.on('pageerror', (error) => crashes.push(error.message));
  try {
    await page.goto(`${standin.origin}/phone`);
    await journey({
      page,
      standin,
      restart: async () => {
        await page.reload();
      },
    });
    if (crashes.length > 0) throw new Error(`The app threw: ${crashes.join('; ')}`);
  } finally {
    await context.close();
    await standin.close();
  }
}

export async function closeBrowser(): Promise<void> {
  await browser?.close();
  browser = null;
}
