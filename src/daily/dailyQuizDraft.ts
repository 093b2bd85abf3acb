import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import type { DailyQuiz } from '../services/api/dailyApi';
import { number, or, type Read, recordOf, text, textsByName } from '../services/requests/replyShapes';
import { atMemberEntry } from '../services/session/memberStorage';
import { clampQuizIndex, countDailyQuizAnswers, type QuizProgress, sanitizeDailyQuizAnswers } from './dailyQuizRules';

const KEY_PREFIX = 'livoza_daily_quiz_draft_v1:';
const LIFE_MS = 7 * 24 * 60 * 60 * 1000;

const storedDraft = recordOf({
  quizVersion: or(text, ''),
  answers: or(textsByName, {}),
  index: or(number, 0),
  savedAt: or(number, 0),
});

const atDraft = <Result>(work: (key: string) => Promise<Result>) => atMemberEntry(KEY_PREFIX, work);

/** The unfinished answers that the phone kept for this quiz. */
export const readDailyQuizDraft = (quiz: DailyQuiz): Promise<QuizProgress | null> =>
  atDraft(async (key) => {
    const stored = await keyValueStore.getItem(key);
    const draft = storedDraft(parseJson(stored));
    if (!draft) return null;
    if (Date.now() - draft.savedAt > LIFE_MS) {
      await keyValueStore.removeItem(key);
      return null;
    }
    if (quiz.quiz_version && draft.quizVersion && quiz.quiz_version !== draft.quizVersion) return null;
    const answers = sanitizeDailyQuizAnswers(quiz, draft.answers);
    return countDailyQuizAnswers(answers) > 0 ? { answers, index: clampQuizIndex(quiz, draft.index) } : null;
  });

export async function saveDailyQuizDraft(quiz: DailyQuiz, progress: QuizProgress): Promise<void> {
  if (quiz.questions.length === 0 || quiz.completed) return;
  const answers = sanitizeDailyQuizAnswers(quiz, progress.answers);
  if (countDailyQuizAnswers(answers) === 0) return clearDailyQuizDraft();
  const draft: Read<typeof storedDraft> = {
    quizVersion: quiz.quiz_version,
    answers,
    index: clampQuizIndex(quiz, progress.index),
    savedAt: Date.now(),
  };
  await atDraft((key) => keyValueStore.setItem(key, JSON.stringify(draft)));
}

export async function clearDailyQuizDraft(): Promise<void> {
  await atDraft((key) => keyValueStore.removeItem(key));
}
