import type { Page } from 'playwright-core';
import { SEED_PASSWORD } from '../standin/seeds';
import { buildMediaLab, openMediaLab } from './mediaPage';
import { closeBrowser, onPhone, type Phone } from './phone';

beforeAll(buildMediaLab);
afterAll(closeBrowser);

/** A member without photos, on a page that holds the road of a photo and nothing else. */
const onPhotoPage = (journey: (phone: Phone) => Promise<void>) =>
  onPhone('gates', async (phone) => {
    await openMediaLab(phone.page, phone.standin.origin);
    await phone.page.evaluate((password) => mediaLab.signIn('newcomer@livoza.example', password), SEED_PASSWORD);
    await phone.restart();
    await phone.page.waitForFunction(() => 'mediaLab' in globalThis);
    await journey(phone);
  });

/** A photo whose left half is red and whose right half is blue. */
const takePhoto = (page: Page, width: number, height: number): Promise<Buffer> =>
  page
    .evaluate(
      ([w = 0, h = 0]) => {
        const canvas = document.createElement('canvas');
        canvas.width = w;
        canvas.height = h;
        const context = canvas.getContext('2d');
        for (const [colour, left] of [
          ['red', 0],
          ['blue', w / 2],
        ] as const) {
          if (context) context.fillStyle = colour;
          context?.fillRect(left, 0, w / 2, h);
        }
        return canvas.toDataURL('image/jpeg');
      },
      [width, height],
    )
    .then((address) => Buffer.from(address.split(',')[1] ?? '', 'base64'));

/** The photo as a camera writes it that knows where it is: in Harare. */
function withPlace(jpeg: Buffer): Buffer {
  const short = (value: number) => [value & 255, value >> 8];
  const long = (value: number) => [...short(value & 65_535), ...short(value >>> 16)];
  const entry = (tag: number, type: number, count: number, value: number[]) => [
    ...short(tag),
    ...short(type),
    ...long(count),
    ...value,
  ];
  const degrees = (...parts: number[]) => parts.flatMap((part) => [...long(part), ...long(1)]);
  const tiff = Buffer.from([
    ...Buffer.from('II*\0'),
    ...long(8),
    // One entry: where the position stands.
    ...short(1),
    ...entry(0x8825, 4, 1, long(26)),
    ...long(0),
    ...short(4),
    ...entry(1, 2, 2, [...Buffer.from('S\0\0\0')]),
    ...entry(2, 5, 3, long(80)),
    ...entry(3, 2, 2, [...Buffer.from('E\0\0\0')]),
    ...entry(4, 5, 3, long(104)),
    ...long(0),
    ...degrees(17, 49, 45),
    ...degrees(31, 3, 8),
  ]);
  const note = Buffer.concat([Buffer.from('Exif\0\0'), tiff]);
  const header = Buffer.from([0xff, 0xe1, (note.length + 2) >> 8, (note.length + 2) & 255]);
  return Buffer.concat([jpeg.subarray(0, 2), header, note, jpeg.subarray(2)]);
}

async function pick(page: Page, ...photos: Buffer[]): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add photos' }).click();
  const files = photos.map((buffer, index) => ({ name: `${index}.jpg`, mimeType: 'image/jpeg', buffer }));
  await (await chooser).setFiles(files);
}

async function use(page: Page): Promise<void> {
  // A photo of 100 megapixels takes its time.
  await page.getByLabel('Your photo').waitFor({ timeout: 60_000 });
  await page.getByRole('button', { name: 'Done' }).click();
  await page.getByRole('button', { name: 'Use' }).click();
}

const photosOnService = ({ standin }: Phone) =>
  standin.world.members.find(({ email }) => email === 'newcomer@livoza.example')?.photos ?? [];

test('a photo is dragged into its frame and uploaded, although the app is killed midway', () =>
  onPhotoPage(async (phone) => {
    const { page, standin, restart } = phone;
    await pick(page, await takePhoto(page, 4000, 3000));
    const frame = await page.getByLabel('Your photo').boundingBox();
    const [x, y] = [(frame?.x ?? 0) + 40, (frame?.y ?? 0) + 100];
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x + 300, y + 80, { steps: 10 });
    await page.mouse.up();

    standin.world.faults.push({ method: 'PUT', path: '/uploads', times: 1, delayMs: 8_000 });
    await use(page);
    // The photo is on its way, so the browser has stored its row and file.
    await page.getByText(/^uploading [2-9]\d/).waitFor();
    await restart();
    await page.getByAltText('On the service').waitFor();
    expect(await page.getByText('uploading').count()).toBe(0);

    expect(photosOnService(phone)).toHaveLength(1);
    const sent = standin.world.pictures.get(photosOnService(phone)[0]?.picture ?? '');
    const seen = await page.evaluate(async (base64) => {
      const picture = await createImageBitmap(await (await fetch(`data:image/jpeg;base64,${base64}`)).blob());
      const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d');
      context?.drawImage(picture, 0, 0);
      const [red = 0] = context?.getImageData(picture.width * 0.75, 10, 1, 1).data ?? [];
      return { width: picture.width, height: picture.height, isRed: red > 200 };
    }, sent?.bytes.toString('base64'));
    // Undragged, the blue half would begin in the middle.
    expect(seen).toEqual({ width: 1080, height: 1350, isRed: true });
  }));

