import { toServerOnboardingDraftValues } from '../onboardingDraftValues';
import type { OnboardingDraftValues, PromptAnswer } from '../profileRecords';
import { accountScopedApiCachePath, dedupeRequest, invalidateCache, invalidateCachePrefix } from '../requests/apiCache';
import { ApiError, detailOr, rawDetailOr } from '../requests/apiErrors';
import { getResponseDetail, normalizeTransportError, UNREACHABLE } from '../requests/errorText';
import { authFetch } from '../requests/requestRoad';
import { askService, readReply } from '../requests/serviceCalls';
import { SessionInvalidatedError } from '../session/accountErrors';
import type { StructuredLocation } from '../structuredLocation';
import {
  type MyProfilePayload,
  myProfile,
  type ProfileVisibilityFlags,
  type PublicProfilePayload,
  publicProfile,
  visibilityFlags,
} from './profileReplies';

/** The whole profile as the member saves it, in the order in which it is sent; an unset member is left out. */
export interface ProfileUpsertPayload {
  name: string;
  dob: string;
  gender: string;
  height_cm: number | undefined;
  location: StructuredLocation | null;
  university: string | null;
  class_year: string | null;
  intent: string;
  bio: string;
  interests: string[];
  photo_urls: string[];
  prompts: PromptAnswer[];
  relationship_type: string | null;
  ethnicity: string[] | null;
  children: string | null;
  family_plans: string | null;
  religion: string | null;
  drinking: string | null;
  dating_preferences: string[] | null;
}

const MY_PROFILE = '/profiles/me';
const SYNC_FAILED = 'Unable to confirm your profile right now. Please log in again.';
const LOAD_FAILED = 'Failed to load profile';

interface MyProfileReply {
  ok: boolean;
  status: number;
  detail: string;
  body: unknown;
}

const myProfileKey = (accountScope?: string): string =>
  accountScope ? accountScopedApiCachePath(MY_PROFILE, accountScope) : MY_PROFILE;

/** Callers who come while the request runs share its reply, and each reads it in its own way. */
async function requestMyProfile(failureText: string, accountScope?: string): Promise<MyProfileReply> {
  try {
    return await dedupeRequest(myProfileKey(accountScope), 'GET', async () => {
      const response = await authFetch(MY_PROFILE, { accountScope });
      const { ok, status } = response;
      return { ok, status, detail: await getResponseDetail(response), body: await response.json().catch(() => null) };
    });
  } catch (error) {
    throw error instanceof SessionInvalidatedError ? error : normalizeTransportError(error, failureText);
  }
}

function readMyProfile({ ok, status, detail, body }: MyProfileReply, failureText: string): MyProfilePayload {
  if (!ok) throw new ApiError(detail || failureText, status, detail);
  return readReply(body, myProfile, failureText);
}

/** Null when the account has no profile yet. */
export async function fetchMyProfileForSync(accountScope?: string): Promise<MyProfilePayload | null> {
  const reply = await requestMyProfile(SYNC_FAILED, accountScope);
  if (reply.status === 404 && reply.detail.toLowerCase().includes('profile not found')) return null;
  return readMyProfile(reply, SYNC_FAILED);
}

export const fetchMyProfile = async (): Promise<MyProfilePayload> =>
  readMyProfile(await requestMyProfile(LOAD_FAILED), LOAD_FAILED);

const UNREADABLE_PROFILE = "Couldn't load this profile. Please try again.";

async function profileRefusal(response: Response): Promise<string> {
  const { status } = response;
  if (status >= 500) return UNREACHABLE;
  if (status === 404 || status === 403) return 'Profile not found';
  return status === 429 ? getResponseDetail(response) : '';
}

export const fetchProfile = (userId: number): Promise<PublicProfilePayload> =>
  askService(`/profiles/${userId}`, {
    failure: { fallback: UNREADABLE_PROFILE, words: profileRefusal },
    read: publicProfile,
  });

const SAVE_TIMEOUT_MS = 30_000;

export const upsertProfile = (
  payload: ProfileUpsertPayload,
  { accountScope }: { accountScope?: string } = {},
): Promise<MyProfilePayload> =>
  askService(MY_PROFILE, {
    method: 'PUT',
    body: payload,
    timeoutMs: SAVE_TIMEOUT_MS,
    accountScope,
    failure: rawDetailOr('Profile save failed'),
    read: myProfile,
    // Refused or not, whoever reads the profile from now on doesn't join a request that began before.
  }).finally(() => invalidateCache(myProfileKey(accountScope)));

export const updateDatingPreferences = (
  preferences: string[],
  { accountScope }: { accountScope?: string } = {},
): Promise<string[]> =>
  askService(`${MY_PROFILE}/dating-preferences`, {
    method: 'PUT',
    body: { dating_preferences: preferences },
    timeoutMs: SAVE_TIMEOUT_MS,
    accountScope,
    failure: rawDetailOr('Failed to update dating preferences'),
    read: (reply) => myProfile(reply)?.dating_preferences ?? preferences,
  });

export async function updateProfileGender(gender: string): Promise<MyProfilePayload> {
  const profile = await askService(`${MY_PROFILE}/gender`, {
    method: 'PATCH',
    body: { gender },
    timeoutMs: SAVE_TIMEOUT_MS,
    failure: detailOr("Couldn't update gender"),
    read: myProfile,
  });
  for (const text of [MY_PROFILE, '/app/bootstrap', '/matching']) invalidateCachePrefix(text);
  return profile;
}

export async function updateProfileVisibility(
  flags: ProfileVisibilityFlags,
  { accountScope }: { accountScope?: string } = {},
): Promise<ProfileVisibilityFlags> {
  const accepted = await askService(`${MY_PROFILE}/visibility`, {
    method: 'PATCH',
    body: flags,
    accountScope,
    failure: detailOr("Couldn't update profile visibility"),
    read: visibilityFlags,
  }).finally(() => invalidateCache(myProfileKey(accountScope)));
  for (const text of [MY_PROFILE, '/app/bootstrap']) invalidateCachePrefix(text);
  return accepted;
}

/** False when the profile is no draft any more: then the service takes nothing from the wizard. */
export const saveOnboardingDraftStep = (
  step: number,
  values: OnboardingDraftValues,
  { accountScope }: { accountScope?: string } = {},
): Promise<boolean> =>
  askService(`${MY_PROFILE}/onboarding-draft`, {
    method: 'PATCH',
    body: { step, values: toServerOnboardingDraftValues(values) },
    timeoutMs: 10_000,
    accountScope,
    failure: detailOr('Onboarding draft save failed'),
    read: (reply) => !['active', 'verification_required'].includes(myProfile(reply)?.status ?? ''),
  });
