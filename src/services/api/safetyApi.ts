import { removeFeedCards, replaceBlockedUsers, upsertBlockedUsers } from '../../discovery/feedStore';
import { cachedFetch, getCacheGeneration, invalidateCachePrefix } from '../requests/apiCache';
import { detailOr, rawDetailOr } from '../requests/apiErrors';
import { decimal, listOf, or, type Read, type Reader, recordOf, text } from '../requests/replyShapes';
import { askService, tellService } from '../requests/serviceCalls';
import { forSameMember } from '../session/sameMember';

/** Ids may come as texts. A list without anybody may be left out; what is no list must not pass for an empty one. */
const userIds: Reader<number[]> = (value) => {
  const ids = listOf(decimal)(value ?? []);
  return ids && [...new Set(ids)];
};

export const blockedRelationships = recordOf({
  blocked_ids: userIds,
  blocked_by_ids: userIds,
  /** Others whom a block keeps apart from the member. */
  blocked_relationship_ids: userIds,
});

export type BlockedRelationships = Read<typeof blockedRelationships>;

const RELATIONSHIPS = '/blocks/relationships';

/** Makes the phone hide exactly those whom the service says to hide. */
export async function syncBlockedRelationshipCache(): Promise<BlockedRelationships> {
  const follow = forSameMember();
  const generation = getCacheGeneration(RELATIONSHIPS);
  // An unreadable reply fails: taken for an empty list, it would bring blocked people back into the deck.
  const relationships = await cachedFetch(RELATIONSHIPS, () =>
    askService(RELATIONSHIPS, { failure: detailOr('Failed to load block list'), read: blockedRelationships }),
  );
  // Whom the member blocked meanwhile is missing in this list.
  if (getCacheGeneration(RELATIONSHIPS) !== generation) return relationships;
  follow(() => {
    const hidden = [...new Set([...relationships.blocked_ids, ...relationships.blocked_relationship_ids])];
    replaceBlockedUsers(hidden);
    removeFeedCards(hidden);
  });
  return relationships;
}

export function excludeBlockedProfileLocally(userId: number): void {
  const follow = forSameMember();
  follow(() => {
    upsertBlockedUsers([userId]);
    removeFeedCards([userId]);
  });
}

export async function blockUser(blockedId: number, reason = ''): Promise<void> {
  const follow = forSameMember();
  await tellService('/blocks', {
    method: 'POST',
    body: { blocked_id: blockedId, reason: reason || 'blocked_from_profile' },
    failure: rawDetailOr('Block failed'),
  });
  follow(() => excludeBlockedProfileLocally(blockedId));
  invalidateCachePrefix('/blocks');
}

export const ALREADY_REPORTED_MESSAGE = "You've already reported this person. Our team is reviewing it.";

export type ReportResult = 'submitted' | 'already_reported';

export const submitReport = (reportedId: number | null, reason: string, details?: string): Promise<ReportResult> =>
  askService('/reports', {
    method: 'POST',
    body: { reported_id: reportedId, reason, details },
    failure: rawDetailOr('Report failed'),
    read: (reply) => (reportReply(reply)?.status === 'already_reported' ? 'already_reported' : 'submitted'),
  });

const reportReply = recordOf({ status: or(text, '') });

export const submitFeedback = (category: string, subject: string, description: string): Promise<void> =>
  tellService('/feedback', {
    method: 'POST',
    body: { category, subject, description },
    failure: rawDetailOr('Failed to submit feedback'),
  });
