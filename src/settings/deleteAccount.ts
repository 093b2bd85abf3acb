import { deleteMyAccount } from '../services/accountApi';
import { markLeaving } from '../services/dataOwner';
import type { IconName } from '../ui/Icon';

export type LeavingReason = 'met_someone' | 'not_enjoying' | 'privacy' | 'took_a_break' | 'other';

export const LEAVING_REASONS: readonly { key: LeavingReason; label: string; icon: IconName }[] = [
  { key: 'met_someone', label: 'I met someone', icon: 'heart' },
  { key: 'not_enjoying', label: "I'm not enjoying Livoza", icon: 'thumbs-down' },
  { key: 'privacy', label: 'Privacy concerns', icon: 'lock-closed' },
  { key: 'took_a_break', label: 'Taking a break from dating', icon: 'pause-circle' },
  { key: 'other', label: 'Other reason', icon: 'ellipsis-horizontal' },
];

/** The sign-out, which empties the phone, is the caller's. */
export async function deleteAccount(reason: LeavingReason | null, note: string): Promise<void> {
  await deleteMyAccount(reason, note.trim());
  // If the app is closed before the member has read the goodbye, the next start empties the phone.
  await markLeaving();
}
