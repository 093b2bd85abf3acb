import { dedupeRequest, invalidateCachePrefix } from '../requests/apiCache';
import { fixedText, rawDetailOr } from '../requests/apiErrors';
import { seededFetch } from '../requests/bootstrapSeed';
import {
  anything,
  flag,
  listOf,
  listOrEmpty,
  nullOr,
  number,
  numberOrNull,
  or,
  type Read,
  recordOf,
  text,
  textOrNull,
} from '../requests/replyShapes';
import { askService, queryOf, tellService } from '../requests/serviceCalls';
import { normalizeStructuredLocation } from '../structuredLocation';
import { photoAssets, promptAnswer } from './profileReplies';

const isSet = or(flag, false);

const matchSummary = recordOf({
  match_id: number,
  user_id: number,
  name: or(text, ''),
  photo_url: textOrNull,
  last_message: or(text, ''),
  last_message_at: textOrNull,
  unread: or(number, 0),
  /** Empty when the service left it out. */
  matched_at: or(text, ''),
  is_online: isSet,
  last_active: textOrNull,
  is_verified: isSet,
  summary_updated_at: textOrNull,
  /** How the match came about; "daily" for one made from a Daily introduction. */
  source: textOrNull,
  daily_introduction_id: numberOrNull,
  daily_can_reject: isSet,
});

/** One match as it is listed. Times are the service's texts and compare as texts. */
export type MatchSummary = Read<typeof matchSummary>;

const matchSummaryPatch = recordOf(
  { match_id: number },
  {
    user_id: number,
    name: text,
    photo_url: nullOr(text),
    last_message: nullOr(text),
    last_message_at: nullOr(text),
    unread: number,
    matched_at: text,
    is_online: flag,
    last_active: nullOr(text),
    is_verified: flag,
    summary_updated_at: nullOr(text),
    source: nullOr(text),
    daily_introduction_id: nullOr(number),
    daily_can_reject: flag,
  },
);

/** What is news about a match: the fields that are there, null included, and no others. */
export type MatchSummaryPatch = Read<typeof matchSummaryPatch>;

const matchSummaryDelta = recordOf({ matches: listOf(matchSummaryPatch), removed_match_ids: listOrEmpty(number) });

export type MatchSummaryDelta = Read<typeof matchSummaryDelta>;

export const feedProfile = recordOf(
  {
    user_id: number,
    name: or(text, ''),
    age: numberOrNull,
    gender: or(text, ''),
    height_cm: numberOrNull,
    location: normalizeStructuredLocation,
    university: textOrNull,
    distance_km: numberOrNull,
    intent: or(text, ''),
    bio: textOrNull,
    is_verified: isSet,
    last_active: textOrNull,
    relationship_type: textOrNull,
    children: textOrNull,
    family_plans: textOrNull,
    religion: textOrNull,
    drinking: textOrNull,
    ethnicity: or(listOf(text), null),
  },
  {
    show_university: flag,
    interests: listOf(text),
    photo_urls: listOf(text),
    photo_assets: photoAssets,
    prompts: listOf(promptAnswer),
    same_campus: flag,
    song: anything,
  },
);

/** Another member's profile in the feed. Texts may hold HTML entities. */
export type FeedProfile = Read<typeof feedProfile>;

const feedPage = recordOf(
  { profiles: listOf(feedProfile), cursor: textOrNull, has_more: isSet },
  { relaxation: or(recordOf({ applied: isSet, relaxed_fields: listOrEmpty(text), reason: textOrNull }), null) },
);

export type FeedPage = Read<typeof feedPage>;

/** Answers that the feed is narrowed to; an unset one narrows nothing. */
export interface AdvancedFilters {
  religion?: string;
  /** Several, joined by commas. */
  ethnicity?: string;
  intent?: string;
  relationshipType?: string;
  drinking?: string;
}

/** Whom the member wants to see. */
export interface FeedCriteria extends AdvancedFilters {
  minAge?: number;
  maxAge?: number;
}

export interface FeedOptions {
  /** "held": leaves out what the phone still holds, in place of following the cursor. */
  excludeMode?: 'held';
  chainPreview?: boolean;
}

const EXCLUDED_MAX = 1_000;

export function fetchFeed(
  maxDistanceKm?: number | null,
  cursor?: string | null,
  limit = 30,
  excludeIds: readonly number[] = [],
  filters: FeedCriteria = {},
  { excludeMode, chainPreview }: FeedOptions = {},
): Promise<FeedPage> {
  const ethnicity = (filters.ethnicity ?? '')
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);
  const body = {
    limit,
    max_distance_km: maxDistanceKm || undefined,
    exclude_mode: excludeMode,
    cursor: excludeMode ? undefined : cursor || undefined,
    chain_preview: chainPreview || undefined,
    exclude_ids: excludeIds.length > 0 ? excludeIds.slice(0, EXCLUDED_MAX) : undefined,
    min_age: filters.minAge || undefined,
    max_age: filters.maxAge || undefined,
    religion: filters.religion || undefined,
    ethnicity: ethnicity.length > 0 ? ethnicity : undefined,
    intent: filters.intent || undefined,
    relationship_type: filters.relationshipType || undefined,
    drinking: filters.drinking || undefined,
  };
  return dedupeRequest(`/matching/feed:${JSON.stringify(body)}`, 'POST', () =>
    askService('/matching/feed', {
      method: 'POST',
      body,
      failure: fixedText('Failed to load feed'),
      read: feedPage,
    }),
  );
}

const swipeResult = recordOf({ swipe_id: numberOrNull, match: isSet, match_id: numberOrNull }, { soft_pass: flag });

export type SwipeResult = Read<typeof swipeResult>;

