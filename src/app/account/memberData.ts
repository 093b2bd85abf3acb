import { isChatDraft, moveChatDrafts } from '../../chat/chatDrafts';
import { clearMessageCache } from '../../chat/conversation/chatEngine';
import { clearAllMessages } from '../../chat/conversation/messagesStore';
import { clearAllQueuedChatMessages, rekeyQueuedChatMessagesOwner } from '../../chat/outbox/outboxStore';
import { RECENT_STICKERS_KEY } from '../../chat/stickers/recentStickers';
import { clearDailyData } from '../../daily/dailyStore';
import { clearDates } from '../../dates/datesStore';
import { keyValueStore } from '../../device/keyValueStore';
import { discardLeftFiles } from '../../device/leftFiles';
import { deleteDatabase } from '../../device/sqlite';
import { clearSessionHiddenDiscoveryCards } from '../../discovery/feedExclusion';
import { clearCommunicationData } from '../../inbox/communicationsStore';
import { clearProfilePhotoQueue } from '../../media/photoQueue';
import { rekeyProfilePhotoQueueOwner } from '../../media/photoQueueAdoption';
import { paymentRecords } from '../../meets/checkout/paymentRecord';
import { clearMeetData } from '../../meets/meetsStore';
import { moveQueuedDraft, whenDraftsWritten } from '../../onboarding/draft/onboardingDraftQueue';
import { clearFeedData } from '../../people/feedStore';
import { clearLikesData } from '../../people/likesStore';
import { clearMatchesData } from '../../people/matchesStore';
import { APP_UPDATE_NOTICE_SHOWN_AT_KEY } from '../../prompts/promptKeys';
import { clearProfileStatusBundleSnapshot } from '../../services/api/statusBundle';
import { inTurn } from '../../services/inTurn';
import { sessionAccountKey } from '../../services/session/authScope';
import { forgetDataOwner, isOwnerOf, readDataHolding, saveDataOwner } from '../../services/session/dataOwner';
import { moveMemberEntries } from '../../services/session/memberStorage';
import { isSeenMark, moveSeenMarks } from '../../services/session/seenMarks';
import type { AuthSession } from '../../services/session/session';
import { moveUserProfile } from '../../services/userProfileStore';
import { resetLocationRefresh } from '../duties/locationRefresh';
import { dismissNotifications } from '../notifications/notificationHandlers';
import { forgetNotificationOpens, moveNotificationOpens } from '../notifications/notificationOpens';
import { forgetPushRegistration } from '../notifications/pushSetup';
import { resetCompletedProfileSync } from '../ownProfile/completedProfileSync';
import { resetProfileRefresh } from '../ownProfile/profileRefresh';
import { resetDatingPrefsSave } from '../ownProfile/profileSaves';
import { clearSavedDataEntry } from '../start/savedDataEntry';

/**
 * They belong to the phone, whoever uses it; so do the marks of what an account has seen there. Every other entry is
 * the member's, whichever feature wrote it.
 */
const PHONE_ENTRIES: ReadonlySet<string> = new Set([
  APP_UPDATE_NOTICE_SHOWN_AT_KEY,
  'livoza_biometric_lock_enabled',
  'livoza_claimed_notifications_v1',
  'livoza_data_owner',
  'livoza_data_owner_leaving',
  'livoza_device_id',
  'livoza_install_referrer_checked',
  'livoza_notification_opens_v1',
  'livoza_pending_referral_code',
  'livoza_profile_song_autoplay_v2',
  'livoza_push_permission_prompted_v1',
  RECENT_STICKERS_KEY,
  'livoza_theme_mode',
]);

async function clearEntries(): Promise<void> {
  const keys = await keyValueStore.getAllKeys();
  const stays = (key: string) => PHONE_ENTRIES.has(key) || isSeenMark(key) || isChatDraft(key);
  await keyValueStore.multiRemove(keys.filter((key) => key.startsWith('livoza_') && !stays(key)));
}

