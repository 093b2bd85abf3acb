import { accountScopedApiCachePath, dedupeRequest, getCacheGeneration, setCacheIfCurrent } from '../requests/apiCache';
import { whileSeeding } from '../requests/bootstrapSeed';
import { getResponseDetail } from '../requests/errorText';
import { type Read, recordOf } from '../requests/replyShapes';
import { authFetch } from '../requests/requestRoad';
import { type AuthSessionScope, captureAuthSessionScope } from '../session/authScope';
import { getSessionRaw } from '../session/sessionStore';
import { accountStatus } from './accountApi';
import { dailyQuiz, dailySummary } from './dailyApi';
import { privacyStatus } from './privacyApi';
import { myProfile } from './profileReplies';
import { blockedRelationships } from './safetyApi';
import { prepareProfileStatusBundle, profileStatusBundle, requireCurrentScope, scopedCachePath } from './statusBundle';
import { matchingBadgeCounts } from './tabBadgesApi';

const PATH = '/app/bootstrap';
const TIMEOUT_MS = 15_000;
const FAILED = 'Failed to load app bootstrap';
const NO_ACCOUNT = 'Unable to load app bootstrap without a signed-in account.';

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
    const reply = appBootstrap(await response.json().catch(() => null));
    if (!reply) throw new Error(FAILED);
    await requireCurrentScope(scope);
    seedCaches(reply);
    return reply;
  });
}

/** Must be called before the request: what the member changes and other calls bring until the reply comes is newer. */
function prepareSeeds(scope: AuthSessionScope): (reply: AppBootstrap) => void {
  const seedOf = (path: string) => {
    const generation = getCacheGeneration(path);
    return (data: object | undefined) => {
      if (data) setCacheIfCurrent(path, data, generation);
    };
  };
  const seedStatus = prepareProfileStatusBundle(scope);
  const seedPrivacy = seedOf('/privacy/status');
  const seedBadges = seedOf('/matching/badge-counts');
  const seedQuiz = seedOf(accountScopedApiCachePath('/daily/quiz', scope.accountKey));
  const seedDaily = seedOf(accountScopedApiCachePath('/daily/status', scope.accountKey));
  const seedBlocks = seedOf('/blocks/relationships');
  return (reply) => {
    if (reply.profile_status) seedStatus(reply.profile_status);
    seedPrivacy(reply.privacy);
    seedBadges(reply.matching_badges);
    seedQuiz(reply.daily_quiz);
    seedDaily(reply.daily_summary);
    seedBlocks(reply.blocks);
  };
}
