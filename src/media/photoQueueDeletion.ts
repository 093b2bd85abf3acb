import { quietly } from '../device/localStore';
import { deleteMyPhoto, fetchMyPhotos, finalizeMyPhotoUpload } from '../services/api/photoApi';
import { inTurn } from '../services/inTurn';
import { calculateNextRetryAt, isRetryDue } from '../services/queueRetry';
import { askWhatHolds } from '../services/requests/askWhatHolds';
import { getErrorMessage } from '../services/requests/errorText';
import { type AuthSessionScope, isAuthSessionScopeCurrent } from '../services/session/authScope';
import { whileSameMember } from '../services/session/sameMember';
import { tellOfPhotoQueue } from './photoQueueNews';
import { changeRow, currentOwner, deleteRow, type PhotoQueueRow, readWithdrawnRows } from './photoQueueRows';
import { isUnderWay } from './photoQueueUpload';
import type { ProfilePhotoQueueItem } from './photoReferences';
import type { ProfilePhotoUploadResult } from './profilePhotoUpload';
import { mayHaveMadePhoto } from './uploadFailures';

/** Others may see the photo meanwhile: its wait grows more slowly than an upload's. */
const TRIES_FOR_EACH_WAIT = 4;

const isAlreadyDeletedPhotoError = (error: unknown): boolean =>
  /not found|already removed|already deleted/i.test(getErrorMessage(error));

const requestDeletion = (photoId: number): Promise<void> =>
  deleteMyPhoto(photoId).catch((error: unknown) => {
    if (!isAlreadyDeletedPhotoError(error)) throw error;
  });

/** A photo that is gone counts as deleted, also when nobody heard the answer to an earlier try. */
export async function deletePhotoAtService(photoId: number): Promise<void> {
  const isSame = whileSameMember();
  try {
    await requestDeletion(photoId);
  } catch (error) {
    // The list would be the next member's.
    if (!isSame()) throw error;
    const left = await askWhatHolds(error, fetchMyPhotos);
    if (!left || !isSame() || left.some(({ id }) => id === photoId)) throw error;
  }
}

/** Gives the id of the photo; null when the service has none such. */
export async function deleteUploadedPhoto({
  photoId,
  remoteUrl,
}: Pick<ProfilePhotoQueueItem, 'photoId' | 'remoteUrl'>): Promise<number | null> {
  const id = photoId && photoId > 0 ? photoId : (await fetchMyPhotos()).find(({ url }) => url === remoteUrl)?.id;
  if (!id) return null;
  await deletePhotoAtService(id);
  return id;
}

/** A list that was asked for before a photo was deleted may still name it. After a restart there is no such list. */
const withdrawnUrls = new Set<string>();

/** Of the photos that the service lists: one that waits to be deleted, or just was, must not come back. */
export function withoutWithdrawnPhotos(hosted: readonly string[]): string[] {
  const withdrawn = quietly(() => readWithdrawnRows(currentOwner())) ?? [];
  return hosted.filter((url) => !withdrawnUrls.has(url) && !withdrawn.some(({ remote_url }) => remote_url === url));
}

/** Deletes at the service what the member took out while it uploaded. Only a failing database makes it reject. */
export const deleteWithdrawnUploads = (scope: AuthSessionScope, { force }: { force: boolean }): Promise<void> =>
  // One at a time: a last step that followed the deletion would make the photo anew.
  inTurn(`withdrawn photos ${scope.accountKey}`, async () => {
    for (const row of readWithdrawnRows(scope.accountKey)) {
      if (!isAuthSessionScopeCurrent(scope)) return;
      // An upload on its way has yet to write down how far it came.
      if (!isUnderWay(row.local_uri) && (force || isRetryDue(row.next_retry_at))) await deleteWithdrawn(row, scope);
    }
  });

async function deleteWithdrawn(row: PhotoQueueRow, scope: AuthSessionScope): Promise<void> {
  const note = (change: Partial<PhotoQueueRow>) => changeRow(scope.accountKey, row.local_uri, change);
  try {
    const photo = await findWithdrawnPhoto(row, scope.accountKey);
    // Asked by somebody else, the service would say "not found".
    if (!isAuthSessionScopeCurrent(scope)) return;
    if (photo) {
      quietly(() => note({ photo_id: photo.id, remote_url: photo.url }));
      withdrawnUrls.add(photo.url);
      // A list may have brought it before its address was known, and the service may keep it for long.
      tellOfPhotoQueue({ type: 'withdrawn', remoteUrl: photo.url });
      await requestDeletion(photo.id);
    }
    deleteRow(row.local_uri);
    if (photo && isAuthSessionScopeCurrent(scope)) tellOfPhotoQueue({ type: 'deleted' });
  } catch {
    const retry_count = row.retry_count + 1;
    note({ retry_count, next_retry_at: calculateNextRetryAt(Math.ceil(retry_count / TRIES_FOR_EACH_WAIT)) });
  }
}

/** Null when the upload never became a photo. Rejects while nobody knows. */
async function findWithdrawnPhoto(row: PhotoQueueRow, owner: string): Promise<ProfilePhotoUploadResult | null> {
  if (row.photo_id && row.remote_url) return { id: row.photo_id, url: row.remote_url };
  if (!row.unsettled_upload_id) return null;
  // Only the last step, asked once more, names the photo that it may have made.
  return finalizeMyPhotoUpload(row.unsettled_upload_id, null, owner).catch((error: unknown) => {
    if (mayHaveMadePhoto(error)) throw error;
    return null;
  });
}
