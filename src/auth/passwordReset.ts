import { getProfileStatusBundle, invalidateProfileStatusBundle } from '../services/api/statusBundle';
import type { JsonRecord } from '../services/jsonRecord';
import { getSessionRaw } from '../services/session/sessionStore';
import { sendNewPassword } from '../services/session/tokenReissue';
import { ACCESS_TIMEOUT_MS, askForAccess } from './accessRequest';

const postForAccess = (path: string, body: JsonRecord, refusal: string): Promise<Response> =>
  askForAccess(
    path,
    {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
      timeoutMs: ACCESS_TIMEOUT_MS,
    },
    refusal,
  );

export async function sendResetCode(email: string): Promise<void> {
  await postForAccess('/auth/forgot-password', { email }, 'Failed to send reset code');
}

export async function verifyResetCode(email: string, code: string): Promise<void> {
  await postForAccess('/auth/verify-reset-code', { email, code }, 'Code verification failed');
}

const REFUSED = 'Reset failed';

interface ResetByCode {
  email: string;
  code: string;
  newPassword: string;
}

const sendReset = ({ email, code, newPassword }: ResetByCode, deviceId?: string): Promise<Response> =>
  postForAccess(
    '/auth/reset-password',
    { email, code, new_password: newPassword, device_id: deviceId || undefined },
    REFUSED,
  );

export async function resetPassword(reset: ResetByCode): Promise<void> {
  await sendReset(reset);
}

/** The member stays signed in. */
export async function addPassword(reset: ResetByCode): Promise<void> {
  const session = await getSessionRaw().catch(() => null);
  if (!session) return resetPassword(reset);
  await sendNewPassword(reset.newPassword, () => sendReset(reset, session.deviceId));
  // The settings still offer to add one.
  invalidateProfileStatusBundle();
  getProfileStatusBundle(true).catch(() => {});
}

interface ResetBySelfie {
  username: string;
  recoveryToken: string;
  newPassword: string;
}

export async function resetRecoveredPassword({ username, recoveryToken, newPassword }: ResetBySelfie): Promise<void> {
  const body = { username, recovery_token: recoveryToken, new_password: newPassword };
  await postForAccess('/auth/username/recovery-reset', body, REFUSED);
}
