/*
 * Leads one selfie from consent through camera and processing to its result. The state lives in a
 * store made by selfieVerification; this component opens it, feeds it the current props and draws
 * one view for each phase. The buttons call functions of that module, and the store subscription
 * brings the resulting phase back here. With forced set, the consent and failure views can be left
 * only through onCancel, and have no back action without it.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useGoBack, useHardwareBack } from '../ui/wayBack';
import { AuthOutcome } from './AuthOutcome';
import { AuthButton } from './authForm';
import { SelfieCamera } from './SelfieCamera';
import { SelfieProgress } from './SelfieProgress';
import {
  backToConsent,
  openCamera,
  openSelfieVerification,
  setInputs,
  showSelfieVerification,
  takeSelfie,
  tellStatusChanged,
  type VerificationInputs,
} from './selfieVerification';
import { VerificationIntroduction } from './VerificationIntroduction';
import { selfieTextsOf } from './verificationTexts';

/** One selfie: for the verified badge, or as the way through a gate of the app. */
export function VerificationScreen(inputs: VerificationInputs) {
  const { forced = false, onCancel } = inputs;
  const leave = useGoBack();
  // The initialiser function opens the verification for the first render and the state keeps it.
  // Calling openSelfieVerification directly in the body would open another on later renders.
  const [verification] = useState(() => openSelfieVerification(inputs));
  const { phase, earlier } = useStore(verification.state);
  // Without a dependency list this runs after every render, so the verification has the latest
  // props although it was opened with the first ones. Effects run in order, so on mount the inputs
  // are set before the next effect shows the verification.
  useEffect(() => setInputs(verification, inputs));
  useEffect(() => showSelfieVerification(verification), [verification]);

  const texts = selfieTextsOf(inputs);
  // Uses onCancel if there is one. Otherwise a forced member gets undefined, which also removes
  // the Back button from the failure view, and anyone else returns to consent.
  const leaveFailure = forced ? onCancel : (onCancel ?? (() => backToConsent(verification)));
  // Hands over a handler only in the failed phase, whose AuthOutcome is given no back prop.
  useHardwareBack(phase.name === 'failed' ? leaveFailure : undefined);

  switch (phase.name) {
    case 'consent':
      return (
        <VerificationIntroduction
          mode={inputs}
          earlier={earlier}
          onBack={forced ? onCancel : (onCancel ?? leave)}
          onLeave={leave}
          onStart={() => openCamera(verification)}
        />
      );
    case 'camera':
      return (
        <SelfieCamera
          title="Take your selfie"
          hint={phase.capturing ? 'Checking selfie...' : texts.cameraHint}
          capturing={phase.capturing}
          onBack={() => backToConsent(verification)}
          onTake={(camera) => takeSelfie(verification, camera)}
        />
      );
    case 'processing':
      return <SelfieProgress title={texts.processingTitle} text={texts.processingText} />;
    case 'failed':
      return (
        <AuthOutcome icon="alert-circle-outline" tone="danger" title={texts.failedTitle} subtitle={phase.message}>
          <AuthButton label="Retake selfie" icon="camera-outline" onPress={() => openCamera(verification)} />
          {leaveFailure && <AuthButton label="Back" variant="secondary" onPress={leaveFailure} />}
        </AuthOutcome>
      );
    case 'submitted':
      // When approved, a forced member goes on through tellStatusChanged instead of navigating
      // back. When the result is pending, the forced button is disabled, so this view stays until
      // something outside it changes.
      return phase.approved ? (
        <AuthOutcome
          icon="shield-checkmark-outline"
          tone="success"
          title="You're Verified"
          subtitle="Your selfie matched your profile photos. Your verified badge is now active."
        >
          <AuthButton
            label={forced ? 'Continue' : 'Done'}
            onPress={forced ? () => tellStatusChanged(verification) : leave}
          />
        </AuthOutcome>
      ) : (
        <AuthOutcome
          icon="time-outline"
          tone="warning"
          title="Pending Verification"
          subtitle="The automatic check was uncertain, so your selfie was sent for manual review."
        >
          <AuthButton label={forced ? 'Waiting for approval' : 'Done'} disabled={forced} onPress={leave} />
        </AuthOutcome>
      );
  }
}
