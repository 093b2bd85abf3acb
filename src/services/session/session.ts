import { type JsonRecord, parseJsonRecord } from '../jsonRecord';

/** The stored login session. */
export interface AuthSession {
  /** The account's key where it has no email address: for one to show or to write to, ask `emailAddressOf`. */
  email: string;
  username: string | null;
  accountKey: string;
  authMethod: string | null;
  requiresEmailVerification: boolean;
  requiresProfileVerification: boolean;
  profileVerificationPrechecked: boolean;
  usernameRecoverySetupCompleted: boolean;
  accountFaceVerified: boolean;
  accessToken: string;
  refreshToken: string;
  deviceId: string;
}

/** The address that the member can be written to; null for an account without one. */
export const emailAddressOf = (account: Pick<AuthSession, 'email'> | null): string | null =>
  account?.email.includes('@') ? account.email.trim() : null;

/** A text that says something, trimmed and in lower case. */
const lowerText = (value: unknown): string | null => (typeof value === 'string' && value.trim().toLowerCase()) || null;

const textOr = <Other>(value: unknown, other: Other): string | Other => (typeof value === 'string' ? value : other);

/** Makes a session of the reply to a login or sign-up; `identifier` is what the member typed. */
export function buildAuthSession(reply: JsonRecord, deviceId: string, identifier: string): AuthSession {
  const email = lowerText(reply.email);
  const username = lowerText(reply.username);
  const accountKey =
    lowerText(reply.account_key) ?? email ?? (username ? `username:${username}` : identifier.trim().toLowerCase());
  const prechecked = Boolean(reply.profile_verification_prechecked);
  const accountFaceVerified =
    Boolean(reply.account_face_verified) ||
    (reply.account_verified === true && reply.email_verified !== true && prechecked);
  return {
    email: email ?? accountKey,
    username,
    accountKey,
    authMethod: textOr(reply.auth_method, null) || (username ? 'username' : 'email'),
    requiresEmailVerification: !accountFaceVerified && Boolean(reply.requires_email_verification),
    requiresProfileVerification: Boolean(reply.requires_profile_verification),
    profileVerificationPrechecked: prechecked,
    usernameRecoverySetupCompleted: Boolean(reply.username_recovery_setup_completed),
    accountFaceVerified,
    accessToken: textOr(reply.access_token, ''),
    refreshToken: textOr(reply.refresh_token, ''),
    deviceId,
  };
}

const flagOr = (value: unknown, other: boolean): boolean => (typeof value === 'boolean' ? value : other);

/** Lays the reply to a token refresh over the session; null when it lacks a token. */
export function refreshAuthSession(session: AuthSession, reply: JsonRecord, deviceId: string): AuthSession | null {
  const accessToken = textOr(reply.access_token, '');
  const refreshToken = textOr(reply.refresh_token, '');
  if (!accessToken.trim() || !refreshToken.trim()) return null;
  const accountFaceVerified = flagOr(reply.account_face_verified, session.accountFaceVerified);
  return {
    email: lowerText(reply.email) ?? session.email,
    username: lowerText(reply.username) ?? session.username,
    accountKey: lowerText(reply.account_key) ?? session.accountKey,
    authMethod: textOr(reply.auth_method, session.authMethod),
    requiresEmailVerification:
      !accountFaceVerified && flagOr(reply.requires_email_verification, session.requiresEmailVerification),
    requiresProfileVerification: flagOr(reply.requires_profile_verification, session.requiresProfileVerification),
    profileVerificationPrechecked: flagOr(reply.profile_verification_prechecked, session.profileVerificationPrechecked),
    usernameRecoverySetupCompleted: flagOr(
      reply.username_recovery_setup_completed,
      session.usernameRecoverySetupCompleted,
    ),
    accountFaceVerified,
    accessToken,
    refreshToken,
    deviceId,
  };
}

/** Reads a stored session; null when it is damaged or can't be used. Its device id may be empty. */
export function parseStoredSession(text: string): AuthSession | null {
  const stored = parseJsonRecord(text);
  if (!stored) return null;
  const accountFaceVerified = Boolean(stored.accountFaceVerified);
  const session: AuthSession = {
    email: textOr(stored.email, ''),
    username: textOr(stored.username, null),
    accountKey: lowerText(stored.accountKey) ?? lowerText(stored.email) ?? '',
    authMethod: textOr(stored.authMethod, null),
    requiresEmailVerification: !accountFaceVerified && Boolean(stored.requiresEmailVerification),
    requiresProfileVerification: Boolean(stored.requiresProfileVerification),
    profileVerificationPrechecked: Boolean(stored.profileVerificationPrechecked),
    usernameRecoverySetupCompleted: Boolean(stored.usernameRecoverySetupCompleted),
    accountFaceVerified,
    accessToken: textOr(stored.accessToken, ''),
    refreshToken: textOr(stored.refreshToken, ''),
    deviceId: textOr(stored.deviceId, ''),
  };
  return session.accountKey && session.accessToken && session.refreshToken ? session : null;
}
