import { createStore, type StoreApi } from 'zustand/vanilla';
import { quietly } from '../device/localStore';
import type { AgeRange } from '../discovery/discoveryAgeRange';
import { type DailyIntroduction, type DailyQuiz, type DailyToday, fetchDailyToday } from '../services/api/dailyApi';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { whileSameMember } from '../services/session/sameMember';
import { getSession } from '../services/session/sessionStore';
import type { LoadedScreen, LoadState } from '../services/sharedLoad';
import type { QuizProgress } from './dailyQuizRules';
import { saveDailyToday } from './dailyStore';

/** What the Daily screen is drawn from. */
export interface DailyState extends LoadState {
  today: DailyToday | null;
  quiz: DailyQuiz | null;
  progress: QuizProgress;
  /** A chosen option is seen for a moment before the quiz goes on; after the last one the service is told. */
  quizPhase: 'answering' | 'advancing' | 'submitting';
  /** The direction in which the member last went in the quiz; 0 when its question came by itself. */
  quizTurn: 1 | 0 | -1;
  /** Introductions that the member has answered, and the service hasn't yet. */
  leaving: readonly number[];
  /** The service has been asked, well or badly: what is missing now stays missing for a while. */
  hasLoaded: boolean;
  isSwitching: boolean;
  /** The time that countdowns are told by. */
  now: number;
}

/** What the day remembers beside what it shows. */
interface DailyMemory {
  isFocused: boolean;
  load: Promise<void> | null;
  /** The account whose saved day is shown. */
  owner: string;
  ageRange: AgeRange;
  /** Raised by each change that the service has taken or should take into account: older answers don't know of it. */
  changes: number;
  advance: ReturnType<typeof setTimeout> | undefined;
}

export interface DailyDay extends LoadedScreen {
  state: StoreApi<DailyState>;
  /** What is typed so far, by introduction; apart, so that a letter draws nothing but its field. */
  messages: StoreApi<Readonly<Record<number, string>>>;
  memory: DailyMemory;
}

export function createDailyDay(ageRange: AgeRange, load: (day: DailyDay) => Promise<void>): DailyDay {
  const state = createStore<DailyState>(() => ({
    today: null,
    quiz: null,
    progress: { answers: {}, index: 0 },
    quizPhase: 'answering',
    quizTurn: 0,
    leaving: [],
    hasLoaded: false,
    isRefreshing: false,
    isSwitching: false,
    problem: null,
    now: Date.now(),
  }));
  const day: DailyDay = {
    state,
    messages: createStore(() => ({})),
    memory: { isFocused: false, load: null, owner: '', ageRange, changes: 0, advance: undefined },
    ask: () =>
      load(day).finally(() => {
        // A load that brings something says so together with it: the screen is then drawn once.
        if (!state.getState().hasLoaded) state.setState({ hasLoaded: true, now: Date.now() });
      }),
    failure: 'Unable to load Daily introductions.',
  };
  return day;
}

export const isQuizDone = ({ quiz, today }: Pick<DailyState, 'quiz' | 'today'>): boolean =>
  Boolean(quiz?.completed || today?.quiz_completed);

/** The introductions that wait for the member. One that is being answered is back when the service refuses. */
export const waitingIntroductions = ({ today, leaving }: Pick<DailyState, 'today' | 'leaving'>): DailyIntroduction[] =>
  (today?.introductions ?? []).filter(({ id, status }) => status === 'pending' && !leaving.includes(id));

export function holdToday({ state, memory }: DailyDay, today: DailyToday): void {
  quietly(() => saveDailyToday(memory.owner, today));
  state.setState({ today });
}

export function changeToday(day: DailyDay, change: (today: DailyToday) => DailyToday): void {
  const { today } = day.state.getState();
  if (today) holdToday(day, change(today));
}

/** Asks until nothing has changed meanwhile. Null when the member has gone. */
export async function askFresh<Reply>({ memory }: DailyDay, ask: () => Promise<Reply>): Promise<Reply | null> {
  for (;;) {
    const { changes } = memory;
    const isSame = whileSameMember();
    const reply = await ask();
    if (changes === memory.changes) return isSame() ? reply : null;
  }
}

export const askForToday = ({ memory: { ageRange } }: DailyDay): Promise<DailyToday> =>
  fetchDailyToday({ minAge: ageRange.min, maxAge: ageRange.max });

/** The app is leaving this account and says so itself. */
export const staysQuiet = async (error: unknown): Promise<boolean> =>
  isAccountUnavailableError(error) || !(await getSession());
