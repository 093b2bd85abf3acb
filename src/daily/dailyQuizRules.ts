import type { DailyQuiz } from '../services/api/dailyApi';

/** The chosen option by question. */
type QuizAnswers = Readonly<Record<string, string>>;

export interface QuizProgress {
  answers: QuizAnswers;
  /** The place of the question to show. */
  index: number;
}

/** The answers that the quiz asks for and offers. */
export function sanitizeDailyQuizAnswers(
  quiz: DailyQuiz | null | undefined,
  answers: QuizAnswers | null | undefined,
): QuizAnswers {
  const options = new Map(quiz?.questions.map((question) => [question.id, question.options]));
  return Object.fromEntries(Object.entries(answers ?? {}).filter(([id, option]) => options.get(id)?.includes(option)));
}

export const countDailyQuizAnswers = (answers: QuizAnswers): number => Object.keys(answers).length;

export const canSubmitDailyQuizAnswers = ({ questions }: DailyQuiz, answers: QuizAnswers): boolean =>
  questions.length > 0 && questions.every(({ id }) => answers[id]);

/** The first question when all are answered. */
export const firstUnansweredQuizIndex = ({ questions }: DailyQuiz, answers: QuizAnswers): number =>
  Math.max(
    0,
    questions.findIndex(({ id }) => !answers[id]),
  );

export const clampQuizIndex = ({ questions }: DailyQuiz, index: unknown): number =>
  typeof index === 'number' && Number.isFinite(index)
    ? Math.max(0, Math.min(Math.floor(index), questions.length - 1))
    : 0;

interface FreshQuiz {
  /** The quiz as the service just sent it. */
  quiz: DailyQuiz;
  /** The quiz is finished, be it on another phone. */
  isDone: boolean;
  draft: QuizProgress | null;
  screen: QuizProgress & { quizVersion: string | undefined };
}

interface AppliedQuiz extends QuizProgress {
  /** What becomes of the unfinished answers that the phone keeps. */
  draft: 'remove' | 'save' | 'keep';
}

/** How a quiz goes on when the service sends it anew: nothing that the member answered anywhere is asked again. */
export function applyFreshDailyQuiz({ quiz, isDone, draft, screen }: FreshQuiz): AppliedQuiz {
  const known = sanitizeDailyQuizAnswers(quiz, quiz.answers);
  if (isDone) return { answers: known, index: firstUnansweredQuizIndex(quiz, known), draft: 'remove' };

  // Another day may ask the same questions: yesterday's answers are not today's.
  const isSameQuiz = !screen.quizVersion || !quiz.quiz_version || screen.quizVersion === quiz.quiz_version;
  const onScreen = isSameQuiz ? sanitizeDailyQuizAnswers(quiz, screen.answers) : {};
  const answers = { ...known, ...draft?.answers, ...onScreen };
  const isAhead = (others: QuizAnswers) => countDailyQuizAnswers(others) > countDailyQuizAnswers(known);

  let index = firstUnansweredQuizIndex(quiz, answers);
  if (isAhead(onScreen)) index = screen.index;
  else if (draft && isAhead(draft.answers)) index = draft.index;
  return { answers, index: clampQuizIndex(quiz, index), draft: isAhead(answers) ? 'save' : 'keep' };
}
