import type { MatchSummary, MatchSummaryPatch } from '../services/api/matchesApi';

/** A match of which the phone knows nothing yet. */
export function defaultMatch(matchId: number): MatchSummary {
  const now = new Date().toISOString();
  return {
    match_id: matchId,
    user_id: 0,
    name: 'Match',
    photo_url: null,
    last_message: '',
    last_message_at: null,
    unread: 0,
    matched_at: now,
    is_online: false,
    last_active: null,
    is_verified: false,
    summary_updated_at: now,
    source: null,
    daily_introduction_id: null,
    daily_can_reject: false,
  };
}

const flag = (value: unknown, base: boolean) => (typeof value === 'boolean' ? value : base);
const count = (value: unknown, base: number) => (typeof value === 'number' ? value : base);
const filledText = (value: unknown, base: string) => (typeof value === 'string' && value.trim() ? value : base);
/** Null clears the field; only a missing one leaves it. */
const optional = <Value>(value: Value | null | undefined, base: Value | null) =>
  value === undefined ? base : value || null;

export function mergeMatch(base: MatchSummary, patch: MatchSummaryPatch): MatchSummary {
  return {
    match_id: patch.match_id,
    user_id: count(patch.user_id, base.user_id),
    name: filledText(patch.name, base.name),
    photo_url: optional(patch.photo_url, base.photo_url),
    last_message: optional(patch.last_message, base.last_message) ?? '',
    last_message_at: optional(patch.last_message_at, base.last_message_at),
    unread: count(patch.unread, base.unread),
    matched_at: filledText(patch.matched_at, base.matched_at),
    is_online: flag(patch.is_online, base.is_online),
    last_active: optional(patch.last_active, base.last_active),
    is_verified: flag(patch.is_verified, base.is_verified),
    summary_updated_at: mergeUpdateTime(base, patch),
    source: optional(patch.source, base.source),
    daily_introduction_id: optional(patch.daily_introduction_id, base.daily_introduction_id),
    daily_can_reject: flag(patch.daily_can_reject, base.daily_can_reject),
  };
}

/** The time of a change; without one of its own, it counts as made when its message was. */
function mergeUpdateTime(base: MatchSummary, patch: MatchSummaryPatch): string {
  const told =
    patch.summary_updated_at === undefined
      ? patch.last_message_at || base.summary_updated_at
      : patch.summary_updated_at;
  return told || patch.matched_at || base.summary_updated_at || base.matched_at;
}
