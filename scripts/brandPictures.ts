import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { ROOT } from './bundle';
import { findChromium } from './chromium';
import { toWebp } from './webp';
import { drawWelcome } from './welcome/picture';

const ASSETS = join(ROOT, 'assets');
const BRAND = join(ASSETS, 'brand');

/** `npx tsx scripts/brandPictures.ts` draws the pictures of the first screens again; the results are committed. */
async function main(): Promise<void> {
  const font = await readFile(join(ASSETS, 'fonts', 'InstrumentSerif_400Regular.ttf'), 'base64');
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  const page = await browser.newPage();

  const show = async (drawing: string) => {
    await page.setContent(`<style>
      @font-face { font-family: 'Instrument Serif'; src: url(data:font/ttf;base64,${font}); }
      body { margin: 0; } svg { display: block; }
    </style>${drawing}`);
    await page.evaluate(() => document.fonts.ready);
    return page.locator('svg');
  };
  for (const [source, result] of Object.entries({ wordmark: 'brand-wordmark', 'google-g': 'google-g-logo' })) {
    const drawing = await show(await readFile(join(BRAND, `${source}.svg`), 'utf8'));
    await drawing.screenshot({ path: join(BRAND, `${result}.png`), omitBackground: true });
  }
  const welcome = await show(drawWelcome());
  await writeFile(join(BRAND, 'welcome.webp'), await toWebp(page, await welcome.screenshot()));
  await browser.close();
}

void main();
