/*
 * Connects what the service layer reports about the account to the shell. The exported functions
 * each start one kind of following and return the function that ends it. Reissued tokens and
 * status bundles are checked against the member now in the shell before anything is written,
 * because their news can arrive after a sign-out or a change of account.
 */
import { type ProfileStatusBundle, subscribeProfileStatusBundle } from '../../services/api/statusBundle';
import {
  setAccountLockHandler,
  setAccountStatusRecheckHandler,
  setSessionInvalidationHandler,
} from '../../services/session/accountHandlers';
import { type AuthSessionScope, isAuthSessionScopeCurrent, sessionAccountKey } from '../../services/session/authScope';
import { getSessionRaw } from '../../services/session/sessionStore';
import { subscribeSessionTokensReissued } from '../../services/session/tokenReissue';
import { recheckAccountStatus, showAccountLock } from '../account/accountStatusCheck';
import { signOut } from '../account/signOut';
import { reregisterPushTokenAfterReissue } from '../notifications/pushSetup';
import { captureProfileScope, isProfileScopeCurrent, putProfile } from '../ownProfile/profileCommit';
import { updateIdentityRepairFields } from '../ownProfile/profileRefresh';
import { mergeProfileStatusBundleState } from '../ownProfile/profileRules';
import { getShell, setShell } from '../shellState';
import { restoreMatchPreferences } from './storedPreferences';

/** Takes the service's verdicts on the account, whichever call meets them. */
export function followAccountVerdicts(): () => void {
  setSessionInvalidationHandler((isAccountGone) => {
    // During a sign-out nothing is started, so a call refused meanwhile can't set off a second
    // one.
    if (!getShell().signingOut) return signOut({ skipServerLogout: isAccountGone });
  });
  setAccountLockHandler(showAccountLock);
  setAccountStatusRecheckHandler(() => recheckAccountStatus({ force: true }));
  return () => {
    setSessionInvalidationHandler(null);
    setAccountLockHandler(null);
    setAccountStatusRecheckHandler(null);
  };
}

async function takeReissuedTokens(): Promise<void> {
  // Taken before the read below, so that the check after it notices a change of member.
  const scope = captureProfileScope();
  // Not awaited: the session read doesn't wait for the push registration.
  void reregisterPushTokenAfterReissue(getShell().session?.email ?? null);
  const session = await getSessionRaw().catch(() => null);
  // The stored session may already be another member's, so its own account key has to match as
  // well.
  const isOwn = isProfileScopeCurrent(scope) && sessionAccountKey(session) === scope.accountKey;
  if (isOwn) setShell({ session });
}

export const followReissuedTokens = (): (() => void) => subscribeSessionTokensReissued(() => void takeReissuedTokens());

function takeStatusBundle(bundle: ProfileStatusBundle, { accountKey, generation }: AuthSessionScope): void {
  const scope = captureProfileScope();
  // The same account can sign in twice under one key, so the generation is checked along with it.
  if (scope?.accountKey !== accountKey || !isAuthSessionScopeCurrent({ accountKey, generation })) return;
  const { latestProfile } = getShell();
  if (latestProfile) {
    const merged = mergeProfileStatusBundleState(latestProfile, bundle);
    // Comes before the comparison, so that whatever it changes in the merged profile counts as a
    // change.
    updateIdentityRepairFields(merged, bundle.profile);
    // Most bundles bring nothing new, and each new profile draws the screens again.
    if (JSON.stringify(merged) !== JSON.stringify(latestProfile)) putProfile(merged, scope).catch(() => {});
  }
  // Needs no profile in the shell. A reset that comes again with later bundles is applied once,
  // since its stamp is remembered for each account.
  const { discovery_preferences_reset_at: resetAt } = bundle;
  if (resetAt) void restoreMatchPreferences(resetAt, accountKey);
}

/** Lays what each call learns of the account over the profile. */
export const followStatusBundles = (): (() => void) => subscribeProfileStatusBundle(takeStatusBundle);
