import { resolveLegacyIdentityRepairFields } from '../../answers/identityRepair';
import { isRecent } from '../../device/isRecent';
import { fetchMyProfileForSync } from '../../services/api/profileApi';
import type { MyProfilePayload } from '../../services/api/profileReplies';
import { getProfileStatusBundle, type ProfileStatusBundle } from '../../services/api/statusBundle';
import type { UserProfile } from '../../services/profileRecords';
import { getErrorMessage, UNREACHABLE } from '../../services/requests/errorText';
import type { ProfileAccountScope } from '../../services/session/authScope';
import { isUsable } from '../account/gates';
import { getShell, setShell } from '../shellState';
import { captureProfileScope, isProfileScopeStillCurrent, profileToChange } from './profileCommit';
import { mergeProfileStatusBundleState } from './profileRules';
import { askAboutProfile, commitAnswer, isQuestionNewest, type ProfileQuestion } from './profileWrites';
import { mergeServerProfile } from './serverProfileMerge';
import { sendUnsentVisibility } from './visibilitySync';

interface Reading {
  question: ProfileQuestion;
  server: Promise<MyProfilePayload | null>;
}

let reading: Reading | null = null;

/** Reads the profile, or joins a request that runs: its answer is to what was asked then, not to what is known now. */
function readServerProfile(scope: ProfileAccountScope): Reading {
  if (reading && isQuestionNewest(reading.question)) return reading;
  const started = { question: askAboutProfile(scope), server: fetchMyProfileForSync(scope.accountKey) };
  reading = started;
  const end = () => {
    if (reading === started) reading = null;
  };
  started.server.then(end, end);
  return started;
}

/**
 * Right before a whole profile goes to the service: what another phone has changed meanwhile would go back with it.
 * Rejects when the service can't be asked; then the profile must not go either.
 */
export async function hearOfOtherPhones(scope: ProfileAccountScope): Promise<void> {
  const { question, server } = readServerProfile(scope);
  const answer = await server.catch((cause: unknown) => {
    throw new Error(UNREACHABLE, { cause });
  });
  if (!answer || !(await isProfileScopeStillCurrent(scope))) return;
  await commitAnswer(question, (profile) => mergeServerProfile(profile, answer)).catch(() => {});
}

/** Brings the service's newest word on the profile. Rejects when the profile can't be fetched. */
export async function onRefreshProfile({
  forceStatusBundle = false,
  accountScope: scope = captureProfileScope(),
}: {
  forceStatusBundle?: boolean;
  accountScope?: ProfileAccountScope | null;
} = {}): Promise<void> {
  if (!scope || !(await isProfileScopeStillCurrent(scope))) return;
  const { session } = getShell();
  if (!session?.accessToken || !session.email) return;

  const { question, server } = readServerProfile(scope);
  const answer = await server;
  if (!(await isProfileScopeStillCurrent(scope))) return;
  const bundle = await getProfileStatusBundle(forceStatusBundle, scope.accountKey).catch(() => null);
  if (!(await isProfileScopeStillCurrent(scope))) return;

  const stored = commitAnswer(question, (profile) => {
    const merged = mergeServerProfile(profile, answer);
    return bundle ? mergeProfileStatusBundleState(merged, bundle) : merged;
  });
  updateIdentityRepairFields(profileToChange(), bundle?.profile);
  await stored;
  // Tried again by the next refresh or sync.
  sendUnsentVisibility(scope).catch((error: unknown) => {
    console.warn('[profile] visibility sync failed:', getErrorMessage(error));
  });
}

const MIN_GAP_MS = 30_000;

let throttle = { startedAt: 0, isRunning: false };

export const resetProfileRefresh = (): void => {
  throttle = { startedAt: 0, isRunning: false };
};

export async function refreshProfileThrottled(): Promise<void> {
  if (!isUsable(getShell())) return;
  const own = throttle;
  if (own.isRunning || isRecent(own.startedAt, MIN_GAP_MS)) return;
  own.isRunning = true;
  own.startedAt = Date.now();
  await onRefreshProfile().catch(() => {});
  own.isRunning = false;
}

/** What a member of an earlier version is asked for, by the profile and what the service says of it. */
export const updateIdentityRepairFields = (
  profile: UserProfile,
  serverProfile: ProfileStatusBundle['profile'] | null | undefined,
): void => setShell({ identityRepairFields: resolveLegacyIdentityRepairFields(profile, serverProfile) });
