/*
 * Keeps, for each account, a stored sign that the member was past every gate, together with the
 * last status bundle, so that a later start can open without asking the service. While the app
 * runs, changes of the shell and new bundles write or clear the entry. At a start,
 * resolveSavedDataEntry reads it beside the stored profile and checks the gates again from the
 * records, so the entry alone doesn't let anyone in. Failed writes are ignored.
 */
import { keyValueStore } from '../../device/keyValueStore';
import {
  getProfileStatusBundleSnapshot,
  type ProfileStatusBundle,
  profileStatusBundle,
  subscribeAmendedStatusBundle,
  subscribeProfileStatusBundle,
} from '../../services/api/statusBundle';
import { parseJsonRecord } from '../../services/jsonRecord';
import type { UserProfile } from '../../services/profileRecords';
import { type AuthSessionScope, sessionAccountKey, toAccountKey } from '../../services/session/authScope';
import type { AuthSession } from '../../services/session/session';
import { getUserProfile } from '../../services/userProfileStore';
import { isFullyIn } from '../account/gates';
import { resolveEmailVerifiedState } from '../ownProfile/profileRules';
import { getShell, type ShellState, shellAccountKey, shellState } from '../shellState';

/** Tells that the member was past every gate, so that the app may open from what the phone holds. */
interface SavedDataEntry {
  /**
   * Stored inside the entry as well as in its key, so that loading can compare the two.
   */
  ownerKey: string;
  statusBundle: ProfileStatusBundle;
}

const KEY_PREFIX = 'livoza_saved_data_entry_v1_';

const keyOf = (ownerKey: string): string => `${KEY_PREFIX}${encodeURIComponent(ownerKey)}`;

export async function saveSavedDataEntry(accountKey: string, statusBundle: ProfileStatusBundle): Promise<void> {
  const ownerKey = toAccountKey(accountKey);
  if (!ownerKey) return;
  const entry: SavedDataEntry = { ownerKey, statusBundle };
  await keyValueStore.setItem(keyOf(ownerKey), JSON.stringify(entry));
}

/** Null for an entry that is missing, damaged or another account's. */
export async function loadSavedDataEntry(accountKey: string): Promise<SavedDataEntry | null> {
  const ownerKey = toAccountKey(accountKey);
  const text = ownerKey ? await keyValueStore.getItem(keyOf(ownerKey)).catch(() => null) : null;
  const stored = text ? parseJsonRecord(text) : null;
  // An entry counts only if it names the same owner and its bundle passes profileStatusBundle;
  // otherwise the result is null, as it is for a failed read.
  const statusBundle = stored?.ownerKey === ownerKey && profileStatusBundle(stored.statusBundle);
  return statusBundle ? { ownerKey, statusBundle } : null;
}

export async function clearSavedDataEntry(accountKey: string | null | undefined): Promise<void> {
  const ownerKey = toAccountKey(accountKey);
  if (ownerKey) await keyValueStore.removeItem(keyOf(ownerKey));
}

/** Whether the stored records show a member who is past every gate. What the session says goes first. */
export function canEnterFromSavedData(profile: UserProfile, session: AuthSession): boolean {
  // Either source is enough, so a face check known to the session counts even if the stored
  // profile is behind.
  const isAccountVerified = session.accountFaceVerified || profile.accountVerified;
  if (!profile.hasCompletedOnboarding) return false;
  if (!resolveEmailVerifiedState({ ...profile, accountVerified: isAccountVerified })) return false;

  const { requiresProfileVerification: needsVerification } = session;
  // Recovery setup is asked of username accounts and of those that need verification. A username
  // member who needs no verification must have finished the setup but needs no selfie; an email
  // member who needs none passes both conditions.
  const needsRecovery = needsVerification || (session.authMethod ?? profile.authMethod) === 'username';
  // One of three is enough: the session's precheck, a selfie taken before onboarding, or the
  // badge. A call for a new selfie cancels the badge alone.
  const isSelfieDone =
    session.profileVerificationPrechecked ||
    Boolean(profile.preOnboardingSelfieUrl) ||
    (profile.isVerified === true && !profile.needsNewSelfie);
  return (!needsRecovery || session.usernameRecoverySetupCompleted) && (!needsVerification || isSelfieDone);
}

export interface SavedStart {
  profile: UserProfile;
  statusBundle: ProfileStatusBundle;
}

/** What the app can open from without the service; null when the service must be asked first. */
export async function resolveSavedDataEntry(session: AuthSession): Promise<SavedStart | null> {
  const accountKey = sessionAccountKey(session);
  // Neither read rejects, so a broken store leads to asking the service and not to a failed start.
  const [profile, entry] = await Promise.all([
    getUserProfile(accountKey).catch(() => null),
    loadSavedDataEntry(accountKey),
  ]);
  return profile && entry && canEnterFromSavedData(profile, session)
    ? { profile, statusBundle: entry.statusBundle }
    : null;
}

const ignore = () => {};

/**
 * Acts when the member changes, when booting ends, or when the member passes or loses a gate.
 * Other changes of the shell write nothing.
 */
function follow(state: ShellState, before: ShellState): void {
  const accountKey = shellAccountKey(state);
  // While signing out or signed out the entry is left alone here.
  if (state.booting || state.signingOut || !state.signedIn || !accountKey) return;
  const isIn = isFullyIn(state);
  const isSameMember = before.signedIn && !before.booting && shellAccountKey(before) === accountKey;
  if (isSameMember && isFullyIn(before) === isIn) return;
  // There may be no bundle yet when the last gate opens. Nothing is saved then, and keepBundle
  // stores the first one that arrives.
  const statusBundle = getProfileStatusBundleSnapshot();
  if (!isIn) clearSavedDataEntry(accountKey).catch(ignore);
  else if (statusBundle) saveSavedDataEntry(accountKey, statusBundle).catch(ignore);
  // The address that named the account has changed.
  if (before.signedIn && shellAccountKey(before) !== accountKey) {
    clearSavedDataEntry(shellAccountKey(before)).catch(ignore);
  }
}

function keepBundle(statusBundle: ProfileStatusBundle, { accountKey }: AuthSessionScope): void {
  const shell = getShell();
  // The bundle belongs to the account it was asked for. If another member is in by the time it
  // arrives, it is dropped, so one account's status is not stored on the strength of another's
  // gates.
  if (!shell.booting && isFullyIn(shell) && shellAccountKey(shell) === accountKey) {
    saveSavedDataEntry(accountKey, statusBundle).catch(ignore);
  }
}

/** Keeps the entry in step with the member's gates and with the service's word, until the returned function is called. */
export function keepSavedDataEntry(): () => void {
  // Amended bundles are followed too, so that a change the member made is kept even if no full
  // status is read after it.
  const stops = [
    shellState.subscribe(follow),
    subscribeProfileStatusBundle(keepBundle),
    subscribeAmendedStatusBundle(keepBundle),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
