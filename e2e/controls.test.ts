import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { findChromium } from '../scripts/chromium';
import { type GalleryPage, openGallery } from '../scripts/galleryPage';
import { tapAsMembersDo } from './pace';
import { inNoTime } from './phone';

let gallery: GalleryPage;
let browser: Browser;

beforeAll(async () => {
  gallery = await openGallery();
  browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
});
afterAll(async () => {
  await browser?.close();
  gallery?.close();
});

async function onShelf(
  shelf: string,
  use: (page: Page) => Promise<void>,
  options?: BrowserContextOptions,
): Promise<void> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, ...options });
  context.setDefaultTimeout(10_000);
  const page = await context.newPage();
  tapAsMembersDo(page);
  await page.goto(`${gallery.origin}/page.html?shelf=${shelf}&theme=light`);
  await page.locator('#ready').waitFor();
  await use(page);
  await context.close();
}

test('a list of choices keeps to its maximum and gives up what is pressed again', () =>
  onShelf('Choices', async (page) => {
    const box = (name: string) => page.getByRole('checkbox', { name });
    await box('Traditional').click();
    await box('Spiritual').click();
    expect(await page.getByRole('checkbox', { checked: true }).allTextContents()).toHaveLength(3);
    await box('Muslim').click();
    await box('Spiritual').click();
    expect(await box('Spiritual').isChecked()).toBe(true);
    expect(await box('Muslim').isChecked()).toBe(false);

    const friends = page.getByRole('radio', { name: 'New friends' });
    await friends.click();
    const intents = page.getByRole('radiogroup').filter({ has: friends });
    expect(await intents.getByRole('radio', { checked: true }).count()).toBe(1);
    await page.getByRole('tab', { name: 'Feet' }).click();
    await page.getByRole('tab', { name: 'Feet', selected: true }).waitFor();
  }));

test('a busy button takes no second press, and a pressed one gives way unless the phone wants no motion', async () => {
  const pressedWidth = async (page: Page) => {
    const button = page.getByRole('button', { name: 'Invite friends' });
    await button.hover();
    await page.mouse.down();
    await page.waitForTimeout(500);
    return (await button.boundingBox())?.width ?? 0;
  };
  await onShelf('Buttons', async (page) => {
    const save = page.getByRole('button', { name: 'Save' });
    await page.clock.install();
    await inNoTime(page, async () => {
      await save.click();
      expect(await save.getAttribute('aria-busy')).toBe('true');
      expect(await save.isDisabled()).toBe(true);
    });
    expect(await pressedWidth(page)).toBeCloseTo(350 * 0.97, 0);
  });
  await onShelf('Buttons', async (page) => expect(await pressedWidth(page)).toBe(350), { reducedMotion: 'reduce' });
});

test('a sheet closes by its button, beside it and by the phone’s back button', () =>
  onShelf('Sheets', async (page) => {
    const title = page.getByRole('heading', { name: 'More', exact: true });
    const close = page.getByRole('button', { name: 'Close' });
    const beside = () => page.getByRole('dialog').click({ position: { x: 100, y: 100 } });
    for (const leave of [() => close.click(), beside, () => page.keyboard.press('Escape')]) {
      await page.getByRole('button', { name: 'Short' }).click();
      await title.waitFor();
      // It has arrived when the focus is on it.
      await page.waitForFunction(() => document.activeElement?.closest('[role="dialog"]'));
      await leave();
      await title.waitFor({ state: 'detached' });
    }
  }));

test('the date wheels follow mouse wheel, keys, taps and drags, and never show a day that is not', () =>
  onShelf('Wheels', async (page) => {
    const reported = (date: string) => page.getByText(`Reported: ${date}`, { exact: true }).waitFor();
    const wheel = (name: string) => page.getByRole('listbox', { name });
    await reported('2000-4-30');

    await wheel('Year').hover();
    await page.mouse.wheel(0, 96);
    await reported('2002-4-30');
    for (let press = 0; press < 6; press += 1) await wheel('Year').press('ArrowUp');
    await reported('1996-4-30');
    await wheel('Month').getByText('February').click();
    await reported('1996-2-29');
    await wheel('Year').press('ArrowDown');
    await reported('1997-2-28');

    // A wheel caught on its way goes on from there; this drag is to start from February.
    const month = await wheel('Month').elementHandle();
    await page.waitForFunction((column) => column?.scrollTop === 48, month);
    const { x, y } = (await wheel('Month').boundingBox()) ?? { x: 0, y: 0 };
    await page.mouse.move(x + 60, y + 150);
    await page.mouse.down();
    await page.mouse.move(x + 60, y + 100, { steps: 5 });
    await page.mouse.up();
    await reported('1997-3-28');
    // Long enough for a wheel that was sent past other rows to report one of them by mistake.
    await page.waitForTimeout(800);
    await reported('1997-3-28');
    expect(await wheel('Month').getByRole('option', { selected: true }).textContent()).toBe('March');
  }));

test('the tab bar gives way to a reader, but stays for a screen reader', () =>
  onShelf('Bars', async (page) => {
    const barTop = async () => {
      await page.waitForTimeout(400);
      return (await page.getByRole('tablist').boundingBox())?.y ?? 0;
    };
    const shown = await barTop();
    await page.mouse.move(195, 400);
    await page.mouse.wheel(0, 600);
    expect(await barTop()).toBe(shown + 73);
    await page.mouse.wheel(0, -60);
    expect(await barTop()).toBe(shown);

    await page.mouse.wheel(0, 600);
    expect(await barTop()).toBe(shown + 73);
    await page.evaluate(() => {
      const { phone } = window as unknown as { phone: { emit(name: string, on: boolean): void } };
      phone.emit('screenReader', true);
    });
    expect(await barTop()).toBe(shown);
    await page.mouse.wheel(0, 600);
    expect(await barTop()).toBe(shown);
  }));
