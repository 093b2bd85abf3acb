import { getAppState, subscribeToAppState } from '../device/appState';
import { isScreenTaken } from './memberAtWork';
import { markPromptOnScreen, type PromptName } from './promptCoordinator';
import { QUIET_TABS } from './promptRoutes';

/** What a prompt needs of the app's navigation. */
export interface PromptNavigation {
  isReady(): boolean;
  getCurrentRoute(): { name: string } | undefined;
  addListener(type: 'state', listener: () => void): () => void;
}

export const isOnOneOf = (routes: readonly string[], navigation: PromptNavigation): boolean =>
  navigation.isReady() && routes.includes(navigation.getCurrentRoute()?.name ?? '');

/** How long the app has been in front, without a break, before it asks anything that can wait. */
const CALM_AFTER_OPEN_MS = 8_000;

interface ActiveClock {
  isCalm(): boolean;
  stop(): void;
}

export function startActiveClock(): ActiveClock {
  let since = getAppState() === 'active' ? Date.now() : null;
  const stop = subscribeToAppState((state) => {
    since = state === 'active' ? (since ?? Date.now()) : null;
  });
  return { isCalm: () => since !== null && Date.now() - since >= CALM_AFTER_OPEN_MS, stop };
}

/** "later" waits for the next change of screen; "never" gives the turn up. */
export type TurnDecision = 'show' | 'later' | 'never';

export interface QuietTabTurn {
  name: PromptName;
  navigation: PromptNavigation;
  /** How long the member stays on a quiet tab first. */
  settleMs: number;
  /** Given for a prompt that waits until the app has been open for a while. */
  clock?: ActiveClock;
  decide: () => TurnDecision | Promise<TurnDecision>;
  /** Called once at the most. */
  show: () => void;
}

/**
 * Waits for a quiet tab, asks whether the prompt still has a reason, and shows it. Gives the function that ends the
 * wait.
 */
export function takeQuietTabTurn({ name, navigation, settleMs, clock, decide, show }: QuietTabTurn): () => void {
  let isDone = false;
  let isDeciding = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isQuiet = () => isOnOneOf(QUIET_TABS, navigation) && getAppState() === 'active' && (!clock || clock.isCalm());

  const consider = () => {
    clearTimeout(timer);
    if (!isDone && !isDeciding && isQuiet()) timer = setTimeout(() => void settle(), settleMs);
  };

  const settle = async () => {
    if (!isQuiet() || isScreenTaken(name)) return;
    isDeciding = true;
    let hasMoved = false;
    const stopWatching = navigation.addListener('state', () => {
      hasMoved = true;
    });
    const decision = await Promise.resolve()
      .then(decide)
      .catch((): TurnDecision => 'later');
    stopWatching();
    isDeciding = false;
    if (isDone) return;
    if (decision === 'never') {
      end();
    } else if (decision === 'show' && isQuiet() && !isScreenTaken(name)) {
      end();
      markPromptOnScreen(name, true);
      show();
    } else if (hasMoved) {
      // The move found the decision running, and no other may follow.
      consider();
    }
  };

  const unsubscribe = navigation.addListener('state', consider);
  const end = () => {
    isDone = true;
    clearTimeout(timer);
    unsubscribe();
  };
  consider();
  return end;
}

/**
 * For a prompt that first has to find out whether there is anything to ask; null when there isn't. A failure means no:
 * the next time that prompts may show is soon enough. Gives the function that ends the wait.
 */
export function takeTurnAfter(prepare: () => Promise<QuietTabTurn | null>): () => void {
  let isOver = false;
  let endTurn: (() => void) | undefined;
  prepare().then(
    (turn) => {
      if (turn && !isOver) endTurn = takeQuietTabTurn(turn);
    },
    () => {},
  );
  return () => {
    isOver = true;
    endTurn?.();
  };
}
