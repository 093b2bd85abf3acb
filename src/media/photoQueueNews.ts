import { quietly } from '../device/localStore';
import { createListeners } from '../services/listeners';
import { currentOwner, mayHoldWithdrawnPhoto, readItems, readWithdrawnRows } from './photoQueueRows';
import type { ProfilePhotoQueueEvent, ProfilePhotoQueueItem } from './photoReferences';

const listeners = createListeners<[event: ProfilePhotoQueueEvent, items: ProfilePhotoQueueItem[]]>();
const untold: ProfilePhotoQueueEvent[] = [];
let telling = false;

/** Photos that the service has deleted: a list that was asked for before may still name them. */
const deletedUrls = new Set<string>();

/** The listener also gets the signed-in account's photos, oldest first. */
export const subscribeProfilePhotoQueue = listeners.add;

/**
 * Every listener hears the events in the same order, also when one of them changes the queue in answer. A "removed"
 * that overtook its photo's "uploaded" would cost the photo its place in the profile.
 */
export function tellOfPhotoQueue(...events: ProfilePhotoQueueEvent[]): void {
  for (const event of events) if (event.type === 'deleted') deletedUrls.add(event.remoteUrl);
  untold.push(...events);
  if (telling) return;
  telling = true;
  for (let event = untold.shift(); event; event = untold.shift()) {
    listeners.tell(event, getProfilePhotoQueueSnapshot());
  }
  telling = false;
}

/** The signed-in account's photos, oldest first; none while the database can't be read. */
export function getProfilePhotoQueueSnapshot(): ProfilePhotoQueueItem[] {
  const owner = currentOwner();
  if (!owner) return [];
  try {
    return readItems(owner);
  } catch {
    return [];
  }
}

/** The service has yet to get photos that it may still take, or may hold one that was withdrawn. */
export const hasUnsentPhotoChanges = (): boolean =>
  getProfilePhotoQueueSnapshot().some(({ status, remoteUrl }) => status !== 'failed' && !remoteUrl) ||
  quietly(() => mayHoldWithdrawnPhoto(currentOwner())) === true;

/** Of the photos that the service lists: one that waits to be deleted, or just was, must not come back. */
export function withoutWithdrawnPhotos(hosted: readonly string[]): string[] {
  const withdrawn = quietly(() => readWithdrawnRows(currentOwner())) ?? [];
  return hosted.filter((url) => !deletedUrls.has(url) && !withdrawn.some(({ remote_url }) => remote_url === url));
}
