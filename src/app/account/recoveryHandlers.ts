import type { UsernameRecoverySetupInput } from '../../auth/UsernameRecoverySetupScreen';
import { getAccountStatus, saveUsernameRecoverySetup } from '../../services/api/accountApi';
import { fetchMyProfileForSync } from '../../services/api/profileApi';
import { getProfileStatusBundle } from '../../services/api/statusBundle';
import type { SelfiePrecheckResult } from '../../services/api/verificationApi';
import type { UserProfile } from '../../services/profileRecords';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { removeOnboardingStartedMarker } from '../ownProfile/onboardingMarker';
import {
  captureProfileScope,
  changeSession,
  isProfileScopeStillCurrent,
  profileToChange,
} from '../ownProfile/profileCommit';
import {
  isCompletedServerProfileStatus,
  mergeProfileStatusBundleState,
  restoreCompletedServerProfileState,
} from '../ownProfile/profileRules';
import { askAboutProfile, commitAnswer } from '../ownProfile/profileWrites';
import { mergeServerProfile } from '../ownProfile/serverProfileMerge';
import { getShell, setShell, shellState } from '../shellState';
import { isRecoverySetupDone } from './gates';

/** What the member has just done; the service's other answers may not know of it yet. */
type PassedGate = Pick<UserProfile, 'usernameRecoverySetupCompleted'> &
  Partial<Pick<UserProfile, 'preOnboardingSelfieUrl' | 'profileVerificationPrechecked'>>;

/** Takes the member on to whatever gate is next, with the service's newest view of the account. */
async function passGate(passed: PassedGate, scope: ProfileAccountScope): Promise<void> {
  const facts = { ...passed, requiresProfileVerification: true };
  const question = askAboutProfile(scope);
  const [server, bundle] = await Promise.all([
    fetchMyProfileForSync(scope.accountKey).catch(() => undefined),
    getProfileStatusBundle(true, scope.accountKey).catch(() => null),
  ]);
  if (!(await isProfileScopeStillCurrent(scope))) return;

  const fold = (latest: UserProfile): UserProfile => {
    const known = { ...latest, ...facts };
    const loaded = server === undefined ? known : mergeServerProfile(known, server);
    const answered = bundle ? mergeProfileStatusBundleState(loaded, bundle) : loaded;
    const isFinished = isCompletedServerProfileStatus(answered.profileStatus) && !answered.onboardingDraftActive;
    return restoreCompletedServerProfileState({
      ...answered,
      ...facts,
      usernameRecoverySetupCompleted: answered.usernameRecoverySetupCompleted || passed.usernameRecoverySetupCompleted,
      ...(isFinished && { hasCompletedOnboarding: true, onboardingStep: undefined }),
    });
  };
  const { hasCompletedOnboarding, usernameRecoverySetupCompleted } = fold(profileToChange());
  if (hasCompletedOnboarding) void removeOnboardingStartedMarker();
  setShell({ recoverySelfiePending: !usernameRecoverySetupCompleted });
  await commitAnswer(question, fold);
  await changeSession({
    usernameRecoverySetupCompleted,
    requiresProfileVerification: true,
    ...(passed.profileVerificationPrechecked && { profileVerificationPrechecked: true }),
  });
}

/** Rejects with the service's words when it refuses the setup. */
export async function onRecoverySetupSubmit(setup: UsernameRecoverySetupInput): Promise<void> {
  const scope = captureProfileScope();
  if (!scope) return;
  const reply = await saveUsernameRecoverySetup(setup.contact, setup.recoveryPhrase);
  if (!(await isProfileScopeStillCurrent(scope))) return;
  await passGate({ usernameRecoverySetupCompleted: reply.username_recovery_setup_completed }, scope);
}

/** The selfie before onboarding was accepted. It is submitted for verification once the profile is finished. */
export async function onPrecheckAccepted(selfieUrl: string, result: SelfiePrecheckResult): Promise<void> {
  const scope = captureProfileScope();
  if (!scope) return;
  const status = await getAccountStatus().catch(() => null);
  if (!(await isProfileScopeStillCurrent(scope))) return;
  const usernameRecoverySetupCompleted =
    result.usernameRecoverySetupCompleted === true ||
    isRecoverySetupDone(getShell()) ||
    status?.username_recovery_setup_completed === true;
  await passGate(
    { usernameRecoverySetupCompleted, preOnboardingSelfieUrl: selfieUrl, profileVerificationPrechecked: true },
    scope,
  );
}

/** A finished recovery setup, however the phone hears of it, needs no selfie in its place. */
export const followRecoverySetup = (): (() => void) =>
  shellState.subscribe((state) => {
    if (state.recoverySelfiePending && isRecoverySetupDone(state)) setShell({ recoverySelfiePending: false });
  });
