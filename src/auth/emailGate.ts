import { createStore } from 'zustand/vanilla';
import {
  changeUnverifiedEmail,
  checkAccountVerified,
  type EmailVerificationStatus,
  getEmailVerificationStatus,
  requestEmailVerificationSupportReview,
  resendVerification,
  verifyEmail,
} from '../services/api/emailApi';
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

export type EmailGate = ReturnType<typeof createEmailGate>;

/** The gate of one showing of the screen. Whichever request brings the good news first, the shell hears it once. */
export function createEmailGate(firstInputs: EmailGateInputs) {
  const store = createStore<EmailGateState>(() => opened);
  const { getState, setState } = store;
  let inputs = firstInputs;
  let isShown = false;
  let isCompleted = false;
  let isChecking = false;
  /** Rises when the service takes a new address: answers about the one before no longer count. */
  let addressCount = 0;
  let cooldownTimer: ReturnType<typeof setInterval> | undefined;
  let noticeTimer: ReturnType<typeof setTimeout> | undefined;

  const view = (): EmailVerificationView =>
    viewEmailVerification({ ...getState(), email: inputs.email, canUseSelfie: Boolean(inputs.onUseFaceFallback) });
  const targetAddress = (): string => view().address.toLowerCase();

  /** Gives a question for after a wait: has the screen gone meanwhile, or the address that the answer is about? */
  function watchAddress(): () => boolean {
    const askedFor = addressCount;
    return () => askedFor !== addressCount || !isShown;
  }

  function complete(method: EmailVerificationMethod): void {
    if (isCompleted) return;
    isCompleted = true;
    setState(success(VERIFIED_NOTICES[method]));
    inputs.onVerified(method);
  }

  /** One request of a kind at a time; its failure is one line on the screen. */
  async function run(request: Request, fallback: string, work: () => Promise<void>): Promise<void> {
    const setRunning = (isRunning: boolean) =>
      setState(({ running }) => ({ running: { ...running, [request]: isRunning } }));
    setRunning(true);
    setState({ message: null });
    try {
      await work();
    } catch (error) {
      if (!isAccountUnavailableError(error)) setState(failure(getErrorMessage(error) || fallback));
    } finally {
      setRunning(false);
    }
  }

  async function checkStatus(): Promise<void> {
    if (isChecking || isCompleted || !isShown || getState().running.changeEmail) return;
    isChecking = true;
    const isGone = watchAddress();
    // Word of the old address would bring back the trouble that the member is leaving behind.
    const isOutdated = () => isGone() || getState().running.changeEmail;
    const status = await getEmailVerificationStatus().catch(() => null);
    if (status && !isOutdated()) {
      setState({ status });
      const method = verifiedBy(status);
      if (method) complete(method);
      else switchToSelfie(status);
    }
    if (!status && (await checkAccountVerified().catch(() => false)) && !isOutdated()) complete('face');
    isChecking = false;
  }

  function switchToSelfie(status: EmailVerificationStatus): void {
    const key = selfieSwitchKey(status);
    if (!inputs.onUseFaceFallback || key === null || key === lastSwitchKey) return;
    const wasThere = lastSwitchKey === targetAddress();
    lastSwitchKey = key;
    if (!wasThere) inputs.onUseFaceFallback();
  }

  async function handleVerify(): Promise<void> {
    const { code, running } = getState();
    const email = targetAddress();
    if (running.verify) return;
    if (code.length !== CODE_LENGTH) return setState(failure('Please enter the 6-digit code from your email.'));
    if (!email) return openChangeForm(NO_EMAIL);
    const isGone = watchAddress();
    await run('verify', 'Invalid or expired code. Please try again.', async () => {
      await verifyEmail(email, code);
      if (!isGone()) complete('email');
    });
  }

  async function handleResend(): Promise<void> {
    const email = targetAddress();
    if (getState().cooldown > 0 || getState().running.resend) return;
    if (!email) return openChangeForm(NO_EMAIL);
    const isGone = watchAddress();
    await run('resend', 'Failed to resend. Try again in a minute.', async () => {
      const { status } = await resendVerification(email).catch((error: unknown) => {
        setState({ resendFailed: true });
        throw error;
      });
      if (isGone()) return;
      if (status === 'already_verified') return complete('email');
      const news = success('New code sent! Check your inbox.');
      setState({ ...news, code: '', resendFailed: false, backToCode: false });
      startCooldown();
      noticeTimer = setTimeout(() => {
        if (getState().message === news.message) setState({ message: null });
      }, NOTICE_MS);
    });
    await checkStatus();
  }

  /** Counts by the clock: timers stand still while the member looks for the mail in another app. */
  function startCooldown(): void {
    const endsAt = Date.now() + RESEND_PAUSE_MS;
    const tick = () => {
      const left = endsAt - Date.now();
      // More than there was: the clock has been set back.
      const cooldown = left > RESEND_PAUSE_MS ? 0 : Math.max(0, Math.round(left / 1000));
      if (cooldown === 0) clearInterval(cooldownTimer);
      setState({ cooldown });
    };
    clearInterval(cooldownTimer);
    cooldownTimer = setInterval(tick, 1000);
    tick();
  }

  async function handleChangeEmail(): Promise<void> {
    const { newEmail, running } = getState();
    const email = (newEmail ?? '').trim().toLowerCase();
    if (running.changeEmail) return;
    if (!email) return setState(failure('Enter your email.'));
    if (email === targetAddress()) return closeChangeForm();
    const scope = getCurrentAuthSessionScope();
    await run('changeEmail', 'Could not update your email.', async () => {
      const changed = await changeUnverifiedEmail(email);
      addressCount += 1;
      // Told also when the screen has gone, for the phone must know the account's address, but never to the next account.
      if (scope && !isAuthSessionScopeCurrent(scope)) return;
      await inputs.onEmailChanged(changed.email);
      const news = success('Verification code sent to your updated email.');
      setState({ ...news, status: null, resendFailed: false, backToCode: false, code: '', newEmail: null });
    });
  }

  const openChangeForm = (problem = ''): void =>
    setState({ message: null, ...(problem && failure(problem)), newEmail: view().address });
  const closeChangeForm = (): void => setState({ newEmail: null, message: null });

  async function handleSupportReview(): Promise<void> {
    if (getState().running.review) return;
    const isGone = watchAddress();
    await run('review', 'Unable to request Support review right now.', async () => {
      const { email_verification: status, message } = await requestEmailVerificationSupportReview();
      if (isGone()) return;
      setState({ ...success(message || IN_REVIEW), ...(status && { status }), backToCode: false });
    });
  }

  function handleBack(): void {
    const { newEmail, backToCode } = getState();
    if (newEmail !== null) closeChangeForm();
    else if (backToCode && view().reviewRequested) setState({ backToCode: false, message: null });
    else inputs.onBackToSignIn?.();
  }

  /** Watches for a verification that happens elsewhere, until the returned function is called. */
  function show(): () => void {
    isShown = true;
    void checkStatus();
    const checks = setInterval(() => void checkStatus(), CHECK_EVERY_MS);
    return () => {
      isShown = false;
      clearInterval(checks);
      clearInterval(cooldownTimer);
      clearTimeout(noticeTimer);
    };
  }

  return {
    store,
    show,
    setInputs: (next: EmailGateInputs): void => {
      inputs = next;
    },
    setCode: (text: string): void => setState({ code: toCode(text) }),
    setNewEmail: (newEmail: string): void => setState({ newEmail }),
    showCode: (): void => setState({ backToCode: true, message: null }),
    forgetMessage: (): void => setState({ message: null }),
    /** The member chose it, so that trouble with this address need not send them there again. */
    openSelfie: (): void => {
      lastSwitchKey = targetAddress();
      inputs.onUseFaceFallback?.();
    },
    openChangeForm: (): void => openChangeForm(),
    closeChangeForm,
    handleVerify,
    handleResend,
    handleChangeEmail,
    handleSupportReview,
    handleBack,
  };
}
