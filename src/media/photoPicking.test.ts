/*
 * Checks how picked files are sorted into images and others, and what becomes of a pick that the
 * app did not live to receive or a library that does not open. `steering` plays the phone's part,
 * with a failing library or a pick left over, and the session tracker decides whose pick it is.
 */
import type { PickedAsset } from '../device/photoLibraryTypes';
import { steering } from '../device/steering';
import { authSessionTracker } from '../services/session/authScope';
import {
  IMAGE_ONLY_MEDIA_TYPES,
  launchImageLibraryWithFallback,
  splitPickedImageAssets,
  takeInterruptedPick,
} from './photoPicking';

test.each([
  { name: 'the type decides before the MIME type', asset: { type: 'video', mimeType: 'image/jpeg' }, image: false },
  { name: 'a live photo', asset: { type: 'livePhoto' }, image: true },
  { name: 'a MIME type in capitals between blanks', asset: { mimeType: ' IMAGE/PNG ' }, image: true },
  { name: 'a video whose name says photo', asset: { mimeType: 'video/mp4', uri: 'file:///a.jpg' }, image: false },
  { name: 'only a name, of a video', asset: { mimeType: ' ', uri: 'file:///a.MOV' }, image: false },
  { name: 'only a name without extension', asset: { uri: 'content://media/12' }, image: true },
  { name: 'nothing at all', asset: {}, image: true },
])('$name: image $image', ({ asset, image }) => {
  // With neither type nor MIME type, the name decides, and .jpg is not among the video extensions.
  // This asset stays in every case, so the counts show the other one alone.
  const before = { uri: 'file:///1.jpg' };
  const split = splitPickedImageAssets([before, asset as PickedAsset]);
  expect(split).toEqual({ imageAssets: image ? [before, asset] : [before], rejectedCount: image ? 0 : 1 });
});

test('no list gives no images', () => {
  expect(splitPickedImageAssets(undefined)).toEqual({ imageAssets: [], rejectedCount: 0 });
});

test('a choice that outlived the app goes to its own member and purpose, once', async () => {
  authSessionTracker.recordSessionSave('rudo@livoza.example');
  // The app ends while the picker is open.
  void launchImageLibraryWithFallback({ mediaTypes: IMAGE_ONLY_MEDIA_TYPES, quality: 1 }, 'chat 7');
  const assets = [{ uri: 'file:///cache/ImagePicker/1.jpg' }];
  steering.interruptedPick = assets;
  // Another purpose or another account gets null before the stored entry is removed, so these two
  // questions do not use up the pick.
  expect(await takeInterruptedPick('chat 8')).toBeNull();
  authSessionTracker.recordSessionSave('farai@livoza.example');
  expect(await takeInterruptedPick('chat 7')).toBeNull();
  authSessionTracker.recordSessionSave('rudo@livoza.example');
  expect(await takeInterruptedPick('chat 7')).toEqual({ canceled: false, assets });
  // The right question removed the entry, so a second screen can't get the same photos again.
  expect(await takeInterruptedPick('chat 7')).toBeNull();
});

test('a library that stays shut shows the way to the settings, and nobody waits for the answer', async () => {
  steering.failures.photoLibrary = true;
  // Null comes back while the dialog is still open; the buttons are pressed only afterwards.
  expect(await launchImageLibraryWithFallback({ mediaTypes: IMAGE_ONLY_MEDIA_TYPES, quality: 1 })).toBeNull();
  const dialog = document.querySelector('dialog');
  expect(dialog?.textContent).toContain("Couldn't open photo library");
  const buttons = [...(dialog?.querySelectorAll('button') ?? [])];
  expect(buttons.map(({ textContent }) => textContent)).toEqual(['Cancel', 'Open Settings']);
  buttons[1]?.click();
  expect(globalThis.phone).toMatchObject({ log: ['settings'] });
});
