import { isActiveIncomingDailyRequest } from '../incomingRequestExpiry';
import type { JsonRecord } from '../jsonRecord';
import { accountScopedApiCachePath, invalidateCache, setCache } from '../requests/apiCache';
import { detailOr } from '../requests/apiErrors';
import { orWhatHolds } from '../requests/askWhatHolds';
import { seededFetch } from '../requests/bootstrapSeed';
import {
  anything,
  flag,
  listOf,
  listOrEmpty,
  number,
  numberOrNull,
  oneOf,
  or,
  type Read,
  type Reader,
  recordOf,
  text,
  textOrNull,
  textsByName,
} from '../requests/replyShapes';
import { askService, queryOf, type ServiceCall } from '../requests/serviceCalls';
import { sessionAccountKey } from '../session/authScope';
import { getSessionRaw } from '../session/sessionStore';
import { type FeedCriteria, feedProfile } from './feedApi';

export const dailyQuiz = recordOf({
  quiz_version: text,
  questions: listOf(recordOf({ id: text, prompt: text, options: listOf(text) })),
  completed: flag,
  /** The chosen option by question. */
  answers: or(textsByName, {}),
});

export type DailyQuiz = Read<typeof dailyQuiz>;

export const dailySummary: Reader<JsonRecord> = recordOf({});

type DailySummary = JsonRecord;

const dailyIntroduction = recordOf({
  id: number,
  status: oneOf('pending', 'reached_out', 'closed'),
  match_id: numberOrNull,
  expires_at: textOrNull,
  compatibility_score: numberOrNull,
  compatibility_reasons: listOrEmpty(text),
  profile: feedProfile,
});

export type DailyIntroduction = Read<typeof dailyIntroduction>;

export const dailyToday = recordOf(
  {
    enabled: flag,
    profile_ready: flag,
    quiz_completed: flag,
    next_batch_at: textOrNull,
    introductions: listOf(dailyIntroduction),
  },
  {
    reliability: anything,
    streak: or(recordOf({ current: or(number, 0), reward_granted_today: or(flag, false) }), null),
  },
);

export type DailyToday = Read<typeof dailyToday>;

const dailySettings = recordOf({ enabled: flag }, { reliability: anything });

type DailySettings = Read<typeof dailySettings>;

export const incomingDailyRequest = recordOf({
  id: number,
  status: text,
  message: or(text, ''),
  reached_out_at: textOrNull,
  expires_at: textOrNull,
  match_id: numberOrNull,
  profile: recordOf({
    user_id: number,
    name: or(text, ''),
    age: numberOrNull,
    intent: textOrNull,
    bio: textOrNull,
    photo_urls: listOrEmpty(text),
    is_verified: or(flag, false),
    location: or(recordOf({ city: textOrNull }), null),
  }),
});

/** A member who reached out through Daily and waits for an answer. */
export type IncomingDailyRequest = Read<typeof incomingDailyRequest>;

const dailyMatch = recordOf({ match_id: numberOrNull });

/** The match that came of a step; null when there is none yet. */
export type DailyMatch = Read<typeof dailyMatch>;

/** Reads the answer to a step that was taken, whatever else the service says. */
const takenStep: Reader<DailyMatch> = (reply) =>
  reply === undefined ? undefined : (dailyMatch(reply) ?? { match_id: null });

type DailyCall = Pick<ServiceCall, 'method' | 'body' | 'accountScope'>;

const failure = detailOr('Daily introductions are unavailable right now.');

/** A call that is bound to the account that is signed in when it begins. */
async function askDaily<Reply>(path: string, read: Reader<Reply>, call: DailyCall = {}): Promise<Reply> {
  const accountScope = call.accountScope || sessionAccountKey(await getSessionRaw());
  if (!accountScope) throw new Error('Unable to load Daily without a signed-in account.');
  return askService(path, { ...call, accountScope, failure, read });
}

const QUIZ = '/daily/quiz';
const STATUS = '/daily/status';

async function fetchRecent<Reply>(path: string, read: Reader<Reply>): Promise<Reply> {
  const accountScope = sessionAccountKey(await getSessionRaw());
  return seededFetch(accountScopedApiCachePath(path, accountScope), () => askDaily(path, read, { accountScope }));
}

export const fetchDailyQuiz = (): Promise<DailyQuiz> => fetchRecent(QUIZ, dailyQuiz);

export const fetchDailyStatus = (): Promise<DailySummary> => fetchRecent(STATUS, dailySummary);

export async function updateDailyQuiz(answers: Readonly<Record<string, string>>): Promise<DailyQuiz> {
  const accountScope = sessionAccountKey(await getSessionRaw());
  if (!accountScope) throw new Error('Unable to update Daily without a signed-in account.');
  const quiz = await askDaily(QUIZ, dailyQuiz, { method: 'PUT', body: { answers }, accountScope });
  const cachePath = accountScopedApiCachePath(QUIZ, accountScope);
  // A quiz that was asked for before the answers were taken must not replace them.
  invalidateCache(cachePath);
  setCache(cachePath, quiz);
  return quiz;
}

export const updateDailySettings = (enabled: boolean): Promise<DailySettings> =>
  askDaily('/daily/settings', dailySettings, { method: 'PUT', body: { enabled } });

export const fetchDailyToday = ({
  minAge,
  maxAge,
}: Pick<FeedCriteria, 'minAge' | 'maxAge'> = {}): Promise<DailyToday> =>
  askDaily(`/daily/today${queryOf({ min_age: minAge || null, max_age: maxAge || null })}`, dailyToday);

/** Introductions of others that can still be answered. */
export async function fetchIncomingDailyIntroductions(): Promise<IncomingDailyRequest[]> {
  const requests = await askDaily('/daily/incoming', listOf(incomingDailyRequest));
  return requests.filter((request) => isActiveIncomingDailyRequest(request));
}

const answerIntroduction = (introductionId: number, step: string, body?: object): Promise<DailyMatch> =>
  askDaily(`/daily/introductions/${introductionId}/${step}`, takenStep, { method: 'POST', body });

/** Where only the answer to a step was lost, the day tells how the introduction stands. */
const orAsTheDayTells = (
  step: Promise<DailyMatch>,
  introductionId: number,
  taken: DailyIntroduction['status'],
): Promise<DailyMatch> =>
  orWhatHolds(
    step,
    async () => (await fetchDailyToday()).introductions.find(({ id }) => id === introductionId),
    ({ status }) => status === taken,
  );

export const closeDailyIntroduction = (introductionId: number): Promise<DailyMatch> =>
  orAsTheDayTells(answerIntroduction(introductionId, 'close'), introductionId, 'closed');

export const reachOutDailyIntroduction = (introductionId: number, message: string): Promise<DailyMatch> =>
  orAsTheDayTells(answerIntroduction(introductionId, 'reach-out', { message }), introductionId, 'reached_out');

export const acceptDailyIntroduction = (introductionId: number): Promise<DailyMatch> =>
  answerIntroduction(introductionId, 'accept');

export const rejectDailyIntroduction = (introductionId: number): Promise<DailyMatch> =>
  answerIntroduction(introductionId, 'reject');
