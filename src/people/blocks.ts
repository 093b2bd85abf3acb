import { type BlockedRelationships, blockedRelationships } from '../services/api/safetyApi';
import { cachedFetch, getCacheGeneration, invalidateCachePrefix } from '../services/requests/apiCache';
import { detailOr, rawDetailOr } from '../services/requests/apiErrors';
import { askService, tellService } from '../services/requests/serviceCalls';
import { forSameMember } from '../services/session/sameMember';
import { removeFeedCards, replaceBlockedUsers, upsertBlockedUsers } from './feedStore';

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
