import { createStore } from 'zustand/vanilla';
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
export function createSelfieVerification(firstInputs: VerificationInputs) {
  const isStatusNeeded = !firstInputs.preOnboarding && !firstInputs.emailFallback;
  const store = createStore<VerificationState>(() => ({
    phase: { name: 'consent' },
    earlier: isStatusNeeded ? 'loading' : 'none',
  }));
  const { getState, setState } = store;
  const setPhase = (phase: VerificationPhase): void => setState({ phase });
  let inputs = firstInputs;
  let isShown = false;
  let moveOnTimer: ReturnType<typeof setTimeout> | undefined;

  async function loadEarlier(): Promise<void> {
    const latest = (await getVerificationStatus().catch(() => [])).at(-1)?.status;
    if (!isShown) return;
    setState({ earlier: latest === 'approved' || latest === 'pending' ? latest : 'none' });
    if (latest === 'approved') tellStatusChanged();
  }

  /** Nobody waits for what the caller does about it. */
  function tellStatusChanged(): void {
    (async () => inputs.onStatusChanged?.())().catch(() => {});
  }

  async function openCamera(): Promise<void> {
    const message = 'Please allow camera access to verify your identity.';
    if (await allowCamera({ title: 'Camera Required', message })) setPhase({ name: 'camera', capturing: false });
  }

  async function takeSelfie(camera: FrontCameraHandle): Promise<void> {
    const { phase } = getState();
    if (phase.name !== 'camera' || phase.capturing) return;
    setPhase({ name: 'camera', capturing: true });
    try {
      const picture = await takeSelfiePicture(camera);
      setPhase({ name: 'processing' });
      await sendSelfie(picture, isSelfieCheck(inputs) ? precheck : submit);
    } catch (error) {
      if (isAccountUnavailableError(error)) return;
      setPhase({ name: 'failed', message: getErrorMessage(error) || selfieTextsOf(inputs).failedText });
    }
  }

  async function precheck({ uri, mimeType }: PreparedImage): Promise<void> {
    const result = await precheckVerificationSelfieAndInvalidate(uri, mimeType);
    // A screen that has gone belongs to a gate that was passed otherwise, or to another account.
    if (!isShown) return;
    await inputs.onPrecheckAccepted?.(result.url, result);
    // Where the gate stands after all, the member can start again instead of watching a spinner.
    moveOnTimer = setTimeout(() => setPhase({ name: 'consent' }), MOVE_ON_MS);
  }

  async function submit({ uri, mimeType }: PreparedImage): Promise<void> {
    const { status } = await submitVerificationSelfie(uri, mimeType);
    setPhase({ name: 'submitted', approved: status === 'approved' });
    if (isShown) tellStatusChanged();
  }

  function show(): () => void {
    isShown = true;
    if (isStatusNeeded) void loadEarlier();
    return () => {
      isShown = false;
      clearTimeout(moveOnTimer);
    };
  }

  return {
    store,
    show,
    setInputs: (next: VerificationInputs): void => {
      inputs = next;
    },
    openCamera,
    takeSelfie,
    backToConsent: (): void => setPhase({ name: 'consent' }),
    tellStatusChanged,
  };
}
