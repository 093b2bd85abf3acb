import type { Locator, Page } from 'playwright-core';

/** The app has taken no tap on what came under the finger less than 300 ms ago, and says so. */
const IGNORED = '[taps]';
export const LOOK_MS = 350;

/** For the `delay` of a tap: a busy phone counts half a second from when it hears of the finger, which may be late. */
export const HOLD_MS = 1200;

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
        if (taps === 2) await withDateStopped(this, () => tap.call(this, options));
        else await tap.call(this, options);
        // What the page has said until now arrives before its answer does.
        await this.page()
          .evaluate(() => {})
          .catch(() => {});
      } while (ignoredOn(this.page()) - before >= taps && (await look()));
    };
  }
}

/** The second tap comes at the time of the first, however slow the machine: the app's date stands still for both. */
async function withDateStopped(shown: Locator, tapTwice: () => Promise<void>): Promise<void> {
  // What still moves may move by the date.
  await shown.click({ trial: true });
  const goOn = await shown.page().evaluateHandle(() => {
    const { now } = Date;
    const stopped = now();
    Date.now = () => stopped;
    return () => {
      Date.now = now;
    };
  });
  await tapTwice();
  await goOn.evaluate((run) => run());
}

const look = () => new Promise<true>((resolve) => setTimeout(resolve, LOOK_MS, true));
