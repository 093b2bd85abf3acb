import { getAppState, subscribeToAppState } from '../device/appState';
import { keyValueStore } from '../device/keyValueStore';
import { getMatchmakerState, type MatchmakerState, markMatchmakerAsked } from '../services/api/matchmakerApi';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { ApiError } from '../services/requests/apiErrors';
import { toAccountKey } from '../services/session/authScope';
import { getSession } from '../services/session/sessionStore';
import { isScreenTaken } from './memberAtWork';
import { markPromptOnScreen, type PromptName, reservePrompt } from './promptCoordinator';
import { ALL_TABS } from './promptRoutes';
import { type PromptNavigation, startActiveClock } from './quietTabTurn';

export const MATCHMAKER_PROMPT_NAME: PromptName = 'matchmaker';

const SETTLE_MS = 1_000;
const RECHECK_MS = 5_000;
const AFTER_ERROR_MS = 30_000;
const SWIPING_TAB = 'Explore';

/** The entries in which each tab notes that the member has read what it says about itself. */
const OWN_NOTES: Readonly<Record<string, (email: string) => string>> = {
  Daily: (email) => `livoza_daily_intro_explainer_seen_v1:${encodeURIComponent(email)}`,
  Explore: (email) => `livoza_discover_how_it_works_seen_v1:${email}`,
};

/** Two explanations at once are one too many. */
async function tabsOwnNoteRead(route: string): Promise<boolean> {
  const noteOf = OWN_NOTES[route];
  if (!noteOf) return true;
  const email = toAccountKey((await getSession().catch(() => null))?.email);
  return Boolean(email) && (await keyValueStore.getItem(noteOf(email)).catch(() => null)) === '1';
}

interface MatchmakerWatch {
  /** Looks for a good moment to ask, until the given function ends it. */
  ask(navigation: PromptNavigation, show: () => void): () => void;
  stop(): void;
}

/** Lives as long as the account is signed in: it knows what the member did since the app came to the front. */
export function watchForMatchmaker(): MatchmakerWatch {
  const clock = startActiveClock();
  let hasSwiped = false;
  const stops = [
    clock.stop,
    onMatchmakingEvent(({ type }) => {
      if (type === 'swipe_submitted') hasSwiped = true;
    }),
    subscribeToAppState((state) => {
      if (state !== 'active') hasSwiped = false;
    }),
  ];

  const ask = (navigation: PromptNavigation, show: () => void): (() => void) => {
    let isOver = false;
    let isLooking = false;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const route = () => (navigation.isReady() ? (navigation.getCurrentRoute()?.name ?? '') : '');
    const isGoodMoment = () =>
      ALL_TABS.includes(route()) &&
      !(hasSwiped && route() === SWIPING_TAB) &&
      getAppState() === 'active' &&
      clock.isCalm() &&
      !isScreenTaken(MATCHMAKER_PROMPT_NAME);

    const lookIn = (milliseconds: number) => {
      clearTimeout(timer);
      if (!isOver) timer = setTimeout(() => void look(), milliseconds);
    };
    const look = async () => {
      if (isLooking) return;
      isLooking = true;
      const next = await findMoment().catch(() => AFTER_ERROR_MS);
      isLooking = false;
      if (next !== null) lookIn(next);
    };
    /** Gives when to look again; null when there is nothing more to look for. */
    const findMoment = async (): Promise<number | null> => {
      if (!isGoodMoment() || !(await tabsOwnNoteRead(route()))) return RECHECK_MS;
      const state = await stateOrNone();
      // The member may have gone to another tab meanwhile.
      const isNoteRead = await tabsOwnNoteRead(route());
      if (isOver) return null;
      if (state?.ask && !(isNoteRead && isGoodMoment())) return RECHECK_MS;
      end();
      if (state?.ask) {
        markPromptOnScreen(MATCHMAKER_PROMPT_NAME, true);
        void markMatchmakerAsked();
        show();
      }
      return null;
    };
    const unsubscribe = navigation.addListener('state', () => lookIn(SETTLE_MS));
    const end = () => {
      isOver = true;
      clearTimeout(timer);
      unsubscribe();
      reservePrompt(MATCHMAKER_PROMPT_NAME, false);
    };
    lookIn(SETTLE_MS);
    getMatchmakerState().then(
      (state) => {
        if (!isOver) reservePrompt(MATCHMAKER_PROMPT_NAME, state.ask && state.ask_first);
      },
      () => {},
    );
    return end;
  };

  return {
    ask,
    stop() {
      for (const stop of stops) stop();
    },
  };
}

/** A service that refuses to tell has nothing to ask; without a network it is asked again later. */
const stateOrNone = (): Promise<MatchmakerState | null> =>
  getMatchmakerState().catch((error: unknown) => {
    if (error instanceof ApiError) return null;
    throw error;
  });
