import { getAppState, subscribeToAppState } from '../../device/appState';
import { isScreenTaken } from '../../prompts/memberAtWork';
import { type PromptName, reservePrompt } from '../../prompts/promptCoordinator';
import { ALL_TABS } from '../../prompts/promptRoutes';
import { isOnOneOf, type PromptNavigation } from '../../prompts/quietTabTurn';
import type { DateSlot } from '../../services/api/dateRecords';
import { pause } from '../../services/pause';
import { dateWaitingForMyAnswer } from '../dateRules';
import { refreshDates } from '../datesStore';

export const DATE_ASK_ON_OPEN_NAME: PromptName = 'date-ask-on-open';

const WAIT_MS = 15_000;
const WAIT_STEP_MS = 500;

/**
 * Each time the app comes to the front it looks for a date that waits for the member's answer, and holds the next turn
 * for it. `ask` gets what to call once the member has dealt with the question. Gives the function that ends the watch.
 */
export function watchForDateAsk(
  accountKey: string,
  navigation: PromptNavigation,
  ask: (date: DateSlot, onDealtWith: () => void) => void,
): () => void {
  let isOver = false;
  let isChecking = false;
  /** The app has come to the front since the check began: its request may be one that died meanwhile. */
  let isCheckDue = false;
  /** A date waits, but the member writes or pays on some other screen: the next tab asks. */
  let isPutOff = false;
  /** The dates that the member was asked about since the app came to the front. */
  const asked = new Set<number>();

  const giveBack = () => reservePrompt(DATE_ASK_ON_OPEN_NAME, false);
  const isOnTab = () => isOnOneOf(ALL_TABS, navigation);
  /** False when something else leaves no room. */
  const waitForRoom = async () => {
    const deadline = Date.now() + WAIT_MS;
    while (!isOver && isOnTab() && isScreenTaken(DATE_ASK_ON_OPEN_NAME) && Date.now() < deadline)
      await pause(WAIT_STEP_MS);
    return !isOver && isOnTab() && !isScreenTaken(DATE_ASK_ON_OPEN_NAME) && getAppState() === 'active';
  };
  const check = async () => {
    if (isChecking) {
      isCheckDue = true;
      return;
    }
    isChecking = true;
    isCheckDue = false;
    isPutOff = false;
    const date = await refreshDates(accountKey).then(dateWaitingForMyAnswer, () => null);
    if (date && !isOver && !asked.has(date.id)) {
      reservePrompt(DATE_ASK_ON_OPEN_NAME, true);
      const hasRoom = await waitForRoom();
      // The question of last time may have been on the screen still, and dealt with since.
      if (hasRoom && !asked.has(date.id)) {
        asked.add(date.id);
        ask(date, () => {
          asked.add(date.id);
          // The next watch may hold a turn of its own.
          if (!isOver) giveBack();
        });
      } else if (!isOver) {
        isPutOff = !isOnTab();
        giveBack();
      }
    }
    isChecking = false;
    if (isCheckDue && !isOver) void check();
  };

  let wasActive = getAppState() === 'active';
  const stops = [
    subscribeToAppState((state) => {
      const isActive = state === 'active';
      if (isActive && !wasActive) {
        asked.clear();
        void check();
      }
      wasActive = isActive;
    }),
    navigation.addListener('state', () => {
      if (isPutOff && isOnTab()) void check();
    }),
  ];
  void check();
  return () => {
    isOver = true;
    for (const stop of stops) stop();
    giveBack();
  };
}
