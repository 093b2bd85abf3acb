/*
 * Turns a picture into a JPEG that aims at a size in bytes, with settings for profile photos, chat
 * images and selfies. `optimizeImageToTarget` decides whether the original will do; if not,
 * `encodingsToTry` lists widths and qualities from best to worst and `smallestEncoding` works
 * through them one by one. The caller owns the file that comes back and gives it to
 * `discardPreparedImage` after use, which tells it from the original by its address.
 */
import { discardFile } from '../device/discardFile';
import { files } from '../device/files';
import { editImage } from '../device/imageEditing';
import { type ImageChange, LARGEST_SIDE } from '../device/imageEditingTypes';
import { CutOffPictureError } from '../device/savedPicture';

export interface PreparedImage {
  uri: string;
  mimeType: string;
}

interface OptimizeImageOptions {
  /** The width in pixels; a narrower image is enlarged to it. */
  maxWidth: number;
  /**
   * An aim, not a promise: when no encoding gets this small, the smallest one is returned.
   */
  targetBytes: number;
  /** JPEG qualities from 0 to 1, tried in order for each width. */
  compressionSteps?: readonly number[];
  /** Factors of the largest width, tried in order. */
  widthScales?: readonly number[];
  /**
   * Encodes even a file that fits, and makes a failed encoding an error instead of a return to the
   * original.
   */
  normalizeToJpeg?: boolean;
  /** Never sends the file as it is: a camera writes down where a photo was taken. */
  hidesOrigin?: boolean;
  mirror?: boolean;
}

const KIB = 1024;
/**
 * Holds for the asked width and its scaled steps alike: 300 becomes 320.
 */
const MIN_WIDTH = 320;
const DEFAULT_QUALITY = 0.82;

const PROFILE_PHOTO: OptimizeImageOptions = {
  maxWidth: 1080,
  targetBytes: 700 * KIB,
  compressionSteps: [0.82, 0.76, 0.68, 0.6, 0.52],
  normalizeToJpeg: true,
};

const CHAT_IMAGE: OptimizeImageOptions = {
  maxWidth: 800,
  targetBytes: 350 * KIB,
  compressionSteps: [0.72, 0.5],
  widthScales: [1, 0.72],
  hidesOrigin: true,
};

const SELFIE_BYTES = 900 * KIB;

export const PROFILE_PHOTO_TARGET = { maxWidth: PROFILE_PHOTO.maxWidth, targetBytes: PROFILE_PHOTO.targetBytes };

/** The first encoding that fits the target, else the smallest made; the original where that will do. */
export async function optimizeImageToTarget(
  uri: string,
  mimeType = 'image/jpeg',
  options: OptimizeImageOptions,
): Promise<PreparedImage> {
  const original = { uri, mimeType };
  const fits = bytesOf(uri) <= options.targetBytes;
  const normalizes = options.normalizeToJpeg || isHeic(uri, mimeType);
  const mustBecomeJpeg = normalizes || options.hidesOrigin;
  if (!mustBecomeJpeg && !options.mirror && fits) return original;
  try {
    // A picture that has to be a JPEG is first tried at full size. One that only hides its origin
    // is tried so when it fits already: a chat image of 300 KiB starts whole, one of 4000 KiB at
    // 800 pixels.
    const encodings = encodingsToTry(options, normalizes || (fits && options.hidesOrigin === true));
    const smallest = await smallestEncoding(uri, encodings, options.targetBytes);
    // Null means that there was nothing to try, as with an empty list of scales and no whole
    // encoding.
    return smallest ? { uri: smallest, mimeType: 'image/jpeg' } : original;
  } catch (error) {
    // A picture that was only too large or to be mirrored can still go as it was. Where a JPEG is
    // required, the original is just what must not be sent.
    if (!mustBecomeJpeg) return original;
    if (error instanceof CutOffPictureError) throw error;
    throw new Error('Cannot prepare image right now. Please choose a different photo and try again.');
  }
}

export const compressProfileImage = (uri: string, mimeType = 'image/jpeg'): Promise<PreparedImage> =>
  optimizeImageToTarget(uri, mimeType, PROFILE_PHOTO);

export const compressChatImage = (uri: string, mimeType: string): Promise<PreparedImage> =>
  optimizeImageToTarget(uri, mimeType, CHAT_IMAGE);

export async function prepareVerificationSelfie(
  uri: string,
  { mirror = false, width = 1080 }: { mirror?: boolean; width?: number } = {},
): Promise<PreparedImage> {
  if (!uri) throw new Error('No selfie URI provided');
  return optimizeImageToTarget(uri, 'image/jpeg', { maxWidth: width, targetBytes: SELFIE_BYTES, mirror });
}

/** Removes the file that was made for an upload; the member's own stays. */
export function discardPreparedImage(prepared: PreparedImage, originalUri: string): void {
  if (prepared.uri !== originalUri) discardFile(prepared.uri);
}

function isHeic(uri: string, mimeType: string): boolean {
  return /^image\/hei[cf](-sequence)?$/i.test(mimeType.trim()) || /\.hei[cf]$/i.test(uri.trim());
}

/** A size that can't be known fits no target. */
const bytesOf = (uri: string): number => files.size(uri) ?? Number.POSITIVE_INFINITY;

interface Encoding {
  changes: ImageChange[];
  quality: number;
}

function encodingsToTry(
  { maxWidth, compressionSteps = [0.82, 0.72, 0.62, 0.52], widthScales = [1, 0.9, 0.8], mirror }: OptimizeImageOptions,
  wholeFirst: boolean,
): Encoding[] {
  // Each encoding starts again from the source file, so these changes stand at the head of every
  // list; reducing first leaves less for the later ones to work on.
  const read: ImageChange[] = [{ kind: 'fitWithin', side: LARGEST_SIDE }];
  if (mirror) read.push({ kind: 'flipHorizontally' });
  const whole = { changes: read, quality: compressionSteps[0] ?? DEFAULT_QUALITY };
  const resized = widthScales.flatMap((scale) => {
    const width = Math.max(MIN_WIDTH, Math.round(maxWidth * scale));
    // A profile photo gets 1080, 972 and 864 pixels, and all five qualities are tried at one width
    // before the next.
    const changes: ImageChange[] = [...read, { kind: 'resize', width }];
    return compressionSteps.map((quality) => ({ changes, quality }));
  });
  return wholeFirst ? [whole, ...resized] : resized;
}

async function smallestEncoding(
  uri: string,
  encodings: readonly Encoding[],
  targetBytes: number,
): Promise<string | null> {
  let best: { uri: string; bytes: number } | null = null;
  for (const { changes, quality } of encodings) {
    const made = await editImage(uri, changes, { format: 'jpeg', quality });
    const bytes = bytesOf(made.uri);
    // A tie keeps the earlier file, which stands higher in the order of preference.
    if (best && bytes >= best.bytes) {
      discardFile(made.uri);
      continue;
    }
    if (best) discardFile(best.uri);
    best = { uri: made.uri, bytes };
    // All earlier files were above the target, so the first that fits is also the smallest and
    // gets here.
    if (bytes <= targetBytes) break;
  }
  return best?.uri ?? null;
}
