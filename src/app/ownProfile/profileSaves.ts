import { mergeServerProfileVisibility, type ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { showAlert } from '../../device/alert';
import { clearFeedCardCache } from '../../people/feedStore';
import { withNewDeck } from '../../people/withNewDeck';
import { updateDatingPreferences, updateProfileGender } from '../../services/api/profileApi';
import type { MyProfilePayload } from '../../services/api/profileReplies';
import { PROFILE_ANSWERS } from '../../services/profileAnswers';
import type { UserProfile } from '../../services/profileRecords';
import { askWhatHolds } from '../../services/requests/askWhatHolds';
import { getErrorMessage } from '../../services/requests/errorText';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { getShell, setShell } from '../shellState';
import { resolveCompletedProfileRefusal } from './completedProfileRefusal';
import {
  captureProfileScope,
  changeSession,
  commitProfile,
  isProfileScopeCurrent,
  isProfileScopeStillCurrent,
  type ProfileSaveOptions,
  profileToChange,
} from './profileCommit';
import { preserveRequiredProfileAnswers } from './profilePayload';
import { hearOfOtherPhones, onRefreshProfile } from './profileRefresh';
import { asksForSelfieCheck, hasNonEmptyProfileValue, isProfileRefusal } from './profileRules';
import {
  askAboutProfile,
  beginProfileWrite,
  commitRefusal,
  commitUnheard,
  inProfileTurn,
  keepForSave,
  type ProfileStorage,
  type ProfileWrite,
  tellAboutProfile,
} from './profileWrites';
import { sendProfile } from './sendProfile';
import { mergeServerFacts } from './serverProfileMerge';
import { sendVisibility } from './visibilitySync';

function foldSaveReply(sent: UserProfile, reply: MyProfilePayload): UserProfile {
  const { name, name_change_available_at: nameChange } = reply;
  const merged = {
    ...mergeServerFacts(sent, reply),
    needsNewSelfie: undefined,
    name: name ?? sent.name,
    nameChangeAvailableAt: hasNonEmptyProfileValue(nameChange) ? nameChange : null,
  };
  return mergeServerProfileVisibility(merged, reply);
}

/** "kept": the service couldn't be told yet, see `keepUnheard`. False: the account went meanwhile. */
type SaveOutcome = boolean | 'kept';

/**
 * Shows and stores a change at once, then sends the whole profile. Rejects, with the change taken back, when the service
 * refuses it; the message can be shown.
 */
export async function onSaveProfile(
  changes: Partial<UserProfile>,
  options?: ProfileSaveOptions,
  scope: ProfileAccountScope | null = captureProfileScope(),
): Promise<SaveOutcome> {
  if (!scope || !(await isProfileScopeStillCurrent(scope))) return false;
  const email = getShell().session?.email;
  if (!email) return false;

  const kept = preserveRequiredProfileAnswers(profileToChange(), changes);
  const { write, stored } = beginProfileWrite(scope, { ...kept, email }, options);
  return inProfileTurn(scope, () => sendWrite({ scope, write, stored, options }));
}

/** What the editor of the profile will save in a moment, so that no crash loses it; each call replaces the last one. */
export function onKeepChanges(changes: Partial<UserProfile>): void {
  const scope = captureProfileScope();
  if (scope) keepForSave(scope, changes).catch(() => {});
}

interface Save {
  scope: ProfileAccountScope;
  write: ProfileWrite;
  stored: ProfileStorage;
  options?: ProfileSaveOptions;
}

async function sendWrite({ scope, write, stored, options }: Save): Promise<SaveOutcome> {
  const storage = await stored;
  try {
    if (storage === 'gone' || !(await isProfileScopeStillCurrent(scope))) return false;
    await hearOfOtherPhones(scope);
    if (!(await isProfileScopeStillCurrent(scope))) return false;
    return await tellAboutProfile(scope, { told: PROFILE_ANSWERS, write, options }, async (profile) => {
      const reply = await sendProfile(profile, scope);
      return (latest) => foldSaveReply(latest, reply);
    });
  } catch (error) {
    if (!(await isProfileScopeStillCurrent(scope))) return false;
    if (options?.keepUnheard && storage === 'stored' && !isProfileRefusal(error)) {
      await commitUnheard(write, scope, options);
      const message = getErrorMessage(error);
      const latest = profileToChange();
      const check = asksForSelfieCheck(message) && resolveCompletedProfileRefusal(message, latest, latest);
      if (check && (await commitProfile(check.profile, {}, scope))) await changeSession(check.gates);
      return 'kept';
    }
    await commitRefusal(write, scope, options).catch(() => {});
    onRefreshProfile({ accountScope: scope }).catch(() => {});
    console.warn('[profile] sync failed:', getErrorMessage(error));
    throw error;
  }
}

/** The service judges a gender by itself, and the phone shows what it has taken. Rejects with words to show. */
export async function onSaveGender(gender: string): Promise<boolean> {
  const scope = captureProfileScope();
  if (!scope || !(await isProfileScopeStillCurrent(scope))) return false;
  try {
    return await inProfileTurn(scope, async () => {
      if (!(await isProfileScopeStillCurrent(scope))) return false;
      return tellAboutProfile(scope, { told: ['gender'] }, async () => {
        const reply = await withNewDeck(updateProfileGender(gender));
        return (profile) => ({
          ...profile,
          gender: reply.gender ?? gender,
          genderChangeAvailable: reply.gender_change_available ?? profile.genderChangeAvailable,
        });
      });
    });
  } catch (error) {
    // Unheard, it may have been taken all the same.
    onRefreshProfile({ accountScope: scope }).catch(() => {});
    throw error;
  }
}

/** The profile is asked for after a refusal, too, but nobody waits for it then. */
async function refreshAfterFailure(error: unknown, accountScope: ProfileAccountScope): Promise<void> {
  const refresh = onRefreshProfile({ accountScope }).catch(() => {});
  await askWhatHolds(error, () => refresh);
}

/** False when the service didn't take the change, which then went back. */
export async function onSaveVisibility(flag: ProfileVisibilityFlag, value: boolean): Promise<boolean> {
  const scope = captureProfileScope();
  if (!scope || !(await isProfileScopeStillCurrent(scope)) || !getShell().latestProfile) return false;
  const { write, stored } = beginProfileWrite(scope, { [flag]: value });
  try {
    return (await stored) !== 'gone' && (await sendVisibility(scope, flag, write));
  } catch (error) {
    if (await isProfileScopeStillCurrent(scope)) await commitRefusal(write, scope).catch(() => {});
    console.warn('[profile] visibility update failed:', getErrorMessage(error));
    await refreshAfterFailure(error, scope);
    // Whoever has signed in meanwhile hears nothing of it.
    return !isProfileScopeCurrent(scope) || (profileToChange()[flag] !== false) === value;
  }
}

let datingPrefsSave = { isRunning: false };

/** Begins anew at a sign-out: what still runs for the old account no longer keeps the next one from saving. */
export function resetDatingPrefsSave(): void {
  datingPrefsSave = { isRunning: false };
  setShell({ datingPrefsSaving: false });
}

const PREFS_NOT_SAVED = "Your dating preferences weren't saved. Please try again.";

const isSameChoice = (one: readonly string[], other: readonly string[]): boolean =>
  one.length === other.length && one.every((entry, index) => entry === other[index]);

/** Saved on the service first: the feed depends on it. */
export async function onDatingPrefsChange(list: readonly string[]): Promise<void> {
  const own = datingPrefsSave;
  const scope = captureProfileScope();
  if (own.isRunning || !scope) return;
  const preferences = [...new Set(list.map((preference) => preference.trim()).filter(Boolean))];
  const stored = profileToChange().datingPrefs;
  if (preferences.length === 0 || isSameChoice(preferences, stored) || !getShell().session?.email) return;

  own.isRunning = true;
  setShell({ datingPrefsSaving: true });
  try {
    await inProfileTurn(scope, () => saveDatingPrefs(preferences, scope));
  } catch (error) {
    await refreshAfterFailure(error, scope);
    if ((await isProfileScopeStillCurrent(scope)) && !isSameChoice(profileToChange().datingPrefs, preferences)) {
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
    if (getErrorMessage(error) !== 'Not Found') throw error;
    await hearOfOtherPhones(scope);
    if (!(await isProfileScopeStillCurrent(scope))) throw error;
    const { profile } = askAboutProfile(scope);
    return (await sendProfile({ ...profile, datingPrefs: preferences }, scope)).dating_preferences ?? preferences;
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
