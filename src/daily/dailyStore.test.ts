import { restartApp, startPhoneWith } from '../device/scriptedDatabase.web';
import { openDatabase } from '../device/sqlite';
import type { DailyIntroduction, DailyQuiz, DailyToday } from '../services/api/dailyApi';
import { clearDailyData, loadDailySnapshot, saveDailyQuiz, saveDailyToday } from './dailyStore';

const NOW = Date.parse('2026-03-01T12:00:00Z');
const HOUR = 3_600_000;
const later = (ms: number) => new Date(NOW + ms).toISOString();

const quiz: DailyQuiz = { quiz_version: '1', questions: [], completed: true, answers: {} };
const introduction = (id: number, status: DailyIntroduction['status'], expires_at: string): DailyIntroduction => ({
  id,
  status,
  expires_at,
  match_id: null,
  compatibility_score: null,
  compatibility_reasons: [],
  profile: { user_id: id } as DailyIntroduction['profile'],
});
const today = {
  enabled: true,
  next_batch_at: null,
  profile_ready: true,
  quiz_completed: false,
  introductions: [
    introduction(1, 'pending', later(-60_000)),
    introduction(2, 'reached_out', later(-60_000)),
    introduction(3, 'pending', 'soon'),
    introduction(4, 'pending', later(60_000)),
    introduction(5, 'pending', later(60_000).replace('Z', '')),
    { ...introduction(6, 'pending', later(60_000)), profile: 'Chipo' },
    null,
  ],
} as unknown as DailyToday;

const NOTHING = { quiz: null, today: null, quizSyncedAt: null, todaySyncedAt: null };

beforeEach(async () => {
  await startPhoneWith();
  jest.spyOn(Date, 'now').mockReturnValue(NOW);
});
afterEach(() => jest.restoreAllMocks());

test('each account finds its own records after a restart, without introductions that lapsed', async () => {
  saveDailyQuiz(' Rudo@Example.com ', quiz);
  saveDailyToday('rudo@example.com', today);
  saveDailyToday('  ', today);
  await restartApp();
  const snapshot = loadDailySnapshot('RUDO@example.com');
  expect(snapshot.quiz).toEqual(quiz);
  expect(snapshot.today?.introductions.map(({ id }) => id)).toEqual([2, 3, 4, 5]);
  expect(loadDailySnapshot('tendai@example.com')).toEqual(NOTHING);
  clearDailyData();
  expect(loadDailySnapshot('rudo@example.com')).toEqual(NOTHING);
});

test.each([
  { name: 'as old as it may be', column: 'today_synced_at', value: later(-26 * HOUR), usable: ['quiz', 'today'] },
  { name: 'a moment older', column: 'today_synced_at', value: later(-26 * HOUR - 1), usable: ['quiz'] },
  { name: 'of an unknown age', column: 'today_synced_at', value: 'then', usable: ['quiz'] },
  { name: 'cut off', column: 'today_json', value: '{"introductions":[', usable: ['quiz'] },
  {
    name: 'with a wrong type',
    column: 'quiz_json',
    value: JSON.stringify({ ...quiz, completed: 'true' }),
    usable: ['today'],
  },
])('a saved record $name spoils only itself', ({ column, value, usable }) => {
  saveDailyQuiz('rudo', quiz);
  saveDailyToday('rudo', today);
  openDatabase('livoza_daily.db').run(`UPDATE daily_state SET today_synced_at = ?, ${column} = ?`, [later(0), value]);
  const snapshot = loadDailySnapshot('rudo');
  expect((['quiz', 'today'] as const).filter((record) => snapshot[record])).toEqual(usable);
  expect(snapshot.todaySyncedAt).toBe(column === 'today_synced_at' ? value : later(0));
});
