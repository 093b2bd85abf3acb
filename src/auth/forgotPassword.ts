import { createStore } from 'zustand/vanilla';
import type { FrontCameraHandle } from '../device/cameraTypes';
import { isJsonRecord } from '../services/jsonRecord';
import { getFriendlyAuthError, isRetakeSelfieError } from './authMessages';
import { passwordProblem } from './credentialRules';
import { CODE_LENGTH, toCode } from './emailVerificationRules';
import { addPassword, resetPassword, resetRecoveredPassword, sendResetCode, verifyResetCode } from './passwordReset';
import { allowCamera, sendSelfie, takeSelfiePicture } from './selfieCapture';
import { checkRecoverySelfie, type RecoveryDetails } from './usernameRecovery';

export type ForgotPasswordMode = 'reset_password' | 'set_password' | 'username_recovery';

type ForgotPasswordStep =
  | { name: 'request' }
  | { name: 'verify' }
  /** The text asks for another picture; empty before the first. */
  | { name: 'camera'; retake: string }
  | { name: 'processing' }
  | { name: 'manual_review'; message: string }
  /** `proof` is what the service accepted: the code of the mail, or the token of the selfie. */
  | { name: 'password'; proof: string }
  | { name: 'done' };

interface Fields {
  email: string;
  code: string;
  username: string;
  contact: string;
  phrase: string;
  newPassword: string;
  confirmation: string;
}

interface ForgotPasswordState {
  step: ForgotPasswordStep;
  fields: Fields;
  busy: boolean;
  error: string;
}

const NO_FIELDS: Fields = {
  email: '',
  code: '',
  username: '',
  contact: '',
  phrase: '',
  newPassword: '',
  confirmation: '',
};

const NO_PASSWORDS = { newPassword: '', confirmation: '' };

const emailOf = ({ email }: Fields): string => email.trim().toLowerCase();

const detailsOf = ({ username, contact, phrase }: Fields): RecoveryDetails => ({
  username: username.trim().toLowerCase(),
  contact: contact.trim(),
  phrase: phrase.trim(),
});

/** Whether the button of the step can be pressed. */
export function canContinue({ step, fields, busy }: ForgotPasswordState, mode: ForgotPasswordMode): boolean {
  if (busy) return false;
  switch (step.name) {
    case 'request':
      return mode === 'username_recovery' ? Object.values(detailsOf(fields)).every(Boolean) : emailOf(fields) !== '';
    case 'verify':
      return emailOf(fields) !== '' && fields.code.trim().length >= CODE_LENGTH;
    case 'password':
      return fields.newPassword !== '' && fields.newPassword === fields.confirmation;
    default:
      return true;
  }
}

/** What the route was opened with; any other value is passed over. */
export function readForgotPasswordParams(params: unknown): { mode: ForgotPasswordMode; email: string } {
  const { mode, prefillEmail } = isJsonRecord(params) ? params : {};
  return {
    mode: mode === 'set_password' || mode === 'username_recovery' ? mode : 'reset_password',
    email: typeof prefillEmail === 'string' ? prefillEmail.trim().toLowerCase() : '',
  };
}

export type ForgotPassword = ReturnType<typeof createForgotPassword>;

