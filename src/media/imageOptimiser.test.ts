/*
 * Checks which encodings are tried for chat images, profile photos and selfies, and which file
 * comes back. The editor is replaced by a mock that writes files of chosen sizes, so those sizes
 * steer the search. The `encodings` list, shared by the tests, records each request in order and
 * also picks the next size, so its length matters when a test sets the encoder up a second time.
 */
import { files, loadBrowserFiles, writeCacheFile } from '../device/files';
import { editImage } from '../device/imageEditing';
import type { ImageChange } from '../device/imageEditingTypes';
import { CutOffPictureError } from '../device/savedPicture';
import {
  compressChatImage,
  compressProfileImage,
  discardPreparedImage,
  prepareVerificationSelfie,
} from './imageOptimiser';
import { isPermanentProfilePhotoUploadError } from './uploadFailures';

jest.mock('../device/imageEditing');

const KIB = 1024;

/** What the encoder was asked for, such as "800px 0.72" or "mirrored whole 0.82". */
let encodings: string[] = [];

/**
 * The first change has to be the reduction while reading, which leaves no trace in the text;
 * another kind in that place shows up as "read whole" and spoils the comparison.
 */
function describeChange(change: ImageChange, place: number): string[] {
  // Every picture is made smaller while it is read, or a cheap phone runs out of memory.
  if (place === 0) return change.kind === 'fitWithin' ? [] : ['read whole'];
  return [change.kind === 'resize' ? `${change.width}px` : 'mirrored'];
}

/** An encoder whose files have these sizes, one after the other; null: it fails. */
function encoderGives(...kibs: (number | null)[]): void {
  jest.mocked(editImage).mockImplementation(async (_uri, changes, { quality }) => {
    const what = changes.flatMap(describeChange);
    if (!changes.some(({ kind }) => kind === 'resize')) what.push('whole');
    // The number of encodings so far is the place in the list, and the last size serves for all
    // that follow. After one encoding, `encoderGives(null)` finds nothing at place 1 and falls
    // back to the null at the end.
    const kib = kibs[encodings.length] ?? kibs.at(-1);
    encodings.push([...what, quality].join(' '));
    if (kib === null || kib === undefined) throw new Error('no image');
    return { uri: await fileOf(kib), width: 1, height: 1 };
  });
}

const fileOf = (kib: number, extension = 'jpg') =>
  writeCacheFile('made', extension, new Blob([new Uint8Array(kib * KIB)]));
const kibOf = (uri: string) => (files.size(uri) ?? 0) / KIB;

beforeEach(async () => {
  await loadBrowserFiles();
  encodings = [];
});

test('a chat image that fits keeps its size, a larger one is reduced; none goes as the camera wrote it', async () => {
  const small = await fileOf(300);
  encoderGives(320);
  expect((await compressChatImage(small, 'image/png')).uri).not.toBe(small);
  expect(encodings).toEqual(['whole 0.72']);
  encoderGives(null);
  await expect(compressChatImage(small, 'image/jpeg')).rejects.toThrow('Cannot prepare image right now.');

  encodings = [];
  // 4000 KiB is over the target of 350, so no whole encoding is tried. 900 and 500 miss it; 340
  // fits at 800 * 0.72 = 576 pixels and ends the search.
  encoderGives(900, 500, 340);
  const { uri, mimeType } = await compressChatImage(await fileOf(4000), 'image/png');
  expect(mimeType).toBe('image/jpeg');
  expect(kibOf(uri)).toBe(340);
  expect(encodings).toEqual(['800px 0.72', '800px 0.5', '576px 0.72']);
});

test.each([
  { type: ' image/HEIC ', extension: 'jpg' },
  { type: 'image/heif-sequence', extension: 'jpg' },
  { type: 'image/jpeg', extension: 'HEIF' },
])(
  'a picture that only some phones can read ($type, .$extension) always becomes a JPEG',
  async ({ type, extension }) => {
    // 10 KiB would fit as it is; the MIME type or the extension alone forces the encoding.
    const picture = await fileOf(10, extension);
    encoderGives(20);
    expect((await compressChatImage(picture, type)).mimeType).toBe('image/jpeg');
    expect(encodings).toEqual(['whole 0.72']);
    encoderGives(null);
    await expect(compressChatImage(picture, type)).rejects.toThrow('Cannot prepare image right now.');
  },
);

test('a profile photo that never fits goes as the smallest file made, and the others are gone', async () => {
  // One whole encoding and three widths with five qualities each make 16. The tenth gives 701 KiB,
  // one above the target, so the search runs to the end and still returns that file.
  encoderGives(...Array.from({ length: 16 }, (_, index) => (index === 9 ? 701 : 800 + index)));
  const original = await fileOf(100, 'png');
  const before = files.list('file:///cache/made').length;
  const { uri } = await compressProfileImage(original, 'image/png');
  expect(kibOf(uri)).toBe(701);
  expect(encodings).toHaveLength(16);
  expect(encodings.slice(0, 2)).toEqual(['whole 0.82', '1080px 0.82']);
  expect(encodings.at(-1)).toBe('864px 0.52');
  expect(files.list('file:///cache/made')).toHaveLength(before + 1);
});

test('a temporary file that stays behind does not cost the photo; a full phone is no fault of the photo', async () => {
  // 900 and 800 KiB miss the target of 700 and 600 fits, so two files have to be deleted on the
  // way, which fails here.
  encoderGives(900, 800, 600);
  const deletion = jest.spyOn(files, 'delete').mockImplementation(() => {
    throw new Error('The file could not be deleted.');
  });
  const original = await fileOf(2000);
  const prepared = await compressProfileImage(original);
  expect(kibOf(prepared.uri)).toBe(600);
  expect(() => discardPreparedImage(prepared, original)).not.toThrow();
  deletion.mockRestore();

  jest.mocked(editImage).mockRejectedValue(new CutOffPictureError());
  const failure: unknown = await compressProfileImage(original).catch((error: unknown) => error);
  expect(isPermanentProfilePhotoUploadError(failure)).toBe(false);
});

test('a selfie comes back mirrored whatever its size, and as it was when the phone cannot edit it', async () => {
  const selfie = await fileOf(100);
  encoderGives(90);
  // The width of 300 is raised to the minimum of 320. The selfie fits already at 100 KiB, so only
  // the mirroring causes an encoding.
  expect((await prepareVerificationSelfie(selfie, { mirror: true, width: 300 })).uri).not.toBe(selfie);
  expect(encodings).toEqual(['mirrored 320px 0.82']);
  encoderGives(null);
  expect((await prepareVerificationSelfie(selfie, { mirror: true })).uri).toBe(selfie);
  await expect(prepareVerificationSelfie('')).rejects.toThrow('No selfie URI provided');
});
