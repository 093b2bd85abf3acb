import {
  isHostedProfilePhotoUrl,
  mergeProfilePhotoUrls,
  normalizeStoredProfilePhotoUrls,
  type ProfilePhotoQueueItem,
} from '../media/photoReferences';

type Queue = readonly ProfilePhotoQueueItem[];

type PhotoStatus = 'saved' | 'pending' | 'failed';

export type PhotoCounts = Record<PhotoStatus, number>;

export const queueItemOf = (photo: string, queue: Queue): ProfilePhotoQueueItem | undefined =>
  queue.find(({ localUri }) => localUri === photo);

/** A file that the queue doesn't know will never be uploaded. */
function photoStatus(photo: string, queue: Queue): PhotoStatus {
  const item = queueItemOf(photo, queue);
  if (isHostedProfilePhotoUrl(photo) || item?.remoteUrl) return 'saved';
  return item && item.status !== 'failed' ? 'pending' : 'failed';
}

/** What a photo's tile shows of its upload: percent, or that it has failed; null for a photo that is there. */
export function uploadOf(photo: string, queue: Queue): number | 'failed' | null {
  const status = photoStatus(photo, queue);
  if (status === 'saved') return null;
  return status === 'failed' ? 'failed' : (queueItemOf(photo, queue)?.progress ?? 0);
}

export function countPhotos(photos: readonly string[], queue: Queue): PhotoCounts {
  const counts = { saved: 0, pending: 0, failed: 0 };
  for (const photo of photos) counts[photoStatus(photo, queue)] += 1;
  return counts;
}

/** The photos as the profile lists them: by their hosted addresses as soon as there are any. */
export const toDraftPhotos = (photos: readonly string[], queue: Queue): string[] =>
  normalizeStoredProfilePhotoUrls(photos.map((photo) => queueItemOf(photo, queue)?.remoteUrl ?? photo));

export const withMainPhoto = (photos: readonly string[], photo: string): string[] =>
  photos.includes(photo) ? [photo, ...photos.filter((other) => other !== photo)] : [...photos];

/** Wherever the file stands by now; a photo that was taken out meanwhile stays out. */
export const withUploadedPhoto = (photos: readonly string[], localUri: string, remoteUrl: string): string[] =>
  photos.includes(localUri)
    ? photos.filter((photo) => photo !== remoteUrl).map((photo) => (photo === localUri ? remoteUrl : photo))
    : [...photos];

export const withPhotoBack = (photos: readonly string[], photo: string, place: number): string[] =>
  photos.includes(photo) ? [...photos] : [...photos.slice(0, place), photo, ...photos.slice(place)];

/** A photo that has gone meanwhile stays away. */
export const withPhotoAt = (photos: readonly string[], photo: string, place: number): string[] =>
  photos.includes(photo)
    ? withPhotoBack(
        photos.filter((other) => other !== photo),
        photo,
        place,
      )
    : [...photos];

/** The service's list was asked for before the member took the `removed` ones out. */
export const withServerPhotos = (
  photos: readonly string[],
  hosted: readonly string[],
  { queue, removed }: { queue: Queue; removed: ReadonlySet<string> },
): string[] =>
  mergeProfilePhotoUrls(
    hosted.filter((url) => !removed.has(url)),
    photos,
    queue,
  );
