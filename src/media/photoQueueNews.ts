import { currentOwner, readItems } from './photoQueueRows';
import type { ProfilePhotoQueueEvent, ProfilePhotoQueueItem } from './photoReferences';

type Listener = (event: ProfilePhotoQueueEvent, items: ProfilePhotoQueueItem[]) => void;

const listeners = new Set<Listener>();
const untold: ProfilePhotoQueueEvent[] = [];
let telling = false;

/** The listener also gets the signed-in account's photos, oldest first. */
export function subscribeProfilePhotoQueue(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/**
 * Every listener hears the events in the same order, also when one of them changes the queue in answer. A "removed"
 * that overtook its photo's "uploaded" would have the good photo deleted on the service.
 */
export function tellOfPhotoQueue(...events: ProfilePhotoQueueEvent[]): void {
  untold.push(...events);
  if (telling) return;
  telling = true;
  for (let event = untold.shift(); event; event = untold.shift()) {
    const items = getProfilePhotoQueueSnapshot();
    for (const listener of listeners) {
      try {
        listener(event, items);
      } catch (error) {
        console.warn('[photo-upload] a listener of the photo queue failed', error);
      }
    }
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

/** The service has yet to get some of the photos, and may still take them. */
export const hasUnsentProfilePhotos = (): boolean =>
  getProfilePhotoQueueSnapshot().some(({ status, remoteUrl }) => status !== 'failed' && !remoteUrl);
