import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useGoBack, useHardwareBack } from '../ui/wayBack';
import { AuthOutcome } from './AuthOutcome';
import { AuthButton } from './authForm';
import { SelfieCamera } from './SelfieCamera';
import { SelfieProgress } from './SelfieProgress';
import { createSelfieVerification, type VerificationInputs } from './selfieVerification';
import { VerificationIntroduction } from './VerificationIntroduction';
import { selfieTextsOf } from './verificationTexts';

/** One selfie: for the verified badge, or as the way through a gate of the app. */
export function VerificationScreen(inputs: VerificationInputs) {
  const { forced = false, onCancel } = inputs;
  const leave = useGoBack();
  const [verification] = useState(() => createSelfieVerification(inputs));
  const { phase, earlier } = useStore(verification.store);
  useEffect(() => verification.setInputs(inputs));
  useEffect(() => verification.show(), [verification]);

  const texts = selfieTextsOf(inputs);
  const leaveFailure = forced ? onCancel : (onCancel ?? verification.backToConsent);
  useHardwareBack(phase.name === 'failed' ? leaveFailure : undefined);

  switch (phase.name) {
    case 'consent':
      return (
        <VerificationIntroduction
          mode={inputs}
          earlier={earlier}
          onBack={forced ? onCancel : (onCancel ?? leave)}
          onLeave={leave}
          onStart={verification.openCamera}
        />
      );
    case 'camera':
      return (
        <SelfieCamera
          title="Take your selfie"
          hint={phase.capturing ? 'Checking selfie...' : texts.cameraHint}
          capturing={phase.capturing}
          onBack={verification.backToConsent}
          onTake={verification.takeSelfie}
        />
      );
    case 'processing':
      return <SelfieProgress title={texts.processingTitle} text={texts.processingText} />;
    case 'failed':
      return (
        <AuthOutcome icon="alert-circle-outline" tone="danger" title={texts.failedTitle} subtitle={phase.message}>
          <AuthButton label="Retake selfie" icon="camera-outline" onPress={verification.openCamera} />
          {leaveFailure && <AuthButton label="Back" variant="secondary" onPress={leaveFailure} />}
        </AuthOutcome>
      );
    case 'submitted':
      return phase.approved ? (
        <AuthOutcome
          icon="shield-checkmark-outline"
          tone="success"
          title="You're Verified"
          subtitle="Your selfie matched your profile photos. Your verified badge is now active."
        >
          <AuthButton label={forced ? 'Continue' : 'Done'} onPress={forced ? verification.tellStatusChanged : leave} />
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
