/*
 * Fits the shared selfie camera to username recovery: the flow supplies the handlers, the step
 * says whether this is a retake, and busy marks a capture as running.
 */
import type { ForgotPassword, ForgotPasswordStep } from './forgotPassword';
import { SelfieCamera } from './SelfieCamera';

interface UsernameRecoveryCameraProps {
  flow: ForgotPassword;
  step: Extract<ForgotPasswordStep, { name: 'camera' }>;
  busy: boolean;
}

/**
 * Both flow handlers are passed as bare references, so they must not depend on "this".
 */
export const UsernameRecoveryCamera = ({ flow, step, busy }: UsernameRecoveryCameraProps) => (
  <SelfieCamera
    title="Selfie recovery"
    hint="Keep your full face inside the guide and use good lighting."
    retake={step.retake}
    capturing={busy}
    onBack={flow.handleBack}
    onTake={flow.submitUsernameRecoverySelfie}
  />
);
