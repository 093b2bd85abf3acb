import { showAlert } from '../../device/alert';
import { clearFeedCardCache } from '../../discovery/feedStore';
import {
  mergeServerProfileVisibility,
  type ProfileVisibilityFlag,
  profileVisibilityApiFlag,
} from '../../profile/answerVisibility';
import type { ProfileAccountScope } from '../../services/authScope';
import { getErrorMessage } from '../../services/errorText';
import { inTurn } from '../../services/inTurn';
import {
  type MyProfilePayload,
  updateDatingPreferences,
  updateProfileVisibility,
  upsertProfile,
} from '../../services/profileApi';
import type { UserProfile } from '../../services/profileRecords';
import { getShell, setShell } from '../shellState';
import {
  captureProfileScope,
  commitProfile,
  isProfileScopeCurrent,
  isProfileScopeStillCurrent,
  type ProfileSaveOptions,
  profileToChange,
} from './profileCommit';
import { buildProfileUpsertPayload, preserveRequiredProfileAnswers } from './profilePayload';
import { onRefreshProfile } from './profileRefresh';
import { hasNonEmptyProfileValue } from './profileRules';
import {
  askAboutProfile,
  beginProfileWrite,
  commitAnswer,
  commitRefusal,
  endProfileWrite,
  inProfileTurn,
  type ProfileWrite,
} from './profileWrites';
import { mergeServerFacts } from './serverProfileMerge';

/** `ask` gives the profile that was sent with the service's answer folded in. */
async function sendWrite(
  write: ProfileWrite,
  ask: (profile: UserProfile) => Promise<UserProfile>,
  options?: ProfileSaveOptions,
): Promise<boolean> {
  const { scope } = write;
  write.isWaiting = false;
  if (!(await isProfileScopeStillCurrent(scope))) return false;
  try {
    const asked = askAboutProfile(write);
    const answered = await ask(asked.profile);
    if (!(await isProfileScopeStillCurrent(scope))) return false;
    return await commitAnswer(asked, answered, scope, options);
  } catch (error) {
    if (!(await isProfileScopeStillCurrent(scope))) return false;
    await commitRefusal(write, options).catch(() => {});
    throw error;
  }
}

function foldSaveReply(sent: UserProfile, reply: MyProfilePayload): UserProfile {
  const { name, name_change_available_at: nameChange } = reply;
  const merged = {
    ...mergeServerFacts(sent, reply),
    name: name ?? sent.name,
    nameChangeAvailableAt: hasNonEmptyProfileValue(nameChange) ? nameChange : null,
  };
  return mergeServerProfileVisibility(merged, reply);
}

/**
 * Shows and stores a change at once, then sends the whole profile. False when the account went meanwhile. Rejects, with
 * the change taken back, when the service refuses it; the message can be shown.
 */
export async function onSaveProfile(
  changes: Partial<UserProfile>,
  options?: ProfileSaveOptions,
  scope: ProfileAccountScope | null = captureProfileScope(),
): Promise<boolean> {
  if (!scope || !(await isProfileScopeStillCurrent(scope))) return false;
  const email = getShell().session?.email;
  if (!email) return false;

  const { accountKey: accountScope } = scope;
  const base = profileToChange();
  const kept = preserveRequiredProfileAnswers(base, changes);
  const write = beginProfileWrite({ scope, base, changes: kept, isWaiting: true });
  const stored = commitProfile({ ...base, ...kept, email }, options, scope);
  const sent = inProfileTurn(scope, async () => {
    if (!(await stored)) return false;
    const save = async (profile: UserProfile) =>
      foldSaveReply(profile, await upsertProfile(buildProfileUpsertPayload(profile), { accountScope }));
    return sendWrite(write, save, options).catch((error: unknown) => {
      onRefreshProfile({ accountScope: scope }).catch(() => {});
      console.warn('[profile] sync failed:', getErrorMessage(error));
      throw error;
    });
  });
  // A change that can't be stored is told at once, however long its turn takes.
  return Promise.all([sent, stored])
    .then(([landed]) => landed)
    .finally(() => endProfileWrite(write));
}