/** The way back into an account, for one showing of its screen. */
export function createForgotPassword(mode: ForgotPasswordMode, email = '') {
  const store = createStore<ForgotPasswordState>(() => ({
    step: { name: 'request' },
    fields: { ...NO_FIELDS, email },
    busy: false,
    error: '',
  }));
  const { getState, setState } = store;
  let selfieCheck: AbortController | null = null;

  const setFields = (change: Partial<Fields>): void => setState(({ fields }) => ({ fields: { ...fields, ...change } }));

  /** A step that the member has left meanwhile hears nothing more of its request. */
  async function run(fallback: string, work: (isLeft: () => boolean) => Promise<void>): Promise<void> {
    const { step } = getState();
    const isLeft = () => getState().step !== step;
    setState({ busy: true, error: '' });
    try {
      await work(isLeft);
    } catch (error) {
      if (!isLeft()) setState({ error: getFriendlyAuthError(error, fallback) });
    }
    setState({ busy: false });
  }

  async function handleSendCode(): Promise<void> {
    if (!canContinue(getState(), mode)) return;
    await run("We couldn't send the reset code. Check your connection and try again.", async () => {
      await sendResetCode(emailOf(getState().fields));
      setFields({ code: '' });
      setState({ step: { name: 'verify' } });
    });
  }

  async function handleVerifyCode(): Promise<void> {
    if (!canContinue(getState(), mode)) return;
    const code = getState().fields.code.trim();
    await run("We couldn't verify that code. Please try again.", async (isLeft) => {
      await verifyResetCode(emailOf(getState().fields), code);
      if (!isLeft()) setState({ step: { name: 'password', proof: code } });
    });
  }

  async function handleResetPassword(): Promise<void> {
    const state = getState();
    if (state.step.name !== 'password' || !canContinue(state, mode)) return;
    const { proof } = state.step;
    const { newPassword } = state.fields;
    const problem = passwordProblem(newPassword);
    if (problem) return setState({ error: problem });
    await run("We couldn't reset your password. Please try again.", async () => {
      if (mode === 'username_recovery') {
        await resetRecoveredPassword({ ...detailsOf(state.fields), recoveryToken: proof, newPassword });
      } else {
        const send = mode === 'set_password' ? addPassword : resetPassword;
        await send({ email: emailOf(state.fields), code: proof, newPassword });
      }
      // Also for a member who went back meanwhile: the old password no longer works.
      setState({ step: { name: 'done' } });
    });
  }

  async function openUsernameRecoveryCamera(): Promise<void> {
    if (!canContinue(getState(), mode)) return;
    setState({ error: '' });
    const message = 'Please allow camera access to recover this username account.';
    if (await allowCamera({ title: 'Camera required', message })) setState({ step: { name: 'camera', retake: '' } });
  }

  async function submitUsernameRecoverySelfie(camera: FrontCameraHandle): Promise<void> {
    const { step, busy, fields } = getState();
    if (step.name !== 'camera' || busy) return;
    const abort = new AbortController();
    selfieCheck = abort;
    setState({ busy: true, error: '', step: { name: 'camera', retake: '' } });
    const outcome = await askAboutSelfie(camera, detailsOf(fields), abort);
    if (selfieCheck === abort) setState(outcome);
    setState({ busy: false });
  }

  async function askAboutSelfie(
    camera: FrontCameraHandle,
    details: RecoveryDetails,
    abort: AbortController,
  ): Promise<Partial<ForgotPasswordState>> {
    try {
      const picture = await takeSelfiePicture(camera);
      setState({ step: { name: 'processing' } });
      const outcome = await sendSelfie(picture, (selfie) => checkRecoverySelfie(details, selfie, abort));
      if (outcome.kind === 'refused') return { step: { name: 'manual_review', message: outcome.message } };
      const fields = { ...getState().fields, ...NO_PASSWORDS };
      return { step: { name: 'password', proof: outcome.token }, fields };
    } catch (error) {
      const fallback = "We couldn't complete the selfie check. Check your connection and try again.";
      const message = getFriendlyAuthError(error, fallback);
      return isRetakeSelfieError(message)
        ? { step: { name: 'camera', retake: message } }
        : { step: { name: 'request' }, error: message };
    }
  }

  /** One step towards the first; false where the screen is to be left. */
  function handleBack(): boolean {
    const { step, busy } = getState();
    setState({ error: '' });
    if (step.name === 'request' || step.name === 'done') return false;
    if (step.name === 'camera' && busy) return true;
    if (mode === 'username_recovery') {
      selfieCheck?.abort();
      selfieCheck = null;
      setFields(NO_PASSWORDS);
    }
    setState({ step: { name: step.name === 'password' && mode !== 'username_recovery' ? 'verify' : 'request' } });
    return true;
  }

  return {
    store,
    mode,
    setFields,
    forgetError: (): void => setState({ error: '' }),
    setCode: (text: string): void => setFields({ code: toCode(text) }),
    handleSendCode,
    handleVerifyCode,
    handleResetPassword,
    openUsernameRecoveryCamera,
    submitUsernameRecoverySelfie,
    handleBack,
  };
}
