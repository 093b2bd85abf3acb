import type { Page } from 'playwright-core';
import { SEED_PASSWORD } from '../standin/seeds';
import { closeBrowser, onPhone } from './phone';

jest.setTimeout(60_000);
afterAll(closeBrowser);

async function logIn(page: Page, identifier: string, password: string): Promise<void> {
  await page.getByLabel('Email or username').fill(identifier);
  await page.getByLabel('Password').fill(password);
  await page.getByRole('button', { name: 'Log in' }).click();
}

test('a member signs in, stays signed in over a restart, and signs out for good', () =>
  onPhone('harare', async ({ page, restart }) => {
    await logIn(page, 'tendai@livoza.example', 'wrong');
    await page.getByText('Incorrect email or password.').waitFor();
    await logIn(page, 'tendai@livoza.example', SEED_PASSWORD);
    for (const tab of ['Daily', 'For You', 'Meets', 'Likes', 'Matches', 'Profile']) {
      await page.getByRole('tab', { name: tab }).waitFor();
    }

    await restart();
    await page.getByRole('tab', { name: 'Profile' }).click();
    await page.getByText('tendai@livoza.example').waitFor();

    await page.getByRole('button', { name: 'Log out' }).click();
    await page.getByLabel('Password').waitFor();
    await restart();
    await page.getByLabel('Password').waitFor();
  }));