/** False when the service didn't take the change, which then went back. */
export async function onSaveVisibility(flag: ProfileVisibilityFlag, value: boolean): Promise<boolean> {
  const scope = captureProfileScope();
  if (!scope || !(await isProfileScopeStillCurrent(scope)) || !getShell().latestProfile) return false;
  const base = profileToChange();
  const write = beginProfileWrite({ scope, base, changes: { [flag]: value } });
  const stored = commitProfile({ ...base, [flag]: value }, {}, scope);
  try {
    const save = async (profile: UserProfile) => {
      await stored;
      const flags = { [profileVisibilityApiFlag(flag)]: value };
      const reply = await updateProfileVisibility(flags, { accountScope: scope.accountKey });
      return mergeServerProfileVisibility(profile, reply);
    };
    // Of an answer that is hidden and shown again, the service must hear in this order.
    return await inTurn(`visibility ${scope.authGeneration}`, () => sendWrite(write, save));
  } catch (error) {
    console.warn('[profile] visibility update failed:', getErrorMessage(error));
    return false;
  } finally {
    endProfileWrite(write);
  }
}

let datingPrefsSave = { isRunning: false };

/** At sign-out: what still runs for the old account no longer keeps the next one from saving. */
export function resetDatingPrefsSave(): void {
  datingPrefsSave = { isRunning: false };
  setShell({ datingPrefsSaving: false });
}

const PREFS_NOT_SAVED = "Your dating preferences weren't saved. Please try again.";

/** Saved on the service first: the feed depends on it. */
export async function onDatingPrefsChange(list: readonly string[]): Promise<void> {
  const own = datingPrefsSave;
  const scope = captureProfileScope();
  if (own.isRunning || !scope) return;
  const preferences = [...new Set(list.map((preference) => preference.trim()).filter(Boolean))];
  const stored = profileToChange().datingPrefs;
  const isSame = preferences.length === stored.length && preferences.every((entry, index) => entry === stored[index]);
  if (preferences.length === 0 || isSame || !getShell().session?.email) return;

  own.isRunning = true;
  setShell({ datingPrefsSaving: true });
  try {
    await inProfileTurn(scope, () => saveDatingPrefs(preferences, scope));
  } catch (error) {
    if (await isProfileScopeStillCurrent(scope)) {
      showAlert({ title: "Couldn't update preferences", message: getErrorMessage(error) || PREFS_NOT_SAVED });
    }
  } finally {
    own.isRunning = false;
    if (own === datingPrefsSave) setShell({ datingPrefsSaving: false });
  }
}

async function saveDatingPrefs(preferences: string[], scope: ProfileAccountScope): Promise<void> {
  if (!(await isProfileScopeStillCurrent(scope))) return;
  const accountScope = scope.accountKey;
  const saved = await updateDatingPreferences(preferences, { accountScope }).catch(async (error: unknown) => {
    // A service without this call takes them with the whole profile.
    if (getErrorMessage(error) !== 'Not Found' || !(await isProfileScopeStillCurrent(scope))) throw error;
    const { profile } = askAboutProfile();
    const payload = buildProfileUpsertPayload({ ...profile, datingPrefs: preferences });
    return (await upsertProfile(payload, { accountScope })).dating_preferences ?? preferences;
  });
  if (!(await isProfileScopeStillCurrent(scope))) return;
  await commitProfile({ ...profileToChange(), datingPrefs: saved }, {}, scope);
  if (isProfileScopeCurrent(scope)) clearFeedCardCache();
}

/** Saves what the identity repair prompt asked for. Rejects as `onSaveProfile` does. */
export async function onIdentityRepairSubmit(changes: Partial<Pick<UserProfile, 'dob' | 'heightCm'>>): Promise<void> {
  const scope = captureProfileScope();
  const isSaved = await onSaveProfile(changes, { syncToAppState: true }, scope);
  if (!isSaved || !isProfileScopeCurrent(scope)) return;
  setShell({ identityRepairFields: [] });
  onRefreshProfile({ forceStatusBundle: true, accountScope: scope }).catch(() => {});
}
