import { clearTables, createTable, localStore, parseJson, putRows, quietly } from '../device/localStore';
import type { Database } from '../device/sqliteTypes';
import { type IncomingDailyRequest, incomingDailyRequest } from '../services/api/dailyApi';
import type { MatchSummary, MatchSummaryDelta, MatchSummaryPatch } from '../services/api/matchesApi';
import { isActiveIncomingDailyRequest } from '../services/incomingRequestExpiry';
import { defaultMatch, mergeMatch } from './matchMerge';

const matches = {
  name: 'matches',
  columns: {
    match_id: 'INTEGER PRIMARY KEY',
    user_id: 'INTEGER NOT NULL',
    name: "TEXT NOT NULL DEFAULT ''",
    photo_url: 'TEXT',
    last_message: "TEXT NOT NULL DEFAULT ''",
    last_message_at: 'TEXT',
    unread: 'INTEGER NOT NULL DEFAULT 0',
    matched_at: 'TEXT NOT NULL',
    is_online: 'INTEGER NOT NULL DEFAULT 0',
    last_active: 'TEXT',
    is_verified: 'INTEGER NOT NULL DEFAULT 0',
    summary_updated_at: 'TEXT',
    source: 'TEXT',
    daily_introduction_id: 'INTEGER',
    daily_can_reject: 'INTEGER NOT NULL DEFAULT 0',
  },
};

const incomingDailyRequests = {
  name: 'incoming_daily_requests',
  columns: {
    intro_id: 'INTEGER PRIMARY KEY',
    reached_out_at: 'TEXT',
    expires_at: 'TEXT',
    status: "TEXT NOT NULL DEFAULT ''",
    match_id: 'INTEGER',
    payload_json: 'TEXT NOT NULL',
  },
};

const matchesMeta = {
  name: 'matches_meta',
  columns: { key: 'TEXT PRIMARY KEY', value: 'TEXT NOT NULL' },
};

const matchesDatabase = localStore('livoza_matches.db', (database) => {
  createTable(database, matches);
  createTable(database, matchesMeta);
  createTable(database, incomingDailyRequests);
  database.exec(`
    CREATE INDEX IF NOT EXISTS idx_matches_recency ON matches (last_message_at DESC, matched_at DESC);
    CREATE INDEX IF NOT EXISTS idx_incoming_daily_requests_recency
      ON incoming_daily_requests (reached_out_at DESC, expires_at DESC, intro_id DESC);
  `);
});

const readMatch = (row: MatchSummary): MatchSummary => ({
  ...row,
  is_online: Boolean(row.is_online),
  is_verified: Boolean(row.is_verified),
  daily_can_reject: Boolean(row.daily_can_reject),
  summary_updated_at: row.summary_updated_at || row.last_message_at || row.matched_at || null,
});

function putMatches(database: Database, summaries: Iterable<MatchSummary>): void {
  const rows = Array.from(summaries, (summary) => ({
    ...summary,
    is_online: summary.is_online ? 1 : 0,
    is_verified: summary.is_verified ? 1 : 0,
    daily_can_reject: summary.daily_can_reject ? 1 : 0,
  }));
  putRows(database, matches, rows);
}

export function initMatchesDb(): void {
  matchesDatabase();
}

const LAST_CHANGED_FIRST = 'ORDER BY COALESCE(summary_updated_at, last_message_at, matched_at) DESC';

/** Every match, the one that changed last first. */
export function loadMatches(): MatchSummary[] {
  return matchesDatabase().all<MatchSummary>(`SELECT * FROM matches ${LAST_CHANGED_FIRST}`).map(readMatch);
}

/** The people of `loadMatches`, without their records: the deck asks at each visit, and whole records take a moment. */
export const loadMatchedUserIds = (): number[] =>
  matchesDatabase()
    .all<{ user_id: number }>(`SELECT user_id FROM matches ${LAST_CHANGED_FIRST}`)
    .map(({ user_id }) => user_id);

export function getMatchSummary(matchId: number): MatchSummary | null {
  const row = matchesDatabase().first<MatchSummary>('SELECT * FROM matches WHERE match_id = ?', [matchId]);
  return row && readMatch(row);
}

/** The newest update up to which the stored matches are complete, as the service told it; null until they are. */
export const loadNewestUpdate = (): string | null => readNewestUpdate(matchesDatabase());

const readNewestUpdate = (database: Database): string | null =>
  database.first<{ value: string }>("SELECT value FROM matches_meta WHERE key = 'newest_update'")?.value ?? null;

/** News that could not be stored leave a gap: those after them don't hide it, and the next start asks for all again. */
function noteNewestUpdate(database: Database, { since, newest }: NewsSpan): void {
  if (!newest || (since !== null && since !== readNewestUpdate(database))) return;
  putRows(database, matchesMeta, [{ key: 'newest_update', value: newest }]);
}

/** The phone can't tell how a match stands: the next refresh asks for all of them again. */
export function forgetNewestUpdate(): void {
  matchesDatabase().run("DELETE FROM matches_meta WHERE key = 'newest_update'");
}

const FETCHED_CHAT = 'fetched_chat:';

/** The newest messages of a match lie on the phone; this was the last one's time when they were fetched. */
export const noteFetchedChat = (matchId: number, lastMessageAt: string): void =>
  putRows(matchesDatabase(), matchesMeta, [{ key: FETCHED_CHAT + matchId, value: lastMessageAt }]);

/** These times, by match id. */
export const loadFetchedChats = (): Map<number, string> =>
  new Map(
    matchesDatabase()
      .all<{ key: string; value: string }>(`SELECT * FROM matches_meta WHERE key LIKE '${FETCHED_CHAT}%'`)
      .map(({ key, value }) => [Number(key.slice(FETCHED_CHAT.length)), value]),
  );

