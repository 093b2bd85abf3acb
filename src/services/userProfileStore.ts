import { keyValueStore } from '../device/keyValueStore';
import { decodeHtmlEntities } from './htmlEntities';
import { type JsonRecord, parseJsonRecord } from './jsonRecord';
import type { UserProfile } from './profileRecords';
import { listOrEmpty, recordOf, text, textsByName, written, writtenText } from './requests/replyShapes';
import { toAccountKey } from './session/authScope';
import { SESSION_NAMESPACES } from './session/sessionKeys';
import { normalizeStructuredLocation } from './structuredLocation';

const KEY = 'livoza_mobile_profile_';

const keyOf = (accountKey: string): string => `${KEY}v2_${encodeURIComponent(toAccountKey(accountKey))}`;

/** What earlier versions left there is older than anything the service has: it is deleted unread. */
function earlierKeysOf(accountKey: string): string[] {
  const encoded = encodeURIComponent(toAccountKey(accountKey));
  return [`${KEY}${encoded}`, ...SESSION_NAMESPACES.map((namespace) => `${KEY}${namespace}_${encoded}`)];
}

export function emptyUserProfile(accountKey: string): UserProfile {
  const key = toAccountKey(accountKey);
  return {
    email: key,
    accountKey: key,
    authProvider: null,
    usernameRecoverySetupCompleted: false,
    nameChangeAvailableAt: null,
    dobChangeAvailable: false,
    name: '',
    gender: '',
    heightUnit: 'ft',
    datingPrefs: [],
    location: null,
    locationPermission: 'unknown',
    showUniversity: true,
    intent: '',
    bio: '',
    interests: [],
    photos: [],
    prompts: [],
    compatAnswers: {},
    hasCompletedOnboarding: false,
  };
}

export async function saveUserProfile(accountKey: string, profile: UserProfile): Promise<void> {
  const key = toAccountKey(accountKey);
  const record: UserProfile = {
    ...profile,
    email: profile.email || key,
    accountKey: profile.accountKey || key,
    location: normalizeStructuredLocation(profile.location),
  };
  await keyValueStore.setItem(keyOf(key), JSON.stringify(record));
  await keyValueStore.multiRemove(earlierKeysOf(key));
}

export async function getUserProfile(accountKey: string): Promise<UserProfile | null> {
  const text = await keyValueStore.getItem(keyOf(accountKey));
  if (text) return readUserProfile(text, toAccountKey(accountKey));
  await keyValueStore.multiRemove(earlierKeysOf(accountKey));
  return null;
}

export const removeUserProfile = (accountKey: string): Promise<void> =>
  keyValueStore.multiRemove([keyOf(accountKey), ...earlierKeysOf(accountKey)]);

/** Follows an account whose key changed, as it does with the email address. What lies under the new key is newer. */
export async function moveUserProfile(oldKey: string, newKey: string): Promise<void> {
  if (toAccountKey(oldKey) === toAccountKey(newKey)) return;
  const [moved, newer] = await Promise.all([getUserProfile(oldKey), getUserProfile(newKey)]);
  if (moved && !newer) {
    const accountKey = toAccountKey(newKey);
    const email = moved.email === toAccountKey(oldKey) ? accountKey : moved.email;
    await saveUserProfile(newKey, { ...moved, accountKey, email });
  }
  await removeUserProfile(oldKey);
}

const toText = (value: unknown, missing = ''): string => String(value ?? missing);
const toWritten = (value: unknown): string => decodeHtmlEntities(toText(value));
const toTexts = listOrEmpty(text);
const toWrittenTexts = listOrEmpty(written);
const toPrompts = listOrEmpty(recordOf({ question: writtenText, answer: writtenText }));
const toFilledText = (value: unknown): string | null => (typeof value === 'string' && value.trim() ? value : null);
const toName = (value: unknown): string | null => toFilledText(value)?.trim().toLowerCase() ?? null;

function readUserProfile(text: string, accountKey: string): UserProfile | null {
  const stored = parseJsonRecord(text);
  return stored && { ...emptyUserProfile(accountKey), ...stored, ...normalizedFields(stored, accountKey) };
}

const ANSWERS = [
  'university',
  'classYear',
  'relationshipType',
  'children',
  'familyPlans',
  'religion',
  'drinking',
] as const;

/** Earlier versions stored what members wrote as the service escapes it. */
const writtenAnswers = (stored: JsonRecord): Partial<UserProfile> => ({
  ...Object.fromEntries(
    ANSWERS.flatMap((field) => {
      const answer = written(stored[field]);
      return answer === undefined ? [] : [[field, answer]];
    }),
  ),
  ...(Array.isArray(stored.ethnicity) && { ethnicity: toWrittenTexts(stored.ethnicity) }),
});

/** The fields that earlier versions wrote in other forms. All others stay as they were stored. */
const normalizedFields = (stored: JsonRecord, accountKey: string) =>
  ({
    ...writtenAnswers(stored),
    email: toText(stored.email, accountKey),
    accountKey: toName(stored.accountKey) ?? accountKey,
    username: typeof stored.username === 'string' ? stored.username : null,
    authMethod: toName(stored.authMethod),
    authProvider: toName(stored.authProvider),
    requiresEmailVerification: !stored.accountVerified && Boolean(stored.requiresEmailVerification),
    requiresProfileVerification: Boolean(stored.requiresProfileVerification),
    profileVerificationPrechecked: Boolean(stored.profileVerificationPrechecked),
    usernameRecoverySetupCompleted: Boolean(stored.usernameRecoverySetupCompleted),
    nameChangeAvailableAt: toFilledText(stored.nameChangeAvailableAt),
    dobChangeAvailable: stored.dobChangeAvailable === true,
    name: toWritten(stored.name),
    gender: toWritten(stored.gender),
    datingPrefs: toWrittenTexts(stored.datingPrefs),
    location: normalizeStructuredLocation(stored.location),
    intent: toWritten(stored.intent),
    bio: toWritten(stored.bio),
    interests: toWrittenTexts(stored.interests),
    photos: toTexts(stored.photos),
    photoAssets: Array.isArray(stored.photoAssets) ? stored.photoAssets : undefined,
    prompts: toPrompts(stored.prompts),
    compatAnswers: textsByName(stored.compatAnswers) ?? {},
    hasCompletedOnboarding: Boolean(stored.hasCompletedOnboarding),
    onboardingStep: Number.isFinite(stored.onboardingStep) ? Number(stored.onboardingStep) : undefined,
    onboardingDraftActive: Boolean(stored.onboardingDraftActive),
    unsent: Array.isArray(stored.unsent) ? stored.unsent : undefined,
  }) satisfies Partial<UserProfile>;
