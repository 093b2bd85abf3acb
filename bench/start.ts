import { signIn } from '../e2e/member';
import { closeBrowser, onPhone } from '../e2e/phone';

/**
 * `npx tsx bench/start.ts`: how long a returning member waits for the tabs, from opening the page of the last browser
 * build, on a processor slowed down to a cheap phone's.
 */
const SLOWDOWN = 6;
const STARTS = 15;

/** As text: a function would arrive with the compiler's helpers. It tells by itself, since each question costs time. */
const TELL_OPENING = `
  requestAnimationFrame(function look() {
    const isOpen = document.querySelector('[role=tab]') && !document.getElementById('splash');
    if (isOpen) console.log('opened after', performance.now());
    else requestAnimationFrame(look);
  });`;

async function main(): Promise<void> {
  await onPhone('harare', async ({ page, restart }) => {
    await signIn(page, 'tendai@livoza.example');
    await page.waitForTimeout(3000);
    await page.addInitScript({ content: TELL_OPENING });
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
    const times: number[] = [];
    for (let start = 0; start < STARTS; start += 1) {
      const told = page.waitForEvent('console', (message) => message.text().startsWith('opened after'));
      await restart();
      times.push(Number((await told).text().split(' ').at(-1)));
    }
    times.sort((one, other) => one - other);
    const shown = (time = 0) => `${time.toFixed(0)} ms`;
    console.log(`tabs after ${shown(times[STARTS >> 1])}, at best ${shown(times[0])}, at worst ${shown(times.at(-1))}`);
  });
  await closeBrowser();
}

void main();
