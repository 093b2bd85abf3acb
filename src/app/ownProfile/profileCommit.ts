import type { UserProfile } from '../../services/profileRecords';
import {
  isProfileAccountScopeCurrent,
  type ProfileAccountScope,
  sessionAccountKey,
} from '../../services/session/authScope';
import type { AuthSession } from '../../services/session/session';
import { getSessionRaw, updateStoredSession } from '../../services/session/sessionStore';
import { emptyUserProfile, saveUserProfile } from '../../services/userProfileStore';
import { getShell, setShell, shellAccountKey, showProfile } from '../shellState';
import { restoreCompletedServerProfileState, sanitizeStoredPhotoUrls } from './profileRules';

export interface ProfileSaveOptions {
  /** False: the screens keep showing the older profile, so that an editor's own input stays under the member's hands. */
  syncToAppState?: boolean;
  /** What the service can't be told now stays on the phone, and is told later. */
  keepUnheard?: boolean;
}

/** Taken when work on the profile begins; null while nobody is signed in, and from the first moment of a sign-out. */
export function captureProfileScope(): ProfileAccountScope | null {
  const { signingOut, authGeneration } = getShell();
  const accountKey = shellAccountKey();
  return accountKey && !signingOut ? { accountKey, authGeneration } : null;
}

const isCurrentFor = (scope: ProfileAccountScope | null, accountKey: string): scope is ProfileAccountScope => {
  const { signingOut, authGeneration } = getShell();
  return isProfileAccountScopeCurrent(scope, { accountKey, authGeneration, signingOut });
};

export const isProfileScopeCurrent = (scope: ProfileAccountScope | null): scope is ProfileAccountScope =>
  isCurrentFor(scope, shellAccountKey());

/** Asks the stored session as well, which may have changed hands before the shell hears of it. */
export async function isProfileScopeStillCurrent(scope: ProfileAccountScope | null): Promise<boolean> {
  if (!isProfileScopeCurrent(scope)) return false;
  const stored = await getSessionRaw().catch(() => null);
  return isCurrentFor(scope, sessionAccountKey(stored));
}

/** The newest profile, or an empty one for the signed-in account. */
export const profileToChange = (): UserProfile => getShell().latestProfile ?? emptyUserProfile(shellAccountKey());

/** Shows a profile exactly as it is given, and stores it. Rejects when it can't be stored. */
export function putProfile(profile: UserProfile, scope: ProfileAccountScope): Promise<void> {
  showProfile(profile);
  return saveUserProfile(scope.accountKey, profile);
}

/**
 * Makes a profile the newest one at once, then stores it. False, with nothing changed, when it belongs to an account
 * that is gone; also false when the account went while it was stored.
 */
export async function commitProfile(
  changed: UserProfile,
  { syncToAppState = true }: ProfileSaveOptions = {},
  scope: ProfileAccountScope | null = captureProfileScope(),
): Promise<boolean> {
  if (!isProfileScopeCurrent(scope)) return false;
  const profile = restoreCompletedServerProfileState({ ...changed, photos: sanitizeStoredPhotoUrls(changed.photos) });
  showProfile(profile, { shown: syncToAppState });
  if (syncToAppState && (profile.accountVerified || profile.emailVerified)) {
    setShell({ emailGateOpen: Boolean(profile.accountVerified ?? profile.emailVerified) });
  }
  await saveUserProfile(scope.accountKey, profile);
  return isProfileScopeCurrent(scope);
}

/**
 * Changes the stored session, whose tokens may be newer than the shell's copy, and takes the result over. Null when the
 * member signed out meanwhile.
 */
export async function changeSession(change: Partial<AuthSession>): Promise<AuthSession | null> {
  const scope = captureProfileScope();
  const session = scope && (await updateStoredSession(scope.accountKey, change));
  if (!session || !isProfileScopeCurrent(scope)) return null;
  setShell({ session });
  return session;
}
