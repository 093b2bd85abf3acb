import { isJsonRecord, type JsonRecord } from '../jsonRecord';
import { fetchApiAttempt, RequestTimeout } from '../requests/apiAttempt';
import { ApiError, isNotTaken } from '../requests/apiErrors';
import { isRawOperationalErrorMessage } from '../requests/errorText';
import { getOrCreateDeviceId } from './deviceId';
import { type AuthSession, buildAuthSession } from './session';

const TIMEOUT_MS = 12_000;

const UNREACHABLE = 'Cannot reach Livoza right now. Check your connection and try again.';
const FALLBACK = "We couldn't complete your request right now. Please try again.";
const CHECK_INPUT = 'Please check your input and try again.';
const TOO_MANY_ATTEMPTS = 'Too many attempts. Please wait a minute and try again.';

/** The service has said nothing about a sign-in: neither that it lets the member in, nor that it doesn't. */
export const isSignInUnheard = (error: unknown): boolean => !isNotTaken(error) || error.status === 429;

interface SignupExtras {
  dob?: string;
  referralCode?: string;
}

export const loginUser = (email: string, password: string): Promise<AuthSession> =>
  signIn('/auth/login', 'email', email, password);

export const loginUsername = (username: string, password: string): Promise<AuthSession> =>
  signIn('/auth/login/username', 'username', username, password);

export const signupUser = (
  email: string,
  password: string,
  dob?: string,
  referralCode?: string,
): Promise<AuthSession> => signIn('/auth/signup', 'email', email, password, { dob, referralCode });

export const signupUsername = (
  username: string,
  password: string,
  dob?: string,
  referralCode?: string,
): Promise<AuthSession> => signIn('/auth/signup/username', 'username', username, password, { dob, referralCode });

async function signIn(
  path: string,
  field: 'email' | 'username',
  identifier: string,
  password: string,
  { dob, referralCode }: SignupExtras = {},
): Promise<AuthSession> {
  const deviceId = await getOrCreateDeviceId();
  const reply = await postJson(path, {
    [field]: identifier.trim().toLowerCase(),
    password,
    device_id: deviceId,
    device_platform: 'android',
    ...(dob?.trim() && { dob }),
    ...(referralCode?.trim() && { referral_code: referralCode.trim() }),
  });
  const session = isJsonRecord(reply) ? buildAuthSession(reply, deviceId, identifier) : null;
  // Without both tokens the member would seem signed in and be signed out by the first call.
  if (!session?.accessToken.trim() || !session.refreshToken.trim()) throw new Error(FALLBACK);
  return session;
}

/** A call without a token and without repeats. Every failure carries a text that can be shown. */
export async function postJson(path: string, body: JsonRecord): Promise<unknown> {
  const request = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) };
  const response = await fetchApiAttempt(path, request, null, TIMEOUT_MS).catch((error: unknown) => {
    throw error instanceof RequestTimeout ? error : new Error(UNREACHABLE);
  });
  if (response.ok) {
    return response.json().catch(() => {
      throw new Error(FALLBACK);
    });
  }
  throw new ApiError(await readErrorMessage(response), response.status);
}

export function sanitizeAuthErrorMessage(message: string, fallback = FALLBACK): string {
  const text = message.trim();
  return text && !isRawOperationalErrorMessage(text) ? text : fallback;
}

export async function readErrorMessage(response: Response): Promise<string> {
  const { status } = response;
  const body: unknown = await response.json().catch(() => null);
  const detail = isJsonRecord(body) ? body.detail : null;
  if (typeof detail === 'string') {
    const limited = status === 429 && detail.trim().toLowerCase() === 'rate limit exceeded';
    if (!limited) return sanitizeAuthErrorMessage(detail);
  }
  if (Array.isArray(detail) && detail.length > 0) return validationMessage(detail[0]);
  if (status === 422) return CHECK_INPUT;
  if (status === 429) return TOO_MANY_ATTEMPTS;
  return status >= 500 ? FALLBACK : `We couldn't complete your request (${status}). Please try again.`;
}

function validationMessage(entry: unknown): string {
  const { loc, msg } = isJsonRecord(entry) ? entry : {};
  const field = Array.isArray(loc) ? loc.at(-1) : null;
  if (field === 'email') return 'Please enter a valid email address.';
  if (field === 'password') return 'Please enter your password.';
  return sanitizeAuthErrorMessage(typeof msg === 'string' && msg ? msg : 'Invalid input', CHECK_INPUT);
}
