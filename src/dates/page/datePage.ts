import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../../device/alert';
import { quietly } from '../../device/localStore';
import { type DateSlot, NO_PLACE, type PlaceChoice } from '../../services/api/dateRecords';
import { fetchDateSlot } from '../../services/api/datesApi';
import { getErrorMessage } from '../../services/requests/errorText';
import { whileSameMember } from '../../services/session/sameMember';
import { loadDate, updateDate } from '../datesStore';

interface DatePageState {
  date: DateSlot | null;
  /** The service has told of it since the page was opened: until then, what the phone kept may be over. */
  hasLoaded: boolean;
  /** Why there is no date to show. */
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
    /** Actions that the service has taken, or may have: an answer can be lost. */
    actions: number;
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
  memory: { actions: 0 },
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

export async function loadDatePage(page: DatePage): Promise<void> {
  const { actions } = page.memory;
  try {
    const date = await fetchDateSlot(page.dateId, page.accountKey);
    // Asked before the last action, it may tell of a stage that the action has ended.
    if (page.isSameMember() && actions === page.memory.actions) show(page, date);
  } catch (error) {
    page.state.setState({ problem: getErrorMessage(error) || "This date isn't loading. Try again." });
  }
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
  const { state } = page;
  if (state.getState().busy !== null) return;
  state.setState({ busy: label });
  try {
    const date = await action(page.dateId, page.accountKey).finally(() => {
      page.memory.actions += 1;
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
