import { restartApp, startPhoneWith } from '../device/scriptedDatabase.web';
import { openDatabase } from '../device/sqlite';
import type { IncomingDailyRequest } from '../services/api/dailyApi';
import type { MatchSummaryPatch } from '../services/api/matchesApi';
import {
  applyMatchSummaryDelta,
  clearMatchesData,
  getMatchSummary,
  loadIncomingDailyRequestsWithMeta,
  loadMatches,
  loadNewestUpdate,
  removeMatch,
  replaceAllMatches,
  replaceIncomingDailyRequests,
  stampMatchRequest,
  upsertMatchSummary,
} from './matchesStore';
import { defaultMatch, mergeMatch } from './matchMerge';

const at = (hour: number) => `2026-03-01T${String(hour).padStart(2, '0')}:00:00Z`;
const storedIds = () => loadMatches().map(({ match_id }) => match_id);

const stored = {
  ...defaultMatch(1),
  name: 'Rudo',
  photo_url: 'https://media/1.jpg',
  last_message: 'Hi',
  last_message_at: at(2),
  matched_at: at(1),
  summary_updated_at: at(3),
  source: 'daily',
};

beforeEach(() => startPhoneWith());

test.each<{ name: string; patch: Omit<MatchSummaryPatch, 'match_id'>; changed: Partial<MatchSummaryPatch> }>([
  { name: 'blank name and time: kept', patch: { name: ' ', matched_at: '' }, changed: {} },
  {
    name: 'null clears what may be missing',
    patch: { photo_url: null, source: null },
    changed: { photo_url: null, source: null },
  },
  {
    name: 'a message moves the match up',
    patch: { last_message_at: at(5) },
    changed: { last_message_at: at(5), summary_updated_at: at(5) },
  },
  {
    name: 'its own time wins',
    patch: { last_message_at: at(5), summary_updated_at: at(6) },
    changed: { last_message_at: at(5), summary_updated_at: at(6) },
  },
  {
    name: 'a removed last message leaves the place',
    patch: { last_message: '', last_message_at: null },
    changed: { last_message: '', last_message_at: null },
  },
  {
    name: 'an emptied time falls back to the match',
    patch: { summary_updated_at: null, matched_at: at(4) },
    changed: { matched_at: at(4), summary_updated_at: at(4) },
  },
])('news of a match: $name', ({ patch, changed }) => {
  expect(mergeMatch(stored, { match_id: 1, ...patch })).toEqual({ ...stored, ...changed });
});

test('an older file keeps its matches and gains what came later', async () => {
  await startPhoneWith({
    'livoza_matches.db': `
      CREATE TABLE matches (match_id INTEGER PRIMARY KEY, user_id INTEGER NOT NULL, name TEXT NOT NULL DEFAULT '',
        photo_url TEXT, last_message TEXT NOT NULL DEFAULT '', last_message_at TEXT, unread INTEGER NOT NULL DEFAULT 0,
        matched_at TEXT NOT NULL, is_online INTEGER NOT NULL DEFAULT 0, last_active TEXT);
      INSERT INTO matches (match_id, user_id, last_message_at, matched_at) VALUES
        (1, 11, NULL, '${at(4)}'), (2, 12, '${at(6)}', '${at(1)}');
    `,
  });
  upsertMatchSummary({ match_id: 3, summary_updated_at: at(5), is_verified: true });
  await restartApp();
  expect(loadMatches()).toMatchObject([
    { match_id: 2, summary_updated_at: at(6), is_verified: false, daily_can_reject: false, source: null },
    { match_id: 3, name: 'Match', user_id: 0, is_verified: true },
    { match_id: 1, summary_updated_at: at(4) },
  ]);
});

const replaceAll = (patches: readonly MatchSummaryPatch[]) => replaceAllMatches(patches, stampMatchRequest());
const applyDelta = (matches: MatchSummaryPatch[], removed_match_ids: number[] = []) =>
  applyMatchSummaryDelta({ matches, removed_match_ids }, stampMatchRequest());

