import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../../device/alert';
import { onBackOnline } from '../../device/backOnline';
import { quietly } from '../../device/localStore';
import { isAppInForeground, subscribeToAppLifecycle } from '../../services/lifecycleBus';
import { isNotTaken } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { isAccountUnavailableError } from '../../services/session/accountErrors';
import { whileSameMember } from '../../services/session/sameMember';
import { tryAnew } from '../../services/tryAnew';
import { cancelMyMeetup } from '../hosting/meetupsApi';
import type { MeetEvent } from '../meetEvent';
import {
  bumpMeetDataGeneration,
  captureMeetDataGeneration,
  isMeetDataGenerationCurrent,
  type MeetDataGeneration,
} from '../meetGenerations';
import {
  cancelMeetRegistration,
  fetchMeetEvent,
  type MeetRegistrationAction,
  updateMeetRegistration,
} from '../meetsApi';
import { loadMeetEvent, upsertMeetEvent } from '../meetsStore';
import { hasGivenUpPlace, withoutSeat } from './meetEventView';

interface MeetEventPageState {
  event: MeetEvent | null;
  isLoading: boolean;
  /** What failed last. */
  problem: string | null;
  /** What the service is just asked to do with the member's place. */
  busy: MeetRegistrationAction | 'cancel' | null;
}

interface Load {
  generation: MeetDataGeneration;
  done: Promise<void>;
}

export interface MeetEventPage {
  accountKey: string;
  eventId: number;
  state: StoreApi<MeetEventPageState>;
  memory: {
    isOpen: boolean;
    /** Another screen lies over it. */
    isCovered: boolean;
    load: Load | null;
    callingOff: Promise<void> | null;
  };
  isSameMember: () => boolean;
}

/** The page of one event: what the phone has of it shows at once. */
export function openMeetEventPage(accountKey: string, eventId: number): MeetEventPage {
  const event = readStoredEvent(accountKey, eventId);
  return {
    accountKey,
    eventId,
    state: createStore(() => ({ event, isLoading: !event, problem: null, busy: null })),
    memory: { isOpen: true, isCovered: false, load: null, callingOff: null },
    isSameMember: whileSameMember(),
  };
}

const readStoredEvent = (accountKey: string, eventId: number): MeetEvent | null =>
  quietly(() => loadMeetEvent(accountKey, eventId)) ?? null;

/** Answers count until the returned function is called. */
export function enterMeetEventPage(page: MeetEventPage): () => void {
  page.memory.isOpen = true;
  const stop = onBackOnline(() => {
    if (page.state.getState().problem !== null) void loadMeetEventPage(page);
  });
  return () => {
    page.memory.isOpen = false;
    stop();
  };
}

/** Keeps the event up to date while its page is in front. Gives the function for when it goes from there. */
export function visitMeetEventPage(page: MeetEventPage): () => void {
  page.memory.isCovered = false;
  const load = () => void loadMeetEventPage(page);
  load();
  const stop = subscribeToAppLifecycle({ onForeground: load });
  return () => {
    page.memory.isCovered = true;
    stop();
  };
}

const isCurrent = (page: MeetEventPage): boolean => page.memory.isOpen && page.isSameMember();

function show(page: MeetEventPage, event: MeetEvent): void {
  page.state.setState({ event });
  try {
    upsertMeetEvent(page.accountKey, event);
  } catch (error) {
    console.warn('[meets] an event was not stored', error);
  }
}

/** Joins a load under way, unless something changed since it asked. */
export function loadMeetEventPage(page: MeetEventPage): Promise<void> {
  if (page.memory.load && isMeetDataGenerationCurrent(page.memory.load.generation)) return page.memory.load.done;
  page.state.setState(({ event }) => ({ problem: null, isLoading: !event }));
  const generation = captureMeetDataGeneration(page.accountKey, page.eventId);
  const load: Load = { generation, done: Promise.resolve() };
  page.memory.load = load;
  load.done = runLoad(page, load);
  return load.done;
}

/** The member pulls the page down. */
export const refreshMeetEventPage = (page: MeetEventPage): Promise<void> =>
  tryAnew({
    isRunning: page.memory.load !== null,
    load: () => loadMeetEventPage(page),
    hasFailed: () => page.state.getState().problem !== null,
  });

async function runLoad(page: MeetEventPage, load: Load): Promise<void> {
  const follow = await fetchMeetEvent(page.eventId, page.accountKey).then(
    (event) => () => show(page, event),
    (error: unknown) => () => page.state.setState({ problem: getErrorMessage(error) || 'Could not open this event.' }),
  );
  // A newer load or a write has taken over.
  if (page.memory.load !== load) return;
  page.memory.load = null;
  if (!isCurrent(page)) return;
  if (isMeetDataGenerationCurrent(load.generation)) {
    follow();
    page.state.setState({ isLoading: false });
  } else {
    // Another event's late answer may have made this one stale: the page would stay empty.
    await loadMeetEventPage(page);
  }
}