test('a photo whose last answer is lost stands in the profile once, and is sent once', () =>
  onPhotoPage(async (phone) => {
    const { page, restart } = phone;
    let sent = 0;
    page.on('request', (request) => {
      if (request.method() === 'PUT' && request.url().includes('/uploads/')) sent += 1;
    });
    await page.route('**/finalize', async (route) => {
      await route.fetch();
      await route.abort();
    });
    await pick(page, await takePhoto(page, 800, 1000));
    await use(page);
    await page.getByText('queued 0 Cannot upload photo right now.').waitFor();
    expect(photosOnService(phone)).toHaveLength(1);

    await page.unroute('**/finalize');
    await restart();
    await page.getByText('queued 0').waitFor();
    await page.evaluate(() => mediaLab.retryQueuedProfilePhotos({ force: true }));
    await page.getByAltText('On the service').waitFor();
    expect([photosOnService(phone).length, sent]).toEqual([1, 1]);
  }));

test('neither a chat image nor an attachment tells where it was taken', () =>
  onPhotoPage(async ({ page, standin }) => {
    const photo = withPlace(await takePhoto(page, 1200, 900));
    expect(photo.byteLength).toBeLessThan(350 * 1024);
    const chooser = page.waitForEvent('filechooser');
    const sending = page.evaluate(async () => {
      const picked = await mediaLab.launchImageLibraryWithFallback({ mediaTypes: ['images'], quality: 1 });
      const uri = picked?.assets[0]?.uri ?? '';
      await mediaLab.uploadChatImage(uri);
      await mediaLab.uploadCommunicationAttachment(uri);
    });
    await (await chooser).setFiles([{ name: 'a.jpg', mimeType: 'image/jpeg', buffer: photo }]);
    await sending;
    const arrived = [...standin.world.pictures.values()].map(({ bytes }) => bytes);
    expect(arrived).toHaveLength(2);
    for (const bytes of arrived) expect(bytes.includes('Exif')).toBe(false);
  }));

test('what is no photo is told at once; a refused upload keeps its photo for the next try', () =>
  onPhotoPage(async (phone) => {
    const { page, standin } = phone;
    for (const broken of ['no photo', '']) {
      await pick(page, Buffer.from(broken));
      await page.getByText('This photo could not be prepared. Please choose a different one.').waitFor();
      expect(await page.getByRole('button', { name: 'Done' }).isDisabled()).toBe(true);
      await page.getByRole('button', { name: 'Cancel' }).click();
    }
    await page.evaluate('phone.steering.failures.pictureWrites = true');
    await pick(page, await takePhoto(page, 400, 500));
    await page.getByText('This photo could not be prepared. Please choose a different one.').waitFor();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await page.evaluate('phone.steering.failures.pictureWrites = false');

    standin.world.faults.push({ method: 'PUT', path: '/uploads', times: 1, status: 403, body: 'Expired' });
    await pick(page, await takePhoto(page, 10_000, 10_000));
    await use(page);
    await page.getByText('queued 0 Signed upload failed: "Expired"').waitFor();
    expect(photosOnService(phone)).toHaveLength(0);
    await page.evaluate(() => mediaLab.retryQueuedProfilePhotos({ force: true }));
    await page.getByAltText('On the service').waitFor();
    expect(photosOnService(phone)).toHaveLength(1);
  }));

test('the phone’s back button leads through the cropper, not out of the app', () =>
  onPhotoPage(async ({ page, emit }) => {
    await pick(page, await takePhoto(page, 800, 600));
    await page.getByRole('button', { name: 'Done' }).click();
    await page.getByRole('button', { name: 'Use' }).waitFor();
    await emit('hardwareBack', undefined);
    await page.getByRole('button', { name: 'Done' }).waitFor();
    await emit('hardwareBack', undefined);
    await page.getByRole('button', { name: 'Done' }).waitFor({ state: 'detached' });
    expect(await page.evaluate('phone.log')).not.toContain('leave');
  }));