/** A second tap on the same button gets the first one's result. */
export const sendSwipe = (targetId: number, action: 'like' | 'pass'): Promise<SwipeResult> =>
  dedupeRequest(`${action}:${targetId}`, 'POST', () =>
    askService('/matching/swipe', {
      method: 'POST',
      body: { target_id: targetId, action },
      failure: rawDetailOr('Swipe failed'),
      read: swipeResult,
    }),
  );

export const undoSwipe = (swipeId: number): Promise<void> =>
  tellService(`/matching/swipe/${swipeId}`, { method: 'DELETE', failure: rawDetailOr('Undo failed') });

const pairChoice = recordOf({ swipe_ids: listOf(number), selected_swipe_id: numberOrNull });

export type PairChoice = Read<typeof pairChoice>;

/** Chooses one of two profiles, or with null neither. */
export const sendPairChoice = (leftId: number, rightId: number, selectedId: number | null): Promise<PairChoice> =>
  askService('/matching/pair-choice', {
    method: 'POST',
    body: { left_target_id: leftId, right_target_id: rightId, selected_target_id: selectedId },
    failure: rawDetailOr('Choice failed'),
    read: pairChoice,
  });

export const undoPairChoice = (swipeIds: readonly number[]): Promise<void> =>
  tellService('/matching/pair-choice/undo', {
    method: 'POST',
    body: { swipe_ids: swipeIds },
    failure: rawDetailOr('Undo failed'),
  });

const likeReceived = recordOf({
  entry_id: number,
  user_id: number,
  name: or(text, ''),
  photo_url: textOrNull,
  created_at: text,
  gold_reach_out_id: numberOrNull,
  gold_reach_out_status: textOrNull,
  gold_message_preview: textOrNull,
  last_active: textOrNull,
  is_verified: isSet,
});

export type LikeReceived = Read<typeof likeReceived>;

const likesReceived = recordOf({ likes: listOf(likeReceived) }, { count: number, total_count: number });

export type LikesReceived = Read<typeof likesReceived>;

export const fetchLikedYou = (): Promise<LikesReceived> =>
  dedupeRequest('/matching/liked-you', 'GET', () =>
    askService('/matching/liked-you', { failure: fixedText('Failed to load likes'), read: likesReceived }),
  );

const likedProfile = recordOf({
  entry_id: number,
  user_id: number,
  name: or(text, ''),
  photo_url: textOrNull,
  age: numberOrNull,
  location_label: textOrNull,
  gold_reach_out_id: numberOrNull,
  gold_reach_out_status: textOrNull,
});

/** Somebody whom the member liked. */
export type LikedProfile = Read<typeof likedProfile>;

const likedProfiles = recordOf({ profiles: listOf(likedProfile) });

export type LikedProfiles = Read<typeof likedProfiles>;

export const fetchLikedProfiles = (): Promise<LikedProfiles> =>
  askService('/matching/liked-profiles', {
    failure: fixedText('Failed to load profiles you liked'),
    read: likedProfiles,
  });

const createdReachOut = recordOf({ reach_out_id: number, status: or(text, 'pending') });

export type CreatedReachOut = Read<typeof createdReachOut>;

export const createGoldReachOut = (targetId: number, message: string, clientId: string): Promise<CreatedReachOut> =>
  askService('/matching/gold-reach-outs', {
    method: 'POST',
    body: { target_id: targetId, message, client_id: clientId },
    failure: rawDetailOr('Reach-out failed'),
    read: createdReachOut,
  });

const goldReachOut = recordOf({
  /** The member's side: "sender" or "recipient". */
  role: text,
  status: text,
  user_id: number,
  name: or(text, ''),
  photo_url: textOrNull,
  message: or(text, ''),
  created_at: textOrNull,
  /** The match that the recipient's answer made. */
  match_id: numberOrNull,
});

/** One opening message that a member sent to another before they match. */
export type GoldReachOut = Read<typeof goldReachOut>;

export const fetchGoldReachOut = (reachOutId: number): Promise<GoldReachOut> =>
  askService(`/matching/gold-reach-outs/${reachOutId}`, {
    failure: rawDetailOr('Reach-out unavailable'),
    read: goldReachOut,
  });

export const replyToGoldReachOut = (reachOutId: number, message: string, clientId: string): Promise<GoldReachOut> =>
  askService(`/matching/gold-reach-outs/${reachOutId}/reply`, {
    method: 'POST',
    body: { message, client_id: clientId },
    failure: rawDetailOr('Reply failed'),
    read: goldReachOut,
  });

export const declineGoldReachOut = (reachOutId: number): Promise<void> =>
  tellService(`/matching/gold-reach-outs/${reachOutId}/decline`, {
    method: 'POST',
    failure: rawDetailOr('Decline failed'),
  });

const matchesCall = { failure: fixedText('Failed to load matches'), read: listOf(matchSummary) };

export const fetchMatchesHydrated = (): Promise<MatchSummary[]> =>
  askService('/matching/matches/hydrated', matchesCall);

export const fetchMatches = (): Promise<MatchSummary[]> => askService('/matching/matches', matchesCall);

/** What changed since a time, and which of the known matches are gone. */
export function fetchMatchSummaryDelta(
  since: string | null,
  knownMatchIds: readonly number[],
): Promise<MatchSummaryDelta> {
  const query = queryOf({ since: since || null, known_match_ids: knownMatchIds.join(',') || null });
  const path = `/matching/matches/summary-delta${query}`;
  return dedupeRequest(path, 'GET', () =>
    askService(path, { failure: fixedText('Failed to load match summary updates'), read: matchSummaryDelta }),
  );
}

export const unmatchUser = (matchId: number): Promise<void> =>
  tellService(`/account/matches/${matchId}/unmatch`, { method: 'POST', failure: rawDetailOr('Unmatch failed') });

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
