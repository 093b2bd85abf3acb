import { createStore, type StoreApi } from 'zustand/vanilla';
import { loadDates, saveDates } from '../../dates/datesStore';
import { showAlert } from '../../device/alert';
import { onUsableNetwork } from '../../device/backOnline';
import { quietly } from '../../device/localStore';
import type { DateSlotsState } from '../../services/api/dateRecords';
import { fetchDateSlots, whileDatesUnchanged } from '../../services/api/datesApi';
import { subscribeToAppLifecycle } from '../../services/lifecycleBus';
import { getErrorMessage } from '../../services/requests/errorText';
import { toAccountKey } from '../../services/session/authScope';
import { whileSameMember } from '../../services/session/sameMember';
import { tryAnew } from '../../services/tryAnew';
import { cancelMyMeetup, fetchMyMeetups, type HostedMeetup, type MyMeetupsState } from '../hosting/meetupsApi';
import type { MeetEvent } from '../meetEvent';
import { isVisibleMyMeetEvent, meetEventWithVisibleRegistration } from '../meetEventRules';
import {
  bumpMeetDataGeneration,
  captureMeetDataGeneration,
  isMeetDataGenerationCurrent,
  type MeetDataGeneration,
} from '../meetGenerations';
import { fetchMeetEvents, fetchMyMeetEvents } from '../meetsApi';
import { loadMeetEvents, loadMyMeetEvents, saveMeetEvents, saveMyMeetEvents } from '../meetsStore';

export type MeetListName = 'upcoming' | 'mine';
export type MeetsTab = 'dates' | MeetListName;

interface MeetList {
  /** The events, in the service's order. */
  events: readonly MeetEvent[];
  /** Something was saved, or the service has been asked: what is missing now is missing there as well. */
  hasLoaded: boolean;
  /** Why the last load failed. It stays until another one has gone well. */
  problem: string | null;
}

/** What the Meets tab is drawn from. */
interface MeetListsState extends Record<MeetListName, MeetList> {
  /** What the member hosts, and whether they may suggest more; null until the service has told. */
  meetups: MyMeetupsState | null;
  /** Meetups that the member has cancelled here. */
  cancelled: readonly number[];
  /** The member's arranged dates; null until the service has told. */
  dates: DateSlotsState | null;
  /** Their last load failed: those that show may be days old. */
  haveDatesFailed: boolean;
  /** "dates" only while the service arranges some. */
  tab: MeetsTab;
  /** The member chose it, or uses what is on it. Until then, dates come to the front by themselves. */
  isTabPicked: boolean;
  /** Null shows all cities. */
  city: string | null;
  /** The member asked for it. */
  isRefreshing: boolean;
  /** The time that past events are told by. */
  now: number;
}

export interface MeetLists {
  state: StoreApi<MeetListsState>;
  memory: {
    /** The account whose events are shown. */
    owner: string;
    load: { stamp: MeetDataGeneration; done: Promise<void> } | null;
    /** Whether the last question about the dates still counts: the member has done nothing about them since. */
    areDatesCurrent?: () => boolean;
  };
}

const EMPTY: MeetList = { events: [], hasLoaded: false, problem: null };

/** The lists for one screen, filled from what the phone kept. */
export function openMeetLists(accountKey: string): MeetLists {
  const lists: MeetLists = {
    state: createStore<MeetListsState>(() => ({
      upcoming: EMPTY,
      mine: EMPTY,
      meetups: null,
      cancelled: [],
      dates: null,
      haveDatesFailed: false,
      tab: 'upcoming',
      isTabPicked: false,
      city: null,
      isRefreshing: false,
      now: Date.now(),
    })),
    memory: { owner: '', load: null },
  };
  showAccount(lists, accountKey);
  return lists;
}

function showAccount(lists: MeetLists, accountKey: string): void {
  const { state, memory } = lists;
  const owner = toAccountKey(accountKey);
  if (owner !== memory.owner) {
    // An answer for the last account finds its load gone.
    lists.memory = { owner, load: null };
    state.setState(state.getInitialState(), true);
  }
  showSaved(lists);
}

