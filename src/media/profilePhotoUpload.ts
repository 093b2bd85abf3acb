import { files } from '../device/files';
import { beginFreshnessMeasure } from '../services/freshnessTrace';
import { cancelMyPhotoUpload, createMyPhotoUpload, finalizeMyPhotoUpload, uploadMyPhoto } from '../services/photoApi';
import { compressProfileImage, discardPreparedImage, PROFILE_PHOTO_TARGET, type PreparedImage } from './imageOptimiser';
import { CACHE_SECONDS, uploadFileToSignedUrl } from './signedUpload';
import { callsForUploadThroughService, normalizeProfilePhotoUploadErrorMessage } from './uploadFailures';

export interface ProfilePhotoUploadProgress {
  phase: 'preparing' | 'uploading' | 'finalizing';
  /** A whole number from 0 to 100. */
  progress: number;
}

export interface ProfilePhotoUploadResult {
  id: number;
  url: string;
}

export interface ProfilePhotoUploadOptions {
  replacesPhotoId?: number;
  /** The account that the photo belongs to; the upload fails once another one is signed in. */
  accountScope?: string;
  onProgress?: (progress: ProfilePhotoUploadProgress) => void;
}

type Report = (phase: ProfilePhotoUploadProgress['phase'], progress: number) => void;

export const uploadProfilePhoto = (uri: string, mimeType?: string): Promise<ProfilePhotoUploadResult> =>
  uploadProfilePhotoNow(uri, mimeType);

export async function uploadProfilePhotoNow(
  uri: string,
  inputMimeType = 'image/jpeg',
  options: ProfilePhotoUploadOptions = {},
): Promise<ProfilePhotoUploadResult> {
  const report = reporter(options.onProgress);
  const sizes = { original_bytes: files.size(uri), optimized_bytes: undefined as number | null | undefined };
  const endTrace = beginFreshnessMeasure('photo_upload', 'profile_upload', { input_mime_type: inputMimeType });
  let prepared: PreparedImage | null = null;
  try {
    report('preparing', 3);
    prepared = await prepare(uri, inputMimeType, sizes.original_bytes);
    sizes.optimized_bytes = files.size(prepared.uri);
    report('preparing', 18);
    const photo = await send(prepared, options, report);
    report('finalizing', 100);
    endTrace('end', { ...sizes, photo_id: photo.id });
    return { id: photo.id, url: photo.url };
  } catch (error) {
    endTrace('error', { ...sizes, message: normalizeProfilePhotoUploadErrorMessage(error) });
    throw error;
  } finally {
    if (prepared) discardPreparedImage(prepared, uri);
  }
}

/** A transfer tells of every few bytes; only whole steps are worth a write and a new drawing. */
function reporter(onProgress: ProfilePhotoUploadOptions['onProgress']): Report {
  let last = '';
  return (phase, exact) => {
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

async function send(
  prepared: PreparedImage,
  options: ProfilePhotoUploadOptions,
  report: Report,
): Promise<ProfilePhotoUploadResult> {
  const { replacesPhotoId, accountScope } = options;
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
    const sending = uploadMyPhoto(prepared.uri, prepared.mimeType, accountScope);
    return traced('profile_legacy_fallback', sizeOf(prepared), sending, ({ id }) => ({ photo_id: id }));
  }

  report('uploading', 22);
  const { upload_id, upload_url } = session;
  try {
    const start = { ...sizeOf(prepared), cache_control_seconds: CACHE_SECONDS };
    const transfer = uploadFileToSignedUrl(upload_url, prepared.uri, prepared.mimeType, (share) =>
      report('uploading', 22 + 68 * share),
    );
    await traced('profile_signed_upload', start, transfer);
    report('finalizing', 92);
    const finalizing = finalizeMyPhotoUpload(upload_id, replacesPhotoId, accountScope);
    return await traced('profile_finalize', { upload_id }, finalizing, ({ id }) => ({ photo_id: id }));
  } catch (error) {
    void cancelMyPhotoUpload(upload_id).catch(() => {});
    throw error;
  }
}

const sizeOf = ({ uri }: PreparedImage) => ({ optimized_bytes: files.size(uri) });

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
