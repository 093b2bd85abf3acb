import { GOOGLE_ANDROID_CLIENT_ID, GOOGLE_WEB_CLIENT_ID } from '../config';
import { hasGoogleNativeModule, loadGoogleSignIn } from '../device/googleSignIn';
import type { GoogleAccount, GoogleSignIn } from '../device/googleSignInTypes';
import { getErrorMessage } from '../services/requests/errorText';
import { endWithin, settleWithin } from '../services/requests/settleWithin';
import { ACCESS_TIMEOUT_MS } from './accessRequest';

const hasGoogleClientConfig = (): boolean => GOOGLE_WEB_CLIENT_ID !== '' && GOOGLE_ANDROID_CLIENT_ID !== '';

export const isGoogleSignInAvailable = (): boolean => hasGoogleClientConfig() && hasGoogleNativeModule();

interface GoogleIdentity {
  idToken: string;
  email: string | undefined;
  fullName: string | undefined;
}

const FORGETTING_LIMIT_MS = 5_000;

let isConfigured = false;

async function loadConfigured(): Promise<GoogleSignIn> {
  if (!hasGoogleClientConfig()) {
    throw new Error(
      'Google Sign-In is not configured: set EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID and EXPO_PUBLIC_GOOGLE_ANDROID_CLIENT_ID.',
    );
  }
  const google = await loadGoogleSignIn();
  if (!google) {
    throw new Error(
      'Google Sign-In is not available in this app build yet. Rebuild the development client and reopen the app.',
    );
  }
  if (!isConfigured) google.configure(GOOGLE_WEB_CLIENT_ID);
  isConfigured = true;
  return google;
}

/** Null when the member closed the account chooser. Every failure has a text that can be shown. */
export async function askGoogleIdentity(): Promise<GoogleIdentity | null> {
  const google = await loadConfigured();
  try {
    await google.checkPlayServices();
    // Google would take the account of last time without asking.
    await settleWithin(google.forgetAccount(), FORGETTING_LIMIT_MS);
    const account = await google.chooseAccount();
    if (!account) return null;
    const idToken = account.idToken || (await endWithin(google.getIdToken(), ACCESS_TIMEOUT_MS));
    if (!idToken) {
      throw new Error(
        'Google Sign-In returned no ID token: EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID must hold the Google web OAuth client identifier.',
      );
    }
    return { idToken, email: account.email || undefined, fullName: toFullName(account) };
  } catch (error) {
    if (isConfigurationMismatch(error)) {
      console.warn(
        '[google-signin] Configuration mismatch for this app build. Check the Android OAuth client for package app.livoza.mobile and the signing SHA-1.',
      );
      throw new Error('Google Sign-In is not set up correctly for this app build yet. Please use email login for now.');
    }
    if (readErrorCode(error) === google.codes.cancelled.toLowerCase()) return null;
    throw toShownError(error, google);
  }
}

const toFullName = ({ name, givenName, familyName }: GoogleAccount): string | undefined =>
  name || [givenName, familyName].filter(Boolean).join(' ') || undefined;

/** The error's code in lower case; empty when it has none. */
export function readErrorCode(error: unknown): string {
  const code = typeof error === 'object' && error !== null && 'code' in error ? error.code : '';
  return String(code).trim().toLowerCase();
}

function isConfigurationMismatch(error: unknown): boolean {
  const message = getErrorMessage(error).toLowerCase();
  return (
    message.includes('developer_error') ||
    message.includes('troubleshooting') ||
    ['10', 'developer_error'].includes(readErrorCode(error))
  );
}

function toShownError(error: unknown, { codes }: GoogleSignIn): Error {
  const code = readErrorCode(error);
  if (code === codes.noPlayServices.toLowerCase()) {
    return new Error('Google Play Services are unavailable or outdated on this device.');
  }
  if (code === codes.inProgress.toLowerCase()) return new Error('Google Sign-In is already in progress.');
  return error instanceof Error ? error : new Error('Google Sign-In failed.');
}
