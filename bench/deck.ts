import { button, signIn, tab } from '../e2e/member';
import { closeBrowser, onPhone } from '../e2e/phone';

/**
 * `npx tsx bench/deck.ts`: on a processor slowed down to a cheap phone's, how long after a swipe the next card takes the
 * finger, and the longest frame of the swipe. Works on the last browser build.
 */
const SLOWDOWN = 6;
const SWIPES = 15;

/** As text: a function would arrive with the compiler's helpers. */
const WATCH = `
  globalThis.watchSwipe = () => {
    const cardUnderFinger = () => document.elementFromPoint(195, 300)?.closest('[data-testid="deck-card"]');
    const before = cardUnderFinger();
    let last = performance.now();
    const startedAt = last;
    const seen = { ready: 0, longest: 0 };
    return new Promise((resolve) => {
      const look = () => {
        const now = performance.now();
        seen.longest = Math.max(seen.longest, now - last);
        last = now;
        const card = cardUnderFinger();
        if (!seen.ready && card && card !== before) seen.ready = now - startedAt;
        if (now - startedAt < 700) requestAnimationFrame(look);
        else resolve(seen);
      };
      requestAnimationFrame(look);
    });
  };`;

async function main(): Promise<void> {
  await onPhone('harare', async ({ page }) => {
    await signIn(page, 'tendai@livoza.example');
    await tab(page, 'For You').click();
    await button(page, 'Dismiss how For You works').click();
    await page.waitForTimeout(2000);
    await page.addScriptTag({ content: WATCH });
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
    const swipes: { ready: number; longest: number }[] = [];
    for (let swipe = 0; swipe < SWIPES; swipe += 1) {
      // To the left: a match would cover the deck.
      await page.mouse.move(300, 300);
      await page.mouse.down();
      await page.mouse.move(100, 300, { steps: 12 });
      const watched = page.evaluate<{ ready: number; longest: number }>('watchSwipe()');
      await page.mouse.up();
      swipes.push(await watched);
    }
    const middle = (times: number[]) => times.sort((one, other) => one - other)[SWIPES >> 1]?.toFixed(0);
    const worst = (times: number[]) => Math.max(...times).toFixed(0);
    const ready = swipes.map((swipe) => swipe.ready);
    const longest = swipes.map((swipe) => swipe.longest);
    console.log(`next card ready after ${middle(ready)} ms, at worst ${worst(ready)} ms`);
    console.log(`longest frame of a swipe ${middle(longest)} ms, at worst ${worst(longest)} ms`);
  });
  await closeBrowser();
}

void main();
