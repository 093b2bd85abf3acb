import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  changeUnverifiedEmail,
  checkAccountVerified,
  type EmailVerificationStatus,
  getEmailVerificationStatus,
  requestEmailVerificationSupportReview,
  resendVerification,
  verifyEmail,
} from '../services/api/emailApi';
import { isNotTaken } from '../services/requests/apiErrors';
import { orWhatHolds } from '../services/requests/askWhatHolds';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { getCurrentAuthSessionScope, isAuthSessionScopeCurrent } from '../services/session/authScope';
import {
  CODE_LENGTH,
  type EmailVerificationMethod,
  type EmailVerificationView,
  IN_REVIEW,
  selfieSwitchKey,
  toCode,
  verifiedBy,
  viewEmailVerification,
} from './emailVerificationRules';

const CHECK_EVERY_MS = 15_000;
const RESEND_PAUSE_MS = 60_000;
const NOTICE_MS = 3_000;

const NO_EMAIL = "We couldn't find the email for this session. Change email or sign in again.";

const SENT_TO_NEW_ADDRESS = 'Verification code sent to your updated email.';
const VERIFY_AGAIN = 'Your email is updated. Press Verify again.';

const VERIFIED_NOTICES: Readonly<Record<EmailVerificationMethod, string>> = {
  email: 'Email verified!',
  phone: 'Phone verified.',
  face: 'Selfie check passed.',
};

/** What the shell gives the gate, and hears from it. */
export interface EmailGateInputs {
  email: string;
  onVerified: (method: EmailVerificationMethod) => void;
  onEmailChanged: (email: string) => void | Promise<void>;
  onUseFaceFallback?: () => void;
  onBackToSignIn?: () => void;
}

type Request = 'verify' | 'resend' | 'changeEmail' | 'review';

export interface EmailGateState {
  code: string;
  /** The field of the form that changes the address; null while that form is closed. */
  newEmail: string | null;
  /** What came of the last request; the next one's takes its place. */
  message: { text: string; tone: 'danger' | 'success' } | null;
  /** Seconds until another code can be sent. */
  cooldown: number;
  status: EmailVerificationStatus | null;
  running: Readonly<Record<Request, boolean>>;
  resendFailed: boolean;
  backToCode: boolean;
}

const opened: EmailGateState = {
  code: '',
  newEmail: null,
  message: null,
  cooldown: 0,
  status: null,
  running: { verify: false, resend: false, changeEmail: false, review: false },
  resendFailed: false,
  backToCode: false,
};

/**
 * The trouble, or the address, for which the selfie check was opened last. It outlives the gate: a member who comes back
 * is not sent there again for the same.
 */
let lastSwitchKey: string | null = null;

const failure = (text: string) => ({ message: { text, tone: 'danger' } as const });
const success = (text: string) => ({ message: { text, tone: 'success' } as const });

/** The gate of one showing of the screen. Whichever request brings the good news first, the shell hears it once. */
export interface EmailGate {
  state: StoreApi<EmailGateState>;
  memory: {
    inputs: EmailGateInputs;
    isShown: boolean;
    isCompleted: boolean;
    isChecking: boolean;
    /** Rises when the service takes a new address: answers about the one before no longer count. */
    addressCount: number;
    /** The last change of the address got no answer: the phone can't tell which one the account has. */
    isAddressInDoubt: boolean;
    cooldownTimer: ReturnType<typeof setInterval> | undefined;
    noticeTimer: ReturnType<typeof setTimeout> | undefined;
  };
}

export const openEmailGate = (inputs: EmailGateInputs): EmailGate => ({
  state: createStore<EmailGateState>(() => opened),
  memory: {
    inputs,
    isShown: false,
    isCompleted: false,
    isChecking: false,
    addressCount: 0,
    isAddressInDoubt: false,
    cooldownTimer: undefined,
    noticeTimer: undefined,
  },
});

/** Whatever the shell gives from now on holds. */
export function setInputs({ memory }: EmailGate, inputs: EmailGateInputs): void {
  memory.inputs = inputs;
}

export const setCode = ({ state }: EmailGate, text: string): void => state.setState({ code: toCode(text) });
export const setNewEmail = ({ state }: EmailGate, newEmail: string): void => state.setState({ newEmail });
export const showCode = ({ state }: EmailGate): void => state.setState({ backToCode: true, message: null });
export const forgetMessage = ({ state }: EmailGate): void => state.setState({ message: null });

