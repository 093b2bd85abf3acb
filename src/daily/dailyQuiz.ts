import { showAlert } from '../device/alert';
import { quietly } from '../device/localStore';
import { type DailyQuiz, updateDailyQuiz } from '../services/api/dailyApi';
import { getErrorMessage } from '../services/requests/errorText';
import { whileSameMember } from '../services/session/sameMember';
import { clearDailyQuizDraft, readDailyQuizDraft, saveDailyQuizDraft } from './dailyQuizDraft';
import {
  applyFreshDailyQuiz,
  canSubmitDailyQuizAnswers,
  countDailyQuizAnswers,
  type QuizProgress,
  sanitizeDailyQuizAnswers,
} from './dailyQuizRules';
import { askForToday, askFresh, type DailyDay, holdToday, isQuizDone, staysQuiet } from './dailyState';
import { saveDailyQuiz } from './dailyStore';

/** How long the member sees what they chose. */
const ADVANCE_MS = 280;

interface ReceivedQuiz {
  quiz: DailyQuiz;
  draft: QuizProgress | null;
  isDone: boolean;
}

/** Shows a quiz from the service, or the saved one, with all that the member has answered so far. */
export function takeQuiz({ state }: DailyDay, { quiz, draft, isDone }: ReceivedQuiz): void {
  const before = state.getState();
  const screen = { ...before.progress, quizVersion: before.quiz?.quiz_version };
  const { draft: fate, ...progress } = applyFreshDailyQuiz({ quiz, isDone, draft, screen });
  state.setState({ quiz, progress, quizTurn: 0 });
  if (fate === 'remove') void clearDailyQuizDraft();
  if (fate === 'save') void saveDailyQuizDraft(quiz, progress);
}

/** The saved quiz opens where the member left it, also offline. */
export async function resumeQuiz(day: DailyDay): Promise<void> {
  const { quiz } = day.state.getState();
  if (!quiz || isQuizDone(day.state.getState())) return;
  const draft = await readDailyQuizDraft(quiz);
  const now = day.state.getState();
  if (draft && now.quiz === quiz && !isQuizDone(now)) takeQuiz(day, { quiz, draft, isDone: false });
}

function goTo({ state }: DailyDay, index: number, quizTurn: 1 | -1): void {
  const { quiz, progress } = state.getState();
  const moved = { ...progress, index };
  state.setState({ progress: moved, quizTurn });
  if (quiz) void saveDailyQuizDraft(quiz, moved);
}

export function chooseAnswer(day: DailyDay, questionId: string, option: string): void {
  const { state, memory } = day;
  const { quiz, progress, quizPhase } = state.getState();
  if (!quiz || quizPhase !== 'answering') return;
  const chosen = { ...progress, answers: { ...progress.answers, [questionId]: option } };
  state.setState({ progress: chosen, quizPhase: 'advancing' });
  // Before the moment is over: an app that is closed in it has the answer.
  void saveDailyQuizDraft(quiz, { ...chosen, index: chosen.index + 1 });
  memory.advance = setTimeout(() => advance(day, questionId), ADVANCE_MS);
}

function advance(day: DailyDay, questionId: string): void {
  const { state } = day;
  state.setState({ quizPhase: 'answering' });
  const now = state.getState();
  const position = now.quiz?.questions.findIndex(({ id }) => id === questionId) ?? -1;
  // Another quiz may have come in that moment, or word that this one is done.
  if (!now.quiz || position < 0 || !now.progress.answers[questionId] || isQuizDone(now)) return;
  if (position < now.quiz.questions.length - 1) goTo(day, position + 1, 1);
  else void submitQuiz(day, now.quiz);
}

export function stopAdvancing({ state, memory }: DailyDay): void {
  clearTimeout(memory.advance);
  if (state.getState().quizPhase === 'advancing') state.setState({ quizPhase: 'answering' });
}

export function goBack(day: DailyDay): void {
  stopAdvancing(day);
  const { index } = day.state.getState().progress;
  if (index > 0) goTo(day, index - 1, -1);
}

async function submitQuiz(day: DailyDay, quiz: DailyQuiz): Promise<void> {
  const { state, memory } = day;
  const answers = sanitizeDailyQuizAnswers(quiz, state.getState().progress.answers);
  if (!canSubmitDailyQuizAnswers(quiz, answers)) return;
  const isSame = whileSameMember();
  state.setState({ quizPhase: 'submitting' });
  try {
    const saved = await updateDailyQuiz(answers);
    if (!isSame()) return;
    memory.changes += 1;
    const held = countDailyQuizAnswers(saved.answers) > 0 ? saved.answers : answers;
    const progress = { ...state.getState().progress, answers: sanitizeDailyQuizAnswers(saved, held) };
    quietly(() => saveDailyQuiz(memory.owner, saved));
    state.setState({ quiz: saved, progress, problem: null });
    void (saved.completed ? clearDailyQuizDraft() : saveDailyQuizDraft(saved, progress));
    await showPeople(day);
  } catch (error) {
    if (isSame() && !(await staysQuiet(error))) {
      showAlert({ title: 'Quiz not saved', message: getErrorMessage(error) || 'Unable to save your Daily quiz.' });
    }
  } finally {
    state.setState({ quizPhase: 'answering' });
  }
}

/** The answers are in: now there may be introductions. */
async function showPeople(day: DailyDay): Promise<void> {
  try {
    const today = await askFresh(day, () => askForToday(day));
    if (today) holdToday(day, today);
  } catch (error) {
    if (await staysQuiet(error)) return;
    const problem = getErrorMessage(error) || 'Your quiz was saved. Profile sync is still catching up.';
    day.state.setState({ problem });
  }
}
