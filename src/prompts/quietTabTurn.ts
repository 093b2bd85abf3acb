import { getAppState, subscribeToAppState } from '../device/appState';
import { isScreenTaken } from './memberAtWork';
import { markPromptOnScreen, type PromptName } from './promptCoordinator';

/** What a prompt needs of the app's navigation. */
export interface PromptNavigation {
  isReady(): boolean;
  getCurrentRoute(): { name: string } | undefined;
  addListener(type: 'state', listener: () => void): () => void;
}

export const isOnOneOf = (routes: readonly string[], navigation: PromptNavigation): boolean =>
  navigation.isReady() && routes.includes(navigation.getCurrentRoute()?.name ?? '');

/** Since when the app has been in front without a break; null while it isn't. */
export interface ActiveClock {
  hasRunFor(milliseconds: number): boolean;
  stop(): void;
}

export function startActiveClock(): ActiveClock {
  let since = getAppState() === 'active' ? Date.now() : null;
  const stop = subscribeToAppState((state) => {
    since = state === 'active' ? (since ?? Date.now()) : null;
  });
  return { hasRunFor: (milliseconds) => since !== null && Date.now() - since >= milliseconds, stop };
}

/** "later" waits for the next change of screen; "never" gives the turn up. */
export type TurnDecision = 'show' | 'later' | 'never';

export interface QuietTabTurn {
  name: PromptName;
  navigation: PromptNavigation;
  /** The screens on which a prompt disturbs nobody. */
  routes: readonly string[];
  /** How long the member stays on one of them first. */
  settleMs: number;
  /** How long the app must have been open; such a prompt never speaks first thing. */
  calm?: { clock: ActiveClock; milliseconds: number };
  decide: () => TurnDecision | Promise<TurnDecision>;
  /** Called once at the most. */
  show: () => void;
}

/**
 * Waits for a quiet moment on one of the routes, asks whether the prompt still has a reason, and shows it. Gives the
 * function that ends the wait.
 */
export function takeQuietTabTurn({ name, navigation, routes, settleMs, calm, decide, show }: QuietTabTurn): () => void {
  let isDone = false;
  let isDeciding = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isQuiet = () =>
    isOnOneOf(routes, navigation) && getAppState() === 'active' && (!calm || calm.clock.hasRunFor(calm.milliseconds));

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