const view = ({ state, memory: { inputs } }: EmailGate): EmailVerificationView =>
  viewEmailVerification({
    ...state.getState(),
    email: inputs.email,
    canUseSelfie: Boolean(inputs.onUseFaceFallback),
  });

const targetAddress = (gate: EmailGate): string => view(gate).address.toLowerCase();

/** Gives a question for after a wait: has the screen gone meanwhile, or the address that the answer is about? */
function watchAddress(gate: EmailGate): () => boolean {
  const { memory } = gate;
  const askedFor = memory.addressCount;
  return () => askedFor !== memory.addressCount || !memory.isShown;
}

function complete(gate: EmailGate, method: EmailVerificationMethod): void {
  const { state, memory } = gate;
  if (memory.isCompleted) return;
  memory.isCompleted = true;
  state.setState(success(VERIFIED_NOTICES[method]));
  memory.inputs.onVerified(method);
}

/** One request of a kind at a time; its failure is one line on the screen. */
async function run(gate: EmailGate, request: Request, fallback: string, work: () => Promise<void>): Promise<void> {
  const { state } = gate;
  const setRunning = (isRunning: boolean) =>
    state.setState(({ running }) => ({ running: { ...running, [request]: isRunning } }));
  setRunning(true);
  state.setState({ message: null });
  try {
    await work();
  } catch (error) {
    if (!isAccountUnavailableError(error)) state.setState(failure(getErrorMessage(error) || fallback));
  } finally {
    setRunning(false);
  }
}

async function checkStatus(gate: EmailGate): Promise<void> {
  const { state, memory } = gate;
  if (memory.isChecking || memory.isCompleted || !memory.isShown || state.getState().running.changeEmail) return;
  memory.isChecking = true;
  const isGone = watchAddress(gate);
  // Word of the old address would bring back the trouble that the member is leaving behind.
  const isOutdated = () => isGone() || state.getState().running.changeEmail;
  const status = await getEmailVerificationStatus().catch(() => null);
  if (status && !isOutdated()) {
    // What fails on the phone is tried again with the next check.
    await followAddress(gate, status).catch(() => {});
    state.setState({ status });
    const method = verifiedBy(status);
    if (method) complete(gate, method);
    else switchToSelfie(gate, status);
  }
  if (!status && (await checkAccountVerified().catch(() => false)) && !isOutdated()) complete(gate, 'face');
  memory.isChecking = false;
}

/** The answer to a change of the address may have been lost: only a code for the one that the account has will help. */
async function followAddress({ state, memory }: EmailGate, status: EmailVerificationStatus): Promise<void> {
  const known = memory.inputs.email.trim().toLowerCase();
  const address = status.email?.trim().toLowerCase();
  if (!known || !address || address === known) return;
  memory.addressCount += 1;
  await memory.inputs.onEmailChanged(address);
  const { newEmail, code } = state.getState();
  const typed = newEmail?.trim().toLowerCase();
  // Whoever is typing yet another one goes on.
  if (typed !== undefined && typed !== address) return;
  state.setState({ ...success(code ? VERIFY_AGAIN : SENT_TO_NEW_ADDRESS), newEmail: null });
}

function switchToSelfie(gate: EmailGate, status: EmailVerificationStatus): void {
  const key = selfieSwitchKey(status);
  if (!gate.memory.inputs.onUseFaceFallback || key === null || key === lastSwitchKey) return;
  const wasThere = lastSwitchKey === targetAddress(gate);
  lastSwitchKey = key;
  if (!wasThere) gate.memory.inputs.onUseFaceFallback();
}

export async function handleVerify(gate: EmailGate): Promise<void> {
  const { state } = gate;
  const { code, running } = state.getState();
  const email = targetAddress(gate);
  if (running.verify) return;
  if (code.length !== CODE_LENGTH) return state.setState(failure('Please enter the 6-digit code from your email.'));
  if (!email) return openChangeForm(gate, NO_EMAIL);
  const isGone = watchAddress(gate);
  await run(gate, 'verify', 'Invalid or expired code. Please try again.', async () => {
    await verifyEmail(email, code);
    if (!isGone()) complete(gate, 'email');
  });
  await checkStatus(gate);
}

