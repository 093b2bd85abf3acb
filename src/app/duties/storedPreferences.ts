import { keyValueStore } from '../../device/keyValueStore';
import type { AgeRange } from '../../discovery/discoveryAgeRange';
import type { FeedCriteria } from '../../services/api/feedApi';
import { isJsonRecord, parseJsonRecord } from '../../services/jsonRecord';
import { toAccountKey } from '../../services/session/authScope';
import { effectiveAgeRange } from '../account/gates';
import { getShell, type ShellState, setShell, shellState } from '../shellState';

const KEY = 'livoza_user_prefs';
const RESET_SEEN_KEY = 'livoza_discovery_prefs_reset_seen:';

/** Null for nobody. */
function resetSeenKey(accountKey: string | null | undefined): string | null {
  const key = toAccountKey(accountKey);
  return key ? `${RESET_SEEN_KEY}${key}` : null;
}

type MatchPreferences = Pick<ShellState, 'maxDistance' | 'heightDisplayUnit' | 'ageRange'>;

function readAgeRange(value: unknown): AgeRange | null {
  if (!isJsonRecord(value)) return null;
  const { min, max } = value;
  return typeof min === 'number' && typeof max === 'number' ? { min, max } : null;
}

/** Gives only what was stored: the rest of the shell's preferences stays as it is. */
async function readStoredPreferences(): Promise<Partial<MatchPreferences>> {
  const stored = parseJsonRecord((await keyValueStore.getItem(KEY).catch(() => null)) ?? '');
  if (!stored) return {};
  const { maxDistance, heightDisplayUnit } = stored;
  const ageRange = readAgeRange(stored.ageRange);
  return {
    ...(typeof maxDistance === 'number' && { maxDistance }),
    ...((heightDisplayUnit === 'ft' || heightDisplayUnit === 'm') && { heightDisplayUnit }),
    ...(ageRange && { ageRange }),
  };
}

const writePreferences = (preferences: Partial<MatchPreferences>): Promise<void> =>
  keyValueStore.setItem(KEY, JSON.stringify(preferences)).catch(() => {});

const isSame = (state: MatchPreferences, before: MatchPreferences): boolean =>
  state.maxDistance === before.maxDistance &&
  state.heightDisplayUnit === before.heightDisplayUnit &&
  state.ageRange === before.ageRange;

/** Brings the preferences back, unless the service has reset them since this phone last heard of it. */
export async function restoreMatchPreferences(
  resetAt: string | null | undefined,
  accountKey: string | null | undefined,
): Promise<void> {
  const before = getShell();
  const stored = await readStoredPreferences();
  const seenKey = resetSeenKey(accountKey);
  const seenReset = resetAt && seenKey ? await keyValueStore.getItem(seenKey).catch(() => null) : null;
  // The member signed out while the phone was reading.
  if (getShell().signingOut || getShell().authGeneration !== before.authGeneration) return;
  if (!resetAt || !seenKey || seenReset === resetAt) {
    // What the member chose while the phone was reading is newer than what it read.
    if (isSame(getShell(), before)) setShell(stored);
    return;
  }
  const heightDisplayUnit = stored.heightDisplayUnit ?? 'm';
  setShell({ maxDistance: 0, ageRange: null, advancedFilters: {}, heightDisplayUnit });
  await keyValueStore.setItem(seenKey, resetAt).catch(() => {});
  await writePreferences({ heightDisplayUnit });
}

/**
 * Stores each change of the preferences. What the shell begins and ends a membership with is no change, and never
 * overwrites the stored ones.
 */
export const keepMatchPreferences = (): (() => void) =>
  shellState.subscribe((state, before) => {
    const { signedIn, maxDistance, heightDisplayUnit, ageRange } = state;
    if (signedIn && !isSame(state, before)) void writePreferences({ maxDistance, heightDisplayUnit, ageRange });
  });

/** What the feed is asked for, and the counts that its screen shows. */
export interface FeedFilters extends FeedCriteria {
  likesBadgeCount: number;
  matchesUnreadBadgeCount: number;
  communicationsUnreadCount: number;
}

export function feedFilters(
  state: Pick<ShellState, 'userProfile' | 'ageRange' | 'advancedFilters' | 'tabBadges'>,
): FeedFilters {
  const { min, max } = effectiveAgeRange(state);
  return {
    minAge: min,
    maxAge: max,
    ...state.advancedFilters,
    likesBadgeCount: state.tabBadges.likes,
    matchesUnreadBadgeCount: state.tabBadges.unread,
    communicationsUnreadCount: state.tabBadges.communications,
  };
}

/** Raised when decks kept under the older order must not be shown again. */
const DISCOVERY_ORDER_VERSION = 4;

/** Changes whenever the feed has to be asked for afresh. Stored beside the deck, so members and order must stay. */
export function discoveryCriteriaKey(
  state: Pick<ShellState, 'userProfile' | 'ageRange' | 'advancedFilters' | 'maxDistance'>,
): string {
  const { min, max } = effectiveAgeRange(state);
  const { religion = '', ethnicity = '', intent = '', relationshipType = '', drinking = '' } = state.advancedFilters;
  return JSON.stringify({
    orderVersion: DISCOVERY_ORDER_VERSION,
    maxDistance: state.maxDistance,
    minAge: min,
    maxAge: max,
    religion,
    ethnicity,
    intent,
    relationshipType,
    drinking,
    gender: state.userProfile?.gender ?? '',
    datingPrefs: [...(state.userProfile?.datingPrefs ?? [])].sort(),
  });
}
