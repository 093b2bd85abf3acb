import { shallow } from 'zustand/shallow';
import { defaultMatch, mergeMatch } from '../people/matchMerge';
import type { IncomingDailyRequest } from '../services/api/dailyApi';
import type { MatchSummary, MatchSummaryDelta, MatchSummaryPatch } from '../services/api/matchesApi';

type Matches = readonly MatchSummary[];

/** Times of the service compare as texts. Records with the same time keep their order. */
function latestFirst<Item>(items: readonly Item[], timeOf: (item: Item) => string | null): Item[] {
  return [...items].sort((one, other) => {
    const [time, otherTime] = [timeOf(one) ?? '', timeOf(other) ?? ''];
    if (time === otherTime) return 0;
    return time < otherTime ? 1 : -1;
  });
}

export const inListOrder = (matches: Matches): MatchSummary[] =>
  latestFirst(matches, ({ last_message_at, matched_at }) => last_message_at || matched_at);

export const inRequestOrder = (requests: readonly IncomingDailyRequest[]): IncomingDailyRequest[] =>
  latestFirst(requests, ({ reached_out_at, expires_at }) => reached_out_at || expires_at);

/** The newest of these times, from which the next refresh asks on. */
export const latestUpdate = (patches: readonly MatchSummaryPatch[], since: string | null): string | null =>
  patches.reduce<string | null>((latest, { summary_updated_at, last_message_at, matched_at }) => {
    const time = summary_updated_at || last_message_at || matched_at || '';
    return time > (latest ?? '') ? time : latest;
  }, since);

/** A whole list says what is gone by leaving it out. */
export function toDelta(matches: Matches, whole: readonly MatchSummaryPatch[]): MatchSummaryDelta {
  const given = new Set(whole.map(({ match_id }) => match_id));
  const removed_match_ids = matches.flatMap(({ match_id }) => (given.has(match_id) ? [] : [match_id]));
  return { matches: [...whole], removed_match_ids };
}

/** Rows stay where they are; new ones come last. */
export function withDelta(matches: Matches, { matches: patches, removed_match_ids }: MatchSummaryDelta): Matches {
  const rows = new Map(matches.map((match) => [match.match_id, match]));
  for (const matchId of removed_match_ids) rows.delete(matchId);
  for (const patch of patches) {
    const row = rows.get(patch.match_id);
    const merged = mergeMatch(row ?? defaultMatch(patch.match_id), patch);
    // What would be drawn the same stays the same record, and isn't drawn again.
    const isSame = row && shallow({ ...row, summary_updated_at: merged.summary_updated_at }, merged);
    if (!isSame) rows.set(patch.match_id, merged);
  }
  return [...rows.values()];
}

/** What a conversation tells its row. */
export interface RowNews {
  matchId: number;
  /** Empty: the row keeps what it says. */
  lastMessage: string;
  at?: string | null;
  unread?: number | 'one more';
}

/** Leaves the time of the last update alone, which only the service knows. */
export function withRowNews(matches: Matches, { matchId, lastMessage, at, unread }: RowNews): Matches {
  const row = matches.find(({ match_id }) => match_id === matchId);
  if (!row) return matches;
  const changed: MatchSummary = {
    ...row,
    last_message: lastMessage || row.last_message,
    last_message_at: at || row.last_message_at || (lastMessage ? new Date().toISOString() : null),
    unread: unread === 'one more' ? row.unread + 1 : (unread ?? row.unread),
  };
  return matches.map((match) => (match === row ? changed : match));
}
