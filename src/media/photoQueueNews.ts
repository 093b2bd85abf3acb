import { quietly } from '../device/localStore';
import { createListeners } from '../services/listeners';
import { currentOwner, mayHoldWithdrawnPhoto, readItems } from './photoQueueRows';
import type { ProfilePhotoQueueEvent, ProfilePhotoQueueItem } from './photoReferences';

const listeners = createListeners<[event: ProfilePhotoQueueEvent, items: ProfilePhotoQueueItem[]]>();
const untold: ProfilePhotoQueueEvent[] = [];
let telling = false;

/** The listener also gets the signed-in account's photos, oldest first. */
export const subscribeProfilePhotoQueue = listeners.add;

/**
 * Every listener hears the events in the same order, also when one of them changes the queue in answer. A "removed"
 * that overtook its photo's "uploaded" would cost the photo its place in the profile.
 */
export function tellOfPhotoQueue(...events: ProfilePhotoQueueEvent[]): void {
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
