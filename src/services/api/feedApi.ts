import { dedupeRequest } from '../requests/apiCache';
import { fixedText, rawDetailOr } from '../requests/apiErrors';
import {
  anything,
  flag,
  listOf,
  listOrEmpty,
  number,
  numberOrNull,
  or,
  type Read,
  recordOf,
  text,
  textOrNull,
} from '../requests/replyShapes';
import { askService, tellService } from '../requests/serviceCalls';
import { normalizeStructuredLocation } from '../structuredLocation';
import { photoAssets, promptAnswer } from './profileReplies';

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
    is_verified: or(flag, false),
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
  { profiles: listOf(feedProfile), cursor: textOrNull, has_more: or(flag, false) },
  {
    relaxation: or(recordOf({ applied: or(flag, false), relaxed_fields: listOrEmpty(text), reason: textOrNull }), null),
  },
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

interface FeedOptions {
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

const swipeResult = recordOf(
  { swipe_id: numberOrNull, match: or(flag, false), match_id: numberOrNull },
  { soft_pass: flag },
);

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

type PairChoice = Read<typeof pairChoice>;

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