/** What an answer covers: since when it was asked for, null for everything, and the newest update in it. */
interface NewsSpan {
  since: string | null;
  newest: string | null;
}

const NO_NEWS: NewsSpan = { since: null, newest: null };

export function upsertMatchSummary(patch: MatchSummaryPatch): MatchSummary {
  const merged = mergeMatch(getMatchSummary(patch.match_id) ?? defaultMatch(patch.match_id), patch);
  putMatches(matchesDatabase(), [merged]);
  return merged;
}

let removals = 0;
const removedAt = new Map<number, number>();

function noteRemoval(matchIds: readonly number[]): void {
  removals += 1;
  for (const matchId of matchIds) removedAt.set(matchId, removals);
}

/**
 * The stamp of a request for matches, taken before it is sent. A match that ends while the answer is on its way stays
 * away, though the answer still lists it; an answer to a later request may bring it back.
 */
export const stampMatchRequest = (): number => removals;

export const withoutEnded = (patches: readonly MatchSummaryPatch[], stamp: number): MatchSummaryPatch[] =>
  patches.filter(({ match_id }) => (removedAt.get(match_id) ?? 0) <= stamp);

/** A match that is both removed and changed starts anew with the change. */
export function applyMatchSummaryDelta(
  { matches: patches, removed_match_ids }: MatchSummaryDelta,
  stamp: number,
  span = NO_NEWS,
): void {
  const database = matchesDatabase();
  const news = withoutEnded(patches, stamp);
  database.transaction(() => {
    database.runMany(
      'DELETE FROM matches WHERE match_id = ?',
      removed_match_ids.map((id) => [id]),
    );
    const stored = database.all<MatchSummary>(
      'SELECT * FROM matches WHERE match_id IN (SELECT value FROM json_each(?))',
      [JSON.stringify(news.map((patch) => patch.match_id))],
    );
    putMatches(database, mergeAll(stored.map(readMatch), news));
    noteNewestUpdate(database, span);
  });
  noteRemoval(removed_match_ids);
}

function mergeAll(stored: readonly MatchSummary[], patches: readonly MatchSummaryPatch[]): Iterable<MatchSummary> {
  const known = new Map(stored.map((summary) => [summary.match_id, summary]));
  const merged = new Map<number, MatchSummary>();
  for (const patch of patches) {
    const base = merged.get(patch.match_id) ?? known.get(patch.match_id) ?? defaultMatch(patch.match_id);
    merged.set(patch.match_id, mergeMatch(base, patch));
  }
  return merged.values();
}

/** The whole list, as the service gave it. When it fails, the matches that were stored stay. */
export function replaceAllMatches(
  summaries: readonly MatchSummaryPatch[],
  stamp: number,
  newest: string | null = null,
): void {
  const database = matchesDatabase();
  // The screen holds the new list already, and its next refresh stores it again.
  quietly(() =>
    database.transaction(() => {
      const stored = loadMatches();
      database.run('DELETE FROM matches');
      putMatches(database, mergeAll(stored, withoutEnded(summaries, stamp)));
      noteNewestUpdate(database, { since: null, newest });
    }),
  );
}

export function removeMatch(matchId: number): void {
  noteRemoval([matchId]);
  const database = matchesDatabase();
  database.run('DELETE FROM matches WHERE match_id = ?', [matchId]);
  // Its messages go, too.
  database.run('DELETE FROM matches_meta WHERE key = ?', [FETCHED_CHAT + matchId]);
}

export function replaceIncomingDailyRequests(requests: readonly IncomingDailyRequest[]): void {
  const database = matchesDatabase();
  const now = Date.now();
  const rows = requests
    .filter((request) => isActiveIncomingDailyRequest(request, now))
    .map((request) => ({
      intro_id: request.id,
      reached_out_at: request.reached_out_at || null,
      expires_at: request.expires_at || null,
      status: request.status,
      match_id: request.match_id || null,
      payload_json: JSON.stringify(request),
    }));
  database.transaction(() => {
    database.run('DELETE FROM incoming_daily_requests');
    putRows(database, incomingDailyRequests, rows);
  });
}

/** The requests that can still be answered, newest first; all others are deleted and counted. */
export function loadIncomingDailyRequestsWithMeta(): { requests: IncomingDailyRequest[]; prunedCount: number } {
  const database = matchesDatabase();
  const rows = database.all<{ intro_id: number; payload_json: string }>(
    `SELECT intro_id, payload_json FROM incoming_daily_requests
     ORDER BY COALESCE(reached_out_at, expires_at, '') DESC, intro_id DESC`,
  );
  const now = Date.now();
  const requests: IncomingDailyRequest[] = [];
  const pruned: [number][] = [];
  for (const { intro_id, payload_json } of rows) {
    const request = incomingDailyRequest(parseJson(payload_json));
    if (request?.id === intro_id && isActiveIncomingDailyRequest(request, now)) requests.push(request);
    else pruned.push([intro_id]);
  }
  if (pruned.length > 0) database.runMany('DELETE FROM incoming_daily_requests WHERE intro_id = ?', pruned);
  return { requests, prunedCount: pruned.length };
}

export function removeIncomingDailyRequest(requestId: number): void {
  matchesDatabase().run('DELETE FROM incoming_daily_requests WHERE intro_id = ?', [requestId]);
}

export function clearMatchesData(): void {
  clearTables(matchesDatabase(), [matches, incomingDailyRequests, matchesMeta]);
}
