/*
 * Loads the counts behind the tab badges, with one path serving as request address, seed key and
 * cache key, so that a fetch and a later invalidation always mean the same entry.
 */
import { dedupeRequest, invalidateCachePrefix } from '../requests/apiCache';
import { fixedText } from '../requests/apiErrors';
import { seededFetch } from '../requests/bootstrapSeed';
import { number, or, type Read, recordOf } from '../requests/replyShapes';
import { askService } from '../requests/serviceCalls';

/**
 * The first two counts must be numbers or the whole reply is refused; the last two fall back to 0
 * when the service leaves them out.
 */
export const matchingBadgeCounts = recordOf({
  likes_count: number,
  unread_count: number,
  pending_daily_count: or(number, 0),
  communications_unread_count: or(number, 0),
});

export type MatchingBadgeCounts = Read<typeof matchingBadgeCounts>;

const BADGE_COUNTS = '/matching/badge-counts';

export const fetchMatchingBadgeCounts = (): Promise<MatchingBadgeCounts> =>
  seededFetch(BADGE_COUNTS, () =>
    dedupeRequest(BADGE_COUNTS, 'GET', () =>
      askService(BADGE_COUNTS, { failure: fixedText('Failed to load tab badges'), read: matchingBadgeCounts }),
    ),
  );

export const invalidateMatchingBadgeCountsCache = (): void => invalidateCachePrefix(BADGE_COUNTS);
