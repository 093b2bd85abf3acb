import type { DailySnapshot } from '../../daily/dailyStore';
import type { TabName } from '../navigation/routes';

/** Whether the day's quiz is done, as far as the phone knows. */
export const resolveCachedDailyQuizCompletion = ({
  quiz,
  today,
}: Pick<DailySnapshot, 'quiz' | 'today'>): boolean | null => quiz?.completed ?? today?.quiz_completed ?? null;

/** The tab that the app opens on: the day's quiz calls a member who is known not to have done it. */
export function resolveInitialLandingRoute({
  afterOnboarding = false,
  quizCompleted = null,
  discoverAvailable = true,
}: {
  afterOnboarding?: boolean;
  quizCompleted?: boolean | null;
  discoverAvailable?: boolean;
}): Extract<TabName, 'Daily' | 'Explore'> {
  return afterOnboarding || quizCompleted === false || !discoverAvailable ? 'Daily' : 'Explore';
}
