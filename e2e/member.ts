import type { Locator, Page } from 'playwright-core';
import { SEED_PASSWORD } from '../standin/seeds';

export const button = (page: Page, name: string): Locator => page.getByRole('button', { name, exact: true });

/** A tab of the bar at the bottom; its name ends with the number on its badge. */
export const tab = (page: Page, name: string): Locator => page.getByRole('tab', { name });

/** Fills in the form for an email address or a user name, from the welcome screen or the login screen. */
export async function submitLogin(page: Page, who: string): Promise<void> {
  const isEmail = who.includes('@');
  const choice = button(page, isEmail ? 'Continue with email' : 'Log in with username');
  await button(page, 'Sign in').or(choice).first().click();
  await choice.click();
  await page.getByLabel(isEmail ? 'Email address' : 'Username', { exact: true }).fill(who);
  await page.getByLabel('Password', { exact: true }).fill(SEED_PASSWORD);
  await button(page, 'Log in').click();
}

export async function signIn(page: Page, who: string): Promise<void> {
  await submitLogin(page, who);
  await tab(page, 'Profile').waitFor();
}

/** From any tab, through the settings. */
export async function logOut(page: Page): Promise<void> {
  await tab(page, 'Profile').click();
  await button(page, 'Settings').click();
  await button(page, 'Log out').click();
}

/** From any tab, through the settings. */
export async function openAccountSecurity(page: Page): Promise<void> {
  await tab(page, 'Profile').click();
  await button(page, 'Settings').click();
  await page.getByRole('button', { name: 'Account and security' }).click();
}

/** In the place of a screen that leads there: takes the navigation from a tab of the page. */
export const openScreen = (page: Page, name: string, params: object): Promise<void> =>
  tab(page, 'Profile').evaluate(
    (element, to) => {
      type Fiber = { return: Fiber | null; memoizedProps: { navigation?: { navigate?: (...to: unknown[]) => void } } };
      const [, own] = Object.entries(element).find(([key]) => key.startsWith('__reactFiber')) ?? [];
      let fiber = own as Fiber | null;
      while (fiber && !fiber.memoizedProps?.navigation?.navigate) fiber = fiber.return;
      fiber?.memoizedProps.navigation?.navigate?.(...to);
    },
    [name, params],
  );
