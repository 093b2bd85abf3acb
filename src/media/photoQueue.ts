import { discardFile } from '../device/discardFile';
import { files } from '../device/files';
import { isRetryDue } from '../services/queueRetry';
import {
  type AuthSessionScope,
  getCurrentAuthSessionScope,
  isAuthSessionScopeCurrent,
} from '../services/session/authScope';
import type { CroppedPhoto } from './photoCropping';
import { deleteUploadedPhoto, deleteWithdrawnUploads } from './photoQueueDeletion';
import { tellOfPhotoQueue } from './photoQueueNews';
import {
  changeRow,
  currentOwner,
  deleteRow,
  openPhotoQueue,
  putRow,
  readAllRows,
  readItem,
  readItems,
  readUnsettledUpload,
  timestamp,
} from './photoQueueRows';
import { isUnderWay, uploadQueueItemNow } from './photoQueueUpload';
import type { ProfilePhotoQueueEvent, ProfilePhotoQueueItem } from './photoReferences';
import { isPhotoLimitUploadError } from './uploadFailures';

const PHOTO_QUEUE_CONCURRENCY = 3;

const FOLDER = `${files.directories.documents}profile-photo-queue/`;

/** Throws when the queue's database can't be opened; every change of the queue tries again. */
export function initProfilePhotoQueue(): void {
  openPhotoQueue();
  makeFolder();
}

function makeFolder(): void {
  try {
    files.makeDirectory(FOLDER);
  } catch {
    // The copy of the next photo tells what is wrong.
  }
}

/** Keeps a copy of the photo and uploads it when it can, over restarts and weeks without a network. */
export async function enqueueProfilePhoto(uri: string, mimeType = 'image/jpeg'): Promise<ProfilePhotoQueueItem> {
  initProfilePhotoQueue();
  const owner = currentOwner();
  const localUri = uri.startsWith(FOLDER) ? uri : newFileUri(mimeType);
  try {
    if (owner && localUri !== uri) await files.copy(uri, localUri);
    // Also for a member who signed out while the photo was copied.
    if (!owner || currentOwner() !== owner) throw new Error('Please sign in again to add photos.');
    const now = timestamp();
    putRow({
      local_uri: localUri,
      mime_type: mimeType,
      status: 'queued',
      error_message: null,
      progress: 0,
      remote_url: null,
      photo_id: null,
      retry_count: 0,
      next_retry_at: null,
      created_at: readItem(owner, localUri)?.createdAt ?? now,
      updated_at: now,
      owner_key: owner,
      unsettled_upload_id: readUnsettledUpload(localUri),
      withdrawn: 0,
    });
  } catch (error) {
    // On a full disk, half a photo that no row names would stay for ever.
    if (localUri !== uri) discardFile(localUri);
    throw error;
  }
  const item = readItem(owner, localUri);
  if (!item) throw new Error('Could not queue the photo for retry.');
  tellOfPhotoQueue({ type: 'queued', item });
  startNextRun();
  return item;
}

/** Takes a photo over from the cropper, whose own file then goes. Gives the reference of the queued one. */
export async function enqueueCroppedPhoto({ uri, mimeType }: CroppedPhoto): Promise<string> {
  try {
    return (await enqueueProfilePhoto(uri, mimeType)).localUri;
  } finally {
    discardFile(uri);
  }
}

function newFileUri(mimeType: string): string {
  const extension = { 'image/png': 'png', 'image/webp': 'webp' }[mimeType] ?? 'jpg';
  return `${FOLDER}${Date.now()}_${Math.random().toString(36).slice(2, 8)}.${extension}`;
}

interface Run {
  /** The sign-in that the run uploads for. */
  scope: AuthSessionScope;
  ended: Promise<void>;
  /** The run that must follow. */
  next: { force: boolean } | null;
}

let latestRun: Run | null = null;

/** A run of somebody who has left ends by itself: whoever is here now doesn't wait for it. */
const currentRun = (): Run | null => (latestRun && isAuthSessionScopeCurrent(latestRun.scope) ? latestRun : null);

export const startPhotoQueueRun = (options?: { force: boolean }): void => {
  retryQueuedProfilePhotos(options).catch((error: unknown) => {
    console.warn('[photo-upload] the photo queue stopped early', error);
  });
};

/** For a row that a run under way doesn't know of. */
function startNextRun(): void {
  const running = currentRun();
  if (running) running.next ??= { force: false };
  else startPhotoQueueRun();
}

/**
 * Uploads the photos that are due and deletes the withdrawn ones, or with `force` all that still may succeed. One run at
 * a time for a sign-in.
 */
