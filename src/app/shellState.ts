import { createStore } from 'zustand/vanilla';
import type { IdentityRepairField } from '../answers/identityRepair';
import type { OnboardingStepNotice } from '../answers/text/profileTextPolicy';
import type { AgeRange } from '../discovery/discoveryAgeRange';
import type { AdvancedFilters } from '../services/api/feedApi';
import type { UserProfile } from '../services/profileRecords';
import type { AccountStatus } from '../services/session/accountStatus';
import { sessionAccountKey } from '../services/session/authScope';
import { type AuthSession, emailAddressOf } from '../services/session/session';
import type { AuthEntryScreen, TabName } from './navigation/routes';

export interface TabBadges {
  likes: number;
  unread: number;
  communications: number;
}

/**
 * Everything that the app knows about the member in front of it. The gates and screens are drawn from it; code that
 * waited reads it again, because it may have changed meanwhile.
 */
export interface ShellState {
  booting: boolean;
  session: AuthSession | null;
  signedIn: boolean;
  /** The newest profile. An editor's saves may run ahead of what the screens show. */
  latestProfile: UserProfile | null;
  /** The profile that the screens and gates show. */
  userProfile: UserProfile | null;
  accountStatus: AccountStatus | null;
  emailGateOpen: boolean;
  /** The member chose the selfie check in place of the email code. */
  faceFallbackChosen: boolean;
  /** The recovery setup was sent, and the service still reports it unfinished. */
  recoverySelfiePending: boolean;

  authEntryScreen: AuthEntryScreen;
  landingTab: TabName;
  resumeNotice: OnboardingStepNotice | null;
  /** The app opened from saved data and the service's view of it is on its way. */
  savedDataEntryFinishing: boolean;
  navigationReady: boolean;

  /** Raised by every sign-in attempt and sign-out: whatever began under an older one no longer counts. */
  authGeneration: number;
  /** The generation of the sign-in attempt that runs. */
  signInAttempt: number | null;
  /** Set until the next sign-in attempt begins. */
  signingOut: boolean;
  /** The member wants to leave, and the service hears first what they changed last. */
  sendingLastChanges: boolean;
  /** The account that the app was opened with. */
  launchOwnerKey: string | null;

  biometricLockEnabled: boolean;
  biometricLockSaving: boolean;
  appLocked: boolean;
  unlockBusy: boolean;

  maxDistance: number;
  heightDisplayUnit: 'm' | 'ft';
  ageRange: AgeRange | null;
  advancedFilters: AdvancedFilters;
  datingPrefsSaving: boolean;

  tabBadges: TabBadges;
  identityRepairFields: readonly IdentityRepairField[] | null;
  identityRepairDismissed: boolean;
}

export const NO_BADGES: TabBadges = { likes: 0, unread: 0, communications: 0 };

const initialState: ShellState = {
  booting: true,
  session: null,
  signedIn: false,
  latestProfile: null,
  userProfile: null,
  accountStatus: null,
  emailGateOpen: true,
  faceFallbackChosen: false,
  recoverySelfiePending: false,
  authEntryScreen: 'WelcomeIntro',
  landingTab: 'Explore',
  resumeNotice: null,
  savedDataEntryFinishing: false,
  navigationReady: false,
  authGeneration: 0,
  signInAttempt: null,
  signingOut: false,
  sendingLastChanges: false,
  launchOwnerKey: null,
  biometricLockEnabled: false,
  biometricLockSaving: false,
  appLocked: false,
  unlockBusy: false,
  maxDistance: 0,
  heightDisplayUnit: 'm',
  ageRange: null,
  advancedFilters: {},
  datingPrefsSaving: false,
  tabBadges: NO_BADGES,
  identityRepairFields: null,
  identityRepairDismissed: false,
};

export const shellState = createStore<ShellState>(() => initialState);

export const getShell = shellState.getState;

export const setShell = (change: Partial<ShellState>): void => shellState.setState(change);

/** Begins anew for a tree that mounts afresh, as after a crash: what the old one still runs counts as overtaken. */
export const restartShell = (): void =>
  shellState.setState({ ...initialState, authGeneration: getShell().authGeneration + 1 }, true);

export const shellAccountKey = (state: Pick<ShellState, 'session'> = getShell()): string =>
  sessionAccountKey(state.session);

export const accountEmail = ({ session, userProfile }: Pick<ShellState, 'session' | 'userProfile'>): string | null =>
  emailAddressOf(session) ?? emailAddressOf(userProfile);

/** Makes a profile the newest one and, unless told otherwise, the shown one. */
export const showProfile = (profile: UserProfile | null, { shown = true } = {}): void =>
  setShell(shown ? { latestProfile: profile, userProfile: profile } : { latestProfile: profile });
