import { showAlert } from '../device/alert';
import { onLeavingApp } from '../device/leavingApp';
import { quietly } from '../device/localStore';
import type { AgeRange } from '../discovery/discoveryAgeRange';
import { introductionWith, messageToSend, NOT_CLOSED, notSent, requestSent } from '../discovery/introductionTexts';
import {
  closeDailyIntroduction,
  type DailyIntroduction,
  type DailyMatch,
  fetchDailyQuiz,
  reachOutDailyIntroduction,
  updateDailySettings,
} from '../services/api/dailyApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { isAppInForeground, subscribeToAppLifecycle } from '../services/lifecycleBus';
import { onMatchmakingEvent } from '../services/matchmakingBus';
import { getErrorMessage } from '../services/requests/errorText';
import { readServiceTime } from '../services/serviceTime';
import { toAccountKey } from '../services/session/authScope';
import { whileSameMember } from '../services/session/sameMember';
import { loadAfterNews, retryOverNetwork, startLoad } from '../services/sharedLoad';
import { tellTime } from '../services/tellTime';
import { keepMessages, resumeMessages, typeMessage } from './dailyMessages';
import { resumeQuiz, takeQuiz } from './dailyQuiz';
import { readDailyQuizDraft } from './dailyQuizDraft';
import { firstUnansweredQuizIndex, sanitizeDailyQuizAnswers } from './dailyQuizRules';
import { askForToday, askFresh, changeToday, createDailyDay, type DailyDay, holdToday, staysQuiet } from './dailyState';
import { loadDailySnapshot, saveDailyQuiz } from './dailyStore';

const CLOCK_MS = 60_000;

interface DailyVisitor {
  accountKey: string;
  ageRange: AgeRange;
}

/** A day for one screen, filled from what the phone kept. */
export function openDailyDay({ accountKey, ageRange }: DailyVisitor): DailyDay {
  const day = createDailyDay(ageRange, load);
  showSavedDay(day, accountKey);
  return day;
}

function showSavedDay(day: DailyDay, accountKey: string): void {
  const owner = toAccountKey(accountKey);
  if (!owner || owner === day.memory.owner) return;
  day.memory.owner = owner;
  day.memory.changes += 1;
  const { quiz = null, today = null } = quietly(() => loadDailySnapshot(owner)) ?? {};
  const answers = sanitizeDailyQuizAnswers(quiz, quiz?.answers);
  const index = quiz ? firstUnansweredQuizIndex(quiz, answers) : 0;
  day.state.setState({ quiz, today, progress: { answers, index }, hasLoaded: false });
  void resumeQuiz(day);
  void resumeMessages(day);
}

/** For as long as the screen is there: somebody who was answered on their full profile is gone when that closes. */
export const followDailyNews = (day: DailyDay): (() => void) =>
  onMatchmakingEvent(({ type, userId, action }) => {
    if (type !== 'daily_changed') return;
    day.memory.changes += 1;
    if (!action) return;
    const status = action === 'like' ? 'reached_out' : 'closed';
    changeIntroductions(day, ({ profile }) => profile.user_id === userId, { status });
  });

/** From the screen's coming into view until it leaves it; gives the function that ends the visit. */
export function visitDailyDay(day: DailyDay, { accountKey, ageRange }: DailyVisitor): () => void {
  const { state, memory } = day;
  memory.isFocused = true;
  showSavedDay(day, accountKey);
  if (ageRange.min !== memory.ageRange.min || ageRange.max !== memory.ageRange.max) {
    memory.ageRange = ageRange;
    // A load that runs asks again: it asked for others.
    memory.changes += 1;
  }
  tellTime(state);
  const refresh = () => void startLoad(day);
  refresh();

  const clock = setInterval(() => state.setState({ now: Date.now() }), CLOCK_MS);
  const stops = [
    onMatchmakingEvent(({ type }) => {
      if (type === 'daily_changed') refresh();
    }),
    subscribeToAppLifecycle({ onForeground: refresh }),
    onLeavingApp(() => keepMessages(day)),
    retryOverNetwork(day),
    followNextBatch(day),
  ];
  return () => {
    memory.isFocused = false;
    clearInterval(clock);
    for (const stop of stops) stop();
    void keepMessages(day);
  };
}

/** Asks for the next people when their time has come, and only then: a service that is late with them sends a push. */
const followNextBatch = (day: DailyDay): (() => void) =>
  day.state.subscribe(({ today, now }, before) => {
    const time = readServiceTime(today?.next_batch_at)?.getTime();
    const hasCome = time !== undefined && before.now < time && time <= now;
    // An app that comes back asks by itself.
    if (hasCome && isAppInForeground()) void loadAfterNews(day);
  });

