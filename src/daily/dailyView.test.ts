/*
 * Checks which view a Daily state leads to, and whether that view counts as a saved day. The rows
 * start from DAY, a loaded day with its quiz done and nobody in it, and override just the fields
 * they are about.
 */
import type { DailyIntroduction, DailyQuiz, DailyToday } from '../services/api/dailyApi';
import { createDailyDay, type DailyState } from './dailyState';
import { type DailyView, isOfSavedDay, selectDailyView } from './dailyView';

/**
 * The quiz and the day below agree that the quiz is done. A row that takes the quiz away therefore
 * sets quiz_completed to false as well.
 */
const QUIZ: DailyQuiz = { quiz_version: '1', questions: [], completed: true, answers: {} };
const TODAY: DailyToday = {
  enabled: true,
  profile_ready: true,
  quiz_completed: true,
  next_batch_at: null,
  introductions: [],
};
const RUDO = { id: 1, status: 'pending' } as DailyIntroduction;
/**
 * Begins with the real starting state, so that a field no row mentions has the value it has in the
 * app.
 */
const DAY: DailyState = {
  ...createDailyDay({ min: 25, max: 31 }, async () => {}).state.getState(),
  quiz: QUIZ,
  today: TODAY,
  hasLoaded: true,
};

// "nobody" turns into "loading" while Daily is being switched on, because people may still come.
// "off" stays as it is during the same switch: it isn't among the views that are worth a wait.
test.each<{ name: string; given: Partial<DailyState>; view: DailyView; saved: boolean }>([
  { name: 'nobody was picked', given: {}, view: 'nobody', saved: true },
  {
    name: 'saved people show before the service has answered',
    given: { hasLoaded: false, today: { ...TODAY, introductions: [RUDO] } },
    view: 'people',
    saved: true,
  },
  {
    name: 'Daily is being turned on',
    given: { isSwitching: true, today: { ...TODAY, enabled: false } },
    view: 'off',
    saved: true,
  },
  { name: 'Daily is on, and its people are on their way', given: { isSwitching: true }, view: 'loading', saved: false },
  {
    name: 'the first quiz is in: what the service said of the profile before it no longer counts',
    given: { quizPhase: 'submitting', today: { ...TODAY, profile_ready: false } },
    view: 'loading',
    saved: false,
  },
  {
    name: 'a profile that is known to be unfinished says so at once',
    given: { hasLoaded: false, today: { ...TODAY, profile_ready: false } },
    view: 'notReady',
    saved: true,
  },
  {
    name: 'a done quiz without its people is no saved day',
    given: { today: null },
    view: 'peopleMissing',
    saved: false,
  },
  {
    name: 'a day whose quiz never came is none either',
    given: { quiz: null, today: { ...TODAY, quiz_completed: false } },
    view: 'quizMissing',
    saved: false,
  },
])('$name', ({ given, view, saved }) => {
  // The merge is shallow: a row that gives "today" replaces all of it, which is why those rows
  // spread TODAY first.
  const shown = selectDailyView({ ...DAY, ...given });
  expect([shown, isOfSavedDay(shown)]).toEqual([view, saved]);
});
