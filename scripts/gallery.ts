import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { findChromium } from './chromium';
import { GALLERY_FOLDER, openGallery } from './galleryPage';

const SHELVES = [
  'Typography',
  'Buttons',
  'Choices',
  'Lists',
  'Sheets',
  'Wheels',
  'Bars',
  'Photos',
  'Profile',
  'States',
  'AuthScreens',
  'AccountScreens',
];
const WIDTHS = [360, 390, 430];

/**
 * `npx tsx scripts/gallery.ts` takes pictures of all our controls into output/gallery/. With names of shelves it
 * takes only theirs; with `--open` it serves the gallery to a browser instead.
 */
async function main(words: readonly string[]): Promise<void> {
  const gallery = await openGallery();
  if (words.includes('--open')) return console.log(`The gallery: ${gallery.origin}`);
  const named = words.filter((word) => SHELVES.includes(word));
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  await Promise.all((named.length > 0 ? named : SHELVES).map((shelf) => photograph(browser, gallery.origin, shelf)));
  await browser.close();
  gallery.close();
}

async function photograph(browser: Browser, origin: string, shelf: string): Promise<void> {
  for (const theme of ['light', 'dark']) {
    for (const width of WIDTHS) {
      const page = await browser.newPage({ viewport: { width, height: 844 }, reducedMotion: 'reduce' });
      const complain = (text: string) => console.error(`${shelf}, ${theme}, ${width}: ${text}`);
      page.on('pageerror', (error) => complain(error.message));
      page.on('console', (message) => complain(message.text()));
      await page.goto(`${origin}/page.html?shelf=${shelf}&theme=${theme}`);
      await page.locator('#ready').waitFor();
      if (shelf === 'Bars') {
        // The offline banner belongs into the picture.
        await page.context().setOffline(true);
        await page.getByRole('alert').waitFor();
      }
      // Photos load when they come near the window.
      await page.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
      await page.waitForTimeout(600);
      await page.screenshot({ path: join(GALLERY_FOLDER, `${shelf}-${theme}-${width}.png`), fullPage: true });
      await page.close();
    }
  }
}

void main(process.argv.slice(2));
