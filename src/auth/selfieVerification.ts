import { createStore, type StoreApi } from 'zustand/vanilla';
import type { FrontCameraHandle } from '../device/cameraTypes';
import type { PreparedImage } from '../media/imageOptimiser';
import {
  getVerificationStatus,
  precheckVerificationSelfieAndInvalidate,
  type SelfiePrecheckResult,
  submitVerificationSelfie,
} from '../services/api/verificationApi';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { allowCamera, sendSelfie, takeSelfiePicture } from './selfieCapture';
import { isSelfieCheck, selfieTextsOf, type VerificationMode } from './verificationTexts';

export interface VerificationInputs extends VerificationMode {
  /** The way out of a screen that is forced. */
  onCancel?: () => void;
  /** Has to take the member on from an accepted check. */
  onPrecheckAccepted?: (url: string, result: SelfiePrecheckResult) => void | Promise<void>;
  onStatusChanged?: () => void | Promise<void>;
}

type VerificationPhase =
  | { name: 'consent' }
  | { name: 'camera'; capturing: boolean }
  | { name: 'processing' }
  | { name: 'failed'; message: string }
  | { name: 'submitted'; approved: boolean };

export interface VerificationState {
  phase: VerificationPhase;
  /** What the service decided about earlier selfies. */
  earlier: 'loading' | 'none' | 'approved' | 'pending';
}

/** Long after the caller's work is done, and short enough that nobody gives the app up. */
const MOVE_ON_MS = 5_000;

/** The selfie check of one showing of the screen. */
export interface SelfieVerification {
  state: StoreApi<VerificationState>;
  memory: {
    inputs: VerificationInputs;
    isShown: boolean;
    moveOnTimer: ReturnType<typeof setTimeout> | undefined;
  };
}

export const openSelfieVerification = (inputs: VerificationInputs): SelfieVerification => ({
  state: createStore<VerificationState>(() => ({
    phase: { name: 'consent' },
    earlier: inputs.preOnboarding || inputs.emailFallback ? 'none' : 'loading',
  })),
  memory: { inputs, isShown: false, moveOnTimer: undefined },
});

const setPhase = ({ state }: SelfieVerification, phase: VerificationPhase): void => state.setState({ phase });

export const backToConsent = (verification: SelfieVerification): void => setPhase(verification, { name: 'consent' });

/** Whatever the shell gives from now on holds. */
export function setInputs({ memory }: SelfieVerification, inputs: VerificationInputs): void {
  memory.inputs = inputs;
}

async function loadEarlier(verification: SelfieVerification): Promise<void> {
  const latest = (await getVerificationStatus().catch(() => [])).at(-1)?.status;
  if (!verification.memory.isShown) return;
  verification.state.setState({ earlier: latest === 'approved' || latest === 'pending' ? latest : 'none' });
  if (latest === 'approved') tellStatusChanged(verification);
}

/** Nobody waits for what the caller does about it. */
export function tellStatusChanged(verification: SelfieVerification): void {
  (async () => verification.memory.inputs.onStatusChanged?.())().catch(() => {});
}

export async function openCamera(verification: SelfieVerification): Promise<void> {
  const message = 'Please allow camera access to verify your identity.';
  const isAllowed = await allowCamera({ title: 'Camera Required', message });
  if (isAllowed) setPhase(verification, { name: 'camera', capturing: false });
}

export async function takeSelfie(verification: SelfieVerification, camera: FrontCameraHandle): Promise<void> {
  const { phase } = verification.state.getState();
  if (phase.name !== 'camera' || phase.capturing) return;
  setPhase(verification, { name: 'camera', capturing: true });
  try {
    const picture = await takeSelfiePicture(camera);
    setPhase(verification, { name: 'processing' });
    const send = isSelfieCheck(verification.memory.inputs) ? precheck : submit;
    await sendSelfie(picture, (selfie) => send(verification, selfie));
  } catch (error) {
    if (isAccountUnavailableError(error)) return;
    const { failedText } = selfieTextsOf(verification.memory.inputs);
    setPhase(verification, { name: 'failed', message: getErrorMessage(error) || failedText });
  }
}

async function precheck(verification: SelfieVerification, { uri, mimeType }: PreparedImage): Promise<void> {
  const { memory } = verification;
  const result = await precheckVerificationSelfieAndInvalidate(uri, mimeType);
  // A screen that has gone belongs to a gate that was passed otherwise, or to another account.
  if (!memory.isShown) return;
  await memory.inputs.onPrecheckAccepted?.(result.url, result);
  // Where the gate stands after all, the member can start again instead of watching a spinner.
  memory.moveOnTimer = setTimeout(() => setPhase(verification, { name: 'consent' }), MOVE_ON_MS);
}

async function submit(verification: SelfieVerification, { uri, mimeType }: PreparedImage): Promise<void> {
  const { status } = await submitVerificationSelfie(uri, mimeType);
  setPhase(verification, { name: 'submitted', approved: status === 'approved' });
  if (verification.memory.isShown) tellStatusChanged(verification);
}

export function showSelfieVerification(verification: SelfieVerification): () => void {
  const { state, memory } = verification;
  memory.isShown = true;
  if (state.getState().earlier === 'loading') void loadEarlier(verification);
  return () => {
    memory.isShown = false;
    clearTimeout(memory.moveOnTimer);
  };
}
