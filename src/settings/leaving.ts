import { forgetChatDrafts } from '../chat/chatDrafts';
import { forgetAllImages } from '../media/imageCacheMaintenance';
import { paymentRecords } from '../meets/checkout/paymentRecord';
import { sessionAccountKey } from '../services/session/authScope';
import { markLeaving } from '../services/session/dataOwner';
import { forgetSeenMarks } from '../services/session/seenMarks';
import type { AuthSession } from '../services/session/session';
import { clearSession, getSessionRaw } from '../services/session/sessionStore';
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
export async function forgetTraces(session: AuthSession | null): Promise<void> {
  const own = session ? [forgetSeenMarks(session), forgetChatDrafts(sessionAccountKey(session))] : [];
  await Promise.all([...own, forgetAllImages()]);
}

/**
 * Of a deleted account. If the app is closed before the member has read the goodbye, the next start empties the phone;
 * here goes what a sign-out leaves, and a payment under way.
 */
export async function forgetAccount(): Promise<void> {
  await markLeaving();
  const session = await getSessionRaw().catch(() => null);
  await clearSession();
  await Promise.all([forgetTraces(session), paymentRecords.forget(sessionAccountKey(session))]).catch(
    (error: unknown) => console.warn('[auth] something of the deleted account stays on the phone:', error),
  );
}
