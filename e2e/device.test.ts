import { join } from 'node:path';
import { build } from 'esbuild';
import type { Page } from 'playwright-core';
import { ROOT } from '../scripts/bundle';
import { closeBrowser, onPhone } from './phone';

afterAll(closeBrowser);

let labScript = '';

beforeAll(async () => {
  const built = await build({
    entryPoints: [join(__dirname, 'deviceLab.ts')],
    bundle: true,
    write: false,
    resolveExtensions: ['.web.ts', '.ts'],
  });
  labScript = built.outputFiles[0]?.text ?? '';
});

async function openLab(page: Page): Promise<void> {
  await page.addScriptTag({ content: labScript });
  await page.evaluate(() => deviceLab.loadBrowserFiles());
}

test('a picked photo is cropped, kept over a restart, shown and uploaded', () =>
  onPhone('empty', async ({ page, standin, restart }) => {
    await openLab(page);
    const chooser = page.waitForEvent('filechooser');
    const picking = page.evaluate(() => deviceLab.launchPhotoLibrary({ mediaTypes: ['images'], quality: 1 }));
    await (await chooser).setFiles(join(ROOT, 'assets', 'icon.png'));
    const [photo] = (await picking).assets;
    expect(photo).toMatchObject({ type: 'image', mimeType: 'image/png', width: 512, height: 512 });

    const edited = await page.evaluate(
      (uri) =>
        deviceLab.editImage(
          uri,
          [
            { kind: 'crop', originX: 10, originY: 0, width: 400, height: 500 },
            { kind: 'flipHorizontally' },
            { kind: 'resize', width: 200 },
          ],
          { format: 'jpeg', quality: 0.9 },
        ),
      photo?.uri ?? '',
    );
    expect(edited).toMatchObject({ width: 200, height: 250 });

    await restart();
    await openLab(page);
    const shownWidth = await page.evaluate(async (uri) => {
      const image = new Image();
      image.src = deviceLab.files.displayUri(uri);
      await image.decode();
      return image.naturalWidth;
    }, edited.uri);
    expect(shownWidth).toBe(200);

    const upload = await page.evaluate(
      async ({ uri, url }) => {
        const progress: number[] = [];
        const { status } = await deviceLab.files.put({
          uri,
          url,
          headers: { 'content-type': 'image/jpeg' },
          onProgress: ({ bytesSent }) => progress.push(bytesSent),
        });
        return { status, sent: progress.at(-1), size: deviceLab.files.size(uri) };
      },
      { uri: edited.uri, url: `${standin.origin}/nowhere` },
    );
    expect(upload).toEqual({ status: 404, sent: upload.size, size: expect.any(Number) });
  }));

test('an alert asks, answers once, and ignores a tap outside unless told otherwise', () =>
  onPhone('empty', async ({ page }) => {
    await openLab(page);
    const answer = page.evaluate(
      () =>
        new Promise<string>((resolve) => {
          deviceLab.showAlert({
            title: 'Leave?',
            message: 'Your draft is kept.',
            buttons: [
              { text: 'Stay', style: 'cancel', onPress: () => resolve('stay') },
              { text: 'Leave', onPress: () => resolve('leave') },
            ],
            onDismiss: () => resolve('dismissed'),
          });
        }),
    );
    await page.keyboard.press('Escape');
    await page.mouse.click(5, 5);
    await page.screenshot({ path: join(ROOT, 'output', 'alert.png') });
    await page.getByRole('button', { name: 'Leave' }).click();
    expect(await answer).toBe('leave');
    expect(await page.getByRole('alertdialog').count()).toBe(0);
  }));

test('the app’s timers rest while it is in the background, and those that fell due fire at the return', () =>
  onPhone('empty', async ({ page, emit }) => {
    await emit('appState', 'background');
    await page.evaluate(`{
      globalThis.fired = [];
      setTimeout(() => fired.push('due'), 50);
      const cancelled = setTimeout(() => fired.push('cancelled'), 50);
      document.addEventListener('cancel', () => clearTimeout(cancelled));
    }`);
    await page.waitForTimeout(500);
    await page.evaluate("document.dispatchEvent(new Event('cancel'))");
    expect(await page.evaluate('fired')).toEqual([]);
    await emit('appState', 'active');
    await page.waitForFunction('fired.length > 0');
    expect(await page.evaluate('fired')).toEqual(['due']);
  }));
