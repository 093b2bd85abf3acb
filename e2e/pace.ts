import type { Locator, Page } from 'playwright-core';

/** The app has taken no tap on what came under the finger less than 300 ms ago, and says so. */
const IGNORED = '[taps]';
export const LOOK_MS = 350;

const ignoredTaps = new WeakMap<Page, number>();
const ignoredOn = (page: Page): number => ignoredTaps.get(page) ?? 0;

/** Journeys tap as soon as they can. Where a member would have looked first, they tap again. */
export function tapAsMembersDo(page: Page): void {
  page.on('console', (message) => {
    if (message.text().startsWith(IGNORED)) ignoredTaps.set(page, ignoredOn(page) + 1);
  });
  const locators = Object.getPrototypeOf(page.locator('body')) as Locator & { tapsAgain?: true };
  if (locators.tapsAgain) return;
  locators.tapsAgain = true;
  // The second half of a double tap may well be ignored.
  for (const [way, taps] of [
    ['click', 1],
    ['dblclick', 2],
  ] as const) {
    const tap = locators[way];
    locators[way] = async function (this: Locator, options) {
      let before: number;
      do {
        before = ignoredOn(this.page());
        await tap.call(this, options);
        // What the page has said until now arrives before its answer does.
        await this.page()
          .evaluate(() => {})
          .catch(() => {});
      } while (ignoredOn(this.page()) - before >= taps && (await look()));
    };
  }
}

const look = () => new Promise<true>((resolve) => setTimeout(resolve, LOOK_MS, true));