interface MemberStore {
  clear?: () => unknown;
  /** The database that goes as a whole when it can't be emptied: a full disk takes no other change. */
  file?: string;
  /** Needed by a store that lies under the account key, or names it. */
  move?: (oldKey: string, newKey: string) => unknown;
}

/** What a member leaves in databases, files and memory: what isn't named here reaches the next one. */
const MEMBER_STORES: readonly MemberStore[] = [
  { clear: clearProfilePhotoQueue, file: 'livoza_profile_photo_queue.db', move: rekeyProfilePhotoQueueOwner },
  { move: moveUserProfile },
  { move: moveSeenMarks },
  { move: moveChatDrafts },
  { move: moveMemberEntries },
  { clear: whenDraftsWritten, move: moveQueuedDraft },
  { clear: clearAllQueuedChatMessages, move: rekeyQueuedChatMessagesOwner },
  { move: clearSavedDataEntry },
  { move: paymentRecords.move },
  { clear: forgetNotificationOpens, move: moveNotificationOpens },
  { clear: clearAllMessages, file: 'livoza_messages.db' },
  { clear: clearMessageCache },
  { clear: discardLeftFiles },
  { clear: clearFeedData, file: 'livoza_feed.db' },
  { clear: clearSessionHiddenDiscoveryCards },
  { clear: clearLikesData, file: 'livoza_likes.db' },
  { clear: clearMatchesData, file: 'livoza_matches.db' },
  { clear: clearCommunicationData, file: 'livoza_communications.db' },
  { clear: clearDailyData, file: 'livoza_daily.db' },
  { clear: clearMeetData, file: 'livoza_meets_events.db' },
  { clear: clearDates, file: 'livoza_dates.db' },
  { clear: clearProfileStatusBundleSnapshot },
  { clear: forgetPushRegistration },
  { clear: dismissNotifications },
  { clear: resetCompletedProfileSync },
  { clear: resetLocationRefresh },
  { clear: resetProfileRefresh },
  { clear: resetDatingPrefsSave },
  // Last: what the others still write goes too.
  { clear: clearEntries },
];

/** Wiping and moving never interleave: what is moved after a wipe would be back. */
const inTurnOfData = <Result>(work: () => Promise<Result>): Promise<Result> => inTurn('member-data', work);

/** A step that fails keeps none of the others from running. False for a failure. */
export async function attempt(step: () => unknown): Promise<boolean> {
  try {
    await step();
    return true;
  } catch (error) {
    console.warn('[auth] something of the last member stays on the phone:', error);
    return false;
  }
}

async function wipe(): Promise<boolean> {
  let isClean = true;
  for (const { clear, file } of MEMBER_STORES) {
    const isGone =
      (await attempt(() => clear?.())) || (file !== undefined && (await attempt(() => deleteDatabase(file))));
    isClean &&= isGone;
  }
  return isClean;
}

/** False when a store refused. */
export const wipeMemberData = (): Promise<boolean> => inTurnOfData(wipe);

async function move(oldKey: string, session: AuthSession): Promise<void> {
  const newKey = sessionAccountKey(session);
  if (oldKey !== newKey) {
    for (const store of MEMBER_STORES) await attempt(() => store.move?.(oldKey, newKey));
  }
  await attempt(() => saveDataOwner(session));
}

/** Follows a session whose account key has just changed, as it does with the email address. */
export const moveMemberData = (oldKey: string, session: AuthSession): Promise<void> =>
  inTurnOfData(() => move(oldKey, session));

/**
 * Before the session of a sign-in is stored. A member whose session had lapsed finds everything again; what anybody else
 * left goes first, also when nobody knows whose it is.
 */
export const claimPhone = (session: AuthSession): Promise<void> =>
  inTurnOfData(async () => {
    const { owner, isLeaving } = await readDataHolding();
    const isOwn = owner !== null && !isLeaving && isOwnerOf(owner, session);
    if (!isOwn) {
      await wipe();
      await attempt(forgetDataOwner);
    }
    await move(isOwn ? owner.accountKey : sessionAccountKey(session), session);
  });