/** Other screens store what they learn of an event or a date. */
function showSaved({ state, memory: { owner } }: MeetLists): void {
  const upcoming = quietly(() => loadMeetEvents(owner))?.events;
  const mine = quietly(() => loadMyMeetEvents(owner))?.events;
  const dates = quietly(() => loadDates(owner));
  state.setState((held) => ({
    upcoming: upcoming ? withEvents(held.upcoming, upcoming.map(meetEventWithVisibleRegistration)) : held.upcoming,
    mine: mine ? withEvents(held.mine, mine.filter(isVisibleMyMeetEvent)) : held.mine,
    ...(dates && withDates(held, dates)),
    now: Date.now(),
  }));
}

/** Takes in what a load brought. Mostly that is nothing new: then no card is drawn again. */
const withEvents = (list: MeetList, events: readonly MeetEvent[]): MeetList => ({
  ...list,
  events: JSON.stringify(events) === JSON.stringify(list.events) ? list.events : events,
  hasLoaded: true,
});

/** Keeps the lists up to date while the screen is in view. Gives the function that ends the visit. */
export function visitMeetLists(lists: MeetLists, accountKey: string): () => void {
  showAccount(lists, accountKey);
  const refresh = () => void loadMeetLists(lists);
  refresh();
  const stops = [
    subscribeToAppLifecycle({ onForeground: refresh }),
    onUsableNetwork(() => {
      if (hasFailed(lists)) refresh();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function hasFailed({ state }: MeetLists): boolean {
  const { upcoming, mine, haveDatesFailed } = state.getState();
  return upcoming.problem !== null || mine.problem !== null || haveDatesFailed;
}

/** The member pulls the list down or presses a button for it. */
export const refreshMeetLists = (lists: MeetLists): Promise<void> =>
  tryAnew({
    isRunning: lists.memory.load !== null,
    load() {
      lists.state.setState({ isRefreshing: lists.memory.owner !== '' });
      return loadMeetLists(lists);
    },
    hasFailed: () => hasFailed(lists),
  });

/** Loads the lists. Who asks meanwhile waits for the same load, unless the member's events have changed since. */
function loadMeetLists(lists: MeetLists): Promise<void> {
  const { owner, load, areDatesCurrent } = lists.memory;
  if (!owner) return Promise.resolve();
  if (load && isMeetDataGenerationCurrent(load.stamp)) {
    return areDatesCurrent?.() ? load.done : askForDates(lists).then(() => load.done);
  }
  const stamp = captureMeetDataGeneration(owner);
  const done = askForEvents(lists, stamp);
  lists.memory.load = { stamp, done };
  return done;
}

async function askForEvents(lists: MeetLists, stamp: MeetDataGeneration): Promise<void> {
  const { state, memory } = lists;
  const { owner } = memory;
  const isSame = whileSameMember();
  const isWanted = () => lists.memory === memory && memory.load?.stamp === stamp && isSame();
  /** Each answer shows when it comes: a slow one holds no other back. */
  async function show<Answer>(
    asked: Promise<Answer>,
    save: (answer: Answer) => void,
    change: (held: MeetListsState, answer: PromiseSettledResult<Answer>) => Partial<MeetListsState>,
  ): Promise<void> {
    const [answer] = await Promise.allSettled([asked]);
    if (!isWanted()) return;
    if (!isMeetDataGenerationCurrent(stamp)) return loadMeetLists(lists);
    if (answer.status === 'fulfilled') quietly(() => save(answer.value));
    state.setState((held) => change(held, answer));
  }
  await Promise.all([
    show(
      fetchMeetEvents(owner),
      (events) => saveMeetEvents(owner, events),
      ({ upcoming }, answer) => ({
        upcoming: withAnswer(upcoming, answer, 'Could not load upcoming events.'),
        now: Date.now(),
      }),
    ),
    show(
      fetchMyMeetEvents(owner),
      (events) => saveMyMeetEvents(owner, events),
      ({ mine }, answer) => ({ mine: withAnswer(mine, answer, 'Could not load your events.'), now: Date.now() }),
    ),
    show(
      fetchMyMeetups(owner),
      () => {},
      ({ meetups }, answer) => ({ meetups: answer.status === 'fulfilled' ? answer.value : meetups }),
    ),
    askForDates(lists),
  ]);
  // An event changed after its list had come, while the dates were still on their way.
  if (isWanted() && !isMeetDataGenerationCurrent(stamp)) return loadMeetLists(lists);
  if (isWanted()) state.setState({ isRefreshing: false });
  if (memory.load?.stamp === stamp) memory.load = null;
}

/** What the member does about a date overtakes no event: only the dates are asked for again. */
async function askForDates(lists: MeetLists): Promise<void> {
  const { state, memory } = lists;
  const isSame = whileSameMember();
  const areCurrent = whileDatesUnchanged();
  memory.areDatesCurrent = areCurrent;
  const dates = await fetchDateSlots(memory.owner).catch(() => null);
  if (lists.memory !== memory || memory.areDatesCurrent !== areCurrent || !isSame()) return;
  if (!areCurrent()) return askForDates(lists);
  if (dates) noteDatesChange(lists, dates);
  else state.setState({ haveDatesFailed: true });
}

const withAnswer = (list: MeetList, answer: PromiseSettledResult<MeetEvent[]>, problem: string): MeetList =>
  answer.status === 'fulfilled'
    ? { ...withEvents(list, answer.value), problem: null }
    : { ...list, hasLoaded: true, problem: getErrorMessage(answer.reason) || problem };

function withDates({ tab, isTabPicked }: MeetListsState, dates: DateSlotsState): Partial<MeetListsState> {
  if (!dates.enabled) return { dates, tab: tab === 'dates' ? 'upcoming' : tab };
  return { dates, tab: isTabPicked ? tab : 'dates' };
}

/** Takes in how the member's dates stand now. Null when they did something, and the service did not say. */
export function noteDatesChange(lists: MeetLists, dates: DateSlotsState | null): void {
  if (!dates) return void loadMeetLists(lists);
  quietly(() => saveDates(lists.memory.owner, dates));
  lists.state.setState((held) => ({ ...withDates(held, dates), haveDatesFailed: false }));
}

export const showMeetsTab = ({ state }: MeetLists, tab: MeetsTab): void =>
  state.setState(({ city }) => ({ tab, isTabPicked: true, city: tab === 'dates' ? city : null }));

/** The member has begun to look through it: dates that come late must not take its place. */
export const stayOnMeetsTab = ({ state }: MeetLists): void => state.setState({ isTabPicked: true });

/** Shows the dates, or does so as soon as there are some if the service has yet to tell. */
export const showDates = ({ state }: MeetLists): void =>
  state.setState(({ dates, tab }) => ({ isTabPicked: false, tab: dates?.enabled ? 'dates' : tab }));

/** What the member hosts; what is being cancelled counts as cancelled until the service refuses. */
export const hostedMeetups = ({ meetups, cancelled }: Pick<MeetListsState, 'meetups' | 'cancelled'>): HostedMeetup[] =>
  (meetups?.meetups ?? []).map((meetup) =>
    cancelled.includes(meetup.id) ? { ...meetup, state: 'cancelled', can_cancel: false } : meetup,
  );

export async function cancelHostedMeetup(lists: MeetLists, id: number): Promise<void> {
  const { state, memory } = lists;
  const { owner } = memory;
  const isSame = whileSameMember();
  state.setState(({ cancelled }) => ({ cancelled: [...cancelled, id] }));
  const problem = await cancelMyMeetup(id, owner).then(
    () => null,
    (error: unknown) => getErrorMessage(error) || 'Could not cancel the meetup.',
  );
  // A list that is on its way may still have the meetup as it was.
  bumpMeetDataGeneration(owner, id);
  if (!isSame() || lists.memory !== memory) return;
  if (problem !== null) {
    state.setState(({ cancelled }) => ({ cancelled: cancelled.filter((one) => one !== id) }));
    showAlert({ title: 'Meetup', message: problem });
  }
  // Also after a refusal: the call may have arrived although no answer came back.
  await loadMeetLists(lists);
}
