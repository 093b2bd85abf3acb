import { join } from 'node:path';
import { chromium } from 'playwright-core';
import icons from '../assets/launcher/icons.json';
import { ROOT } from './bundle';
import { findChromium } from './chromium';

/** What a launcher shows of an icon, in the pixels of the sharpest phones; it may cut off the corners. */
const SIZE = 288;

const dots = (xs: readonly number[], ys: readonly number[], radius: number, color: string): string =>
  ys.flatMap((y) => xs.map((x) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="${color}"/>`)).join('');

/** On a ground of 72 by 72. */
const DRAWINGS: Readonly<Record<string, (color: string) => string>> = {
  calculator: (color) =>
    `<rect x="20" y="14" width="32" height="44" rx="6" fill="#fff"/>
     <rect x="25" y="19" width="22" height="9" rx="2" fill="${color}"/>${dots([28, 36, 44], [35, 43, 51], 2.6, color)}`,
  notes: (color) =>
    `<rect x="19" y="15" width="34" height="42" rx="5" fill="#fff"/>
     <path d="M26 26h20M26 34h20M26 42h12" stroke="${color}" stroke-width="3.4" stroke-linecap="round"/>`,
  calendar: (color) =>
    `<rect x="17" y="18" width="38" height="38" rx="6" fill="#fff"/>
     <path d="M17 30h38" stroke="${color}" stroke-width="2.6"/>
     <path d="M27 14v8M45 14v8" stroke="#fff" stroke-width="4" stroke-linecap="round"/>
     ${dots([26, 36, 46], [38, 47], 2.8, color)}`,
  weather: () =>
    `<circle cx="44" cy="28" r="10" fill="#FFD25A"/>
     <path d="M25 52a9 9 0 0 1-1-17.9A12 12 0 0 1 46.6 36 8.2 8.2 0 0 1 47 52z" fill="#fff"/>`,
  clock: () =>
    `<circle cx="36" cy="36" r="21" fill="#fff"/>
     <path d="M36 24v12l8 6" fill="none" stroke="#23262E" stroke-width="3.6" stroke-linecap="round" stroke-linejoin="round"/>`,
  files: (color) =>
    `<path d="M16 23a4 4 0 0 1 4-4h10l5 5h17a4 4 0 0 1 4 4v21a4 4 0 0 1-4 4H20a4 4 0 0 1-4-4z" fill="#fff"/>
     <path d="M16 31h40" stroke="${color}" stroke-width="2.6"/>`,
};

/** `npx tsx scripts/launcherPictures.ts` draws the icons that the app can hide behind; the results are committed. */
async function main(): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } });
  for (const { key, color } of icons) {
    await page.setContent(`<style>body { margin: 0 }</style>
      <svg width="${SIZE}" height="${SIZE}" viewBox="0 0 72 72" style="display: block; background: ${color}">
      ${DRAWINGS[key]?.(color)}</svg>`);
    await page.screenshot({ path: join(ROOT, 'assets', 'launcher', `${key}.png`) });
  }
  await browser.close();
}

void main();
