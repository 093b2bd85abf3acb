import { isJsonRecord } from '../services/jsonRecord';
import { fetchApiAttempt } from '../services/requests/apiAttempt';
import { getErrorMessage } from '../services/requests/errorText';
import { written } from '../services/requests/replyShapes';
import { getOrCreateDeviceId } from '../services/session/deviceId';
import { type AuthSession, buildAuthSession } from '../services/session/session';
import { sanitizeAuthErrorMessage } from '../services/session/signInCalls';
import { ACCESS_TIMEOUT_MS } from './accessRequest';
import { askGoogleIdentity, readErrorCode } from './googleProvider';

type SocialProvider = 'google' | 'apple';

/** What a provider says of the member. */
export interface SocialSignInResult {
  provider: SocialProvider;
  idToken: string;
  email?: string | undefined;
  fullName?: string | undefined;
}

export interface SocialSignInOptions {
  acceptedTerms?: boolean;
  referralCode?: string | undefined;
}

/** The member changed their mind: nothing is shown for it. */
export class SocialAuthCancelledError extends Error {
  override readonly name = 'SocialAuthCancelledError';

  constructor(provider: SocialProvider) {
    super(`${provider === 'google' ? 'Google' : 'Apple'} sign-in was cancelled.`);
  }
}

export const isSocialAuthCancelledError = (error: unknown): boolean =>
  error instanceof Error && error.name === 'SocialAuthCancelledError';

export const isAppleSignInAvailable = async (): Promise<boolean> => false;

export async function appleSignIn(): Promise<SocialSignInResult> {
  throw new Error('Sign in with Apple is only available on iOS.');
}

export async function googleSignIn(): Promise<SocialSignInResult> {
  const identity = await askGoogleIdentity();
  if (!identity) throw new SocialAuthCancelledError('google');
  return { provider: 'google', ...identity };
}

const REFUSED = "We couldn't complete social sign-in right now. Please try again.";
const UNREACHABLE = "We couldn't complete social sign-in right now. Check your connection and try again.";
const NO_EMAIL = "We couldn't finish sign-in because your account email could not be confirmed. Please try again.";

/**
 * Signs in at the service with the provider's word. The name that the service knows the member by takes the place of
 * the provider's in the result. Every failure has a text that can be shown.
 */
export async function exchangeSocialToken(
  result: SocialSignInResult,
  { acceptedTerms = false, referralCode }: SocialSignInOptions = {},
): Promise<AuthSession> {
  const { provider, idToken, email, fullName } = result;
  const deviceId = await getOrCreateDeviceId();
  const request = {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      provider,
      id_token: idToken,
      device_id: deviceId,
      device_platform: 'android',
      accepted_terms: acceptedTerms,
      referral_code: referralCode?.trim() || undefined,
      email: email || undefined,
      full_name: fullName || undefined,
    }),
  };
  const response = await fetchApiAttempt('/auth/social', request, null, ACCESS_TIMEOUT_MS).catch((error: unknown) => {
    throw toTransportError(error, provider);
  });
  const body: unknown = await response.json().catch(() => null);
  const reply = isJsonRecord(body) ? body : {};
  if (!response.ok) {
    throw new Error(sanitizeAuthErrorMessage(typeof reply.detail === 'string' ? reply.detail : '', REFUSED));
  }

  const session = buildAuthSession(
    {
      // Only these: a social reply says nothing of a recovery setup or a face check.
      email: textOr(reply.email, email),
      username: reply.username,
      account_key: reply.account_key,
      auth_method: textOr(reply.auth_method, 'social'),
      requires_email_verification: reply.requires_email_verification,
      requires_profile_verification: reply.requires_profile_verification,
      profile_verification_prechecked: reply.profile_verification_prechecked,
      access_token: reply.access_token,
      refresh_token: reply.refresh_token,
    },
    deviceId,
    '',
  );
  if (!textOr(reply.email, email)) throw new Error(NO_EMAIL);
  // Without both tokens the member would seem signed in and be signed out by the first call.
  if (!session.accessToken.trim() || !session.refreshToken.trim()) throw new Error(REFUSED);
  result.fullName = textOr(written(reply.display_name), fullName)?.trim();
  return session;
}

const textOr = (value: unknown, other: string | undefined): string | undefined =>
  typeof value === 'string' && value.trim() ? value : other?.trim();

const CANCELLED_TEXTS = ['google sign-in cancelled or failed.', 'apple sign-in cancelled or failed.'];
const VAGUE_TEXTS = ['', 'load failed', 'failed to fetch', 'network request failed', 'social sign-in failed'];

function toTransportError(error: unknown, provider: SocialProvider): Error {
  const message = getErrorMessage(error);
  const words = message.trim().toLowerCase();
  const isCancelled =
    ['err_request_canceled', 'sign_in_cancelled'].includes(readErrorCode(error)) ||
    /cancell?ed the authorization attempt/.test(words) ||
    CANCELLED_TEXTS.includes(words);
  if (isCancelled) return new SocialAuthCancelledError(provider);
  return new Error(VAGUE_TEXTS.includes(words) ? UNREACHABLE : message);
}
