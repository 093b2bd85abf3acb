import { startChatOutboxBackgroundFlush } from '../../chat/outbox/outboxFlush';
import { getAppState } from '../../device/appState';
import { retryQueuedProfilePhotos } from '../../media/photoQueue';
import { adoptProfilePhotoQueueForOwner } from '../../media/photoQueueAdoption';
import { flushQueuedOnboardingDraftSync } from '../../onboarding/draft/onboardingDraftSync';
import { sendWaitingRatingWords } from '../../prompts/ratingWords';
import { toAccountKey } from '../../services/session/authScope';
import { sendWaitingLogouts } from '../../services/session/serverLogout';
import { pauseWebSocket } from '../../services/webSocket';
import { recheckAccountStatus } from '../account/accountStatusCheck';
import { followAppLock } from '../account/appLock';
import { followNewAddresses } from '../account/emailGateHandlers';
import { recheckEmailVerification } from '../account/emailVerificationCheck';
import {
  isAccountBlocked,
  isMember,
  isOnboarded,
  isUsable,
  needsRecoverySetup,
  needsSelfieCheck,
  selectGate,
} from '../account/gates';
import { followRecoverySetup } from '../account/recoveryHandlers';
import { captureReferrals } from '../account/referralCapture';
import { followSessionLapse } from '../account/signOut';
import {
  dismissNotifications,
  followOpenedNotifications,
  followReceivedNotifications,
  openTargetsWhenPossible,
} from '../notifications/notificationHandlers';
import { flushNotificationOpens } from '../notifications/notificationOpens';
import { setupPushNotifications } from '../notifications/pushSetup';
import {
  isCompletedProfileSyncDue,
  restoreCompletedOnboarding,
  syncCompletedProfile,
} from '../ownProfile/completedProfileSync';
import { followAcceptedDrafts } from '../ownProfile/onboardingHandlers';
import { dropAbandonedOnboardingMarker } from '../ownProfile/onboardingMarker';
import { followPhotoQueue } from '../ownProfile/photoQueueEvents';
import { refreshProfileThrottled } from '../ownProfile/profileRefresh';
import { profileOwnerKey } from '../ownProfile/profileRules';
import { getShell, type ShellState, shellAccountKey } from '../shellState';
import { keepSavedDataEntry } from '../start/savedDataEntry';
import { reportClientBuildOnce } from './clientBuildReport';
import { type Duty, runDuties } from './dutyRunner';
import { resetHeartbeat, runForegroundHeartbeat } from './heartbeat';
import { allowLocationPrompt, promptForLocation, refreshLocation } from './locationRefresh';
import { followAccountVerdicts, followReissuedTokens, followStatusBundles } from './serviceNews';
import { followSocket } from './socketDispatch';
import { keepMatchPreferences } from './storedPreferences';
import { followTabBadges, scheduleTabBadgeRefresh } from './tabBadges';
import { sendWaitingAnswers } from './waitingAnswers';

/** False while the profile of an account whose key just changed is still being moved. */
const hasOwnProfile = (shell: ShellState): boolean =>
  shell.userProfile !== null && profileOwnerKey(shell.userProfile) === shellAccountKey(shell);
const hasToken = (shell: ShellState): boolean => Boolean(shell.session?.accessToken);
const isPastChecks = (shell: ShellState): boolean =>
  isMember(shell) && hasToken(shell) && !needsRecoverySetup(shell) && !needsSelfieCheck(shell);

function tellPresence(): void {
  void runForegroundHeartbeat({ force: true });
  reportClientBuildOnce(shellAccountKey());
}

function adoptPhotos(): Promise<void> {
  const { latestProfile, launchOwnerKey } = getShell();
  return adoptProfilePhotoQueueForOwner(shellAccountKey(), latestProfile?.photos, { lastSessionOwner: launchOwnerKey });
}

async function flushDrafts(): Promise<void> {
  const owners = new Set([shellAccountKey(), toAccountKey(getShell().session?.email)]);
  await Promise.all([...owners].map(flushQueuedOnboardingDraftSync));
}

async function syncWhenDue(options?: { force: boolean }): Promise<void> {
  if (isCompletedProfileSyncDue(getShell().latestProfile)) await syncCompletedProfile(options);
}

function promptForLocationSoon(): (() => void) | undefined {
  if (getAppState() !== 'active') return undefined;
  const timer = setTimeout(() => void promptForLocation(), 2_000);
  return () => clearTimeout(timer);
}

function returnToPlace(): void {
  void refreshLocation();
  void promptForLocation();
  void setupPushNotifications(getShell().session?.email);
}

const checkOnboardingMarker = (): Promise<void> => dropAbandonedOnboardingMarker(getShell().userProfile);

