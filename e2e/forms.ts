import type { Locator, Page } from 'playwright-core';
import { button } from './member';

/** Of the screen in front: the ones below it stay in the page. */
export const field = (page: Page, label: string): Locator =>
  page.getByLabel(label, { exact: true }).filter({ visible: true });

export const link = (page: Page, name: string): Locator => page.getByRole('link', { name });

export const heading = (page: Page, name: string): Locator => page.getByRole('heading', { name, exact: true }).first();

/** Fills in the fields by their labels, then presses the button. */
export async function submit(page: Page, texts: Readonly<Record<string, string>>, buttonName: string): Promise<void> {
  for (const [label, text] of Object.entries(texts)) await field(page, label).fill(text);
  await button(page, buttonName).click();
}

/** Writes into the focused field and, by the keyboard's own button, into those after it. */
export async function typeThrough(page: Page, texts: readonly string[]): Promise<void> {
  for (const text of texts) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
}

/** Waits for what the screen tells the member. */
export const hear = (page: Page, text: string | RegExp): Promise<void> =>
  page.getByRole('alert').filter({ hasText: text, visible: true }).waitFor();

/** Reads the system's dialog and presses one of its buttons. */
export const answerAlert = (page: Page, text: string, answer = 'OK'): Promise<void> =>
  page.getByRole('alertdialog').filter({ hasText: text }).getByRole('button', { name: answer, exact: true }).click();

export async function takeSelfie(page: Page): Promise<void> {
  await button(page, 'Start selfie check').click();
  await button(page, 'Take selfie').click();
}

/** Fills up with the bodies that the app posts to paths that begin so. */
export function bodiesSentTo(page: Page, path: string): Record<string, unknown>[] {
  const bodies: Record<string, unknown>[] = [];
  page.on('request', (request) => {
    if (request.method() === 'POST' && new URL(request.url()).pathname.startsWith(path)) {
      bodies.push(request.postDataJSON());
    }
  });
  return bodies;
}
