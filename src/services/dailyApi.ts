/*
 * Describes the shapes of the Daily feature: the quiz, the day's introductions and the requests
 * from other members. These are types only, so nothing here checks a reply at run time.
 */
import type { FeedProfile } from './matchingApi';

export interface DailyQuiz {
  quiz_version: string;
  questions: { id: string; prompt: string; options: string[] }[];
  completed: boolean;
  /** The chosen option by question. */
  answers: Record<string, string>;
}

export interface DailyIntroduction {
  id: number;
  status: 'pending' | 'reached_out' | 'closed';
  match_id: number | null;
  expires_at: string | null;
  compatibility_score: number | null;
  compatibility_reasons: string[];
  profile: FeedProfile;
}

export interface DailyToday {
  enabled: boolean;
  /**
   * Unknown on purpose of typing: it must be narrowed before any use.
   */
  reliability: unknown;
  profile_ready: boolean;
  quiz_completed: boolean;
  next_batch_at: string | null;
  /**
   * Can be missing as well as null, so readers have to allow for both.
   */
  streak?: { current: number; reward_granted_today: boolean } | null;
  introductions: DailyIntroduction[];
}

/** A member who reached out through Daily and waits for an answer. */
export interface IncomingDailyRequest {
  id: number;
  status: string;
  message: string;
  reached_out_at: string | null;
  expires_at: string | null;
  match_id: number | null;
  /**
   * A smaller profile of its own, not interchangeable with the FeedProfile of an introduction.
   */
  profile: {
    user_id: number;
    name: string;
    age: number | null;
    intent: string | null;
    bio: string | null;
    photo_urls: string[];
    is_verified: boolean;
    location: { city: string | null } | null;
  };
}