/** Each answer to a write makes older answers stale, for the lists too, and also when the member has left the page. */
function noteWrite(page: MeetEventPage): void {
  page.memory.load = null;
  bumpMeetDataGeneration(page.accountKey, page.eventId);
}

/** One change of the member's place at a time. */
async function whileBusy(
  page: MeetEventPage,
  busy: NonNullable<MeetEventPageState['busy']>,
  change: () => Promise<void>,
): Promise<void> {
  if (page.state.getState().busy) return;
  page.state.setState({ busy, problem: null });
  await change();
  page.state.setState({ busy: null });
}

export const registerForMeet = (page: MeetEventPage, action: MeetRegistrationAction): Promise<void> =>
  whileBusy(page, action, async () => {
    const before = page.state.getState().event?.registration?.status;
    try {
      const { event } = await updateMeetRegistration(page.eventId, action, page.accountKey);
      noteWrite(page);
      if (isCurrent(page)) show(page, event);
    } catch (error) {
      noteWrite(page);
      // The answer may have been lost on its way, and the place taken.
      if (isCurrent(page)) await loadMeetEventPage(page);
      const { event } = page.state.getState();
      const isTaken = event && !hasGivenUpPlace(event) && event.registration?.status !== before;
      if (!isTaken) tellFailure(page, error, action);
    }
  });

interface WriteFailure {
  /** For errors without words of their own. */
  usual: string;
  refused: string;
  /** It may be only the answer that was lost. The lists can be older than the change: the event's page loads anew. */
  unclear: { title: string; message: string };
}

const FAILURES: Readonly<Record<NonNullable<MeetEventPageState['busy']>, WriteFailure>> = {
  claim: {
    usual: 'Could not update your reservation.',
    refused: 'Place not reserved',
    unclear: { title: 'Place not confirmed', message: 'Open the event again to see if you have a place.' },
  },
  event_waitlist: {
    usual: 'Could not update your reservation.',
    refused: 'Waitlist not joined',
    unclear: { title: 'Waitlist not confirmed', message: 'Open the event again to see if you are on it.' },
  },
  cancel: {
    usual: 'Could not cancel your reservation.',
    refused: 'Reservation not cancelled',
    unclear: {
      title: 'Cancellation not confirmed',
      message: 'You may still have your place. Open the event again to see.',
    },
  },
};

/** On the page; in an alert to whoever has left it or the app, or is only just back: the page is about to load anew. */
function tellFailure(page: MeetEventPage, error: unknown, change: keyof typeof FAILURES): void {
  if (!page.isSameMember()) return;
  const { usual, refused, unclear } = FAILURES[change];
  const message = getErrorMessage(error) || usual;
  const isInSight = page.memory.isOpen && !page.memory.isCovered && isAppInForeground();
  if (isInSight) page.state.setState({ problem: message });
  else if (!isAccountUnavailableError(error)) {
    const alert = isNotTaken(error) ? { title: refused, message } : unclear;
    // Another event may be before them by now.
    showAlert({ ...alert, message: `${page.state.getState().event?.title}: ${alert.message}` });
  }
}

export const cancelMeetReservation = (page: MeetEventPage): Promise<void> =>
  whileBusy(page, 'cancel', async () => {
    try {
      const { status } = await cancelMeetRegistration(page.eventId, page.accountKey);
      noteWrite(page);
      if (!isCurrent(page)) return;
      showWithoutSeat(page, { status });
      await loadMeetEventPage(page);
      if (isCurrent(page) && page.state.getState().problem) {
        page.state.setState({ problem: 'Reservation cancelled. Pull to refresh the latest event details.' });
      }
    } catch (error) {
      noteWrite(page);
      if (isCurrent(page)) {
        showWithoutSeat(page, { status: 'cancellation_pending', ticket_available: false });
        await loadMeetEventPage(page);
      }
      const { event } = page.state.getState();
      if (event && !hasGivenUpPlace(event)) tellFailure(page, error, 'cancel');
    }
  });

function showWithoutSeat(page: MeetEventPage, registration: Parameters<typeof withoutSeat>[1]): void {
  const { event } = page.state.getState();
  if (event) show(page, withoutSeat(event, registration));
}

/** The host's word that the meetup is off. Rejects when the service did not take it. */
export function cancelMeetup(page: MeetEventPage): Promise<void> {
  page.memory.callingOff ??= cancelMyMeetup(page.eventId, page.accountKey).finally(() => {
    page.memory.callingOff = null;
    noteWrite(page);
    if (isCurrent(page)) void loadMeetEventPage(page);
  });
  return page.memory.callingOff;
}
