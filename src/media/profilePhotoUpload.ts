/*
 * Turns a picture on the phone into a finished profile photo. A run first asks the service about
 * an upload left open by an earlier try; only when that yields no photo does it compress the
 * picture, ask for an upload session, send the bytes to the signed address and finalize the
 * upload. If no session can be had because the storage is out of reach, and no photo is being
 * replaced, the file goes through the service instead. Progress runs on one scale across the
 * steps: up to 18 for preparing, 22 to 90 for the signed transfer, 92 and 100 for the end.
 */
import { files } from '../device/files';
import {
  cancelMyPhotoUpload,
  createMyPhotoUpload,
  finalizeMyPhotoUpload,
  uploadMyPhoto,
} from '../services/api/photoApi';
import { beginFreshnessMeasure } from '../services/freshnessTrace';
import { UnsettledUploadError } from '../services/requests/apiErrors';
import { keepUploadedImage } from './imageCache';
import { compressProfileImage, discardPreparedImage, PROFILE_PHOTO_TARGET, type PreparedImage } from './imageOptimiser';
import { CACHE_SECONDS, uploadFileToSignedUrl } from './signedUpload';
import {
  callsForUploadThroughService,
  mayHaveMadePhoto,
  normalizeProfilePhotoUploadErrorMessage,
} from './uploadFailures';

export interface ProfilePhotoUploadProgress {
  phase: 'preparing' | 'uploading' | 'finalizing';
  /** A whole number from 0 to 100. */
  progress: number;
}

export interface ProfilePhotoUploadResult {
  id: number;
  url: string;
}

interface ProfilePhotoUploadOptions {
  /**
   * When set, a failed session ends the upload, as the way through the service is then closed.
   */
  replacesPhotoId?: number;
  /** The account that the photo belongs to; the upload fails once another one is signed in. */
  accountScope?: string;
  /** The upload of an earlier try that may have become a photo unheard: the service is asked for that one first. */
  unsettledUploadId?: number | null;
  /** Told before the service is asked to make an upload a photo, and with null once it has refused. */
  onUnsettledUpload?: (uploadId: number | null) => void;
  /** Asked before the step that makes the photo public, which is then left out. */
  isWithdrawn?: () => boolean;
  onProgress?: (progress: ProfilePhotoUploadProgress) => void;
}

type Report = (phase: ProfilePhotoUploadProgress['phase'], progress: number) => void;

/**
 * Leaves the options out, so this way in has no progress, no earlier upload to settle and no way
 * to withdraw.
 */
export const uploadProfilePhoto = (uri: string, mimeType?: string): Promise<ProfilePhotoUploadResult> =>
  uploadProfilePhotoNow(uri, mimeType);

/**
 * Rejects with the very error of the step that failed; only the trace gets the readable message.
 */
export async function uploadProfilePhotoNow(
  uri: string,
  inputMimeType = 'image/jpeg',
  options: ProfilePhotoUploadOptions = {},
): Promise<ProfilePhotoUploadResult> {
  const report = reporter(options.onProgress);
  // Spread into the closing trace as it stands at that moment, so a failure before compression
  // still tells the original size.
  const sizes = { original_bytes: files.size(uri), optimized_bytes: undefined as number | null | undefined };
  const endTrace = beginFreshnessMeasure('photo_upload', 'profile_upload', { input_mime_type: inputMimeType });
  let prepared: PreparedImage | null = null;
  try {
    report('preparing', 3);
    // Comes before compression: if the earlier upload did become a photo, sending the picture
    // again would make a second one.
    const earlier = await settleEarlierUpload(options);
    if (earlier) {
      // Nothing has been compressed on this path, so the original picture is what is kept for the
      // new address.
      await keepUploadedImage(earlier.url, uri);
      report('finalizing', 100);
      endTrace('end', { ...sizes, photo_id: earlier.id });
      return earlier;
    }
    prepared = await prepare(uri, inputMimeType, sizes.original_bytes);
    sizes.optimized_bytes = files.size(prepared.uri);
    report('preparing', 18);
    const photo = await send(prepared, options, report);
    await keepUploadedImage(photo.url, prepared.uri);
    report('finalizing', 100);
    endTrace('end', { ...sizes, photo_id: photo.id });
    return photo;
  } catch (error) {
    endTrace('error', { ...sizes, message: normalizeProfilePhotoUploadErrorMessage(error) });
    throw error;
  } finally {
    // Comes after keepUploadedImage, which is still given the prepared file, and runs after a
    // failed send too. It is skipped when an earlier upload was settled or compression itself
    // failed.
    if (prepared) discardPreparedImage(prepared, uri);
  }
}

/** A transfer tells of every few bytes; only whole steps are worth a write and a new drawing. */
function reporter(onProgress: ProfilePhotoUploadOptions['onProgress']): Report {
  let last = '';
  return (phase, exact) => {
    // Rounded before the comparison: shares of 0.5 and 0.501 give 56 and 56.068, both 56, so the
    // listener hears of them once.
    const progress = Math.min(100, Math.max(0, Math.round(exact)));
    const step = `${phase} ${progress}`;
    if (step !== last) onProgress?.({ phase, progress });
    last = step;
  };
}

