import { createTable, localStore, parseJson } from '../device/localStore';
import {
  type DailyIntroduction,
  type DailyQuiz,
  type DailyToday,
  dailyQuiz,
  dailyToday,
} from '../services/api/dailyApi';
import { readServiceTime } from '../services/serviceTime';
import { toAccountKey } from '../services/session/authScope';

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
    quiz: dailyQuiz(parseJson(row?.quiz_json)) ?? null,
    today: readToday(parseJson(row?.today_json), Date.parse(row?.today_synced_at ?? ''), Date.now()),
    quizSyncedAt: row?.quiz_synced_at ?? null,
    todaySyncedAt: row?.today_synced_at ?? null,
  };
}

function readToday(stored: unknown, syncedAt: number, now: number): DailyToday | null {
  const today = dailyToday(stored);
  if (!today || !(now - syncedAt <= TODAY_USABLE_MS)) return null;
  return { ...today, introductions: today.introductions.filter((introduction) => !hasLapsed(introduction, now)) };
}

function hasLapsed({ status, expires_at }: DailyIntroduction, now: number): boolean {
  const deadline = readServiceTime(expires_at);
  return status === 'pending' && deadline !== null && deadline.getTime() <= now;
}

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
