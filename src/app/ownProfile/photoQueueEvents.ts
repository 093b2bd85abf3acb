import { subscribeProfilePhotoQueue } from '../../media/photoQueueNews';
import type { ProfilePhotoQueueEvent } from '../../media/photoReferences';
import { deleteMyPhoto } from '../../services/api/photoApi';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { pause } from '../../services/pause';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { getShell } from '../shellState';
import { syncCompletedProfile } from './completedProfileSync';
import { changeProfilePhotos } from './ownPhotos';
import { captureProfileScope, isProfileScopeCurrent } from './profileCommit';

const DELETE_ATTEMPTS = 3;
const DELETE_RETRY_MS = 5_000;

/** Photos that the member took out while they waited: an upload that was under way may still end. */
const removedWhileQueued = new Set<string>();

/** Whether the member may interact depends on the number of photos. */
const refreshInteractionStatus = (): void => {
  getProfileStatusBundle(true).catch(() => {});
};

async function deleteRemovedUpload(photoId: number, scope: ProfileAccountScope): Promise<void> {
  for (let attempt = 1; attempt <= DELETE_ATTEMPTS && isProfileScopeCurrent(scope); attempt += 1) {
    const isDeleted = await deleteMyPhoto(photoId).then(
      () => true,
      () => false,
    );
    refreshInteractionStatus();
    if (isDeleted) return;
    await pause(attempt * DELETE_RETRY_MS);
  }
}

function follow(event: ProfilePhotoQueueEvent): void {
  const scope = captureProfileScope();
  if (!scope) return;
  if (event.type === 'queued') removedWhileQueued.delete(event.item.localUri);
  if (event.type === 'removed') {
    const { localUri } = event;
    removedWhileQueued.add(localUri);
    if (getShell().latestProfile?.photos.includes(localUri)) {
      changeProfilePhotos((photos) => photos.filter((photo) => photo !== localUri));
    }
    refreshInteractionStatus();
  }
  if (event.type !== 'uploaded') return;
  const { localUri, remoteUrl, photoId } = event;
  if (removedWhileQueued.delete(localUri)) {
    void deleteRemovedUpload(photoId, scope);
    return;
  }
  // The service lists photos as their uploads end, the member as they were chosen.
  changeProfilePhotos(
    (photos) => {
      // A refresh of the profile may have brought the address already.
      const others = photos.filter((photo) => photo !== remoteUrl);
      return others.includes(localUri)
        ? others.map((photo) => (photo === localUri ? remoteUrl : photo))
        : [remoteUrl, ...others];
    },
    { isNewOrder: true },
  );
  refreshInteractionStatus();
  syncCompletedProfile({ force: true }).catch(() => {});
}

/** Keeps the profile's photo list in step with the uploads, for as long as the app runs. */
export const followPhotoQueue = (): (() => void) => subscribeProfilePhotoQueue(follow);
