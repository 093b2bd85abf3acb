import { forgetChatDrafts } from '../chat/chatDrafts';
import { forgetAllImages } from '../media/imageCacheMaintenance';
import { paymentRecords } from '../meets/checkout/paymentRecord';
import { getCurrentAuthSessionScope } from '../services/session/authScope';
import { markLeaving } from '../services/session/dataOwner';
import { forgetSeenMarks } from '../services/session/seenMarks';
import { clearSession } from '../services/session/sessionStore';
import type { Reason } from './ReasonList';

export type LeavingReason = 'met_someone' | 'not_enjoying' | 'privacy' | 'took_a_break' | 'other';

export const LEAVING_REASONS: readonly Reason<LeavingReason>[] = [
  { key: 'met_someone', label: 'I met someone', icon: 'heart' },
  { key: 'not_enjoying', label: "I'm not enjoying Livoza", icon: 'thumbs-down' },
  { key: 'privacy', label: 'Privacy concerns', icon: 'lock-closed' },
  { key: 'took_a_break', label: 'Taking a break from dating', icon: 'pause-circle' },
  { key: 'other', label: 'Other reason', icon: 'ellipsis-horizontal' },
];

/** What a sign-out leaves for the member's return, of an account to which nobody returns. */
export async function forgetTraces(accountKey: string): Promise<void> {
  await Promise.all([forgetSeenMarks(), forgetChatDrafts(accountKey), forgetAllImages()]);
}

/**
 * Of a deleted account. If the app is closed before the member has read the goodbye, the next start empties the phone;
 * here goes what a sign-out leaves, and a payment under way.
 */
export async function forgetAccount(): Promise<void> {
  const accountKey = getCurrentAuthSessionScope()?.accountKey ?? '';
  await markLeaving();
  await clearSession();
  await Promise.all([forgetTraces(accountKey), paymentRecords.forget(accountKey)]).catch((error: unknown) =>
    console.warn('[auth] something of the deleted account stays on the phone:', error),
  );
}
