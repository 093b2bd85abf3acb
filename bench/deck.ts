import { button, signIn, tab } from '../e2e/member';
import { closeBrowser, onPhone } from '../e2e/phone';

/**
 * `npx tsx bench/deck.ts`: on a processor slowed down to a cheap phone's, how long after a swipe the next card takes the
 * finger, and the longest frame of the swipe. Works on the last browser build.
 */
const SLOWDOWN = 6;
/** Fewer than the deck has people. */
const SWIPES = 12;
/** Where the finger lets go; the card that it has thrown still lies there. */
const LET_GO_X = 100;

/** As text: a function would arrive with the compiler's helpers. */
const WATCH = `
  globalThis.watchSwipe = () => {
    const cardUnderFinger = () => document.elementFromPoint(${LET_GO_X}, 300)?.closest('[data-testid="deck-card"]');
    const thrown = cardUnderFinger();
    const seen = { ready: 0, longest: 0 };
    globalThis.swipe = new Promise((resolve) => {
      addEventListener('pointerup', () => {
        const startedAt = performance.now();
        let last = startedAt;
        const look = () => {
          const now = performance.now();
          seen.longest = Math.max(seen.longest, now - last);
          last = now;
          const card = cardUnderFinger();
          if (!seen.ready && card && card !== thrown) seen.ready = now - startedAt;
          if (now - startedAt < 1000) requestAnimationFrame(look);
          else resolve(seen);
        };
        requestAnimationFrame(look);
      }, { capture: true, once: true });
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
      await page.mouse.move(LET_GO_X, 300, { steps: 12 });
      await page.evaluate('watchSwipe()');
      await page.mouse.up();
      swipes.push(await page.evaluate<{ ready: number; longest: number }>('swipe'));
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
