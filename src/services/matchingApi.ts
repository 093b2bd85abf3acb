/*
 * Describes the records for matches, the feed, swipes, likes and badge counts. These are types
 * alone, so they check nothing at run time. A field with a question mark may be absent, whereas
 * one typed with null is expected to be there even when it has no value.
 */
import type { PromptAnswer, ServerPhotoAsset } from './profileApi';
import type { StructuredLocation } from './structuredLocation';

/** One match as it is listed. Times are the service's texts and compare as texts. */
export interface MatchSummary {
  match_id: number;
  user_id: number;
  name: string;
  photo_url: string | null;
  last_message: string;
  last_message_at: string | null;
  unread: number;
  matched_at: string;
  is_online: boolean;
  last_active: string | null;
  is_verified: boolean;
  summary_updated_at: string | null;
  /** How the match came about; "daily" for one made from a Daily introduction. */
  source: string | null;
  daily_introduction_id: number | null;
  daily_can_reject: boolean;
}

/**
 * Changed matches come as whole MatchSummary records, not as single fields; removed ones are named
 * by their match_id.
 */
export interface MatchSummaryDelta {
  matches: MatchSummary[];
  removed_match_ids: number[];
}

/** Another member's profile in the feed. Texts may hold HTML entities. */
export interface FeedProfile {
  user_id: number;
  name: string;
  age: number | null;
  gender: string;
  height_cm: number | null;
  location: StructuredLocation | null;
  university: string | null;
  show_university?: boolean;
  distance_km: number | null;
  intent: string;
  bio: string | null;
  /**
   * The optional lists may be absent, so a reader needs a default before looping over them.
   */
  interests?: string[];
  photo_urls?: string[];
  photo_assets?: ServerPhotoAsset[];
  prompts?: PromptAnswer[];
  is_verified: boolean;
  last_active: string | null;
  relationship_type: string | null;
  children: string | null;
  family_plans: string | null;
  religion: string | null;
  drinking: string | null;
  ethnicity: string[] | null;
  same_campus?: boolean;
  /**
   * Typed unknown, so its shape must be checked before a field is read.
   */
  song?: unknown;
}

export interface FeedPage {
  profiles: FeedProfile[];
  cursor: string | null;
  has_more: boolean;
  /**
   * Absent and null both have to be handled before relaxed_fields is read.
   */
  relaxation?: { applied: boolean; relaxed_fields: string[]; reason: string | null } | null;
}

export interface SwipeResult {
  /**
   * The type doesn't tie the ids to match: check match_id for null even when match is true.
   */
  swipe_id: number | null;
  match: boolean;
  match_id: number | null;
  soft_pass?: boolean;
}

export interface LikeReceived {
  /**
   * Number or text: 5 and "5" are different under === and as keys of a Map.
   */
  entry_id: number | string;
  user_id: number;
  name: string;
  photo_url: string | null;
  created_at: string;
  gold_reach_out_id: number | null;
  gold_reach_out_status: string | null;
  gold_message_preview: string | null;
  last_active: string | null;
  is_verified: boolean;
}

export interface LikesReceived {
  count: number;
  total_count: number;
  likes: LikeReceived[];
}

export interface MatchingBadgeCounts {
  likes_count: number;
  unread_count: number;
  pending_daily_count: number;
  communications_unread_count: number;
}
