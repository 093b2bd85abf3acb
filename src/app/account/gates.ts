import {
  type AgeRange,
  calculateDiscoveryAgeFromDob,
  getEffectiveDiscoveryAgeRange,
} from '../../discovery/discoveryAgeRange';
import { isCompletedServerProfileStatus } from '../ownProfile/profileRules';
import type { ShellState } from '../shellState';

/** What stands between the member and the app; the first that applies. */
type Gate =
  | { kind: 'starting' }
  | { kind: 'locked' }
  | { kind: 'signedOut' }
  | { kind: 'faceFallback' }
  | { kind: 'emailVerification' }
  | { kind: 'suspended' }
  | { kind: 'recoverySetup' }
  | { kind: 'selfieCheck'; recoverySetup: boolean }
  | { kind: 'onboarding' }
  | { kind: 'main' };

type MemberState = Pick<
  ShellState,
  'signedIn' | 'session' | 'userProfile' | 'accountStatus' | 'emailGateOpen' | 'recoverySelfiePending'
>;

export const isOnboarded = ({ userProfile }: Pick<ShellState, 'userProfile'>): boolean =>
  Boolean(userProfile?.hasCompletedOnboarding);

export const isAccountBlocked = ({ accountStatus }: Pick<ShellState, 'accountStatus'>): boolean =>
  accountStatus !== null && accountStatus.status !== 'active';

/** Somebody is signed in, and the account may be used. */
export const isUsable = (state: Pick<ShellState, 'signedIn' | 'accountStatus'>): boolean =>
  state.signedIn && !isAccountBlocked(state);

/** Done with the wizard as well. Another gate may still stand. */
export const isMember = (state: Pick<ShellState, 'signedIn' | 'accountStatus' | 'userProfile'>): boolean =>
  isUsable(state) && isOnboarded(state);

export const requiresVerification = ({ userProfile, session }: MemberState): boolean =>
  userProfile?.requiresProfileVerification === true || session?.requiresProfileVerification === true;

const isSelfieCheckDone = ({ userProfile, session }: MemberState): boolean =>
  Boolean(
    userProfile?.profileVerificationPrechecked ||
      session?.profileVerificationPrechecked ||
      userProfile?.preOnboardingSelfieUrl ||
      (userProfile?.isVerified && !userProfile.needsNewSelfie),
  );

export const isRecoverySetupDone = ({ userProfile, session }: MemberState): boolean =>
  Boolean(userProfile?.usernameRecoverySetupCompleted || session?.usernameRecoverySetupCompleted);

export const needsRecoverySetup = (state: MemberState): boolean =>
  isUsable(state) &&
  (state.userProfile?.authMethod === 'username' ||
    state.session?.authMethod === 'username' ||
    requiresVerification(state)) &&
  !isRecoverySetupDone(state) &&
  !state.recoverySelfiePending;

export const needsSelfieCheck = (state: MemberState): boolean =>
  isUsable(state) &&
  requiresVerification(state) &&
  (state.recoverySelfiePending || (!isSelfieCheckDone(state) && !needsRecoverySetup(state)));

/** Past every gate. */
export const isFullyIn = (state: MemberState): boolean =>
  isMember(state) && state.emailGateOpen && !needsRecoverySetup(state) && !needsSelfieCheck(state);

export function selectGate(state: ShellState): Gate {
  if (state.booting) return { kind: 'starting' };
  if (!state.signedIn) return { kind: state.appLocked ? 'locked' : 'signedOut' };
  if (!state.emailGateOpen) return { kind: state.faceFallbackChosen ? 'faceFallback' : 'emailVerification' };
  if (isAccountBlocked(state)) return { kind: 'suspended' };
  if (needsRecoverySetup(state)) return { kind: 'recoverySetup' };
  if (needsSelfieCheck(state)) {
    const finished = isOnboarded(state) || isCompletedServerProfileStatus(state.userProfile?.profileStatus);
    return { kind: 'selfieCheck', recoverySetup: state.recoverySelfiePending && finished };
  }
  return { kind: isOnboarded(state) ? 'main' : 'onboarding' };
}

export const isIdentityRepairVisible = (state: ShellState): boolean =>
  isFullyIn(state) && Boolean(state.identityRepairFields?.length) && !state.identityRepairDismissed;

export const arePromptsEnabled = (state: ShellState): boolean =>
  isFullyIn(state) &&
  state.navigationReady &&
  !state.appLocked &&
  !isIdentityRepairVisible(state) &&
  !state.savedDataEntryFinishing &&
  !state.signingOut;

export const userAge = ({ userProfile }: Pick<ShellState, 'userProfile'>): number | null =>
  calculateDiscoveryAgeFromDob(userProfile?.dob);

export const effectiveAgeRange = (state: Pick<ShellState, 'userProfile' | 'ageRange'>): AgeRange =>
  getEffectiveDiscoveryAgeRange(state.ageRange, userAge(state));