async function prepare(uri: string, mimeType: string, originalBytes: number | null): Promise<PreparedImage> {
  const start = {
    original_bytes: originalBytes,
    target_bytes: PROFILE_PHOTO_TARGET.targetBytes,
    max_width: PROFILE_PHOTO_TARGET.maxWidth,
  };
  return traced('profile_optimize', start, compressProfileImage(uri, mimeType), (prepared) => ({
    optimized_bytes: files.size(prepared.uri),
    output_mime_type: prepared.mimeType,
  }));
}

/** A wanted photo is sent anew after a fault of the service; of a withdrawn one, the upload is the only trace. */
const staysUnsettled = (error: unknown, { isWithdrawn }: ProfilePhotoUploadOptions): boolean =>
  isWithdrawn?.() ? mayHaveMadePhoto(error) : error instanceof UnsettledUploadError;

async function settleEarlierUpload(options: ProfilePhotoUploadOptions): Promise<ProfilePhotoUploadResult | null> {
  // Null, undefined and 0 all mean that there is nothing to ask about.
  if (!options.unsettledUploadId) return null;
  // Also for a withdrawn photo: only the answer tells what there is to delete.
  return finalize(options.unsettledUploadId, options).catch((error: unknown) => {
    // Throwing ends the run while the first upload may still turn out to be a photo; after any
    // other failure null lets the picture be sent anew.
    if (staysUnsettled(error, options)) throw error;
    return null;
  });
}

async function finalize(
  uploadId: number,
  options: ProfilePhotoUploadOptions,
  isCalledOff?: () => boolean,
): Promise<ProfilePhotoUploadResult> {
  const { replacesPhotoId, accountScope, onUnsettledUpload } = options;
  // Told before the request goes out, so a caller that stores the id still has it if no answer
  // ever comes.
  onUnsettledUpload?.(uploadId);
  try {
    const finalizing = finalizeMyPhotoUpload(uploadId, replacesPhotoId, accountScope, isCalledOff);
    const { id, url } = await traced('profile_finalize', { upload_id: uploadId }, finalizing, (photo) => ({
      photo_id: photo.id,
    }));
    // A success makes no further call to onUnsettledUpload; the caller learns from the result that
    // the upload is settled.
    return { id, url };
  } catch (error) {
    // Take an ApiError that is neither a refusal nor an UnsettledUploadError. For a wanted photo
    // the id is cleared and the upload cancelled; for a withdrawn one both stay, since a photo may
    // exist that has to be deleted.
    if (!staysUnsettled(error, options)) {
      onUnsettledUpload?.(null);
      cancelInBackground(uploadId);
    }
    throw error;
  }
}

/**
 * Neither awaited nor allowed to fail, so the error that led here is the one the caller gets.
 */
const cancelInBackground = (uploadId: number): void => {
  cancelMyPhotoUpload(uploadId).catch(() => {});
};

async function send(
  prepared: PreparedImage,
  options: ProfilePhotoUploadOptions,
  report: Report,
): Promise<ProfilePhotoUploadResult> {
  const { replacesPhotoId, accountScope, isWithdrawn } = options;
  const creating = createMyPhotoUpload(prepared.mimeType, replacesPhotoId, accountScope);
  let session: Awaited<typeof creating>;
  try {
    session = await traced('profile_session', {}, creating, ({ upload_id }) => ({ upload_id }));
  } catch (error) {
    // Only a signed upload can take another photo's place.
    if (replacesPhotoId !== undefined || !callsForUploadThroughService(error)) throw error;
    const message = normalizeProfilePhotoUploadErrorMessage(error);
    console.warn('[photo-upload] signed upload unavailable, falling back to backend:', message);
    report('uploading', 45);
    const sending = uploadMyPhoto(prepared.uri, prepared.mimeType, accountScope, isWithdrawn);
    const photo = await traced('profile_legacy_fallback', sizeOf(prepared), sending, ({ id }) => ({ photo_id: id }));
    return { id: photo.id, url: photo.url };
  }

  report('uploading', 22);
  const { upload_id, upload_url } = session;
  try {
    const start = { ...sizeOf(prepared), cache_control_seconds: CACHE_SECONDS };
    // The share lies between 0 and 1, so this part runs from 22 to 90, with half the file at 56.
    const transfer = uploadFileToSignedUrl(upload_url, prepared.uri, prepared.mimeType, (share) =>
      report('uploading', 22 + 68 * share),
    );
    await traced('profile_signed_upload', start, transfer);
  } catch (error) {
    // This upload was never put up for finalizing, so onUnsettledUpload hasn't heard of it and has
    // nothing to clear.
    cancelInBackground(upload_id);
    throw error;
  }
  report('finalizing', 92);
  // Unlike the settling of an earlier upload, this passes isWithdrawn on, so a withdrawn photo can
  // still be stopped at the last step.
  return finalize(upload_id, options, isWithdrawn);
}

const sizeOf = ({ uri }: PreparedImage) => ({ optimized_bytes: files.size(uri) });

/**
 * Takes work that is already under way, so the measure opens just after its start. Details are
 * read from a result only; a failure closes the measure with its message and is thrown on
 * unchanged.
 */
async function traced<Result>(
  name: string,
  start: Record<string, unknown>,
  work: Promise<Result>,
  details: (result: Result) => Record<string, unknown> = () => ({}),
): Promise<Result> {
  const end = beginFreshnessMeasure('photo_upload', name, start);
  try {
    const result = await work;
    end('end', details(result));
    return result;
  } catch (error) {
    end('error', { message: normalizeProfilePhotoUploadErrorMessage(error) });
    throw error;
  }
}
