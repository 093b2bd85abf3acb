/*
 * Keeps the lists of answers a member can choose from, starting with built-in ones and replacing
 * them with the service's. A stale read starts a request or joins the one under way; a good reply
 * is cleaned, stored with its time and passed to the subscribers. Catalogs are copied on the way
 * in and out, so a caller's changes don't reach the shared one. Stored answers that a list no
 * longer has can be added behind it.
 */
import { isJsonRecord } from '../services/jsonRecord';
import { createListeners } from '../services/listeners';
import { fetchApiAttempt } from '../services/requests/apiAttempt';
import { decimal, textOrEmpty } from '../services/requests/replyShapes';
import {
  type LocationArea,
  PROFILE_OPTION_ALIASES,
  PROFILE_OPTIONS_DEFAULTS,
  type ProfileOptions,
} from './profileOptionsDefaults';

export const PROFILE_OPTIONS_MAX_AGE_MS = 5 * 60 * 1000;
const TIMEOUT_MS = 30_000;

/**
 * The JSON round trip copies nested arrays and areas too. It suits this data of texts, numbers and
 * nulls; an undefined or a Date would not survive it.
 */
const cloneCatalog = (catalog: ProfileOptions): ProfileOptions => JSON.parse(JSON.stringify(catalog));

let catalog = cloneCatalog(PROFILE_OPTIONS_DEFAULTS);
/**
 * Null until the first successful reply, which makes the built-in lists count as stale from the
 * start.
 */
let fetchedAt: number | null = null;
let requestInFlight: Promise<void> | null = null;
const listeners = createListeners<[ProfileOptions]>();

/** A copy that the caller may change. */
export const getProfileOptionsSnapshot = (): ProfileOptions => cloneCatalog(catalog);

export const subscribeProfileOptions = listeners.add;

/**
 * The absolute difference also catches a clock that was set back: a fetch time ten minutes ahead
 * counts as stale instead of staying fresh until the clock catches up.
 */
export const isProfileOptionsStale = (maxAgeMs = PROFILE_OPTIONS_MAX_AGE_MS): boolean =>
  fetchedAt === null || Math.abs(Date.now() - fetchedAt) > maxAgeMs;

/**
 * Replaces all lists at once. Catalog and time are set before the listeners are told, so one that
 * reads the snapshot or the age gets the new state.
 */
export function primeProfileOptions(options: ProfileOptions): void {
  catalog = cloneCatalog(options);
  fetchedAt = Date.now();
  listeners.tell(getProfileOptionsSnapshot());
}

/** The newest lists to be had; without the service, those already here. Never rejects. */
export async function getProfileOptions(force = false): Promise<ProfileOptions> {
  // A forced call doesn't join a request under way but starts its own. After a failure fetchedAt
  // is unchanged, so lists that were stale are asked for again on the next call.
  if (force || isProfileOptionsStale()) await ((!force && requestInFlight) || startRequest());
  return getProfileOptionsSnapshot();
}

function startRequest(): Promise<void> {
  const request = refreshProfileOptions().finally(() => {
    // A forced request may have taken the place of this one meanwhile; without the comparison, the
    // older one would clear the newer one's entry when it ends.
    if (requestInFlight === request) requestInFlight = null;
  });
  requestInFlight = request;
  return request;
}

async function refreshProfileOptions(): Promise<void> {
  try {
    const response = await fetchApiAttempt('/profiles/options', {}, null, TIMEOUT_MS);
    if (response.ok) primeProfileOptions(normalizeProfileOptionsResponse(await response.json()));
  } catch {
    // The lists in hand serve until the next try.
  }
}

const normalizeKey = (text: string): string => text.trim().toLowerCase();

const trimmedText = (value: unknown): string => textOrEmpty(value).trim();

/** The first of entries that differ only in case; the default list when the service sent nothing of use. */
function firstOfEach<Entry>(entries: readonly Entry[], keyOf: (entry: Entry) => string, defaults: readonly Entry[]) {
  // A Map keeps the order of insertion, so the service's order survives. "Man" followed by "man"
  // leaves "Man", and entries with an empty key are dropped.
  const byKey = new Map<string, Entry>();
  for (const entry of entries) {
    const key = normalizeKey(keyOf(entry));
    if (key && !byKey.has(key)) byKey.set(key, entry);
  }
  return byKey.size > 0 ? [...byKey.values()] : [...defaults];
}

/**
 * Returns a list of one or none, so that flatMap leaves out unusable areas without failing the
 * whole reply.
 */
function toLocationArea(value: unknown): LocationArea[] {
  if (!isJsonRecord(value)) return [];
  const [label, city, country] = [value.label, value.city, value.country].map(trimmedText);
  const [lat, lng] = [decimal(value.lat), decimal(value.lng)];
  // Coordinates are compared with undefined because 0 is a valid latitude and longitude.
  if (!label || !city || !country || lat === undefined || lng === undefined) return [];
  return [{ label, city, state: trimmedText(value.state) || null, country, lat, lng }];
}

/**
 * Each list falls back by itself: a field that is absent, no array or without a usable entry takes
 * its default, while the others keep what the service sent.
 */
function normalizeProfileOptionsResponse(body: unknown): ProfileOptions {
  const reply = isJsonRecord(body) ? body : {};
  const entriesOf = (field: string): unknown[] => {
    const value = reply[field];
    return Array.isArray(value) ? value : [];
  };
  const texts = (field: string, defaults: readonly string[]) =>
    firstOfEach(entriesOf(field).map(trimmedText), (text) => text, defaults);
  const defaults = PROFILE_OPTIONS_DEFAULTS;
  return {
    gender: texts('gender', defaults.gender),
    datingPrefs: texts('dating_preferences', defaults.datingPrefs),
    locationAreas: firstOfEach(
      entriesOf('location_areas').flatMap(toLocationArea),
      ({ label }) => label,
      defaults.locationAreas,
    ),
    intent: texts('intent', defaults.intent),
    relationshipType: texts('relationship_type', defaults.relationshipType),
    ethnicity: texts('ethnicity', defaults.ethnicity),
    children: texts('children', defaults.children),
    familyPlans: texts('family_plans', defaults.familyPlans),
    religion: texts('religion', defaults.religion),
    drinking: texts('drinking', defaults.drinking),
    prompts: texts('prompts', defaults.prompts),
    interests: texts('interests', defaults.interests),
    universities: texts('universities', defaults.universities),
    classYears: texts('class_year', defaults.classYears),
  };
}

/** The options, and behind them the member's stored answers that today's lists lack. */
export function withLegacyOptions(
  options: readonly string[],
  storedValues: readonly (string | null | undefined)[],
): string[] {
  const all = [...options];
  const keys = new Set(options.map(normalizeKey));
  for (const value of storedValues) {
    const key = normalizeKey(value ?? '');
    // An old wording is looked up under its newer one, so an answer that was only renamed isn't
    // offered twice.
    const meaning = PROFILE_OPTION_ALIASES.get(key) ?? key;
    if (!value || !key || keys.has(meaning)) continue;
    // Recording the key also stops repeats among the stored values: after "Knitting", "knitting "
    // is skipped.
    keys.add(meaning);
    all.push(value.trim());
  }
  return all;
}

export const withLegacyOption = (options: readonly string[], storedValue: string | null | undefined): string[] =>
  withLegacyOptions(options, [storedValue]);
