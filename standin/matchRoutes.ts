import type { MatchSummary } from '../src/services/api/matchesApi';
import type { MatchingBadgeCounts } from '../src/services/api/tabBadgesApi';
import { messagesFor, previewOf, unreadOf } from './conversations';
import { incomingIntroductions } from './dailyRoutes';
import { idOf } from './fields';
import { memberRoute, type Route } from './http';
import { likesReceived } from './likeRoutes';
import { isConnected } from './live';
import type { Member } from './members';
import { mainPhotoUrl } from './profileViews';
import { endMatch, matchesOf, otherIn, requireMatch } from './relations';
import { type Match, memberWithId, type World } from './world';

function matchSummary(world: World, match: Match, member: Member): MatchSummary | null {
  const other = memberWithId(world, otherIn(match, member.id));
  if (!other) return null;
  const last = messagesFor(match, member.id).at(-1);
  const introduction = world.introductions.find(({ id }) => id === match.introductionId);
  return {
    match_id: match.id,
    user_id: other.id,
    name: other.profile.name,
    photo_url: mainPhotoUrl(world, other),
    last_message: previewOf(last, member.id),
    last_message_at: last?.at ?? null,
    unread: unreadOf(match, member.id),
    matched_at: match.at,
    is_online: other.privacy.showLastActive && isConnected(world, other.id),
    last_active: other.privacy.showLastActive ? other.lastActive : null,
    is_verified: other.verification === 'approved',
    summary_updated_at: match.changedAt,
    source: introduction ? 'daily' : 'swipe',
    daily_introduction_id: introduction?.id ?? null,
    // Whoever was written to may still end it, until one of them has answered.
    daily_can_reject: introduction?.person === member.id && match.messages.every(({ from }) => from !== member.id),
  };
}

/** Newest first, as the list shows them. */
const summariesOf = (world: World, member: Member, matches: readonly Match[]): MatchSummary[] =>
  matches
    .flatMap((match) => matchSummary(world, match, member) ?? [])
    .sort((one, other) =>
      (other.last_message_at ?? other.matched_at).localeCompare(one.last_message_at ?? one.matched_at),
    );

export function badgeCounts(world: World, member: Member): MatchingBadgeCounts {
  return {
    likes_count: likesReceived(world, member).length,
    unread_count: matchesOf(world, member.id).reduce((sum, match) => sum + unreadOf(match, member.id), 0),
    pending_daily_count: incomingIntroductions(world, member).length,
    communications_unread_count: world.threads.filter(({ owner, unread }) => owner === member.id && unread > 0).length,
  };
}

export const matchRoutes: readonly Route[] = [
  memberRoute('GET', '/matching/matches', ({ world, member }) =>
    summariesOf(world, member, matchesOf(world, member.id)),
  ),
  memberRoute('GET', '/matching/matches/hydrated', ({ world, member }) =>
    summariesOf(world, member, matchesOf(world, member.id)),
  ),
  memberRoute('GET', '/matching/matches/summary-delta', ({ world, member, query }) => {
    const since = query.get('since') ?? '';
    const known = (query.get('known_match_ids') ?? '').split(',').map(idOf);
    const matches = matchesOf(world, member.id);
    const current = new Set(matches.map(({ id }) => id));
    return {
      matches: summariesOf(
        world,
        member,
        matches.filter(({ changedAt }) => changedAt > since),
      ),
      removed_match_ids: known.filter((id) => id > 0 && !current.has(id)),
    };
  }),
  memberRoute('GET', '/matching/badge-counts', ({ world, member }) => ({ ...badgeCounts(world, member) })),
  memberRoute('POST', '/account/matches/:id/unmatch', ({ world, member, params }) => {
    endMatch(world, requireMatch(world, member.id, idOf(params.id)));
    return undefined;
  }),
];
