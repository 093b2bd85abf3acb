import { subscribeProfilePhotoQueue } from '../../media/photoQueueNews';
import type { ProfilePhotoQueueEvent } from '../../media/photoReferences';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import { getShell } from '../shellState';
import { syncCompletedProfile } from './completedProfileSync';
import { changeProfilePhotos } from './ownPhotos';
import { captureProfileScope } from './profileCommit';

/** Whether the member may interact depends on the number of photos. */
const refreshInteractionStatus = (): void => {
  getProfileStatusBundle(true).catch(() => {});
};

function follow(event: ProfilePhotoQueueEvent): void {
  if (!captureProfileScope()) return;
  if (event.type === 'removed' || event.type === 'withdrawn') {
    const gone = event.type === 'removed' ? event.localUri : event.remoteUrl;
    if (getShell().latestProfile?.photos.includes(gone)) {
      changeProfilePhotos((photos) => photos.filter((photo) => photo !== gone));
    }
  }
  if (event.type === 'removed' || event.type === 'deleted') refreshInteractionStatus();
  if (event.type !== 'uploaded') return;
  const { localUri, remoteUrl } = event;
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
