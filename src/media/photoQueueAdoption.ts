import { toAccountKey } from '../services/session/authScope';
import { completeUploadedProfilePhoto, initProfilePhotoQueue, startPhotoQueueRun } from './photoQueue';
import { tellOfPhotoQueue } from './photoQueueNews';
import {
  areLegacyRowsSettled,
  currentOwner,
  giveRow,
  openPhotoQueue,
  readAllRows,
  readItems,
  settleLegacyRows,
} from './photoQueueRows';
import { moveUploadsUnderWay } from './photoQueueUpload';

interface QueueRowClaim {
  rowOwner: string | null;
  owner: string;
  /** The owner's profile lists the photo. */
  referenced: boolean;
  legacyRowsBelongToOwner: boolean;
}

/** What becomes of a queued photo when an account takes over the queue: a hidden one waits for its own account. */
export function resolveQueueRowAdoption(claim: QueueRowClaim): 'keep' | 'adopt' | 'hide' {
  const owner = toAccountKey(claim.owner);
  const rowOwner = toAccountKey(claim.rowOwner);
  if (!owner) return 'hide';
  if (rowOwner === owner) return 'keep';
  if (claim.referenced) return 'adopt';
  return !rowOwner && claim.legacyRowsBelongToOwner ? 'adopt' : 'hide';
}

/** Photos queued before rows had owners belong to whoever was signed in when the app was updated. */
export function legacyQueueRowsBelongTo(claim: {
  owner: string;
  lastSessionOwner: string | null | undefined;
  alreadySettled: boolean;
}): boolean {
  const owner = toAccountKey(claim.owner);
  return !claim.alreadySettled && owner !== '' && owner === toAccountKey(claim.lastSessionOwner);
}

/** Hands an account that has signed in the queued photos that are its own, and clears away those that are done. */
export async function adoptProfilePhotoQueueForOwner(
  accountKey: string,
  referenced: readonly string[] = [],
  { lastSessionOwner }: { lastSessionOwner?: string | null } = {},
): Promise<void> {
  initProfilePhotoQueue();
  const owner = toAccountKey(accountKey);
  if (!owner || owner !== currentOwner()) return;
  const references = new Set(referenced.filter(Boolean));
  const legacyRowsBelongToOwner = legacyQueueRowsBelongTo({
    owner,
    lastSessionOwner,
    alreadySettled: areLegacyRowsSettled(),
  });
  const adopted = openPhotoQueue().transaction(() => {
    const rows = readAllRows();
    const own = rows.filter(({ local_uri, owner_key }) => {
      const claim = { rowOwner: owner_key, owner, referenced: references.has(local_uri), legacyRowsBelongToOwner };
      return resolveQueueRowAdoption(claim) === 'adopt';
    });
    for (const { local_uri } of own) giveRow(local_uri, owner);
    if (rows.some(({ owner_key }) => !owner_key)) settleLegacyRows();
    return own.length;
  });
  if (adopted > 0) {
    tellOfPhotoQueue({ type: 'cleared' });
    startPhotoQueueRun();
  }
  await settleUploadedPhotos(owner, references);
}

/** No screen was open when these photos were uploaded, or the app ended before the profile had their addresses. */
async function settleUploadedPhotos(owner: string, references: ReadonlySet<string>): Promise<void> {
  for (const { localUri, remoteUrl, photoId } of readItems(owner)) {
    if (!remoteUrl) continue;
    if (!references.has(localUri)) await completeUploadedProfilePhoto(localUri);
    else if (photoId) tellOfPhotoQueue({ type: 'uploaded', localUri, remoteUrl, photoId });
  }
}

/** Keeps the photos of a member whose account key changes. */
export function rekeyProfilePhotoQueueOwner(oldAccountKey: string, newAccountKey: string): void {
  const oldOwner = toAccountKey(oldAccountKey);
  const newOwner = toAccountKey(newAccountKey);
  if (!oldOwner || !newOwner || oldOwner === newOwner) return;
  try {
    openPhotoQueue().run('UPDATE queued_profile_photos SET owner_key = ? WHERE owner_key = ?', [newOwner, oldOwner]);
    moveUploadsUnderWay(oldOwner, newOwner);
    tellOfPhotoQueue({ type: 'cleared' });
  } catch {
    // The photos stay with the old key; the profile that lists them takes them over when it is next loaded.
  }
}