export async function handleResend(gate: EmailGate): Promise<void> {
  const { state, memory } = gate;
  const email = targetAddress(gate);
  if (state.getState().cooldown > 0 || state.getState().running.resend) return;
  if (!email) return openChangeForm(gate, NO_EMAIL);
  const isGone = watchAddress(gate);
  await run(gate, 'resend', 'Failed to resend. Try again in a minute.', async () => {
    const { status } = await resendVerification(email).catch((error: unknown) => {
      state.setState({ resendFailed: true });
      throw error;
    });
    if (isGone()) return;
    if (status === 'already_verified') return complete(gate, 'email');
    const news = success('New code sent! Check your inbox.');
    state.setState({ ...news, code: '', resendFailed: false, backToCode: false });
    startCooldown(gate);
    memory.noticeTimer = setTimeout(() => {
      if (state.getState().message === news.message) state.setState({ message: null });
    }, NOTICE_MS);
  });
  await checkStatus(gate);
}

/** Counts by the clock: timers stand still while the member looks for the mail in another app. */
function startCooldown(gate: EmailGate): void {
  const { state, memory } = gate;
  const endsAt = Date.now() + RESEND_PAUSE_MS;
  const tick = () => {
    const left = endsAt - Date.now();
    // More than there was: the clock has been set back.
    const cooldown = left > RESEND_PAUSE_MS ? 0 : Math.max(0, Math.round(left / 1000));
    if (cooldown === 0) clearInterval(memory.cooldownTimer);
    state.setState({ cooldown });
  };
  clearInterval(memory.cooldownTimer);
  memory.cooldownTimer = setInterval(tick, 1000);
  tick();
}

export async function handleChangeEmail(gate: EmailGate): Promise<void> {
  const { state, memory } = gate;
  const { newEmail, running } = state.getState();
  const email = (newEmail ?? '').trim().toLowerCase();
  if (running.changeEmail) return;
  if (!email) return state.setState(failure('Enter your email.'));
  if (email === targetAddress(gate) && !memory.isAddressInDoubt) return closeChangeForm(gate);
  const scope = getCurrentAuthSessionScope();
  await run(gate, 'changeEmail', 'Could not update your email.', async () => {
    const { email: address = email } = await orWhatHolds(
      changeUnverifiedEmail(email),
      getEmailVerificationStatus,
      (status) => status.email?.trim().toLowerCase() === email,
    ).catch((error: unknown) => {
      memory.isAddressInDoubt ||= !isNotTaken(error);
      throw error;
    });
    memory.isAddressInDoubt = false;
    memory.addressCount += 1;
    // Told also when the screen has gone, for the phone must know the account's address, but never to the next account.
    if (scope && !isAuthSessionScopeCurrent(scope)) return;
    await memory.inputs.onEmailChanged(address);
    const news = success(SENT_TO_NEW_ADDRESS);
    state.setState({ ...news, status: null, resendFailed: false, backToCode: false, code: '', newEmail: null });
  });
}

export const openChangeForm = (gate: EmailGate, problem = ''): void =>
  gate.state.setState({ message: null, ...(problem && failure(problem)), newEmail: view(gate).address });

export const closeChangeForm = (gate: EmailGate): void => gate.state.setState({ newEmail: null, message: null });

export async function handleSupportReview(gate: EmailGate): Promise<void> {
  if (gate.state.getState().running.review) return;
  const isGone = watchAddress(gate);
  await run(gate, 'review', 'Unable to request Support review right now.', async () => {
    const { email_verification: status, message } = await requestEmailVerificationSupportReview();
    if (isGone()) return;
    gate.state.setState({ ...success(message || IN_REVIEW), ...(status && { status }), backToCode: false });
  });
}

export function handleBack(gate: EmailGate): void {
  const { state, memory } = gate;
  const { newEmail, backToCode } = state.getState();
  if (newEmail !== null) closeChangeForm(gate);
  else if (backToCode && view(gate).reviewRequested) state.setState({ backToCode: false, message: null });
  else memory.inputs.onBackToSignIn?.();
}

/** Watches for a verification that happens elsewhere, until the returned function is called. */
export function showEmailGate(gate: EmailGate): () => void {
  const { memory } = gate;
  memory.isShown = true;
  void checkStatus(gate);
  const checks = setInterval(() => void checkStatus(gate), CHECK_EVERY_MS);
  return () => {
    memory.isShown = false;
    clearInterval(checks);
    clearInterval(memory.cooldownTimer);
    clearTimeout(memory.noticeTimer);
  };
}

/** The member chose it, so that trouble with this address need not send them there again. */
export function openSelfie(gate: EmailGate): void {
  lastSwitchKey = targetAddress(gate);
  gate.memory.inputs.onUseFaceFallback?.();
}
