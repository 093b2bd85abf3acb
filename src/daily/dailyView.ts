import { type DailyState, isQuizDone, waitingIntroductions } from './dailyState';

/** What the Daily screen shows: the first that applies. */
export type DailyView =
  'loading' | 'off' | 'nothingSaved' | 'quiz' | 'quizMissing' | 'peopleMissing' | 'people' | 'nobody' | 'notReady';

const isWorthAWait = (view: DailyView): boolean =>
  view === 'nothingSaved' || view === 'quizMissing' || view === 'peopleMissing' || view === 'nobody';

/** What the phone has kept shows at once; that something is missing is only said once the service has been asked. */
export function selectDailyView(state: DailyState): DailyView {
  const view = viewOfHeldDay(state);
  const isComing = !state.hasLoaded || (isQuizDone(state) && state.quizPhase === 'submitting');
  return isComing && isWorthAWait(view) ? 'loading' : view;
}

function viewOfHeldDay(state: DailyState): DailyView {
  const { today, quiz } = state;
  if (today && !today.enabled) return 'off';
  if (!today && !quiz) return 'nothingSaved';
  if (!isQuizDone(state)) return quiz ? 'quiz' : 'quizMissing';
  if (!today) return 'peopleMissing';
  if (!today.profile_ready) return 'notReady';
  return waitingIntroductions(state).length > 0 ? 'people' : 'nobody';
}
