import { getNetworkState } from '../../device/network';
import { isOffline } from '../../device/networkTypes';
import { getMatchmakerState, keepMatchmakerAnswer, MATCHMAKER_SAVE_FAILED } from '../../services/api/matchmakerApi';
import { settleWithin } from '../../services/requests/settleWithin';
import { mySongStore, refreshMySong, songPickerAvailable } from '../../song/mySong';
import { freeTimeKey, getFreeTimeQuestion, saveFreeTimes, withFreeTime } from './freeTimes';
import { currentStep, saveStepBehind, type Wizard } from './wizard';
import { recall, remember } from './wizardStorage';
import { leaveStep } from './wizardWalk';

/** How long the last questions are waited for: on a very slow network they are left out. */
const QUESTION_LIMIT_MS = 10_000;

const isNetworkLost = (): Promise<boolean> => getNetworkState().then(isOffline, () => false);

/** What was known before a restart stands until the service has answered, and without an answer as well. */
async function askWhatToAsk(wizard: Wizard): Promise<void> {
  const { state } = wizard;
  await recall(wizard);
  const isLost = await isNetworkLost();
  const ask = <Reply>(call: () => Promise<Reply>): Promise<Reply | undefined> =>
    isLost ? Promise.resolve(undefined) : settleWithin(call(), QUESTION_LIMIT_MS);
  void ask(getMatchmakerState).then((reply) => {
    if (reply) remember(wizard, { matchmaker: reply.ask_at_signup ? 'ask' : 'skip' });
    else if (state.getState().matchmaker === 'loading') state.setState({ matchmaker: 'skip' });
  });
  void ask(getFreeTimeQuestion).then((question) => {
    if (question) remember(wizard, { freeTimes: question });
    else if (state.getState().freeTimes === 'loading') state.setState({ freeTimes: null });
  });
  void ask(refreshMySong).then(() => {
    if (state.getState().song === 'loading') state.setState({ song: 'missing' });
  });
}

/** Finds out which of the last steps this member gets, and follows the song, until the returned function is called. */
export function followQuestions(wizard: Wizard): () => void {
  const takeSong = ({ loaded, enabled } = mySongStore.getState()) => {
    if (loaded) wizard.state.setState({ song: enabled && songPickerAvailable ? 'offered' : 'missing' });
  };
  takeSong();
  void askWhatToAsk(wizard);
  return mySongStore.subscribe((song) => takeSong(song));
}

/** Tells the answer. Without a network the member can go on, and the service hears it later. Never rejects. */
export async function answerMatchmaker(wizard: Wizard, enabled: boolean): Promise<void> {
  wizard.state.setState({ error: '' });
  const isHeard = await keepMatchmakerAnswer(enabled).then(
    () => true,
    () => false,
  );
  remember(wizard, { matchmakerChoice: enabled });
  if (!wizard.memory.isOpen || currentStep(wizard) !== 'matchmaker') return;
  if (isHeard) {
    saveStepBehind(wizard, 'matchmaker', 'next');
    leaveStep(wizard, 'matchmaker');
  } else {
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
  wizard.state.setState({ error: '' });
  remember(wizard, { chosenTimes: withFreeTime(chosenTimes, key, maximum) });
}

/** Rejects, with a message to show, when the service refuses the times. */
export async function sendFreeTimes(wizard: Wizard): Promise<void> {
  const { chosenTimes } = wizard.state.getState();
  const times = questionOf(wizard)?.choices.filter((choice) => chosenTimes.includes(freeTimeKey(choice))) ?? [];
  if (times.length > 0) await saveFreeTimes(times);
}
