import { getCachedFresh, getCacheGeneration, setCacheIfCurrent } from './apiCache';

let seeding: Promise<unknown> | null = null;

/** Reads that the start-up reply would answer wait for it; its failure is no concern of theirs. */
export async function awaitAppBootstrapSeed(): Promise<void> {
  await seeding?.catch(() => {});
}

export async function whileSeeding<Reply>(bootstrap: Promise<Reply>): Promise<Reply> {
  seeding = bootstrap;
  try {
    return await bootstrap;
  } finally {
    if (seeding === bootstrap) seeding = null;
  }
}

const FRESH_MS = 30_000;

/** What the start-up reply or an earlier call brought a moment ago, else what the loader brings. */
export async function seededFetch<Data>(cachePath: string, load: () => Promise<Data>): Promise<Data> {
  await awaitAppBootstrapSeed();
  const cached = getCachedFresh<Data>(cachePath, FRESH_MS);
  if (cached) return cached;
  // What was asked for before a sign-out must not wait in the cache for the next member.
  const generation = getCacheGeneration(cachePath);
  const data = await load();
  setCacheIfCurrent(cachePath, data, generation);
  return data;
}
