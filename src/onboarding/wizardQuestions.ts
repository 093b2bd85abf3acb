/*
 * Settles which of the last wizard steps a member gets, and sends the answers given there. Three
 * independent lookups write the matchmaker, free time and song state as each one ends, so no slow
 * reply holds up the others. The answers are read back from that same state when they are sent. A
 * failed save ends as text to show, not as a rejection.
 */
import { getErrorMessage } from '../services/errorText';
import { getMatchmakerState, MATCHMAKER_SAVE_FAILED, setMatchmakerEnabled } from '../services/matchmakerApi';
import { settleWithin } from '../services/settleWithin';
import { mySongStore, refreshMySong, songPickerAvailable } from '../song/mySong';
import { FREE_TIMES_SAVE_FAILED, freeTimeKey, getFreeTimeQuestion, saveFreeTimes, withFreeTime } from './freeTimes';
import { currentStep, saveStepBehind, type Wizard } from './wizard';
import { leaveStep } from './wizardWalk';

/** On a very slow network the last questions are left out rather than waited for. */
const QUESTION_LIMIT_MS = 10_000;

/** Asks the service which of the last steps this member gets. */
export function askWhatToAsk({ state }: Wizard): () => void {
  // A failed request counts as no reply, and without a reply the step is skipped.
  void settleWithin(
    getMatchmakerState().catch(() => undefined),
    QUESTION_LIMIT_MS,
  ).then((reply) => state.setState({ matchmaker: reply?.ask_at_signup ? 'ask' : 'skip' }));
  void settleWithin(getFreeTimeQuestion(), QUESTION_LIMIT_MS).then((question) =>
    state.setState({ freeTimes: question ?? null }),
  );
  // Called without an argument it reads the store as it is now; the subscription hands it each
  // later state. Until the song has loaded, the wizard's own value stays untouched.
  const takeSong = ({ loaded, enabled } = mySongStore.getState()) => {
    if (loaded) state.setState({ song: enabled && songPickerAvailable ? 'offered' : 'missing' });
  };
  takeSong();
  void refreshMySong();
  return mySongStore.subscribe((song) => takeSong(song));
}

/** Never rejects. */
export async function answerMatchmaker(wizard: Wizard, enabled: boolean): Promise<void> {
  wizard.state.setState({ error: '' });
  const isSaved = await setMatchmakerEnabled(enabled).then(
    () => true,
    () => false,
  );
  // The wizard may have closed while the request was under way; then nothing more is changed.
  if (!wizard.isOpen) return;
  if (isSaved) {
    wizard.state.setState({ isMatchmakerAnswered: true });
    saveStepBehind(wizard, 'matchmaker', 'next');
    leaveStep(wizard, 'matchmaker');
  } else if (currentStep(wizard) === 'matchmaker') {
    // A member who has moved on doesn't get this message under another step.
    wizard.state.setState({ error: MATCHMAKER_SAVE_FAILED });
  }
}

const questionOf = ({ state }: Wizard) => {
  const { freeTimes } = state.getState();
  return freeTimes === 'loading' ? null : freeTimes;
};

export function toggleFreeTime(wizard: Wizard, key: string): void {
  const { chosenTimes } = wizard.state.getState();
  const maximum = questionOf(wizard)?.max ?? 1;
  wizard.state.setState({ chosenTimes: withFreeTime(chosenTimes, key, maximum), error: '' });
}

/** Gives what to tell the member when the service didn't take the times; empty when all is well. */
export async function sendFreeTimes(wizard: Wizard): Promise<string> {
  const { chosenTimes } = wizard.state.getState();
  // The state holds only keys, so they are matched against the offered choices. A key that is no
  // longer offered drops out.
  const times = questionOf(wizard)?.choices.filter((choice) => chosenTimes.includes(freeTimeKey(choice))) ?? [];
  if (times.length === 0) return '';
  try {
    await saveFreeTimes(times);
    return '';
  } catch (error) {
    return getErrorMessage(error) || FREE_TIMES_SAVE_FAILED;
  }
}
