/*
 * Writes small byte sequences as cache files and checks that `requireWholePicture` accepts those
 * with a proper ending, and rejects and deletes the rest.
 */
import { files, loadBrowserFiles, writeCacheFile } from './files';
import { requireWholePicture } from './savedPicture';

/**
 * Only the last bytes are compared, so two for a JPEG and four for a PNG decide; what stands
 * before them is filler.
 */
const JPEG = [0xff, 0xd8, 0x00, 0xff, 0xd9];
const PNG = [0x89, 0x50, 0x49, 0x45, 0x4e, 0x44, 0xae, 0x42, 0x60, 0x82];

beforeAll(loadBrowserFiles);

test.each([
  { name: 'a JPEG', format: 'jpeg', bytes: JPEG, whole: true },
  { name: 'a PNG', format: 'png', bytes: PNG, whole: true },
  { name: 'a JPEG without its end', format: 'jpeg', bytes: JPEG.slice(0, -1), whole: false },
  { name: 'a PNG without its end', format: 'png', bytes: PNG.slice(0, -2), whole: false },
  { name: 'nothing at all', format: 'jpeg', bytes: [], whole: false },
] as const)('$name counts as saved: $whole', async ({ format, bytes, whole }) => {
  // PNG bytes get the "jpg" ending too: the check goes by `format`, not by the file's name.
  const uri = await writeCacheFile('made', 'jpg', new Blob([new Uint8Array(bytes)]));
  const check = requireWholePicture(uri, format);
  await (whole ? expect(check).resolves.toBeUndefined() : expect(check).rejects.toThrow('not enough free space'));
  expect(files.exists(uri)).toBe(whole);
});