export async function retryQueuedProfilePhotos({ force = false }: { force?: boolean } = {}): Promise<void> {
  initProfilePhotoQueue();
  const running = currentRun();
  if (running) {
    if (force) running.next = { force };
    return running.ended;
  }
  const scope = getCurrentAuthSessionScope();
  if (!scope) return;
  // Begins after this call, so that a listener of its first event already finds it running.
  const begun = Promise.resolve().then(() => uploadDuePhotos(scope, force));
  const run: Run = { scope, ended: begun.finally(() => endRun(run)), next: null };
  latestRun = run;
  return run.ended;
}

function endRun(run: Run): void {
  if (latestRun === run) latestRun = null;
  if (run.next && isAuthSessionScopeCurrent(run.scope)) startPhotoQueueRun(run.next);
}

async function uploadDuePhotos(scope: AuthSessionScope, force: boolean): Promise<void> {
  const owner = scope.accountKey;
  const due = readItems(owner).filter(
    ({ status, remoteUrl, nextRetryAt }) => status !== 'failed' && !remoteUrl && (force || isRetryDue(nextRetryAt)),
  );
  // First: they may hold the places that the new photos need.
  await deleteWithdrawnUploads(scope, { force: force || due.length > 0 });
  const waiting = due.values();
  const work = async () => {
    for (const { localUri } of waiting) {
      if (!isAuthSessionScopeCurrent(scope)) return;
      // The member may have removed it since the run began, and a run from before a new sign-in may still send it.
      const item = isUnderWay(localUri) ? null : readItem(owner, localUri);
      if (!item) continue;
      await uploadQueueItemNow(owner, item);
      // It may be withdrawn by now, or free one that the service kept as the profile's only photo.
      await deleteWithdrawnUploads(scope, { force: true });
    }
  };
  const workers = Array.from({ length: Math.min(PHOTO_QUEUE_CONCURRENCY, due.length) }, work);
  // A run ends when all have stopped, also those beside a failed one.
  for (const outcome of await Promise.allSettled(workers)) if (outcome.status === 'rejected') throw outcome.reason;
}

/**
 * Deletes a photo, on the service too if it got that far. An uploaded one stays, with a failure, when that can't be done
 * now; one whose upload has no known end is withdrawn, and the runs see to it.
 */
export async function removeQueuedProfilePhoto(localUri: string): Promise<void> {
  initProfilePhotoQueue();
  const owner = currentOwner();
  const item = readItem(owner, localUri);
  // No other photo waits here: an upload that ended meanwhile would bring it back.
  const deletedPhotoId = item?.remoteUrl ? await deleteUploadedPhoto(item) : null;
  if (!item?.remoteUrl && (isUnderWay(localUri) || readUnsettledUpload(localUri))) {
    changeRow(owner, localUri, { withdrawn: 1, retry_count: 0, next_retry_at: null });
    startNextRun();
  } else deleteRow(localUri);
  discardFile(localUri);
  tellOfPhotoQueue({ type: 'removed', localUri, deletedPhotoId });
}

/** The service takes no more photos, having got some from another phone perhaps. True when the event tells so of one. */
export function dropPhotoBeyondLimit(event: ProfilePhotoQueueEvent): boolean {
  if (event.type !== 'status_changed' || event.item.status !== 'failed') return false;
  if (!isPhotoLimitUploadError(event.item.errorMessage)) return false;
  removeQueuedProfilePhoto(event.item.localUri).catch(() => {});
  return true;
}

/** Drops an uploaded photo once the profile lists its hosted address; call it after the "uploaded" event. */
export async function completeUploadedProfilePhoto(localUri: string): Promise<void> {
  initProfilePhotoQueue();
  openPhotoQueue().run('DELETE FROM queued_profile_photos WHERE local_uri = ? AND remote_url IS NOT NULL', [localUri]);
  // Queued again meanwhile: its file is still needed.
  if (readAllRows().some(({ local_uri }) => local_uri === localUri)) return;
  discardFile(localUri);
  tellOfPhotoQueue({ type: 'removed', localUri });
}

/** Forgets the photos of every account. */
export async function clearProfilePhotoQueue(): Promise<void> {
  try {
    openPhotoQueue().run('DELETE FROM queued_profile_photos');
  } finally {
    // The whole folder: an app killed between copying a photo and writing its row leaves a file that no row names.
    for (const uri of files.list(FOLDER)) discardFile(uri);
  }
  tellOfPhotoQueue({ type: 'cleared' });
}
