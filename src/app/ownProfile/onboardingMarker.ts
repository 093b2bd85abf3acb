import { keyValueStore } from '../../device/keyValueStore';
import type { UserProfile } from '../../services/profileRecords';

const KEY = 'livoza_onboarding_started';
const ONBOARDING_ABANDON_MS = 24 * 60 * 60 * 1000;

/** When the member began onboarding on this phone; null when none is under way. */
export async function readOnboardingStartedMarker(): Promise<number | null> {
  const text = await keyValueStore.getItem(KEY);
  const startedAt = text?.trim() ? Number(text) : Number.NaN;
  return Number.isFinite(startedAt) ? startedAt : null;
}

export const writeOnboardingStartedMarker = (): Promise<void> =>
  keyValueStore.setItem(KEY, String(Date.now())).catch(() => {});

export const removeOnboardingStartedMarker = (): Promise<void> => keyValueStore.removeItem(KEY).catch(() => {});

async function isOnboardingAbandoned(profile: Pick<UserProfile, 'hasCompletedOnboarding'> | null): Promise<boolean> {
  if (profile?.hasCompletedOnboarding) return false;
  const startedAt = await readOnboardingStartedMarker();
  return startedAt !== null && Date.now() - startedAt >= ONBOARDING_ABANDON_MS;
}

/** Leaves the time of an onboarding that is noted already. */
export async function noteOnboardingStarted(): Promise<void> {
  if ((await readOnboardingStartedMarker()) === null) await writeOnboardingStartedMarker();
}

export async function dropAbandonedOnboardingMarker(
  profile: Pick<UserProfile, 'hasCompletedOnboarding'> | null,
): Promise<void> {
  if (await isOnboardingAbandoned(profile)) await removeOnboardingStartedMarker();
}
