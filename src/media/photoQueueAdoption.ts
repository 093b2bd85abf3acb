import { toAccountKey } from '../services/session/authScope';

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