async function load(day: DailyDay): Promise<void> {
  const replies = await askFresh(day, async () => {
    const [today, quiz] = await Promise.allSettled([askForToday(day), fetchDailyQuiz()]);
    return {
      today,
      quiz,
      draft: quiz.status === 'fulfilled' ? await readDailyQuizDraft(quiz.value) : null,
      isQuiet: today.status === 'rejected' && quiz.status === 'rejected' && (await staysQuiet(today.reason)),
    };
  });
  if (!replies) return;
  const { today, quiz, draft, isQuiet } = replies;
  if (today.status === 'fulfilled') holdToday(day, today.value);
  // Only then: the clock would otherwise reach the time of people who are here already, and ask for them again.
  day.state.setState({ hasLoaded: true, now: Date.now() });
  if (quiz.status === 'fulfilled') {
    quietly(() => saveDailyQuiz(day.memory.owner, quiz.value));
    const isDone = quiz.value.completed || (today.status === 'fulfilled' && today.value.quiz_completed);
    takeQuiz(day, { quiz: quiz.value, draft, isDone });
  }
  const quizProblem =
    quiz.status === 'rejected' ? getErrorMessage(quiz.reason) || 'Unable to load your Daily quiz.' : null;
  if (today.status === 'rejected' && !isQuiet) throw today.reason;
  day.state.setState({ problem: isQuiet ? null : quizProblem });
}

/** Whether the member wants introductions at all. */
export async function setDailyAvailability(day: DailyDay, wanted: boolean): Promise<void> {
  const { state, memory } = day;
  const isSame = whileSameMember();
  state.setState({ isSwitching: true });
  try {
    const { enabled, reliability } = await updateDailySettings(wanted);
    if (!isSame()) return;
    memory.changes += 1;
    changeToday(day, (today) => ({
      ...today,
      enabled,
      reliability,
      introductions: enabled ? today.introductions : [],
    }));
    const today = enabled ? await askFresh(day, () => askForToday(day)) : null;
    if (today) holdToday(day, today);
  } catch (error) {
    if (isSame() && !(await staysQuiet(error))) {
      const message = getErrorMessage(error) || 'Unable to update Daily availability.';
      showAlert({ title: 'Daily unavailable', message });
      // It is on, and only its people are missing: they are asked for again like those of any failed refresh.
      if (state.getState().today?.enabled) state.setState({ problem: message });
    }
  } finally {
    state.setState({ isSwitching: false });
  }
}

export async function reachOut(day: DailyDay, introduction: DailyIntroduction): Promise<void> {
  const { id, profile } = introduction;
  const name = decodeHtmlEntities(profile.name);
  const message = messageToSend(day.messages.getState()[id]);
  const isSent = await answerIntroduction(day, id, {
    ask: () => reachOutDailyIntroduction(id, message),
    taken: ({ match_id }) => ({ status: 'reached_out', match_id }),
    tell: (error) => notSent(error, name),
  });
  if (!isSent) return;
  typeMessage(day, id, '');
  void keepMessages(day);
  showAlert(requestSent(name));
}

export const closeIntroduction = (day: DailyDay, { id, profile }: DailyIntroduction): Promise<boolean> =>
  answerIntroduction(day, id, {
    ask: () => closeDailyIntroduction(id),
    taken: () => ({ status: 'closed' }),
    tell: (error) => ({ ...NOT_CLOSED, message: getErrorMessage(error) || NOT_CLOSED.message }),
    what: introductionWith(decodeHtmlEntities(profile.name)),
  });

function changeIntroductions(
  day: DailyDay,
  isMeant: (introduction: DailyIntroduction) => boolean,
  change: Partial<DailyIntroduction>,
): void {
  changeToday(day, (today) => ({
    ...today,
    introductions: today.introductions.map((one) => (isMeant(one) ? { ...one, ...change } : one)),
  }));
}

interface IntroductionAnswer {
  ask: () => Promise<DailyMatch>;
  taken: (reply: DailyMatch) => Partial<DailyIntroduction>;
  /** Tells why it failed. */
  tell: (error: unknown) => { title: string; message: string };
  /** The title for whoever has left, where the usual one doesn't tell. */
  what?: string;
}

/** The card leaves at once, and is back in its place when the service refuses. */
async function answerIntroduction(
  day: DailyDay,
  id: number,
  { ask, taken, tell, what }: IntroductionAnswer,
): Promise<boolean> {
  const { state, memory } = day;
  if (state.getState().leaving.includes(id)) return false;
  const isSame = whileSameMember();
  state.setState(({ leaving }) => ({ leaving: [...leaving, id] }));
  try {
    const change = taken(await ask());
    if (!isSame()) return false;
    memory.changes += 1;
    changeIntroductions(day, (one) => one.id === id, change);
    return true;
  } catch (error) {
    if (isSame() && !(await staysQuiet(error))) {
      const alert = tell(error);
      showAlert(what && !memory.isFocused ? { ...alert, title: what } : alert);
      // It may have run out, or have arrived although no answer came back.
      void startLoad(day);
    }
    return false;
  } finally {
    state.setState(({ leaving }) => ({ leaving: leaving.filter((one) => one !== id) }));
  }
}
