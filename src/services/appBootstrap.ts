/*
 * Loads the start-up reply for the signed-in account and spreads its parts over the caches that
 * later calls read from. The session is captured first, the cache generations are noted next, and
 * only then does the request go out. When the reply arrives, the session is checked again before
 * anything is seeded, so the order of these steps matters.
 */
import { accountStatus } from './accountApi';
import { accountScopedApiCachePath, dedupeRequest, getCacheGeneration, setCacheIfCurrent } from './apiCache';
import { type AuthSessionScope, captureAuthSessionScope } from './authScope';
import { whileSeeding } from './bootstrapSeed';
import { dailyQuiz, dailySummary } from './dailyApi';
import { getResponseDetail } from './errorText';
import { matchingBadgeCounts } from './matchingApi';
import { privacyStatus } from './privacyApi';
import { myProfile } from './profileApi';
import { type Read, recordOf } from './replyShapes';
import { authFetch } from './requestRoad';
import { blockedRelationships } from './safetyApi';
import { getSessionRaw } from './sessionStore';
import { primeProfileStatusBundle, profileStatusBundle, requireCurrentScope, scopedCachePath } from './statusBundle';

const PATH = '/app/bootstrap';
const TIMEOUT_MS = 15_000;
const FAILED = 'Failed to load app bootstrap';
const NO_ACCOUNT = 'Unable to load app bootstrap without a signed-in account.';

/**
 * Only the account's standing is required. Any other part may be missing, and its cache is then
 * simply not seeded.
 */
const appBootstrap = recordOf(
  { auth: accountStatus },
  {
    profile: myProfile,
    profile_status: profileStatusBundle,
    privacy: privacyStatus,
    matching_badges: matchingBadgeCounts,
    daily_quiz: dailyQuiz,
    daily_summary: dailySummary,
    blocks: blockedRelationships,
  },
);

/** The start-up reply: the account's standing, and the data of the first screens as far as the service has it. */
export type AppBootstrap = Read<typeof appBootstrap>;

/** Fetches the start-up reply; the calls that follow are answered from the caches that it fills. */
export const fetchAppBootstrap = (): Promise<AppBootstrap> => whileSeeding(loadBootstrap());

/**
 * Runs up to its first await before whileSeeding registers the promise, all in the same turn, so
 * no other read can slip in between.
 */
async function loadBootstrap(): Promise<AppBootstrap> {
  const scope = captureAuthSessionScope(await getSessionRaw());
  if (!scope) throw new Error(NO_ACCOUNT);
  return dedupeRequest(scopedCachePath(PATH, scope), 'GET', async () => {
    const seedCaches = prepareSeeds(scope);
    const response = await authFetch(PATH, {
      startupQueue: true,
      timeoutMs: TIMEOUT_MS,
      accountScope: scope.accountKey,
    });
    if (!response.ok) throw new Error((await getResponseDetail(response)) || FAILED);
    // A body that isn't JSON becomes null, which the reader refuses, so it ends in the same error
    // as a reply of the wrong shape.
    const reply = appBootstrap(await response.json().catch(() => null));
    if (!reply) throw new Error(FAILED);
    // The member may have signed out or switched accounts while the request ran; the reply must
    // not reach the caches in that case.
    await requireCurrentScope(scope);
    seedCaches(reply);
    return reply;
  });
}

/** To be called before the request: what the member changes until the reply comes holds against it. */
function prepareSeeds(scope: AuthSessionScope): (reply: AppBootstrap) => void {
  const quizPath = accountScopedApiCachePath('/daily/quiz', scope.accountKey);
  const changeable = ['/privacy/status', '/blocks/relationships', quizPath];
  // If the quiz stands at generation 3 here and an answer raises it to 4 before the reply comes,
  // the quiz in the reply is outdated and is not stored.
  const generations = new Map(changeable.map((path) => [path, getCacheGeneration(path)]));
  const seed = (path: string, data: object | undefined) => {
    // Paths that weren't noted beforehand use their generation at the time of seeding.
    if (data) setCacheIfCurrent(path, data, generations.get(path) ?? getCacheGeneration(path));
  };
  return (reply) => {
    seed('/profiles/me', reply.profile);
    if (reply.profile_status) primeProfileStatusBundle(reply.profile_status, scope);
    seed('/privacy/status', reply.privacy);
    seed('/matching/badge-counts', reply.matching_badges);
    seed(quizPath, reply.daily_quiz);
    seed(accountScopedApiCachePath('/daily/status', scope.accountKey), reply.daily_summary);
    seed('/blocks/relationships', reply.blocks);
  };
}
