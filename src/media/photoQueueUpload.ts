import { quietly } from '../device/localStore';
import { calculateNextRetryAt } from '../services/queueRetry';
import { tellOfPhotoQueue } from './photoQueueNews';
import {
  changeRow,
  currentOwner,
  mayHoldWithdrawnPhoto,
  type PhotoQueueRow,
  readItem,
  readUnsettledUpload,
} from './photoQueueRows';
import type { ProfilePhotoQueueEvent, ProfilePhotoQueueItem } from './photoReferences';
import { type ProfilePhotoUploadResult, uploadProfilePhotoNow } from './profilePhotoUpload';
import {
  isPermanentProfilePhotoUploadError,
  isPhotoLimitUploadError,
  normalizeProfilePhotoUploadErrorMessage,
} from './uploadFailures';

/** The photos on their way, each with the account that it belongs to by now. */
const underWay = new Map<string, { owner: string }>();

export const isUnderWay = (localUri: string): boolean => underWay.has(localUri);

/** An upload that runs while its member's account key changes writes its end under the new one. */
export function moveUploadsUnderWay(oldOwner: string, newOwner: string): void {
  for (const upload of underWay.values()) if (upload.owner === oldOwner) upload.owner = newOwner;
}

/** Uploads one photo and writes down how far it came; only a failing database makes it reject. */
export async function uploadQueueItemNow(owner: string, item: ProfilePhotoQueueItem): Promise<void> {
  const upload = { owner };
  underWay.set(item.localUri, upload);
  try {
    await uploadFor(upload, item);
  } finally {
    underWay.delete(item.localUri);
  }
}

async function uploadFor(upload: { owner: string }, item: ProfilePhotoQueueItem): Promise<void> {
  const { localUri, mimeType } = item;
  const isOwnerHere = () => currentOwner() === upload.owner;
  /** Gives the event to tell; none when the photo was removed or the account has changed. */
  const change = (columns: Partial<PhotoQueueRow>): ProfilePhotoQueueEvent[] => {
    changeRow(upload.owner, localUri, columns);
    const changed = isOwnerHere() ? readItem(upload.owner, localUri) : null;
    return changed ? [{ type: 'status_changed', item: changed }] : [];
  };
  /** The transfer goes on when the phone has no room for its notes. */
  const note = (columns: Partial<PhotoQueueRow>): ProfilePhotoQueueEvent[] => {
    try {
      return change(columns);
    } catch {
      return [];
    }
  };

  const cleared = { remote_url: null, photo_id: null, next_retry_at: null };
  tellOfPhotoQueue(...change({ ...cleared, status: 'uploading', progress: item.progress ?? 1 }));
  let photo: ProfilePhotoUploadResult;
  try {
    photo = await uploadProfilePhotoNow(localUri, mimeType, {
      accountScope: upload.owner,
      unsettledUploadId: readUnsettledUpload(localUri),
      isWithdrawn: () => quietly(() => readItem(upload.owner, localUri)) === null,
      onUnsettledUpload: (unsettled_upload_id) => void note({ unsettled_upload_id }),
      onProgress: ({ progress }) => tellOfPhotoQueue(...note({ status: 'uploading', error_message: null, progress })),
    });
  } catch (error) {
    const error_message = normalizeProfilePhotoUploadErrorMessage(error);
    const waitsForPlace = isPhotoLimitUploadError(error) && mayHoldWithdrawnPhoto(upload.owner);
    if (isPermanentProfilePhotoUploadError(error) && !waitsForPlace) {
      tellOfPhotoQueue(...change({ ...cleared, status: 'failed', error_message, progress: null }));
      return;
    }
    const retry_count = item.retryCount + 1;
    const next_retry_at = calculateNextRetryAt(retry_count);
    tellOfPhotoQueue(
      ...change({ ...cleared, status: 'queued', error_message, progress: 0, retry_count, next_retry_at }),
    );
    return;
  }
  const changed = change({
    status: 'uploading',
    error_message: null,
    progress: 100,
    remote_url: photo.url,
    photo_id: photo.id,
    retry_count: 0,
    next_retry_at: null,
    unsettled_upload_id: null,
  });
  // Whoever is here now must find neither a withdrawn photo in the profile nor another member's.
  if (changed.length > 0)
    tellOfPhotoQueue(...changed, { type: 'uploaded', localUri, remoteUrl: photo.url, photoId: photo.id });
}
