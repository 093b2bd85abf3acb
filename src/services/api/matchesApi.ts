import { dedupeRequest } from '../requests/apiCache';
import { fixedText, rawDetailOr } from '../requests/apiErrors';
import {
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
  is_online: or(flag, false),
  last_active: textOrNull,
  is_verified: or(flag, false),
  summary_updated_at: textOrNull,
  /** How the match came about; "daily" for one made from a Daily introduction. */
  source: textOrNull,
  daily_introduction_id: numberOrNull,
  daily_can_reject: or(flag, false),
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

/** Two years' matches take a weak network longer than other answers do. */
const LIST_TIMEOUT_MS = 30_000;

const matchesCall = {
  failure: fixedText('Failed to load matches'),
  read: listOf(matchSummary),
  timeoutMs: LIST_TIMEOUT_MS,
};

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
    askService(path, {
      failure: fixedText('Failed to load match summary updates'),
      read: matchSummaryDelta,
      timeoutMs: LIST_TIMEOUT_MS,
    }),
  );
}

export const unmatchUser = (matchId: number): Promise<void> =>
  tellService(`/account/matches/${matchId}/unmatch`, { method: 'POST', failure: rawDetailOr('Unmatch failed') });
