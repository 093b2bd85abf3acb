import type { Page } from 'playwright-core';
import { memberWithId } from '../standin/world';
import { button, signIn, tab } from './member';
import { closeBrowser, holdAnswer, loseNetwork, onPhone, regainNetwork } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

const openTab = (page: Page, name: string) => page.getByRole('tab', { name, selected: true }).waitFor();

test('a returning member is in at once, without a network too, on the tab that the day’s quiz decides', () =>
  onPhone('harare', async ({ page, standin, restart, emit }) => {
    await signIn(page, TENDAI);
    await openTab(page, 'For You');

    // The day's questions are new, and the service takes its time to say so.
    const tendai = memberWithId(standin.world, 1);
    if (tendai) tendai.daily.answers = {};
    const answer = holdAnswer(standin.world, { path: '/app/bootstrap' });
    await restart();
    await openTab(page, 'For You');
    await page.getByRole('tab', { name: 'Matches', exact: true }).waitFor();
    // Sent once the phone has stored the answer.
    const isStored = page.waitForRequest('**/profiles/me/location');
    answer();
    await tab(page, 'Matches, 5').waitFor();
    await isStored;
    // The browser's own database writes a moment later.
    await page.waitForTimeout(1000);

    await loseNetwork(page);
    await restart();
    await openTab(page, 'Daily');
    await regainNetwork(page);
    await emit('pushReceived', { identifier: '', data: { type: 'message' } });
    await tab(page, 'Matches, 5').waitFor();
  }));

test('the app asks for the location, and starts again in newer code', () =>
  onPhone('harare', async ({ page, restart, emit, steer }) => {
    // Only an app that was just opened starts again, so the journey says how long ago that was, not the machine.
    const openedAt = Date.now();
    await page.clock.setFixedTime(openedAt);
    await steer({ permissions: {} });
    await restart();
    await button(page, 'Sign in').waitFor();
    // Taps count only while time passes.
    await page.clock.setSystemTime(openedAt);
    await signIn(page, TENDAI);
    const told = page.waitForRequest('**/profiles/me/location');
    await button(page, 'Allow location').click();
    await told;
    await page.clock.setFixedTime(openedAt + 10_000);
    const started = page.waitForEvent('load');
    await emit('updatePending', undefined);
    await started;
    await openTab(page, 'For You');
    await page.waitForTimeout(2_500);
    expect(await page.getByRole('alertdialog').count()).toBe(0);
  }));

test('a screen that breaks gives way to a fresh start', () =>
  onPhone('harare', async ({ page }) => {
    await signIn(page, TENDAI);
    // In one go: whatever measures itself in between would break first.
    await tab(page, 'Likes').evaluate((likes: HTMLElement) => {
      const { observe } = ResizeObserver.prototype;
      ResizeObserver.prototype.observe = () => {
        throw new Error('This phone measures nothing.');
      };
      Object.assign(globalThis, { mend: () => Object.assign(ResizeObserver.prototype, { observe }) });
      likes.click();
    });
    await page.getByText('Something went wrong').waitFor();
    await page.evaluate('mend()');
    await button(page, 'Try Again').click();
    await openTab(page, 'For You');
    await tab(page, 'Matches, 5').waitFor();
  }));
