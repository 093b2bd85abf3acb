import { getAppState, subscribeToAppState } from '../device/appState';
import { anotherPromptOnScreen, type PromptName, reservePrompt } from '../prompts/promptCoordinator';
import type { DateSlot } from './dateRecords';
import { dateWaitingForMyAnswer } from './dateRules';
import { fetchDateSlots } from './datesApi';

export const DATE_ASK_ON_OPEN_NAME: PromptName = 'date-ask-on-open';

const WAIT_MS = 15_000;
const WAIT_STEP_MS = 500;

const pause = () => new Promise<void>((resolve) => setTimeout(resolve, WAIT_STEP_MS));

/**
 * Each time the app comes to the front it looks for a date that waits for the member's answer, and holds the next turn
 * for it. Gives the function that ends it.
 */
export function watchForDateAsk(accountKey: string, ask: (date: DateSlot) => void): () => void {
  let isOver = false;
  let isChecking = false;
  /** Since the app came to the front. */
  const asked = new Set<number>();

  const giveBack = () => reservePrompt(DATE_ASK_ON_OPEN_NAME, false);
  /** False when the other prompts leave no room. */
  const waitForRoom = async () => {
    const deadline = Date.now() + WAIT_MS;
    while (!isOver && anotherPromptOnScreen(DATE_ASK_ON_OPEN_NAME) && Date.now() < deadline) await pause();
    return !isOver && !anotherPromptOnScreen(DATE_ASK_ON_OPEN_NAME) && getAppState() === 'active';
  };
  const check = async () => {
    if (isChecking) return;
    isChecking = true;
    const date = await fetchDateSlots(accountKey).then(dateWaitingForMyAnswer, () => null);
    if (date && !isOver && !asked.has(date.id)) {
      reservePrompt(DATE_ASK_ON_OPEN_NAME, true);
      if (await waitForRoom()) {
        asked.add(date.id);
        ask(date);
      } else if (!isOver) giveBack();
    }
    isChecking = false;
  };

  let wasActive = getAppState() === 'active';
  const stop = subscribeToAppState((state) => {
    const isActive = state === 'active';
    if (isActive && !wasActive) {
      asked.clear();
      void check();
    }
    wasActive = isActive;
  });
  void check();
  return () => {
    isOver = true;
    stop();
    giveBack();
  };
}
