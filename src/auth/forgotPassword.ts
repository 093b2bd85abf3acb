import { createStore, type StoreApi } from 'zustand/vanilla';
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

/** The way back into an account, for one showing of its screen. */
export interface ForgotPassword {
  mode: ForgotPasswordMode;
  state: StoreApi<ForgotPasswordState>;
  memory: { selfieCheck: AbortController | null };
}

export const openForgotPassword = (mode: ForgotPasswordMode, email = ''): ForgotPassword => ({
  mode,
  state: createStore<ForgotPasswordState>(() => ({
    step: { name: 'request' },
    fields: { ...NO_FIELDS, email },
    busy: false,
    error: '',
  })),
  memory: { selfieCheck: null },
});

export const setFields = (flow: ForgotPassword, change: Partial<Fields>): void =>
  flow.state.setState(({ fields }) => ({ fields: { ...fields, ...change } }));

/** A step that the member has left meanwhile hears nothing more of its request. */
async function run(
  flow: ForgotPassword,
  fallback: string,
  work: (isLeft: () => boolean) => Promise<void>,
): Promise<void> {
  const { step } = flow.state.getState();
  const isLeft = () => flow.state.getState().step !== step;
  flow.state.setState({ busy: true, error: '' });
  try {
    await work(isLeft);
  } catch (error) {
    if (!isLeft()) flow.state.setState({ error: getFriendlyAuthError(error, fallback) });
  }
  flow.state.setState({ busy: false });
}

export async function handleSendCode(flow: ForgotPassword): Promise<void> {
  if (!canContinue(flow.state.getState(), flow.mode)) return;
  await run(flow, "We couldn't send the reset code. Check your connection and try again.", async () => {
    await sendResetCode(emailOf(flow.state.getState().fields));
    setFields(flow, { code: '' });
    flow.state.setState({ step: { name: 'verify' } });
  });
}

export async function handleVerifyCode(flow: ForgotPassword): Promise<void> {
  if (!canContinue(flow.state.getState(), flow.mode)) return;
  const code = flow.state.getState().fields.code.trim();
  await run(flow, "We couldn't verify that code. Please try again.", async (isLeft) => {
    await verifyResetCode(emailOf(flow.state.getState().fields), code);
    if (!isLeft()) flow.state.setState({ step: { name: 'password', proof: code } });
  });
}

export async function handleResetPassword(flow: ForgotPassword): Promise<void> {
  const state = flow.state.getState();
  if (state.step.name !== 'password' || !canContinue(state, flow.mode)) return;
  const { proof } = state.step;
  const { newPassword } = state.fields;
  const problem = passwordProblem(newPassword);
  if (problem) return flow.state.setState({ error: problem });
  await run(flow, "We couldn't reset your password. Please try again.", async () => {
    if (flow.mode === 'username_recovery') {
      await resetRecoveredPassword({ ...detailsOf(state.fields), recoveryToken: proof, newPassword });
    } else {
      const send = flow.mode === 'set_password' ? addPassword : resetPassword;
      await send({ email: emailOf(state.fields), code: proof, newPassword });
    }
    // Also for a member who went back meanwhile: the old password no longer works.
    flow.state.setState({ step: { name: 'done' } });
  });
}

export async function openUsernameRecoveryCamera(flow: ForgotPassword): Promise<void> {
  if (!canContinue(flow.state.getState(), flow.mode)) return;
  flow.state.setState({ error: '' });
  const message = 'Please allow camera access to recover this username account.';
  const isAllowed = await allowCamera({ title: 'Camera required', message });
  if (isAllowed) flow.state.setState({ step: { name: 'camera', retake: '' } });
}

export async function submitUsernameRecoverySelfie(flow: ForgotPassword, camera: FrontCameraHandle): Promise<void> {
  const { step, busy, fields } = flow.state.getState();
  if (step.name !== 'camera' || busy) return;
  const abort = new AbortController();
  flow.memory.selfieCheck = abort;
  flow.state.setState({ busy: true, error: '', step: { name: 'camera', retake: '' } });
  const outcome = await askAboutSelfie(flow, camera, detailsOf(fields), abort);
  if (flow.memory.selfieCheck === abort) flow.state.setState(outcome);
  flow.state.setState({ busy: false });
}

async function askAboutSelfie(
  flow: ForgotPassword,
  camera: FrontCameraHandle,
  details: RecoveryDetails,
  abort: AbortController,
): Promise<Partial<ForgotPasswordState>> {
  try {
    const picture = await takeSelfiePicture(camera);
    flow.state.setState({ step: { name: 'processing' } });
    const outcome = await sendSelfie(picture, (selfie) => checkRecoverySelfie(details, selfie, abort));
    if (outcome.kind === 'refused') return { step: { name: 'manual_review', message: outcome.message } };
    const fields = { ...flow.state.getState().fields, ...NO_PASSWORDS };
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
export function handleBack(flow: ForgotPassword): boolean {
  const { mode, state, memory } = flow;
  const { step, busy } = state.getState();
  state.setState({ error: '' });
  if (step.name === 'request' || step.name === 'done') return false;
  if (step.name === 'camera' && busy) return true;
  if (mode === 'username_recovery') {
    memory.selfieCheck?.abort();
    memory.selfieCheck = null;
    setFields(flow, NO_PASSWORDS);
  }
  state.setState({ step: { name: step.name === 'password' && mode !== 'username_recovery' ? 'verify' : 'request' } });
  return true;
}

export const forgetError = ({ state }: ForgotPassword): void => state.setState({ error: '' });

export const setCode = (flow: ForgotPassword, text: string): void => setFields(flow, { code: toCode(text) });
