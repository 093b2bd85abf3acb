import { createListeners } from '../listeners';
import {
  accountScopedApiCachePath,
  cachedFetch,
  dedupeRequest,
  getCached,
  getCacheGeneration,
  invalidateCachePrefix,
  setCache,
} from '../requests/apiCache';
import { awaitAppBootstrapSeed } from '../requests/bootstrapSeed';
import { flag, listOf, oneOf, type Read, recordOf, text, textOrNull } from '../requests/replyShapes';
import { ACCOUNT_CHANGED, authFetch } from '../requests/requestRoad';
import {
  type AuthSessionScope,
  captureAuthSessionScope,
  getCurrentAuthSessionScope,
  isAuthSessionScopeCurrent,
} from '../session/authScope';
import type { AuthSession } from '../session/session';
import { getSessionRaw } from '../session/sessionStore';

const PATH = '/profiles/me/status-bundle';
const STALE_AFTER_MS = 30_000;
const FAILED = 'Failed to load profile status bundle';

/** Reads a bundle that the service sent, or that the phone stored. */
export const profileStatusBundle = recordOf(
  {
    profile: recordOf(
      {},
      {
        status: text,
        // Absent counts as true.
        can_interact: flag,
        identity_repair_required: flag,
        identity_repair_fields: listOf(text),
      },
    ),
    auth: recordOf(
      {},
      {
        account_key: textOrNull,
        username: textOrNull,
        auth_method: textOrNull,
        email: textOrNull,
        provider: textOrNull,
        email_verified: flag,
        phone_verified: flag,
        account_verified: flag,
        requires_profile_verification: flag,
        profile_verification_prechecked: flag,
        username_recovery_setup_completed: flag,
        has_password: flag,
        can_set_password: flag,
      },
    ),
  },
  {
    verification_status: oneOf('none', 'pending', 'approved', 'rejected'),
    stealth: recordOf({ enabled: flag }, { stealth_until: textOrNull }),
    discovery_preferences_reset_at: textOrNull,
  },
);

/** The service's short account of the member: profile, sign-in facts, verification, stealth. */
export type ProfileStatusBundle = Read<typeof profileStatusBundle>;

let snapshot: { bundle: ProfileStatusBundle; scope: AuthSessionScope; publishedAt: number } | null = null;
let isMarkedStale = false;
const listeners = createListeners<[bundle: ProfileStatusBundle, scope: AuthSessionScope]>();
const amendmentListeners = createListeners<[bundle: ProfileStatusBundle, scope: AuthSessionScope]>();
/** Tells for whom a bundle was fetched when a caller gives it back later. */
const scopes = new WeakMap<ProfileStatusBundle, AuthSessionScope>();

/** Each account has its own entries in the cache, and each of its sign-ins. */
export const scopedCachePath = (path: string, scope: AuthSessionScope): string =>
  `${accountScopedApiCachePath(path, scope.accountKey)}&session_generation=${scope.generation}`;

/** What is known without a request. */
export function getProfileStatusBundleSnapshot(): ProfileStatusBundle | null {
  if (snapshot && isAuthSessionScopeCurrent(snapshot.scope)) return snapshot.bundle;
  const scope = getCurrentAuthSessionScope();
  if (!scope) return null;
  const bundle = getCached<ProfileStatusBundle>(scopedCachePath(PATH, scope));
  if (bundle) install(bundle, scope, Date.now());
  return bundle;
}

function install(bundle: ProfileStatusBundle, scope: AuthSessionScope, publishedAt: number): void {
  scopes.set(bundle, scope);
  snapshot = { bundle, scope, publishedAt };
}

export function isProfileStatusBundleStale(maxAgeMs = STALE_AFTER_MS): boolean {
  const known = getProfileStatusBundleSnapshot();
  return !known || !snapshot || isMarkedStale || Math.abs(Date.now() - snapshot.publishedAt) > maxAgeMs;
}

