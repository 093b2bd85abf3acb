import { getProfileStatusBundle, invalidateProfileStatusBundle } from '../services/api/statusBundle';
import type { JsonRecord } from '../services/jsonRecord';
import { logoutOnServer } from '../services/session/serverLogout';
import type { AuthSession } from '../services/session/session';
import { getSessionRaw } from '../services/session/sessionStore';
import { isSignInUnheard, loginUser, loginUsername } from '../services/session/signInCalls';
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

/**
 * The proof works once. Where only the answer was lost, the next try is refused, and the phone may have made that one by
 * itself: whether the new password holds, a sign-in tells.
 */
async function orLetsIn(reset: Promise<unknown>, signIn: () => Promise<AuthSession>): Promise<void> {
  try {
    await reset;
  } catch (error) {
    const session = await signIn().catch((refusal: unknown) => {
      throw isSignInUnheard(refusal) ? refusal : error;
    });
    await logoutOnServer(session, null);
  }
}

export const resetPassword = (reset: ResetByCode): Promise<void> =>
  orLetsIn(sendReset(reset), () => loginUser(reset.email, reset.newPassword));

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

export const resetRecoveredPassword = ({ username, recoveryToken, newPassword }: ResetBySelfie): Promise<void> =>
  orLetsIn(
    postForAccess(
      '/auth/username/recovery-reset',
      { username, recovery_token: recoveryToken, new_password: newPassword },
      REFUSED,
    ),
    () => loginUsername(username, newPassword),
  );
