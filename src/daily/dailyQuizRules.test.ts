import type { DailyQuiz } from '../services/api/dailyApi';
import { applyFreshDailyQuiz, canSubmitDailyQuizAnswers, clampQuizIndex } from './dailyQuizRules';

/** Questions a to e, each with the options 1 to 3. */
const quiz = (answers: Record<string, string>, given: Partial<DailyQuiz> = {}): DailyQuiz => ({
  quiz_version: 'today',
  questions: ['a', 'b', 'c', 'd', 'e'].map((id) => ({ id, prompt: `${id}?`, options: ['1', '2', '3'] })),
  completed: false,
  answers,
  ...given,
});

const EMPTY_SCREEN = { answers: {}, index: 0, quizVersion: undefined };
const draft = { answers: { a: '1', b: '1', c: '2', d: '2' }, index: 4 };

type FreshQuiz = Parameters<typeof applyFreshDailyQuiz>[0];

test.each<{
  name: string;
  fresh: Pick<FreshQuiz, 'quiz'> & Partial<FreshQuiz>;
  applied: ReturnType<typeof applyFreshDailyQuiz>;
}>([
  {
    name: 'first look: the first question that the service has no answer to',
    fresh: { quiz: quiz({ a: '1', b: '1' }) },
    applied: { answers: { a: '1', b: '1' }, index: 2, draft: 'keep' },
  },
  {
    name: 'the draft knows more: it goes on there',
    fresh: { quiz: quiz({ a: '1', b: '1' }), draft },
    applied: { ...draft, draft: 'save' },
  },
  {
    name: 'the service knows as much: the draft only fills in',
    fresh: { quiz: quiz({ a: '3', b: '1' }), draft: { answers: { a: '1', c: '2' }, index: 0 } },
    applied: { answers: { a: '1', b: '1', c: '2' }, index: 3, draft: 'save' },
  },
  {
    name: 'a refresh in the middle of the quiz moves nobody, and the latest answer holds',
    fresh: { quiz: quiz({}), draft, screen: { answers: { a: '3' }, index: 1, quizVersion: 'today' } },
    applied: { answers: { ...draft.answers, a: '3' }, index: 1, draft: 'save' },
  },
  {
    name: "yesterday's answers on the screen don't answer today's quiz",
    fresh: { quiz: quiz({}), screen: { ...draft, quizVersion: 'yesterday' } },
    applied: { answers: {}, index: 0, draft: 'keep' },
  },
  {
    name: 'options that are no longer offered, and questions that are no longer asked, drop out',
    fresh: { quiz: quiz({ a: '9', z: '1' }), screen: { answers: { b: '9' }, index: 3, quizVersion: 'today' } },
    applied: { answers: {}, index: 0, draft: 'keep' },
  },
  {
    name: 'finished on another phone: the service alone counts',
    fresh: { quiz: quiz({ a: '3' }), isDone: true, draft, screen: { ...draft, quizVersion: 'today' } },
    applied: { answers: { a: '3' }, index: 1, draft: 'remove' },
  },
  {
    name: 'a shorter quiz: the place on the screen stays within it',
    fresh: { quiz: quiz({}, { questions: quiz({}).questions.slice(0, 2) }), screen: { ...draft, quizVersion: '' } },
    applied: { answers: { a: '1', b: '1' }, index: 1, draft: 'save' },
  },
])('$name', ({ fresh, applied }) => {
  expect(applyFreshDailyQuiz({ isDone: false, draft: null, screen: EMPTY_SCREEN, ...fresh })).toEqual(applied);
});

test('only a quiz with questions, all answered, can be sent', () => {
  expect(canSubmitDailyQuizAnswers(quiz({}), draft.answers)).toBe(false);
  expect(canSubmitDailyQuizAnswers(quiz({}), { ...draft.answers, e: '1' })).toBe(true);
  expect(canSubmitDailyQuizAnswers(quiz({}, { questions: [] }), {})).toBe(false);
});

test.each([
  [Number.NaN, 0],
  [-1, 0],
  [1.8, 1],
  [9, 4],
])('a place of %p is question %p', (index, clamped) => {
  expect(clampQuizIndex(quiz({}), index)).toBe(clamped);
});
