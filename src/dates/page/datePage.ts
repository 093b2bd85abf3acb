import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../../device/alert';
import { quietly } from '../../device/localStore';
import { type DateSlot, NO_PLACE, type PlaceChoice } from '../../services/api/dateRecords';
import { fetchDateSlot } from '../../services/api/datesApi';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { whileSameMember } from '../../services/session/sameMember';
import { forgetDate, loadDate, updateDate } from '../datesStore';

interface DatePageState {
  date: DateSlot | null;
  /** The service has told of it since the page was opened: until then, what the phone kept may be over. */
  hasLoaded: boolean;
  /** Why the last load failed. A date beside it is a saved copy. */
  problem: string | null;
  isRefreshing: boolean;
  /** The label of the button whose action runs. */
  busy: string | null;
  /** The step that the member has come to while the date waits for an answer. */
  step: 'person' | 'place' | 'confirm';
  place: PlaceChoice;
  /** The second of the two would rather meet elsewhere. */
  isSuggesting: boolean;
  isMoreOpen: boolean;
}

export interface DatePage {
  accountKey: string;
  dateId: number;
  state: StoreApi<DatePageState>;
  memory: {
    /** Numbers the loads as they begin and the actions as they end, well or badly: an answer can be lost. */
    turn: number;
    /** The newest of them that has ended: a load from before it may tell of a stage that is over. */
    ended: number;
  };
  isSameMember: () => boolean;
}

export const openDatePage = (accountKey: string, dateId: number): DatePage => ({
  accountKey,
  dateId,
  state: createStore<DatePageState>(() => ({
    date: quietly(() => loadDate(accountKey, dateId)) ?? null,
    hasLoaded: false,
    problem: null,
    isRefreshing: false,
    busy: null,
    step: 'person',
    place: NO_PLACE,
    isSuggesting: false,
    isMoreOpen: false,
  })),
  memory: { turn: 0, ended: 0 },
  isSameMember: whileSameMember(),
});

function show({ accountKey, state }: DatePage, date: DateSlot): void {
  quietly(() => updateDate(accountKey, date));
  const { date: before, isSuggesting } = state.getState();
  state.setState({
    date,
    hasLoaded: true,
    problem: null,
    // Too late for another place: the other's is left.
    ...(isSuggesting && !date.can_suggest_place && { step: 'place', isSuggesting: false, place: NO_PLACE }),
    ...(before?.stage !== date.stage && { step: 'person', isMoreOpen: false }),
  });
}

function showFailure({ accountKey, dateId, state }: DatePage, error: unknown): void {
  const problem = getErrorMessage(error) || "This date isn't loading. Try again.";
  // Without an answer the date may still hold; refused, neither it nor the other's number is the member's to see.
  if (isRefusal(error)) quietly(() => forgetDate(accountKey, dateId));
  state.setState({ problem, ...(isRefusal(error) && { date: null }) });
}

export async function loadDatePage(page: DatePage): Promise<void> {
  const { memory } = page;
  memory.turn += 1;
  const { turn } = memory;
  const follow = await fetchDateSlot(page.dateId, page.accountKey).then(
    (date) => () => show(page, date),
    (error: unknown) => () => showFailure(page, error),
  );
  if (!page.isSameMember() || turn < memory.ended) return;
  memory.ended = turn;
  follow();
}

export async function refreshDatePage(page: DatePage): Promise<void> {
  page.state.setState({ isRefreshing: true });
  await loadDatePage(page);
  page.state.setState({ isRefreshing: false });
}

/** One action at a time; the service answers with the date as it stands then. */
export async function actOnDate(
  page: DatePage,
  label: string,
  action: (dateId: number, accountKey: string) => Promise<DateSlot>,
): Promise<void> {
  const { state, memory } = page;
  if (state.getState().busy !== null) return;
  state.setState({ busy: label });
  try {
    const date = await action(page.dateId, page.accountKey).finally(() => {
      memory.turn += 1;
      memory.ended = memory.turn;
    });
    if (!page.isSameMember()) return;
    show(page, date);
    state.setState({ isMoreOpen: false });
  } catch (error) {
    if (!page.isSameMember()) return;
    showAlert({ title: 'Your date', message: getErrorMessage(error) || "That didn't save. Try again." });
    void loadDatePage(page);
  } finally {
    state.setState({ busy: null });
  }
}

/** False when there is no earlier step, and the way back leaves the page. */
export function stepBack({ state }: DatePage): boolean {
  const { date, step } = state.getState();
  if (date?.stage !== 'answer' || step === 'person') return false;
  state.setState({ step: step === 'confirm' ? 'place' : 'person' });
  return true;
}

/** The first of the two picks the place; so does the second who suggests another. */
export const isChoosingPlace = (date: DateSlot, isSuggesting: boolean): boolean =>
  date.my_role === 'first' || isSuggesting;

/** Begins a suggestion, or goes back to the other's place: then nothing of the suggestion is left. */
export function suggestOtherPlace({ state }: DatePage, isSuggesting: boolean): void {
  state.setState({ isSuggesting, place: NO_PLACE });
}
