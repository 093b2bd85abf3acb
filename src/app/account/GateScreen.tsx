/*
 * Decides what a member sees from the shell state. GateScreen draws the gate that selectGate
 * returns, and small gate components read the fields that their screens need from the same store.
 * The screens answer through handlers, some of which sign out or change shellState; such a change
 * makes selectGate run again, so no gate has to know which one follows.
 */
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { getInitialOnboardingStep } from '../../answers/profileCompletion';
import { EmailVerificationScreen } from '../../auth/EmailVerificationScreen';
import { UsernameRecoverySetupScreen } from '../../auth/UsernameRecoverySetupScreen';
import { VerificationScreen } from '../../auth/VerificationScreen';
import { OnboardingScreen } from '../../onboarding/wizard/OnboardingScreen';
import { SuspendedScreen } from '../../settings/SuspendedScreen';
import { ThemeProvider } from '../../ui/ThemeProvider';
import { MainStack } from '../navigation/MainStack';
import { SignedOutStack } from '../navigation/SignedOutStack';
import { setupPushNotifications } from '../notifications/pushSetup';
import { onComplete, onDraftChange, onStepChange, onStepDraftSave } from '../ownProfile/onboardingHandlers';
import { accountEmail, setShell, shellState } from '../shellState';
import { handleAccountStatusChanged } from './accountStatusCheck';
import { completeEmailVerification, onEmailChanged, onFaceFallbackAccepted } from './emailGateHandlers';
import { requiresVerification, selectGate } from './gates';
import { logOut } from './logOut';
import { onPrecheckAccepted, onRecoverySetupSubmit } from './recoveryHandlers';
import { signOut } from './signOut';

const toLogin = (): void => void signOut({ authEntryScreen: 'Login' });

function SuspendedGate() {
  const accountStatus = useStore(shellState, (state) => state.accountStatus);
  // The status can be cleared while this gate is still mounted: handleAccountStatusChanged stores
  // null once the account is active. SuspendedScreen is given a real status or isn't drawn at all.
  if (!accountStatus) return null;
  return (
    <SuspendedScreen accountStatus={accountStatus} onStatusChanged={handleAccountStatusChanged} onLogout={logOut} />
  );
}

function OnboardingGate() {
  // The selector builds a new object on each run. useShallow compares its two fields, so other
  // changes in the shell, such as unlockBusy, don't draw the wizard again.
  const { userProfile, resumeNotice } = useStore(
    shellState,
    useShallow((state) => ({ userProfile: state.userProfile, resumeNotice: state.resumeNotice })),
  );
  return (
    <OnboardingScreen
      initialProfile={userProfile}
      initialStep={getInitialOnboardingStep(userProfile)}
      resumeNotice={resumeNotice}
      onDraftChange={onDraftChange}
      onStepChange={onStepChange}
      onStepDraftSave={onStepDraftSave}
      onNotificationPermissionGranted={registerPhone}
      onComplete={onComplete}
      onExit={logOut}
    />
  );
}

function EmailGate() {
  // The address is read live from the shell, so the screen follows a changed one; a missing
  // address becomes an empty string.
  const email = useStore(shellState, accountEmail);
  return (
    <EmailVerificationScreen
      email={email ?? ''}
      onVerified={completeEmailVerification}
      onEmailChanged={changeUnverifiedEmail}
      onUseFaceFallback={chooseFaceFallback}
      onBackToSignIn={toLogin}
    />
  );
}

function FaceFallback() {
  const usernameAccount = useStore(shellState, requiresVerification);
  return (
    <VerificationScreen
      forced
      emailFallback
      usernameAccount={usernameAccount}
      onCancel={leaveFaceFallback}
      onPrecheckAccepted={onFaceFallbackAccepted}
    />
  );
}

/**
 * The signed-out stack, email check, recovery setup and onboarding stay light whatever the theme
 * outside is; the other gates take the theme from above.
 */
const InLight = ({ children }: { children: ReactNode }) => <ThemeProvider lockedMode="light">{children}</ThemeProvider>;

/** What the member sees: the first gate that stands, or the app. */
export function GateScreen() {
  const gate = useStore(shellState, useShallow(selectGate));
  switch (gate.kind) {
    case 'signedOut':
      return (
        <InLight>
          <SignedOutStack />
        </InLight>
      );
    case 'emailVerification':
      return (
        <InLight>
          <EmailGate />
        </InLight>
      );
    case 'faceFallback':
      return <FaceFallback />;
    case 'suspended':
      return <SuspendedGate />;
    case 'recoverySetup':
      return (
        <InLight>
          <UsernameRecoverySetupScreen onSubmit={onRecoverySetupSubmit} onExit={toLogin} />
        </InLight>
      );
    // The recoverySetup value comes with the gate and not from a second read of the shell, so it
    // belongs to the same state as the kind.
    case 'selfieCheck':
      return (
        <VerificationScreen
          forced
          preOnboarding
          recoverySetup={gate.recoverySetup}
          onPrecheckAccepted={onPrecheckAccepted}
        />
      );
    case 'onboarding':
      return (
        <InLight>
          <OnboardingGate />
        </InLight>
      );
    case 'main':
      return <MainStack />;
    // A kind without a case of its own draws nothing.
    default:
      return null;
  }
}

/**
 * Passes no email, unlike handleAccountStatusChanged, which hands over the session's.
 */
function registerPhone(): Promise<void> {
  return setupPushNotifications();
}

function changeUnverifiedEmail(email: string): Promise<void> {
  return onEmailChanged(email);
}

/**
 * The choice is kept in the shell and not in a component, because EmailGate is unmounted when
 * another gate takes its place. leaveFaceFallback clears it again.
 */
function chooseFaceFallback(): void {
  setShell({ faceFallbackChosen: true });
}

function leaveFaceFallback(): void {
  setShell({ faceFallbackChosen: false });
}
