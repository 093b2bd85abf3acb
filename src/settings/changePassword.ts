import { PASSWORD_MIN_LENGTH } from '../auth/credentialRules';
import { getRawDetail } from '../services/requests/apiErrors';
import { isDisconnected } from '../services/requests/askWhatHolds';
import { authFetch } from '../services/requests/requestRoad';
import { getOrCreateDeviceId } from '../services/session/deviceId';
import { getSession } from '../services/session/sessionStore';
import { sendNewPassword } from '../services/session/tokenReissue';

/** The three passwords as they were typed. */
export interface PasswordChange {
  current: string;
  next: string;
  confirmation: string;
}

export const canChangePassword = ({ current, next, confirmation }: PasswordChange): boolean =>
  current !== '' && next.length >= PASSWORD_MIN_LENGTH && next === confirmation;

/** What the service would refuse for certain; the rest is its own decision. */
export function newPasswordProblem(password: string): string | null {
  if (!/[A-Z]/.test(password)) return 'Password must contain at least one uppercase letter.';
  return /[0-9]/.test(password) ? null : 'Password must contain at least one digit.';
}

type PasswordChangeOutcome =
  | { kind: 'changed' }
  /** The account has none yet: it signs in with another service. */
  | { kind: 'noPassword' }
  | { kind: 'refused'; message: string };

const NO_PASSWORD_YET = ['social login', 'forgot password'];

/** Rejects when no answer came: the change may have been made. */
export async function changePassword({ current, next }: PasswordChange): Promise<PasswordChangeOutcome> {
  const session = await getSession().catch(() => null);
  const deviceId = session?.deviceId || (await getOrCreateDeviceId().catch(() => ''));
  const body = { current_password: current, new_password: next, device_id: deviceId || undefined };
  // It is sent all the same: some phones don't know of their network.
  const isOffline = await isDisconnected();
  const response = await sendNewPassword(next, () =>
    authFetch('/account/change-password', { method: 'POST', body: JSON.stringify(body) }),
  ).catch((error: unknown) => {
    if (!isOffline) throw error;
    return null;
  });
  // As far as the phone knows, nothing has left it.
  if (!response) return { kind: 'refused', message: 'Could not reach the server. Please try again.' };
  if (response.ok) return { kind: 'changed' };
  const message = (await getRawDetail(response)) || 'Failed to change password.';
  return NO_PASSWORD_YET.some((words) => message.toLowerCase().includes(words))
    ? { kind: 'noPassword' }
    : { kind: 'refused', message };
}
