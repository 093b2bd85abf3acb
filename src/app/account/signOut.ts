import { clearPendingReferralCode } from '../../auth/referralCode';
import { clearMessageCache } from '../../chat/chatEngine';
import { clearAllMessages } from '../../chat/messagesStore';
import { clearAllQueuedChatMessages } from '../../chat/outboxStore';
import { clearDailyData } from '../../daily/dailyStore';
import { clearSessionHiddenDiscoveryCards } from '../../discovery/feedExclusion';
import { clearFeedData } from '../../discovery/feedStore';
import { clearCommunicationData } from '../../inbox/communicationsStore';
import { clearLikesData } from '../../likes/likesStore';
import { clearMatchesData } from '../../matches/matchesStore';
import { clearProfilePhotoQueue } from '../../media/photoQueue';
import { clearMeetData } from '../../meets/meetsStore';
import { clearQueuedOnboardingDraftSync } from '../../onboarding/onboardingDraftSync';
import { logoutOnServer } from '../../services/accountApi';
import { clearAccountLock } from '../../services/accountLock';
import { invalidateAuthSessionScope, sessionAccountKey, toAccountKey } from '../../services/authScope';
import { clearSession, getSessionRaw } from '../../services/sessionStore';
import { clearProfileStatusBundleSnapshot } from '../../services/statusBundle';
import { removeUserProfile } from '../../services/userProfileStore';
import { disconnectWebSocket } from '../../services/webSocket';
import { setThemeMode } from '../../ui/themeMode';
import { resetLocationRefresh } from '../duties/locationRefresh';
import { clearMatchPreferences } from '../duties/matchPreferences';
import { dismissNotifications, forgetOpenedNotifications } from '../notifications/notificationHandlers';
import { forgetPushRegistration, readLastPushToken } from '../notifications/pushSetup';
import { resetCompletedProfileSync } from '../ownProfile/completedProfileSync';
import { removeOnboardingStartedMarker } from '../ownProfile/onboardingMarker';
import { resetProfileRefresh } from '../ownProfile/profileRefresh';
import { resetDatingPrefsSave } from '../ownProfile/profileSaves';
import { getShell, NO_BADGES, type ShellState, setShell } from '../shellState';
import { clearSavedDataEntry } from '../start/savedDataEntry';

export interface SignOutOptions {
  authEntryScreen?: 'WelcomeIntro' | 'Login';
  /** Also the record that lies under the member's email address. */
  removeStoredProfile?: boolean;
  /** The service has closed the account already. */
  skipServerLogout?: boolean;
}

const NOBODY: Partial<ShellState> = {
  booting: false,
  session: null,
  signedIn: false,
  latestProfile: null,
  userProfile: null,
  accountStatus: null,
  faceFallbackChosen: false,
  recoverySelfiePending: false,
  landingTab: 'Explore',
  savedDataEntryFinishing: false,
  launchOwnerKey: null,
  appLocked: false,
  unlockBusy: false,
  maxDistance: 0,
  ageRange: null,
  advancedFilters: {},
  tabBadges: NO_BADGES,
  identityRepairFields: null,
  identityRepairDismissed: false,
};

let running: Promise<void> = Promise.resolve();

/** Who signs in or starts the app meanwhile waits for this, or the new session would be wiped with the old one. */
export const whenSignedOut = (): Promise<void> => running;

/** Ends the membership on this phone and leaves nothing of the account behind. Never rejects. */
export function signOut(options: SignOutOptions = {}): Promise<void> {
  const leaving = leave(options);
  running = Promise.all([running, leaving]).then(() => {});
  return leaving;
}

/** A step that fails keeps none of the others from running. */
async function attempt(step: () => unknown): Promise<void> {
  try {
    await step();
  } catch (error) {
    console.warn('[auth] the sign-out left something behind:', error);
  }
}

async function leave({
  authEntryScreen = 'WelcomeIntro',
  removeStoredProfile = false,
  skipServerLogout = false,
}: SignOutOptions): Promise<void> {
  const { session: shown, launchOwnerKey, authGeneration } = getShell();
  // Before any wait: from here on nothing that still runs for the account can land.
  setShell({ signingOut: true, authGeneration: authGeneration + 1, signInAttempt: null });
  invalidateAuthSessionScope();
  setThemeMode('light');
  setShell({ authEntryScreen, resumeNotice: null });

  // Behind the lock of the start the shell has no session yet.
  const session = shown ?? (await getSessionRaw().catch(() => null));
  const email = toAccountKey(session?.email);
  const owners = [...new Set([sessionAccountKey(session), email, toAccountKey(launchOwnerKey)])].filter(Boolean);

  const pushToken = await readLastPushToken();
  if (!skipServerLogout) await attempt(() => logoutOnServer({ pushToken }));

  const steps: (() => unknown)[] = [
    clearAccountLock,
    clearPendingReferralCode,
    clearSessionHiddenDiscoveryCards,
    forgetPushRegistration,
    disconnectWebSocket,
    dismissNotifications,
    clearSession,
    () => removeStoredProfile && email && removeUserProfile(email),
    removeOnboardingStartedMarker,
    ...owners.map((owner) => () => clearQueuedOnboardingDraftSync(owner)),
    clearProfilePhotoQueue,
    clearAllQueuedChatMessages,
    clearAllMessages,
    clearMessageCache,
    clearFeedData,
    clearLikesData,
    clearMatchesData,
    clearCommunicationData,
    clearDailyData,
    clearMeetData,
    clearProfileStatusBundleSnapshot,
    ...owners.map((owner) => () => clearSavedDataEntry(owner)),
    clearMatchPreferences,
    resetCompletedProfileSync,
    resetLocationRefresh,
    resetProfileRefresh,
    resetDatingPrefsSave,
    forgetOpenedNotifications,
  ];
  for (const step of steps) await attempt(step);
  setShell(NOBODY);
}
