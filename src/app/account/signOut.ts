import { clearPendingReferralCode } from '../../auth/referralCode';
import { showAlert } from '../../device/alert';
import { giveLegacyRows } from '../../media/photoQueueRows';
import { closeMatchMoment } from '../../prompts/matchMoment';
import { clearAccountLock, getAccountLock } from '../../services/session/accountLock';
import { invalidateAuthSessionScope, sessionAccountKey } from '../../services/session/authScope';
import { forgetDataOwner, markLeaving, noteDataOwner } from '../../services/session/dataOwner';
import { logoutOnServer } from '../../services/session/serverLogout';
import type { AuthSession } from '../../services/session/session';
import { clearSession, onSessionLapsing } from '../../services/session/sessionStore';
import { disconnectWebSocket } from '../../services/webSocket';
import { forgetTraces } from '../../settings/leaving';
import { setThemeMode } from '../../ui/themeMode';
import { forgetOpenedNotifications } from '../notifications/notificationHandlers';
import { forgetPushRegistration, readLastPushToken } from '../notifications/pushSetup';
import { getShell, NO_BADGES, type ShellState, setShell } from '../shellState';
import { attempt, wipeMemberData } from './memberData';

interface SignOutOptions {
  authEntryScreen?: 'WelcomeIntro' | 'Login';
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
  resumeNotice: null,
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

/** Otherwise its tokens live on, and messages still come to this phone. */
const tellService = async (session: AuthSession): Promise<void> => logoutOnServer(session, await readLastPushToken());

/** Deletes a session that the service may still hold. False when it stays. */
export const endSession = (): Promise<boolean> => clearSession(tellService);

/** The member has to sign in again, and finds everything as it was. */
export const followSessionLapse = (): (() => void) =>
  onSessionLapsing(async (session) => {
    const { signedIn, authGeneration } = getShell();
    if (signedIn) {
      closeMatchMoment();
      setShell({ ...NOBODY, authEntryScreen: 'Login', authGeneration: authGeneration + 1 });
      showAlert({
        title: 'Please log in again',
        // The text of a report goes with its screen, and a payment may be under way.
        message:
          'Your login has expired. Chat messages are kept, but anything else you were sending or saving may not have arrived.',
      });
    }
    await attempt(() => noteDataOwner(session));
    // The next sign-in can't tell any more who was signed in before it.
    await attempt(() => giveLegacyRows(sessionAccountKey(session)));
    await tellService(session);
    forgetPushRegistration();
  });

let running: Promise<void> = Promise.resolve();

/** Ends with the running sign-out. A sign-in or a start that didn't wait for it would lose its session to it. */
export const whenSignedOut = (): Promise<void> => running;

/** Ends the membership on this phone and leaves nothing of the account behind. Never rejects, nor waits for the network. */
export function signOut({
  authEntryScreen = 'WelcomeIntro',
  skipServerLogout = false,
}: SignOutOptions = {}): Promise<void> {
  const leaving = leave(skipServerLogout);
  setThemeMode('light');
  setShell({ authEntryScreen });
  return Promise.all([leaving, attempt(clearPendingReferralCode)]).then(() => {});
}

/** Goes on where a closed app left a sign-out, or where a session lies beside the data of somebody else. */
export const finishSignOut = (): Promise<void> => leave(false);

function leave(skipServerLogout: boolean): Promise<void> {
  // Before any wait: from here on nothing that still runs for the account can land.
  setShell({ signingOut: true, authGeneration: getShell().authGeneration + 1, signInAttempt: null });
  invalidateAuthSessionScope();
  closeMatchMoment();
  const leaving = forgetMember(skipServerLogout);
  running = Promise.all([running, leaving]).then(() => {});
  return leaving;
}

async function forgetMember(skipServerLogout: boolean): Promise<void> {
  await markLeaving();
  const isTold = skipServerLogout || getAccountLock() !== null;
  const isSessionGone = await (isTold ? clearSession() : endSession());
  clearAccountLock();
  disconnectWebSocket();
  // Not at the next sign-in: a notification that was tapped before it opens after it.
  forgetOpenedNotifications();
  if (skipServerLogout) await attempt(() => forgetTraces(getShell().session));
  const isClean = await wipeMemberData();
  // What stays is left to the next start or sign-in.
  if (isSessionGone && isClean) await attempt(forgetDataOwner);
  setShell(NOBODY);
}