/** Publishes a bundle that came with another reply; false when its account is no longer signed in. */
export function primeProfileStatusBundle(bundle: ProfileStatusBundle, scope = scopes.get(bundle)): boolean {
  if (!scope || !isAuthSessionScopeCurrent(scope)) return false;
  setCache(scopedCachePath(PATH, scope), bundle);
  install(bundle, scope, Date.now());
  isMarkedStale = false;
  listeners.tell(bundle, scope);
  return true;
}

/**
 * For a request that brings a bundle beside other things. The result publishes it, unless another one was published or
 * the member changed something since the request began.
 */
export function prepareProfileStatusBundle(scope: AuthSessionScope): (bundle: ProfileStatusBundle) => void {
  const path = scopedCachePath(PATH, scope);
  const generation = getCacheGeneration(path);
  const known = getProfileStatusBundleSnapshot();
  return (bundle) => {
    const isNewest = getCacheGeneration(path) === generation && getProfileStatusBundleSnapshot() === known;
    if (isNewest) primeProfileStatusBundle(bundle, scope);
  };
}

export const subscribeProfileStatusBundle = listeners.add;

/** Hears of the snapshot when a part of it has changed. The rest is as old as it was: no news to `listeners`. */
export const subscribeAmendedStatusBundle = amendmentListeners.add;

/** Takes in a part that another reply has told. */
export function amendProfileStatusBundle(part: Partial<ProfileStatusBundle>): void {
  if (!snapshot || !isAuthSessionScopeCurrent(snapshot.scope)) return;
  install({ ...snapshot.bundle, ...part }, snapshot.scope, snapshot.publishedAt);
  amendmentListeners.tell(snapshot.bundle, snapshot.scope);
}

/** The snapshot stays readable; the next `getProfileStatusBundle` fetches. */
export function invalidateProfileStatusBundle(): void {
  isMarkedStale = true;
  invalidateCachePrefix(PATH);
}

export function clearProfileStatusBundleSnapshot(): void {
  snapshot = null;
  invalidateProfileStatusBundle();
}

/** Has the status asked anew after a change of what the member must still do before using the app. */
export function forgetAccountGates(): void {
  invalidateCachePrefix('/profiles/me');
  invalidateCachePrefix('/app/bootstrap');
  clearProfileStatusBundleSnapshot();
}

export function invalidateVerificationCache(): void {
  invalidateCachePrefix('/verification');
  invalidateProfileStatusBundle();
}

/** Brings back a bundle that the phone kept; false when the session is not the signed-in one. */
export function restoreProfileStatusBundleSnapshot(bundle: ProfileStatusBundle, session: AuthSession): boolean {
  const scope = captureAuthSessionScope(session);
  if (!scope || !isAuthSessionScopeCurrent(scope, session)) return false;
  install(bundle, scope, 0);
  isMarkedStale = true;
  return true;
}

export async function getProfileStatusBundle(skipCache = false, accountKey?: string): Promise<ProfileStatusBundle> {
  if (!skipCache) await awaitAppBootstrapSeed();
  const scope = captureAuthSessionScope(await getSessionRaw());
  if (!scope || scope.accountKey !== (accountKey ?? scope.accountKey)) throw new Error(ACCOUNT_CHANGED);

  const path = scopedCachePath(PATH, scope);
  const generation = getCacheGeneration(path);
  const load = () => loadBundle(scope);
  const bundle = await (skipCache || isProfileStatusBundleStale()
    ? dedupeRequest(path, 'GET', load)
    : cachedFetch(path, load));
  await requireCurrentScope(scope);
  // What was asked for before an invalidation is for its caller only: published, it would pass for news.
  if (getCacheGeneration(path) === generation) primeProfileStatusBundle(bundle, scope);
  return bundle;
}

async function loadBundle(scope: AuthSessionScope): Promise<ProfileStatusBundle> {
  const response = await authFetch(PATH, { accountScope: scope.accountKey });
  const bundle = response.ok ? profileStatusBundle(await response.json().catch(() => null)) : null;
  if (!bundle) throw new Error(FAILED);
  scopes.set(bundle, scope);
  return bundle;
}

export async function requireCurrentScope(scope: AuthSessionScope): Promise<void> {
  if (!isAuthSessionScopeCurrent(scope, await getSessionRaw())) throw new Error(ACCOUNT_CHANGED);
}
