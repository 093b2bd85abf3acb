import type { ProfilePhotoRecord } from '../services/api/photoApi';

/** The photo list of the own profile, wherever it is kept: the first photo is the main one. */
export interface OwnPhotoList {
  read: () => readonly string[];
  /** Shows and stores a change at once. A new order is also told to the service. */
  change: (change: (photos: string[]) => string[], options?: { isNewOrder?: boolean }) => void;
  /** Makes a call that changes photos at the service. Rejects as the call does. */
  tell: (send: () => Promise<unknown>) => Promise<void>;
  /** Tells the service the order as it is now. Never rejects: what can't be told is told later. */
  sendOrder: () => Promise<void>;
  /** Brings the service's list, and what it says of each photo. */
  refresh: () => Promise<ProfilePhotoRecord[]>;
}
