import { clearImageCache } from '../media/imageCache';
import { markLeaving } from '../services/dataOwner';
import { clearSession } from '../services/sessionStore';
import type { IconName } from '../ui/Icon';

export type LeavingReason = 'met_someone' | 'not_enjoying' | 'privacy' | 'took_a_break' | 'other';

export const LEAVING_REASONS: readonly { key: LeavingReason; label: string; icon: IconName }[] = [
  { key: 'met_someone', label: 'I met someone', icon: 'heart' },
  { key: 'not_enjoying', label: "I'm not enjoying Livoza", icon: 'thumbs-down' },
  { key: 'privacy', label: 'Privacy concerns', icon: 'lock-closed' },
  { key: 'took_a_break', label: 'Taking a break from dating', icon: 'pause-circle' },
  { key: 'other', label: 'Other reason', icon: 'ellipsis-horizontal' },
];

/**
 * Of a deleted account. If the app is closed before the member has read the goodbye, the next start empties the phone;
 * only the cached photos, the member's own among them, are what a sign-out leaves.
 */
export async function forgetAccount(): Promise<void> {
  await markLeaving();
  await clearSession();
  await clearImageCache().catch((error: unknown) => console.warn('[auth] photos stay in the cache', error));
}
