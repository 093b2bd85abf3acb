import { type DailyState, isQuizDone, waitingIntroductions } from './dailyState';

/** What the Daily screen shows: the first that applies. */
export type DailyView =
  'loading' | 'off' | 'nothingSaved' | 'quiz' | 'quizMissing' | 'peopleMissing' | 'people' | 'nobody' | 'notReady';

const isMissing = (view: DailyView): boolean =>
  view === 'nothingSaved' || view === 'quizMissing' || view === 'peopleMissing';

/** Whether a saved day is shown: what stands in the place of a missing one says itself why. */
export const isOfSavedDay = (view: DailyView): boolean => view !== 'loading' && !isMissing(view);

/** What the phone has kept shows at once; that something is missing is only said once the service has been asked. */
export function selectDailyView(state: DailyState): DailyView {
  const view = viewOfHeldDay(state);
  const isWorthAWait = isMissing(view) || view === 'nobody';
  if (!state.hasLoaded && isWorthAWait) return 'loading';
  // The held day is from before the quiz was done or Daily turned on: also that the profile isn't ready may be over.
  const isOutdated = state.isSwitching || (isQuizDone(state) && state.quizPhase === 'submitting');
  return isOutdated && (isWorthAWait || view === 'notReady') ? 'loading' : view;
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
