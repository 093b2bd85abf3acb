interface ApiCacheEntry {
  data: unknown;
  storedAt: number;
}

/** An entry is fresh for `ttlMs`, and after that still served for `swrMs` while a newer one is fetched. */
interface ApiCachePolicy {
  ttlMs: number;
  swrMs: number;
}

const POLICIES: readonly (readonly [pathPart: string, policy: ApiCachePolicy])[] = [
  ['/verification', { ttlMs: 120_000, swrMs: 60_000 }],
  ['/profiles', { ttlMs: 60_000, swrMs: 30_000 }],
  ['/matching', { ttlMs: 15_000, swrMs: 10_000 }],
];
const DEFAULT_POLICY: ApiCachePolicy = { ttlMs: 10_000, swrMs: 5_000 };

/** How long a reply stays fresh, by its path or the key made from it. */
const policyOf = (path: string): ApiCachePolicy =>
  POLICIES.find(([part]) => path.includes(part))?.[1] ?? DEFAULT_POLICY;

const entries = new Map<string, ApiCacheEntry>();
const inFlight = new Map<string, Promise<unknown>>();
const generations = new Map<string, number>();
let epoch = 0;

const keyOf = (path: string, method: string): string => `${method}:${path}`;

/** What a clock that was set back since has stored is as old as can be. */
function ageOf({ storedAt }: ApiCacheEntry): number {
  const age = Date.now() - storedAt;
  return age < 0 ? Number.POSITIVE_INFINITY : age;
}

function readEntry(key: string): ApiCacheEntry | null {
  const entry = entries.get(key);
  if (!entry) return null;
  const { ttlMs, swrMs } = policyOf(key);
  if (ageOf(entry) < ttlMs + swrMs) return entry;
  entries.delete(key);
  return null;
}

/** The caller names the type that is stored under the path. */
export const getCached = <Data>(path: string, method = 'GET'): Data | null =>
  (readEntry(keyOf(path, method))?.data ?? null) as Data | null;

export function getCachedFresh<Data>(path: string, maxAgeMs: number, method = 'GET'): Data | null {
  const entry = readEntry(keyOf(path, method));
  return entry && ageOf(entry) <= maxAgeMs ? (entry.data as Data) : null;
}

function isStale(path: string, method = 'GET'): boolean {
  const entry = entries.get(keyOf(path, method));
  return !entry || ageOf(entry) >= policyOf(path).ttlMs;
}

export function setCache(path: string, data: unknown, method = 'GET'): void {
  entries.set(keyOf(path, method), { data, storedAt: Date.now() });
}

/** Changes with each invalidation and sign-out. Taken before a request, it tells whether its reply may be stored. */
export function getCacheGeneration(path: string, method = 'GET'): string {
  const key = keyOf(path, method);
  const generation = generations.get(key) ?? 0;
  // Known from now on, so that an invalidation finds the key although nothing is stored under it yet.
  generations.set(key, generation);
  return `${epoch}:${generation}`;
}

/** Stores nothing when the path was invalidated, or the member signed out, since the generation was taken. */
export function setCacheIfCurrent(path: string, data: unknown, generation: string, method = 'GET'): void {
  if (getCacheGeneration(path, method) === generation) setCache(path, data, method);
}

/** Callers who come while the request runs share its result or error. */
export function dedupeRequest<Data>(path: string, method: string, task: () => Promise<Data>): Promise<Data> {
  const key = keyOf(path, method);
  const running = inFlight.get(key);
  if (running) return running as Promise<Data>;
  const request = task();
  inFlight.set(key, request);
  const forget = () => {
    if (inFlight.get(key) === request) inFlight.delete(key);
  };
  request.then(forget, forget);
  return request;
}

export const invalidateCache = (path: string, method = 'GET'): void => invalidateKey(keyOf(path, method));

function invalidateKey(key: string): void {
  generations.set(key, (generations.get(key) ?? 0) + 1);
  entries.delete(key);
  inFlight.delete(key);
}

/** Drops every key that holds the text anywhere. */
export function invalidateCachePrefix(text: string): void {
  for (const key of new Set([...entries.keys(), ...inFlight.keys(), ...generations.keys()])) {
    if (key.includes(text)) invalidateKey(key);
  }
}

export function clearApiCache(): void {
  epoch += 1;
  entries.clear();
  inFlight.clear();
  generations.clear();
}

/** Fresh data as it is, stale data while newer is fetched, else what the loader brings. */
export async function cachedFetch<Data>(
  path: string,
  loader: () => Promise<Data>,
  { method = 'GET', skipCache = false }: { method?: string; skipCache?: boolean } = {},
): Promise<Data> {
  if (method !== 'GET' || skipCache) return loader();
  const cached = readEntry(keyOf(path, method));
  if (cached && !isStale(path)) return cached.data as Data;
  const loading = dedupeRequest(path, method, async () => {
    const generation = getCacheGeneration(path);
    const data = await loader();
    setCacheIfCurrent(path, data, generation);
    return data;
  });
  if (!cached) return loading;
  loading.catch(() => {});
  return cached.data as Data;
}

/** A key of the cache only, never a path to send. */
export const accountScopedApiCachePath = (path: string, accountKey: string): string =>
  `${path}#account=${accountKey ? encodeURIComponent(accountKey) : 'anonymous'}`;
