/*
 * Chooses one screen from the shell state: selectGate turns the state into a gate, and the switch
 * maps its kind to a screen or to the main stack. The screens report back through handlers, some
 * of which sign out or write to shellState. A write there makes selectGate run again, so a gate
 * gives way through a change of state and not by navigating.
 */
import type { ComponentType, ReactNode } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { EmailVerificationScreen } from '../auth/EmailVerificationScreen';
import { UsernameRecoverySetupScreen } from '../auth/UsernameRecoverySetupScreen';
import { VerificationScreen } from '../auth/VerificationScreen';
import { ThemeProvider } from '../ui/ThemeProvider';
import { connect } from './connect';
import { completeEmailVerification, onEmailChanged, onFaceFallbackAccepted } from './emailGateHandlers';
import { selectGate } from './gates';
import { MainStack } from './MainStack';
import { onPrecheckAccepted, onRecoverySetupSubmit } from './recoveryHandlers';
import { SignedOutStack } from './SignedOutStack';
import { setShell, shellState } from './shellState';
import { signOut } from './signOut';
import { UnbuiltScreen } from './UnbuiltScreen';

/**
 * The three ways out of a gate differ in their options; this one asks for Login as the entry
 * screen. The void drops signOut's result, so the screens get a callback that returns nothing.
 */
const toLogin = (): void => void signOut({ authEntryScreen: 'Login' });
const toWelcome = (): void => void signOut();
const forgetAndLogOut = (): void => void signOut({ removeStoredProfile: true });

interface UnbuiltGateProps {
  name: string;
  onLogout: () => void;
}

const SuspendedScreen: ComponentType<UnbuiltGateProps> = UnbuiltScreen;
const OnboardingScreen: ComponentType<UnbuiltGateProps> = UnbuiltScreen;

/**
 * Because of ||, an empty session email falls through to the profile's, and with neither the
 * screen gets an empty string rather than undefined.
 */
const EmailGate = connect(EmailVerificationScreen, ({ session, userProfile }) => ({
  email: (session?.email || userProfile?.email || '').trim(),
  onVerified: completeEmailVerification,
  onEmailChanged: changeUnverifiedEmail,
  onUseFaceFallback: chooseFaceFallback,
  onBackToSignIn: toLogin,
}));

/**
 * Either record may carry the flag: a session that has it is enough even while there is no
 * userProfile.
 */
const FaceFallback = connect(VerificationScreen, ({ session, userProfile }) => ({
  forced: true,
  emailFallback: true,
  usernameAccount: Boolean(userProfile?.requiresProfileVerification || session?.requiresProfileVerification),
  onCancel: leaveFaceFallback,
  onPrecheckAccepted: onFaceFallbackAccepted,
}));

/**
 * Gates drawn without this wrapper take the theme of the provider above them.
 */
const InLight = ({ children }: { children: ReactNode }) => <ThemeProvider lockedMode="light">{children}</ThemeProvider>;

/** What the member sees: the first gate that stands, or the app. */
export function GateScreen() {
  // useShallow compares the gate field by field, so a new object with equal fields doesn't draw
  // the screen again.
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
      return <SuspendedScreen name="Suspended" onLogout={forgetAndLogOut} />;
    case 'recoverySetup':
      return (
        <InLight>
          <UsernameRecoverySetupScreen onSubmit={onRecoverySetupSubmit} onExit={toLogin} />
        </InLight>
      );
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
          <OnboardingScreen name="Onboarding" onLogout={toWelcome} />
        </InLight>
      );
    case 'main':
      return <MainStack />;
    default:
      return null;
  }
}

function changeUnverifiedEmail(email: string): Promise<void> {
  return onEmailChanged(email);
}

function chooseFaceFallback(): void {
  setShell({ faceFallbackChosen: true });
}

/**
 * Takes back chooseFaceFallback's choice by clearing the same flag.
 */
function leaveFaceFallback(): void {
  setShell({ faceFallbackChosen: false });
}
