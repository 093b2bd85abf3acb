import {
  queueItemOf,
  withMainPhoto,
  withPhotoBack,
  withServerPhotos,
  withUploadedPhoto,
} from '../../answers/photoList';
import { showAlert } from '../../device/alert';
import type { PickedAsset } from '../../device/photoLibraryTypes';
import { getCachedImage } from '../../media/imageCache';
import type { CroppedPhoto } from '../../media/photoCropping';
import { pickImages, takeInterruptedImages } from '../../media/photoPicking';
import {
  completeUploadedProfilePhoto,
  dropPhotoBeyondLimit,
  enqueueCroppedPhoto,
  removeQueuedProfilePhoto,
} from '../../media/photoQueue';
import { deleteUploadedPhoto, withoutWithdrawnPhotos } from '../../media/photoQueueDeletion';
import { getProfilePhotoQueueSnapshot, subscribeProfilePhotoQueue } from '../../media/photoQueueNews';
import { isHostedProfilePhotoUrl, PROFILE_MAX_PHOTOS } from '../../media/photoReferences';
import { fetchMyPhotos, makeMyPhotoPrimary } from '../../services/api/photoApi';
import { getErrorMessage } from '../../services/requests/errorText';
import { isAccountUnavailableError } from '../../services/session/accountErrors';
import { whileSameMember } from '../../services/session/sameMember';
import { answer, currentStep, saveStepBehind, type Wizard } from './wizard';

const PURPOSE = 'onboarding';

export const photoKey = ({ memory }: Wizard, photo: string): string => memory.photos.origins.get(photo) ?? photo;

const shownPhotos = ({ state }: Wizard): string[] => state.getState().answers.photos;

/** Changes the list as it is now, and tells the service: photos also arrive on later steps. */
function changePhotos(wizard: Wizard, change: (photos: readonly string[]) => string[]): void {
  if (!wizard.memory.isOpen) return;
  const photos = change(shownPhotos(wizard));
  if (photos.join() === shownPhotos(wizard).join()) return;
  answer(wizard, { photos });
  // A launch that runs says it all, and must not be followed by a draft.
  if (wizard.state.getState().launch !== 'submitting') saveStepBehind(wizard, currentStep(wizard), 'photo');
}

/** The service may hold photos that were added on another phone. Never rejects. */
export async function loadServerPhotos(wizard: Wizard): Promise<void> {
  const hosted = await fetchMyPhotos().catch(() => null);
  if (!hosted || !wizard.memory.isOpen) return;
  const { queue } = wizard.state.getState();
  const urls = withoutWithdrawnPhotos(hosted.map(({ url }) => url));
  const photos = withServerPhotos(shownPhotos(wizard), urls, { queue, removed: wizard.memory.photos.removed });
  if (photos.join() !== shownPhotos(wizard).join()) answer(wizard, { photos });
}

async function swapUploaded(wizard: Wizard, localUri: string, remoteUrl: string): Promise<void> {
  const { swapping, origins } = wizard.memory.photos;
  if (swapping.has(localUri) || !shownPhotos(wizard).includes(localUri)) return;
  swapping.add(localUri);
  origins.set(remoteUrl, photoKey(wizard, localUri));
  await getCachedImage(remoteUrl);
  swapping.delete(localUri);
  // Taken out meanwhile: the queue deletes it at the service as well.
  if (!wizard.memory.isOpen || !shownPhotos(wizard).includes(localUri)) return;
  changePhotos(wizard, (photos) => withUploadedPhoto(photos, localUri, remoteUrl));
  await completeUploadedProfilePhoto(localUri).catch(() => {});
}

function takeUploaded(wizard: Wizard): void {
  for (const { localUri, remoteUrl } of wizard.state.getState().queue) {
    if (remoteUrl) void swapUploaded(wizard, localUri, remoteUrl);
  }
}

/** Keeps the list in step with the uploads, until the returned function is called. */
export function followPhotos(wizard: Wizard): () => void {
  const stop = subscribeProfilePhotoQueue((event, queue) => {
    wizard.state.setState({ queue });
    if (event.type === 'removed' && !wizard.memory.photos.swapping.has(event.localUri)) {
      changePhotos(wizard, (photos) => photos.filter((photo) => photo !== event.localUri));
    }
    if (event.type === 'withdrawn') {
      changePhotos(wizard, (photos) => photos.filter((photo) => photo !== event.remoteUrl));
    }
    if (dropPhotoBeyondLimit(event)) void loadServerPhotos(wizard);
    takeUploaded(wizard);
  });
  wizard.state.setState({ queue: getProfilePhotoQueueSnapshot() });
  takeUploaded(wizard);
  void loadServerPhotos(wizard);
  return stop;
}

const freePlaces = (wizard: Wizard): number => Math.max(0, PROFILE_MAX_PHOTOS - shownPhotos(wizard).length);

export const pickPhotos = (wizard: Wizard): Promise<PickedAsset[]> => pickImages(freePlaces(wizard), PURPOSE);

/** What was chosen while the phone ended the app behind its library. */
export const takeInterruptedPhotos = (wizard: Wizard): Promise<PickedAsset[]> =>
  takeInterruptedImages(freePlaces(wizard), PURPOSE);

/** Rejects when the phone can't keep the photo. */
export async function addPhoto(wizard: Wizard, photo: CroppedPhoto): Promise<void> {
  // Photos of another phone may have come in while this one was cropped.
  if (freePlaces(wizard) === 0) throw new Error(`You already have ${PROFILE_MAX_PHOTOS} photos.`);
  const localUri = await enqueueCroppedPhoto(photo);
  changePhotos(wizard, (photos) => [...photos, localUri]);
}

export function makeMainPhoto(wizard: Wizard, photo: string): void {
  changePhotos(wizard, (photos) => withMainPhoto(photos, photo));
  if (isHostedProfilePhotoUrl(photo)) void makeMainAtService(photo).catch(() => {});
}

async function makeMainAtService(photo: string): Promise<void> {
  const saved = (await fetchMyPhotos()).find(({ url }) => url === photo);
  if (saved) await makeMyPhotoPrimary(saved.id);
}

/** Goes at once, and comes back when it can't be removed: the member hears of it wherever they are. Never rejects. */
export async function removePhoto(wizard: Wizard, photo: string): Promise<void> {
  const { removed } = wizard.memory.photos;
  const place = shownPhotos(wizard).indexOf(photo);
  if (place < 0) return;
  const isSame = whileSameMember();
  const isHosted = isHostedProfilePhotoUrl(photo);
  const hosted = isHosted ? photo : queueItemOf(photo, wizard.state.getState().queue)?.remoteUrl;
  if (hosted) removed.add(hosted);
  changePhotos(wizard, (photos) => photos.filter((other) => other !== photo));
  try {
    await (isHosted ? deleteUploadedPhoto({ photoId: null, remoteUrl: photo }) : removeQueuedProfilePhoto(photo));
  } catch (error) {
    if (hosted) removed.delete(hosted);
    if (!isSame()) return;
    changePhotos(wizard, (photos) => withPhotoBack(photos, photo, place));
    if (isAccountUnavailableError(error)) return;
    const usual = isHosted
      ? 'Could not remove photo. Please try again.'
      : 'Failed to remove the queued photo. Please try again.';
    const isInSight = wizard.memory.isOpen && currentStep(wizard) === 'photos';
    showAlert({ title: isInSight ? 'Delete failed' : 'Photo not removed', message: getErrorMessage(error) || usual });
  }
}
