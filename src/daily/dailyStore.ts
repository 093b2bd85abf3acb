import { createTable, localStore, parseJson } from '../device/localStore';
import { toAccountKey } from '../services/authScope';
import type { DailyIntroduction, DailyQuiz, DailyToday } from '../services/dailyApi';
import { isJsonRecord } from '../services/session';

/** What the service last said about Daily; each time tells when, also where its record can't be used any more. */
export interface DailySnapshot {
  quiz: DailyQuiz | null;
  today: DailyToday | null;
  quizSyncedAt: string | null;
  todaySyncedAt: string | null;
}

/** A day and the two hours by which the next introductions may be late. */
const TODAY_USABLE_MS = 26 * 60 * 60 * 1000;

const dailyDatabase = localStore('livoza_daily.db', (database) => {
  createTable(database, {
    name: 'daily_state',
    columns: {
      owner_key: 'TEXT PRIMARY KEY',
      quiz_json: 'TEXT',
      quiz_synced_at: 'TEXT',
      today_json: 'TEXT',
      today_synced_at: 'TEXT',
    },
  });
});

export function initDailyDb(): void {
  dailyDatabase();
}

export function loadDailySnapshot(owner: string): DailySnapshot {
  const ownerKey = toAccountKey(owner);
  const row = ownerKey
    ? dailyDatabase().first<Record<'quiz_json' | 'quiz_synced_at' | 'today_json' | 'today_synced_at', string | null>>(
        'SELECT * FROM daily_state WHERE owner_key = ?',
        [ownerKey],
      )
    : null;
  return {
    quiz: readQuiz(parseJson(row?.quiz_json)),
    today: readToday(parseJson(row?.today_json), Date.parse(row?.today_synced_at ?? ''), Date.now()),
    quizSyncedAt: row?.quiz_synced_at ?? null,
    todaySyncedAt: row?.today_synced_at ?? null,
  };
}

function readQuiz(stored: unknown): DailyQuiz | null {
  const sound =
    isJsonRecord(stored) &&
    typeof stored.quiz_version === 'string' &&
    Array.isArray(stored.questions) &&
    typeof stored.completed === 'boolean' &&
    isJsonRecord(stored.answers);
  return sound ? (stored as unknown as DailyQuiz) : null;
}

function readToday(stored: unknown, syncedAt: number, now: number): DailyToday | null {
  const sound =
    isJsonRecord(stored) &&
    typeof stored.quiz_completed === 'boolean' &&
    typeof stored.profile_ready === 'boolean' &&
    Array.isArray(stored.introductions);
  if (!sound || Number.isNaN(syncedAt) || now - syncedAt > TODAY_USABLE_MS) return null;
  const today = stored as unknown as DailyToday;
  return {
    ...today,
    introductions: today.introductions.filter((entry) => isJsonRecord(entry) && !hasLapsed(entry, now)),
  };
}

const hasLapsed = ({ status, expires_at }: DailyIntroduction, now: number) =>
  status === 'pending' && Date.parse(expires_at ?? '') <= now;

export const saveDailyQuiz = (owner: string, quiz: DailyQuiz): void => save(owner, 'quiz', quiz);

export const saveDailyToday = (owner: string, today: DailyToday): void => save(owner, 'today', today);

function save(owner: string, record: 'quiz' | 'today', value: DailyQuiz | DailyToday): void {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return;
  dailyDatabase().run(
    `INSERT INTO daily_state (owner_key, ${record}_json, ${record}_synced_at) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET ${record}_json = excluded.${record}_json, ${record}_synced_at = excluded.${record}_synced_at`,
    [ownerKey, JSON.stringify(value), new Date().toISOString()],
  );
}

export function clearDailyData(): void {
  dailyDatabase().run('DELETE FROM daily_state');
}