test('a delta removes first, then merges; a list that can not be stored leaves the old one', () => {
  replaceAll([stored, { match_id: 2, name: 'Tendai', user_id: 12 }, { match_id: 3 }]);
  applyDelta([{ match_id: 1, unread: 4 }, { match_id: 1, is_online: true }, { match_id: 2 }], [2, 3]);
  expect(getMatchSummary(1)).toEqual({ ...stored, unread: 4, is_online: true });
  expect(getMatchSummary(2)).toMatchObject({ name: 'Match', user_id: 0 });
  expect(getMatchSummary(3)).toBeNull();

  const unusable = { match_id: 5, unread: Number.NaN };
  replaceAll([{ match_id: 4 }, unusable]);
  expect(() => applyDelta([{ match_id: 4 }, unusable], [1])).toThrow();
  expect(storedIds().sort()).toEqual([1, 2]);
});

test('the next start asks again for news that could not be stored, whatever was stored after them', () => {
  const take = (patch: MatchSummaryPatch, since: string | null, newest: string) =>
    applyMatchSummaryDelta({ matches: [patch], removed_match_ids: [] }, stampMatchRequest(), { since, newest });
  take({ match_id: 1 }, null, at(1));
  take({ match_id: 1 }, at(1), at(2));
  expect(() => take({ match_id: 5, unread: Number.NaN }, at(2), at(3))).toThrow();
  take({ match_id: 1 }, at(3), at(4));
  expect(loadNewestUpdate()).toBe(at(2));
  replaceAllMatches([stored], stampMatchRequest(), at(5));
  expect(loadNewestUpdate()).toBe(at(5));
  clearMatchesData();
  expect(loadNewestUpdate()).toBeNull();
});

test('a whole list ends what it lacks, and a match without its time keeps the known one', () => {
  replaceAll([stored, { match_id: 2 }]);
  replaceAll([{ ...stored, matched_at: '' }]);
  expect(loadMatches()).toEqual([stored]);
});

test('an answer that was asked for before a match ended does not bring it back, a later one may', () => {
  replaceAll([stored, { match_id: 2 }]);
  const stamp = stampMatchRequest();
  removeMatch(1);
  applyDelta([], [2]);
  applyMatchSummaryDelta({ matches: [{ match_id: 1 }, { match_id: 3 }], removed_match_ids: [] }, stamp);
  replaceAllMatches([stored, { match_id: 2 }, { match_id: 3 }], stamp);
  expect(storedIds()).toEqual([3]);
  replaceAll([stored]);
  expect(storedIds()).toEqual([1]);
});

test('only Daily requests that can be answered are kept; damaged ones are dropped alone', () => {
  const request = (id: number, changes: Partial<IncomingDailyRequest> = {}) =>
    ({
      id,
      status: 'reached_out',
      reached_out_at: new Date(Date.now() - id * 1000).toISOString(),
      profile: { user_id: id },
      ...changes,
    }) as IncomingDailyRequest;
  replaceIncomingDailyRequests([
    request(2),
    request(1),
    request(3, { match_id: 9 }),
    request(4, { expires_at: at(1) }),
  ]);
  const database = openDatabase('livoza_matches.db');
  const insert = 'INSERT INTO incoming_daily_requests (intro_id, payload_json) VALUES (?, ?)';
  database.runMany(insert, [
    [5, '{"id":5,'],
    [6, JSON.stringify(request(7))],
    [8, 'null'],
    [9, JSON.stringify({ ...request(9), profile: 'Chipo' })],
  ]);
  const { requests, prunedCount } = loadIncomingDailyRequestsWithMeta();
  expect([requests.map(({ id }) => id), prunedCount]).toEqual([[1, 2], 4]);
  expect(loadIncomingDailyRequestsWithMeta().prunedCount).toBe(0);
  replaceIncomingDailyRequests([]);
  expect(loadIncomingDailyRequestsWithMeta().requests).toEqual([]);
});
