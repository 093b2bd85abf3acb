/** The most photos that a profile's list holds. */
export const PROFILE_MAX_PHOTOS = 6;

/** A photo of the current member that waits for its upload, or is uploaded and not yet taken over by the profile. */
export interface ProfilePhotoQueueItem {
  /** The photo's file, which stands for the photo in the profile's list until the upload is done. */
  localUri: string;
  mimeType: string;
  /** An uploaded photo is still "uploading", with a `remoteUrl`. */
  status: 'queued' | 'uploading' | 'failed';
  errorMessage: string | null;
  /** 0 to 100. */
  progress: number | null;
  remoteUrl: string | null;
  photoId: number | null;
  retryCount: number;
  nextRetryAt: string | null;
  createdAt: string;
  updatedAt: string;
}

export type ProfilePhotoQueueEvent =
  | { type: 'queued'; item: ProfilePhotoQueueItem }
  | { type: 'status_changed'; item: ProfilePhotoQueueItem }
  | { type: 'uploaded'; localUri: string; remoteUrl: string; photoId: number }
  /** `deletedPhotoId` is left out when the hosted photo has taken the file's place. */
  | { type: 'removed'; localUri: string; deletedPhotoId?: number | null }
  /** The address of a photo that was removed while it uploaded is known: nobody may show it. */
  | { type: 'withdrawn'; remoteUrl: string }
  /** The service has given up such a photo. */
  | { type: 'deleted' }
  | { type: 'cleared' };

export const isHostedProfilePhotoUrl = (reference: string): boolean => /^https:\/\//i.test(reference);

export const isLocalProfilePhotoUri = (reference: string): boolean => /^(file|content):\/\//i.test(reference);

/** The references of a stored list that name a photo, each once. */
export function normalizeStoredProfilePhotoUrls(references: readonly unknown[] = []): string[] {
  const named = references
    .map((reference) => (typeof reference === 'string' ? reference.trim() : ''))
    .filter((reference) => isHostedProfilePhotoUrl(reference) || isLocalProfilePhotoUri(reference));
  return [...new Set(named)].slice(0, PROFILE_MAX_PHOTOS);
}

/** The list to show once the service's list has arrived: the member's order and waiting photos, the service's photos. */
export function mergeProfilePhotoUrls(
  serverReferences: readonly unknown[],
  localReferences: readonly unknown[],
  queueItems: readonly ProfilePhotoQueueItem[],
): string[] {
  const hosted = normalizeStoredProfilePhotoUrls(serverReferences).filter(isHostedProfilePhotoUrl);
  const local = normalizeStoredProfilePhotoUrls(localReferences);
  // An uploaded photo is on both sides for a moment; its file already shows it.
  const shownByFile = new Set(
    queueItems.filter(({ localUri }) => local.includes(localUri)).map(({ remoteUrl }) => remoteUrl),
  );
  const fromService = hosted.filter((url) => !shownByFile.has(url));
  const kept = local.filter((reference) => isLocalProfilePhotoUri(reference) || fromService.includes(reference));
  return [...new Set([...kept, ...fromService])].slice(0, PROFILE_MAX_PHOTOS);
}

/** How many photos the profile has or will have: those that the service refused don't count. */
export function countUsableProfilePhotoUrls(
  references: readonly unknown[] | undefined,
  queueItems: readonly ProfilePhotoQueueItem[],
): number {
  const failed = new Set(queueItems.filter(({ status }) => status === 'failed').map(({ localUri }) => localUri));
  return normalizeStoredProfilePhotoUrls(references).filter((reference) => !failed.has(reference)).length;
}