/** All duties, in the order in which they do their work when the member comes back to the app. */
const DUTIES: readonly Duty[] = [
  { start: followAccountVerdicts },
  { start: followSessionLapse },
  { start: followNewAddresses },
  { start: followReissuedTokens },
  { start: followStatusBundles },
  { start: followPhotoQueue },
  { start: followAcceptedDrafts },
  { start: keepSavedDataEntry },
  { start: keepMatchPreferences },
  { start: followRecoverySetup },
  { start: followAppLock },
  { start: captureReferrals },
  { start: followOpenedNotifications },
  {
    runsWhile: ({ booting, signedIn }) => !booting && [signedIn],
    start: sendWaitingLogouts,
    onNetworkRegained: sendWaitingLogouts,
    onForeground: sendWaitingLogouts,
  },
  {
    runsWhile: (shell) => isUsable(shell) && [shellAccountKey(shell)],
    start() {
      tellPresence();
      return resetHeartbeat;
    },
    every: { ms: 30_000, work: runForegroundHeartbeat },
    onForeground: tellPresence,
  },
  {
    runsWhile: (shell) => shell.signedIn && hasOwnProfile(shell) && [shellAccountKey(shell)],
    start: adoptPhotos,
  },
  {
    runsWhile: (shell) => shell.signedIn && [shellAccountKey(shell)],
    start: retryQueuedProfilePhotos,
    every: { ms: 15_000, work: retryQueuedProfilePhotos },
    onNetworkRegained: retryQueuedProfilePhotos,
    onForeground: retryQueuedProfilePhotos,
  },
  {
    // Of a finished profile the whole is sent: a draft that came after it would open the wizard again.
    runsWhile: (shell) => isUsable(shell) && !isOnboarded(shell) && [shellAccountKey(shell), shell.session?.email],
    start: flushDrafts,
    every: { ms: 30_000, work: flushDrafts },
    onNetworkRegained: flushDrafts,
    onForeground: flushDrafts,
  },
  {
    // Given in the wizard, but also after it.
    runsWhile: (shell) => isUsable(shell) && [shellAccountKey(shell)],
    start: sendWaitingAnswers,
    every: { ms: 30_000, work: sendWaitingAnswers },
    onNetworkRegained: sendWaitingAnswers,
    onForeground: sendWaitingAnswers,
  },
  {
    runsWhile: (shell) => isMember(shell) && [shellAccountKey(shell)],
    start: sendWaitingRatingWords,
    every: { ms: 300_000, work: sendWaitingRatingWords },
    onNetworkRegained: sendWaitingRatingWords,
    onForeground: sendWaitingRatingWords,
  },
  {
    // Until the account is checked, the service takes no profile.
    runsWhile: (shell) =>
      isPastChecks(shell) && [
        shellAccountKey(shell),
        shell.userProfile?.profileStatus,
        shell.userProfile?.onboardingDraftActive,
      ],
    start: () => syncWhenDue({ force: true }),
    every: { ms: 30_000, work: syncWhenDue },
    onNetworkRegained: () => syncWhenDue({ force: true }),
    onForeground: () => syncWhenDue({ force: true }),
  },
  {
    runsWhile: (shell) => [shellAccountKey(shell)],
    start: flushNotificationOpens,
    onForeground: flushNotificationOpens,
  },
  { runsWhile: (shell) => isUsable(shell) && !shell.emailGateOpen, onForeground: recheckEmailVerification },
  {
    runsWhile: (shell) => isMember(shell) && [shellAccountKey(shell)],
    start: refreshProfileThrottled,
    onForeground: refreshProfileThrottled,
  },
  {
    // The wizard may have been finished on another phone.
    runsWhile: (shell) => isUsable(shell) && !isOnboarded(shell) && [shellAccountKey(shell)],
    onNetworkRegained: refreshProfileThrottled,
    onForeground: refreshProfileThrottled,
  },
  { runsWhile: ({ signedIn }) => signedIn, start: dismissNotifications, onForeground: dismissNotifications },
  { runsWhile: isPastChecks, onForeground: returnToPlace, onBackground: allowLocationPrompt },
  {
    runsWhile: (shell) => isPastChecks(shell) && [shell.session?.accessToken, shellAccountKey(shell)],
    start: promptForLocationSoon,
  },
  {
    runsWhile: (shell) => isMember(shell) && hasToken(shell),
    every: { ms: 300_000, work: refreshLocation },
  },
  { runsWhile: ({ signedIn }) => signedIn, start: followSocket },
  { runsWhile: ({ signedIn }) => signedIn, start: followReceivedNotifications },
  {
    runsWhile: isMember,
    start: followTabBadges,
    // The live connection was closed: a cached count may lack what came meanwhile, and no other news would follow.
    onForeground: () => scheduleTabBadgeRefresh({ force: true, delayMs: 400 }),
  },
  { runsWhile: (shell) => isMember(shell) && [shellAccountKey(shell)], start: startChatOutboxBackgroundFlush },
  { runsWhile: (shell) => shell.signedIn && isAccountBlocked(shell), start: pauseWebSocket },
  { runsWhile: (shell) => selectGate(shell).kind === 'main', start: openTargetsWhenPossible },
  {
    runsWhile: (shell) => isUsable(shell) && [isOnboarded(shell), shellAccountKey(shell), shell.session?.accessToken],
    start: () => recheckAccountStatus({ force: true }),
    every: { ms: 180_000, work: recheckAccountStatus },
    onForeground: () => recheckAccountStatus({ force: true }),
  },
  {
    runsWhile: (shell) => isUsable(shell) && !isOnboarded(shell) && [shell.userProfile],
    start: restoreCompletedOnboarding,
  },
  {
    runsWhile: (shell) => shell.signedIn && !isOnboarded(shell) && [shell.session, shell.userProfile],
    start: checkOnboardingMarker,
    onForeground: checkOnboardingMarker,
  },
];

/** Starts all that the shell does beside its screens. Gives the function that ends it; it can be started again. */
export const startDuties = (): (() => void) => runDuties(DUTIES);
