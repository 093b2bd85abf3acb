import { showAlert } from '../../device/alert';
import type { SelfiePrecheckResult } from '../../services/api/verificationApi';
import type { UserProfile } from '../../services/profileRecords';
import { SessionInvalidatedError } from '../../services/session/accountErrors';
import { requestSignOut } from '../../services/session/accountHandlers';
import { sessionAccountKey, toAccountKey } from '../../services/session/authScope';
import { moveMemberEntries } from '../../services/session/memberStorage';
import { moveSeenMarks, shareSeenMarks } from '../../services/session/seenMarks';
import { type AuthSession, emailAddressOf } from '../../services/session/session';
import { onAccountRenamed } from '../../services/session/tokenRefresh';
import { saveUserProfile } from '../../services/userProfileStore';
import {
  captureProfileScope,
  changeSession,
  commitProfile,
  isProfileScopeCurrent,
  profileToChange,
  putProfile,
} from '../ownProfile/profileCommit';
import { onRefreshProfile } from '../ownProfile/profileRefresh';
import { sanitizeStoredPhotoUrls } from '../ownProfile/profileRules';
import { getShell, setShell, shellAccountKey, showProfile } from '../shellState';
import { moveMemberData } from './memberData';

/**
 * Takes over a new, still unverified address. An account that is known by its address moves to a new account key, and
 * everything that this phone keeps for the member moves with it.
 */
export async function onEmailChanged(
  newEmail: string,
  { keepAccountVerified = false }: { keepAccountVerified?: boolean } = {},
): Promise<void> {
  const { session } = getShell();
  if (!session) return;
  const oldKey = shellAccountKey();
  const hasUsername = session.authMethod === 'username' || oldKey.startsWith('username:');
  const newKey = hasUsername ? oldKey : toAccountKey(newEmail);
  const scope = captureProfileScope();
  await shareSeenMarks(oldKey, newKey).catch(() => {});
  const changed = isProfileScopeCurrent(scope) && (await changeSession({ email: newEmail, accountKey: newKey }));
  if (!changed) return;

  // No wait before the profile has its new key, too: a write in between would go to the old one.
  const { emailGateOpen } = getShell();
  const base = profileToChange();
  const isAccountVerified = keepAccountVerified ? base.accountVerified || emailGateOpen : base.phoneVerified;
  showProfile({
    ...base,
    email: newEmail,
    accountKey: newKey,
    emailVerified: false,
    accountVerified: Boolean(isAccountVerified),
  });
  setShell({ emailGateOpen: keepAccountVerified });
  await moveMember(session, changed);
}

async function moveMember(before: AuthSession, now: AuthSession): Promise<void> {
  const [oldKey, newKey] = [sessionAccountKey(before), sessionAccountKey(now)];
  await saveUserProfile(newKey, profileToChange()).finally(() => moveMemberData(oldKey, now));
  if (newKey !== oldKey) return;
  await moveMemberEntries(before.email, now.email).catch(() => {});
  const follow = emailAddressOf(before) ? moveSeenMarks : shareSeenMarks;
  await follow(before.email, now.email).catch(() => {});
}

/** What the member goes on to change would otherwise be taken for another account's. */
async function takeNewAddress(before: AuthSession, now: AuthSession): Promise<void> {
  const { session, signingOut } = getShell();
  if (signingOut) return;
  // During a start nothing shows yet.
  if (!session) return moveMemberData(sessionAccountKey(before), now);
  setShell({ session: now });
  showProfile({ ...profileToChange(), email: now.email, accountKey: sessionAccountKey(now) });
  await moveMember(before, now);
}

export const followNewAddresses = (): (() => void) =>
  onAccountRenamed((before, now) => {
    takeNewAddress(before, now).catch((error: unknown) => console.warn('[auth] the new address was not stored', error));
  });

export type VerifiedBy = 'email' | 'phone' | 'face';

export async function markAccountVerified(method: VerifiedBy = 'email'): Promise<void> {
  const scope = captureProfileScope();
  const { session, signingOut } = getShell();
  if (signingOut) return;
  setShell({ emailGateOpen: true });
  if (!scope) return;
  const base = profileToChange();
  const profile: UserProfile = {
    ...base,
    email: session?.email || base.email,
    emailVerified: method === 'email' || base.emailVerified,
    phoneVerified: method === 'phone' || base.phoneVerified,
    accountVerified: true,
    photos: sanitizeStoredPhotoUrls(base.photos),
  };
  await putProfile(profile, scope).catch(() => {});
}

/** The account is verified: the member goes on at once, and the service's view of it follows. */
export async function completeEmailVerification(method: VerifiedBy = 'email'): Promise<void> {
  setShell({ faceFallbackChosen: false });
  await markAccountVerified(method);
  await hearOfOpenedGate();
}

async function hearOfOpenedGate(): Promise<void> {
  try {
    await onRefreshProfile({ forceStatusBundle: true });
  } catch (error) {
    if (!(error instanceof SessionInvalidatedError)) {
      console.warn('[auth] verified email profile refresh failed, keeping onboarding state:', error);
      return;
    }
    console.warn('[auth] verified email session invalidated during refresh:', error);
    showAlert({
      title: 'Log in again',
      message: 'We verified your email, but your session needs to be refreshed. Please log in again.',
    });
    // A session that lapsed leaves everything on the phone.
    if (getShell().signedIn) await requestSignOut();
  }
}

/**
 * The service took the selfie that the member chose in place of the email code: the member goes on. Whether it also
 * vouches for the account is its own word: without that nothing is kept as verified, and a later start may ask again.
 */
export async function onFaceFallbackAccepted(selfieUrl: string, result: SelfiePrecheckResult): Promise<void> {
  const scope = captureProfileScope();
  if (!scope) return;
  const base = profileToChange();
  const isPrechecked = result.profileVerificationPrechecked || base.profileVerificationPrechecked;
  const needsVerification = base.requiresProfileVerification || getShell().session?.requiresProfileVerification;
  const changed: UserProfile = {
    ...base,
    accountVerified: result.accountFaceVerified || base.accountVerified,
    profileVerificationPrechecked: isPrechecked,
    preOnboardingSelfieUrl: (needsVerification && selfieUrl) || base.preOnboardingSelfieUrl,
  };
  await commitProfile(changed, {}, scope);
  await changeSession({
    profileVerificationPrechecked: isPrechecked,
    ...(result.accountFaceVerified && { requiresEmailVerification: false, accountFaceVerified: true }),
  });
  if (!isProfileScopeCurrent(scope)) return;
  if (result.accountFaceVerified) return completeEmailVerification('face');
  setShell({ emailGateOpen: true, faceFallbackChosen: false });
  await hearOfOpenedGate();
}
