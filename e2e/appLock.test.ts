/*
 * Walks through the app lock in a browser whose clock and biometric prompt the tests control.
 * `startLocked` signs in, turns the lock on and restarts; `change` then sets how later prompts
 * end, and `leaveFor` puts the app in the background for a stretch of clock time. The journeys
 * lean on one limit, five minutes away, by staying under it or going just over.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { matchBetween } from '../standin/relations';
import { button, openScreen, signIn, tab } from './member';
import { closeBrowser, inNoTime, onPhone, type Phone } from './phone';

afterAll(closeBrowser);

const lockScreen = (page: Page) => page.getByText('Livoza is locked');

/** Opens the app anew with the lock on, under a clock that the journey moves. */
async function startLocked({ page, steer, restart }: Phone, biometrics: object): Promise<void> {
  await signIn(page, 'tendai@livoza.example');
  // Written straight into storage once the member is signed in; the restart below has the app
  // start with it.
  await page.evaluate(() => localStorage.setItem('livoza_biometric_lock_enabled', '1'));
  // Clock and prompt are set up before the restart, so that they are in place from the app's first
  // moment.
  await page.clock.install();
  await steer({ biometrics });
  await restart();
}

/** From now on. */
const change = (page: Page, biometrics: object, answerAfterMs = 0) =>
  page.evaluate(`{
    Object.assign(phone.steering.biometrics, ${JSON.stringify(biometrics)});
    phone.steering.answerAfterMs = ${answerAfterMs};
  }`);

async function leaveFor({ page, emit }: Phone, time: string): Promise<void> {
  await emit('appState', 'background');
  // Minutes and seconds, which pass while the app is in the background; the clock jumps, so no
  // test waits for them.
  await page.clock.fastForward(time);
  await emit('appState', 'active');
}

test('the lock keeps the app shut at its start and after five minutes away', () =>
  onPhone('harare', async (phone) => {
    const { page, emit } = phone;
    await startLocked(phone, { unlocks: false });
    await lockScreen(page).waitFor();
    expect(await page.getByRole('tab').count()).toBe(0);
    await change(page, { unlocks: true });
    await button(page, 'Unlock').click();
    await tab(page, 'Profile').waitFor();

    // With the prompt refusing from here on, a lock that came too early would stay on the screen
    // and be caught after 04:59.
    await change(page, { unlocks: false });
    await inNoTime(page, () => leaveFor(phone, '04:59'));
    expect(await lockScreen(page).count()).toBe(0);
    await emit('pushReceived', { identifier: 'photo', data: { type: 'photo_rejected' } });
    await page.getByRole('alertdialog', { name: 'Photo removed' }).waitFor();
    await leaveFor(phone, '05:01');
    await lockScreen(page).waitFor();
    // The notice goes out of sight with the lock and is back after it: its OK is pressed once the
    // app is open.
    expect(await page.getByRole('alertdialog').count()).toBe(0);
    await change(page, { unlocks: true });
    await button(page, 'Unlock').click();
    await button(page, 'OK').click();

    await emit('pushReceived', { identifier: 'another', data: { type: 'photo_rejected', photo_id: 7 } });
    await page.getByRole('alertdialog', { name: 'Photo removed' }).waitFor();
    // Without a screen lock on the phone, even a willing prompt doesn't open the app, and the
    // member takes the way out by logging out.
    await change(page, { unlocks: true, screenLock: false });
    await leaveFor(phone, '05:01');
    await lockScreen(page).waitFor();
    await button(page, 'Log out').click();
    // What the member was asked is not there for whoever took the phone.
    await page.getByRole('alertdialog', { name: "You're logged out" }).getByRole('button').click();
    expect(await page.getByRole('alertdialog').count()).toBe(0);
    await button(page, 'Sign in').waitFor();
  }));

test('a prompt that never showed, at the start and at a return, is asked for again when the member is back', () =>
  onPhone('harare', async (phone) => {
    const { page } = phone;
    await startLocked(phone, { prompt: 'dropped' });
    await page.getByLabel('Loading').waitFor();
    await change(page, { prompt: 'overApp' });
    // Two seconds are far too few for a new lock, so what asks again is the return itself.
    await leaveFor(phone, '00:02');
    await tab(page, 'Profile').waitFor();

    await change(page, { prompt: 'dropped' });
    await leaveFor(phone, '05:01');
    await lockScreen(page).waitFor();
    await change(page, { prompt: 'overApp', unlocks: false });
    await leaveFor(phone, '00:02');
    await button(page, 'Unlock').and(page.locator(':enabled')).waitFor();
    expect(await lockScreen(page).count()).toBe(1);
    await change(page, { unlocks: true });
    await button(page, 'Unlock').click();
    await lockScreen(page).waitFor({ state: 'detached' });
  }));

test('the phone’s screen lock opens the app from a page of its own, and a cancelled one leaves it shut', () =>
  onPhone('harare', async (phone) => {
    const { page } = phone;
    await startLocked(phone, { prompt: 'ownPage', unlocks: false });
    await lockScreen(page).waitFor();
    await change(page, { unlocks: true }, 4_000);
    await button(page, 'Unlock').click();
    await tab(page, 'Profile').waitFor();
    const prompts = await page.evaluate<string[]>('phone.log');
    // One prompt at the start and one for the button. Coming back from the prompt's own page must
    // not ask for a third.
    expect(prompts.filter((entry) => entry.startsWith('unlock prompt'))).toHaveLength(2);
  }));

test('a photo that was chosen after a long look at the gallery is sent only once the app is unlocked', () =>
  onPhone('harare', async (phone) => {
    const { page, standin } = phone;
    await startLocked(phone, { unlocks: true });
    await tab(page, 'Profile').waitFor();
    await openScreen(page, 'Chat', { matchId: matchBetween(standin.world, 1, 2)?.id, name: 'Rudo' });
    const gallery = page.waitForEvent('filechooser');
    await button(page, 'Send a photo').click();
    await change(page, { unlocks: false });
    await leaveFor(phone, '05:01');
    await (await gallery).setFiles(join(__dirname, '..', 'standin', 'photos', 'rudo-2-full.jpg'));
    await button(page, 'Unlock').and(page.locator(':enabled')).waitFor();
    // Gives the app two seconds of its own clock to bring up the review, so that its absence means
    // something.
    await page.clock.runFor(2_000);
    expect(await page.getByText('Review image').count()).toBe(0);

    await change(page, { unlocks: true });
    await button(page, 'Unlock').click();
    // The choice was kept through the lock: the member need not choose again.
    await button(page, 'Send image').click();
    await page.getByLabel('Your photo').first().waitFor();
  }));
