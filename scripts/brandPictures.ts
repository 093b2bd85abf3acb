import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { ROOT } from './bundle';
import { findChromium } from './chromium';

const FOLDER = join(ROOT, 'assets', 'brand');
const PICTURES = {
  'wordmark.svg': 'brand-wordmark.png',
  'google-g.svg': 'google-g-logo.png',
  'welcome.svg': 'welcome-hero-mobile.jpg',
};

/** `npx tsx scripts/brandPictures.ts` draws the brand's pictures again from their sources; the results are committed. */
async function main(): Promise<void> {
  const font = await readFile(join(ROOT, 'assets', 'fonts', 'InstrumentSerif_400Regular.ttf'), 'base64');
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  const page = await browser.newPage();
  for (const [source, result] of Object.entries(PICTURES)) {
    const drawing = await readFile(join(FOLDER, source), 'utf8');
    await page.setContent(`<style>
      @font-face { font-family: 'Instrument Serif'; src: url(data:font/ttf;base64,${font}); }
      body { margin: 0; } svg { display: block; }
    </style>${drawing}`);
    await page.evaluate(() => document.fonts.ready);
    await page.locator('svg').screenshot({
      path: join(FOLDER, result),
      omitBackground: true,
      ...(result.endsWith('.jpg') && { type: 'jpeg', quality: 78 }),
    });
  }
  await browser.close();
}

void main();
