import type { Page } from 'playwright-core';
import { answerAlert, heading, hear } from './forms';
import { button, openScreen, signIn, tab } from './member';
import { closeBrowser, holdAnswer, onPhone, until } from './phone';

afterAll(closeBrowser);

const TENDAI = 'tendai@livoza.example';

const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true });
const stands = (page: Page, name: string, isOn: boolean) =>
  toggle(page, name)
    .and(page.locator(`[aria-checked="${isOn}"]`))
    .waitFor();

const goBack = (page: Page) =>
  page
    .getByLabel(/\bback$/i)
    .filter({ visible: true })
    .last()
    .click();

test('a switch shows its new state at once, goes back with a word when it is refused, and survives a restart', () =>
  onPhone('harare', async ({ page, standin: { world }, restart }) => {
    const [tendai] = world.members;
    await signIn(page, TENDAI);
    await tab(page, 'Profile').click();
    await button(page, 'Settings').click();
    const refuse = holdAnswer(world, {
      path: '/matchmaker/answer',
      status: 400,
      body: { detail: 'Not today.' },
    });
    await stands(page, 'Livoza Matchmaker', false);
    await toggle(page, 'Livoza Matchmaker').click();
    await stands(page, 'Livoza Matchmaker', true);
    refuse();
    await answerAlert(page, 'Not today.');
    await stands(page, 'Livoza Matchmaker', false);
    await toggle(page, 'Livoza Matchmaker').click();
    await toggle(page, 'Play profile songs').click();
    await page.getByRole('tab', { name: 'Dark' }).click();
    await until('the matchmaker works', () => tendai?.matchmaker === true);

    await page.getByRole('button', { name: /^Privacy and security/ }).click();
    const refuseAgain = holdAnswer(world, { path: '/privacy/settings', status: 429 });
    await toggle(page, 'Show my location').click();
    await stands(page, 'Show my location', false);
    refuseAgain();
    await hear(page, 'Too many changes too quickly.');
    await stands(page, 'Show my location', true);
    for (const name of ['Show my location', 'Incognito mode', 'Biometric unlock on app open']) {
      await toggle(page, name).click();
    }
    await until('the service hides Tendai', () => tendai?.privacy.showLocation === false && tendai.privacy.stealth);

    await restart();
    await tab(page, 'Profile').waitFor();
    await openScreen(page, 'Settings', {});
    await stands(page, 'Livoza Matchmaker', true);
    await stands(page, 'Play profile songs', true);
    await page.getByRole('tab', { name: 'Dark', selected: true }).waitFor();
    await page.getByRole('button', { name: /^Privacy and security/ }).click();
    await stands(page, 'Show my location', false);
    await stands(page, 'Incognito mode', true);
    await stands(page, 'Biometric unlock on app open', true);
  }));

test('other preferences bring other people, in For You and in Daily', () =>
  onPhone('harare', async ({ page, restart }) => {
    const sees = (name: string) =>
      page
        .getByRole('heading', { name: `${name}, ` })
        .first()
        .waitFor();
    const isIntroduced = (name: string) =>
      page.getByRole('button', { name: new RegExp(`\\b${name}\\b.*Why this intro`) }).first();
    await signIn(page, TENDAI);
    await button(page, 'Dismiss how For You works').click();
    await sees('Ruvarashe');
    await button(page, 'Match preferences').click();
    const slider = page.getByRole('slider', { name: 'Maximum age' });
    const { width = 0, height = 0 } = (await slider.boundingBox()) ?? {};
    // 29, on a way from 18 to 100 that leaves room for the thumb.
    await slider.click({ position: { x: 14 + ((29 - 18) / 82) * (width - 28), y: height / 2 } });
    await page.getByText('28 – 29').waitFor();
    await goBack(page);
    await sees('Tsitsi');
    await tab(page, 'Daily').click();
    await isIntroduced('Mufaro').waitFor();
    expect(await isIntroduced('Ruvarashe').count()).toBe(0);

    await restart();
    await sees('Tsitsi');
    await button(page, 'Match preferences').click();
    await page.getByText('28 – 29').waitFor();
    await page.getByRole('radiogroup', { name: 'Dating Intention' }).getByText('Long-term', { exact: true }).click();
    await goBack(page);
    await sees('Yemurai');
  }));

test('a paused member is told so where they would look for people, and comes back from there', () =>
  onPhone('harare', async ({ page, standin: { world } }) => {
    await signIn(page, TENDAI);
    await button(page, 'Dismiss how For You works').click();
    await button(page, 'Browse privately').click();
    await button(page, '2 Weeks').click();
    await answerAlert(page, "You won't appear in discovery until you resume.");
    await page.getByText('Your account is paused until').waitFor();
    expect(world.members[0]?.privacy.pausedUntil).not.toBeNull();
    await goBack(page);
    await page
      .getByRole('button', { name: /resume|privacy/i })
      .filter({ visible: true })
      .first()
      .click();
    await button(page, 'Resume Account').click();
    await answerAlert(page, 'Your account is active again.');
    await goBack(page);
    await page.getByRole('heading', { name: 'Ruvarashe, ' }).first().waitFor();
  }));

test('the app hides behind another icon, and says so when it could not', () =>
  onPhone('harare', async ({ page, steer, restart }) => {
    await steer({ launcherIcon: { available: ['weather', 'notes', 'unknown'] } });
    await restart();
    await signIn(page, TENDAI);
    await openScreen(page, 'PrivacySafety', {});
    const icons = page.getByRole('radiogroup', { name: 'App icon' }).getByRole('radio');
    expect(await icons.evaluateAll((all) => all.map((one) => one.textContent?.trim()))).toHaveLength(3);
    const isActive = (name: string) =>
      icons.and(page.locator(`[aria-label="${name} icon"][aria-checked="true"]`)).waitFor();
    await isActive('Livoza');
    await page.getByRole('radio', { name: 'Notes icon' }).click();
    await answerAlert(page, 'Open it again from the icon named “Notes”.', 'Change icon');
    await isActive('Notes');
    await page.evaluate('phone.steering.launcherIcon.fails = true');
    await page.getByRole('radio', { name: 'Livoza icon' }).click();
    await answerAlert(page, 'Change back to the Livoza icon?', 'Change icon');
    await answerAlert(page, "We couldn't change the app icon.");
    await isActive('Notes');
    await heading(page, 'Privacy & Security').waitFor();
  }));
