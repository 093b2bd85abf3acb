import { getAppState, subscribeToAppState } from '../device/appState';
import { markRatingShown, type RatingOccasion, shouldAskForRating } from './appRatingApi';
import { type HappyMoment, onHappyMoment, ratingStore } from './happyMoments';
import { isScreenTaken } from './memberAtWork';
import { othersGoFirst, type PromptName } from './promptCoordinator';
import { ALL_TABS } from './promptRoutes';
import { isOnOneOf, type PromptNavigation } from './quietTabTurn';
import { sendWaitingRatingWords } from './ratingWords';

const NAME: PromptName = 'app-rating';
const SETTLE_MS = 1200;
const MOMENT_LASTS_MS = 10 * 60_000;

export interface ShownRating {
  /** The number under which the service keeps the answers; null when it gave none. */
  id: number | null;
  occasion: RatingOccasion;
}

interface RatingTurn {
  navigation: PromptNavigation;
  /** Asked anew after every wait: the app may have been locked, or the sheet be up. */
  mayShow: () => boolean;
  show: (rating: ShownRating) => void;
}

/** Waits for a good moment, then for a tab, asks the service and shows the question. Gives the function that ends it. */
export function awaitHappyMoment({ navigation, mayShow, show }: RatingTurn): () => void {
  let pending: { moment: HappyMoment; at: number } | null = null;
  /** The service wants no question after these. */
  const declined = new Set<HappyMoment>();
  let isAsking = false;
  let isOver = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isOnTab = () => isOnOneOf(ALL_TABS, navigation) && getAppState() === 'active' && !isOver && mayShow();
  const isFree = () => isOnTab() && !isScreenTaken(NAME);

  const consider = () => {
    clearTimeout(timer);
    if (!pending || isAsking) return;
    if (Date.now() - pending.at > MOMENT_LASTS_MS) pending = null;
    else if (isOnTab()) timer = setTimeout(() => void settle(), SETTLE_MS);
  };

  const settle = async () => {
    const trigger = pending?.moment;
    const store = ratingStore();
    if (!trigger || !store || !isOnTab()) return;
    pending = null;
    if (!isFree() || othersGoFirst(NAME)) return;
    isAsking = true;
    const occasion = { trigger, store };
    // Without the last answer, the service would have the question put again.
    await sendWaitingRatingWords();
    if (!(await shouldAskForRating(occasion))) declined.add(trigger);
    else if (isFree()) {
      const id = await markRatingShown(occasion);
      if (isFree()) show({ id, occasion });
    }
    isAsking = false;
  };

  const stops = [
    onHappyMoment((moment) => {
      if (declined.has(moment)) return;
      pending = { moment, at: Date.now() };
      consider();
    }),
    navigation.addListener('state', consider),
    subscribeToAppState((state) => {
      if (state === 'active') consider();
    }),
  ];
  return () => {
    isOver = true;
    clearTimeout(timer);
    for (const stop of stops) stop();
  };
}
