import { createStore, type StoreApi } from 'zustand/vanilla';
import { CODE_LENGTH, toCode } from '../auth/emailVerificationRules';
import { changeUnverifiedEmail, resendVerification, verifyEmail } from '../services/api/emailApi';
import {
  getProfileStatusBundle,
  invalidateProfileStatusBundle,
  isProfileStatusBundleStale,
} from '../services/api/statusBundle';
import { getErrorMessage } from '../services/requests/errorText';
import { whileSameMember } from '../services/session/sameMember';

/** What the shell does with a new address, and with a verified one. */
export interface AccountEmailHandlers {
  onEmailChanged: (email: string) => Promise<void>;
  onEmailVerified: () => Promise<void>;
}

interface AccountEmailState {
  /** The account's own; empty when it has none. */
  address: string;
  /** The address as it was typed: a code goes to it, and it becomes the account's. */
  email: string;
  code: string;
  message: { text: string; tone: 'danger' | 'success' } | null;
  /** This screen has had a code sent to the account's address. */
  isCodeSent: boolean;
  sending: boolean;
  verifying: boolean;
}

const failure = (error: unknown, usual: string) => ({
  message: { text: getErrorMessage(error) || usual, tone: 'danger' } as const,
});
const success = (text: string) => ({ message: { text, tone: 'success' } as const });

const plain = (email: string): string => email.trim().toLowerCase();

/** An address that isn't verified yet is added, replaced and verified, for one showing of the screen. */
export interface AccountEmail {
  state: StoreApi<AccountEmailState>;
  handlers: AccountEmailHandlers;
}

export const openAccountEmail = (address: string, handlers: AccountEmailHandlers): AccountEmail => ({
  state: createStore<AccountEmailState>(() => ({
    address,
    email: address,
    code: '',
    message: null,
    isCodeSent: false,
    sending: false,
    verifying: false,
  })),
  handlers,
});

export const typeEmail = ({ state }: AccountEmail, email: string): void => state.setState({ email });

export const typeCode = ({ state }: AccountEmail, text: string): void => state.setState({ code: toCode(text) });

export const forgetMessage = ({ state }: AccountEmail): void => state.setState({ message: null });

/** What was typed for another address is past. The one that was just given is no news. */
export function followAddress({ state }: AccountEmail, address: string): void {
  if (plain(address) === plain(state.getState().address)) return;
  state.setState({ address, email: address, code: '', isCodeSent: false, message: null });
}

export async function sendAccountCode({ state, handlers }: AccountEmail): Promise<void> {
  const { getState, setState } = state;
  const { address, email, sending } = getState();
  const target = plain(email);
  if (sending) return;
  if (!target) return setState(failure('Enter your email.', ''));
  const isSame = whileSameMember();
  setState({ sending: true, message: null });
  try {
    if (target === plain(address)) {
      await resendVerification(address);
    } else {
      const changed = await changeUnverifiedEmail(target);
      // The shell would give the address to whoever has signed in meanwhile.
      if (!isSame()) return setState({ sending: false });
      await handlers.onEmailChanged(changed.email);
      setState({ address: changed.email, email: changed.email });
    }
    // Every screen that shows the address hears of it; an answer that is under way may still tell the old one.
    invalidateProfileStatusBundle();
    getProfileStatusBundle(true).catch(() => {});
    setState({ code: '', isCodeSent: true, ...success('Code sent. Check your email.') });
  } catch (error) {
    setState(failure(error, 'Could not send the code.'));
  }
  setState({ sending: false });
}

/** True once the address is verified. */
export async function verifyAccountEmail({ state, handlers }: AccountEmail): Promise<boolean> {
  const { getState, setState } = state;
  const { address, email, code, verifying } = getState();
  const target = plain(email) || plain(address);
  if (verifying) return false;
  if (!target || code.length !== CODE_LENGTH) {
    setState(failure(target ? 'Enter the 6-digit code.' : 'Enter your email first.', ''));
    return false;
  }
  const isSame = whileSameMember();
  setState({ verifying: true, message: null });
  try {
    await verifyEmail(target, code);
    if (!isSame()) {
      setState({ verifying: false });
      return false;
    }
    invalidateProfileStatusBundle();
    await handlers.onEmailVerified();
    if (isProfileStatusBundleStale()) getProfileStatusBundle(true).catch(() => {});
    setState({ verifying: false, ...success('Email verified.') });
    return true;
  } catch (error) {
    setState({ verifying: false, ...failure(error, 'Could not verify the code.') });
    // The code may have been taken although its answer got lost, and then no code helps any more.
    getProfileStatusBundle(true).catch(() => {});
    return false;
  }
}
