import { keyValueStore } from '../../device/keyValueStore';
import { parseJson } from '../../device/localStore';
import { inTurn } from '../../services/inTurn';
import { flag, listOf, oneOf, or, recordOf, text, textOrNull, textsByName } from '../../services/requests/replyShapes';
import { getCurrentAuthSessionScope } from '../../services/session/authScope';
import { freeTimeQuestion } from './freeTimes';
import type { Wizard, WizardState } from './wizard';

/** What the wizard knows beside the profile. It outlives a closed app all the same. */
const storedAnswers = recordOf(
  {},
  {
    writing: recordOf({ question: textOrNull, texts: or(textsByName, {}) }),
    matchmaker: oneOf('ask', 'skip'),
    matchmakerChoice: flag,
    freeTimes: freeTimeQuestion,
    chosenTimes: listOf(text),
  },
);

type Remembered = Pick<WizardState, 'writing' | 'matchmaker' | 'matchmakerChoice' | 'freeTimes' | 'chosenTimes'>;

const storageKey = (): string => `livoza_onboarding_memory:${getCurrentAuthSessionScope()?.accountKey ?? ''}`;

/** Nothing of a member who has signed out comes back. */
export function remember({ state, memory }: Wizard, change: Partial<Remembered>): void {
  if (!memory.isOpen) return;
  state.setState(change);
  const key = storageKey();
  const { writing, matchmaker, matchmakerChoice, freeTimes, chosenTimes } = state.getState();
  const remembered: Remembered = { writing, matchmaker, matchmakerChoice, freeTimes, chosenTimes };
  inTurn(key, () => keyValueStore.setItem(key, JSON.stringify(remembered))).catch(() => {});
}

/** Brings back what the wizard remembered. Wait for it before anything new is remembered: that would write over it. */
export async function recall({ state }: Wizard): Promise<void> {
  const stored = storedAnswers(parseJson(await keyValueStore.getItem(storageKey()).catch(() => null)));
  if (stored) state.setState(stored);
}
