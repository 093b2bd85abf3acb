import { createStore, type StoreApi } from 'zustand/vanilla';
import { quietly } from '../device/localStore';
import { prefetchImages } from '../media/imageCache';
import { loadIncomingDailyRequestsWithMeta, loadMatches, loadNewestUpdate } from '../people/matchesStore';
import type { IncomingDailyRequest } from '../services/api/dailyApi';
import type { MatchSummary } from '../services/api/matchesApi';
import { requestPhoto } from './dailyRequestTexts';
import { inListOrder } from './matchListRules';

type Matches = readonly MatchSummary[];

export type MatchSegment = 'primary' | 'daily';

/** What the Matches screen is drawn from. */
export interface MatchListState {
  /** The newest conversation first, but while the member reads further down every row stays where it was. */
  matches: Matches;
  /** The people who reached out and wait for the member, newest first. */
  requests: readonly IncomingDailyRequest[];
  segment: MatchSegment;
  /** The request whose card is open. */
  reviewedId: number | null;
  /** What the member answered and the service hasn't taken yet, by request. */
  answers: Readonly<Record<number, 'accept' | 'reject'>>;
  /** Whether the last load of each failed. */
  hasFailed: Readonly<Record<'matches' | 'requests', boolean>>;
  /** The service has answered, well or badly: what is missing now is missing there as well. */
  hasLoaded: boolean;
  /** The member asked for it. */
  isRefreshing: boolean;
  /** The time that deadlines are told by. */
  now: number;
}

/** What the list remembers beside what it shows. */
interface MatchListMemory {
  isFocused: boolean;
  /** A finger is on the list, or it is scrolled: nothing may move. */
  hold: { isTouched: boolean; isScrolled: boolean };
  /** Nobody looked, and what is new since hasn't come yet: until then a list that was left scrolled holds nothing. */
  wasAway: boolean;
  refresh: Promise<void> | null;
  /** Something changed while a refresh ran. */
  refreshAgain: boolean;
  deferred: ReturnType<typeof setTimeout> | null;
  silentRefreshAt: number;
  /** The newest update that the service told. The times of the matches may be the phone's own. */
  since: string | null;
  /** How many ids of a list that is too long for one request the last ones have named. */
  named: number;
  /** Requests that are over for good, whatever an older answer says. */
  settledRequests: Set<number>;
  /** Some saved requests had run out. */
  hasPruned: boolean;
}

export interface MatchList {
  state: StoreApi<MatchListState>;
  memory: MatchListMemory;
}

const PHOTOS_AHEAD = 12;

/** A list for one screen, filled from what the phone kept. */
export function openMatchList(): MatchList {
  const matches = inListOrder(quietly(loadMatches) ?? []);
  const { requests, prunedCount } = quietly(loadIncomingDailyRequestsWithMeta) ?? { requests: [], prunedCount: 0 };
  return {
    state: createStore<MatchListState>(() => ({
      matches,
      requests,
      segment: 'primary',
      reviewedId: null,
      answers: {},
      hasFailed: { matches: false, requests: false },
      hasLoaded: false,
      isRefreshing: false,
      now: Date.now(),
    })),
    memory: {
      isFocused: false,
      hold: { isTouched: false, isScrolled: false },
      wasAway: false,
      refresh: null,
      refreshAgain: false,
      deferred: null,
      silentRefreshAt: 0,
      since: quietly(loadNewestUpdate) ?? null,
      named: 0,
      settledRequests: new Set(),
      hasPruned: prunedCount > 0,
    },
  };
}

/** The only way to change the matches. */
export function changeMatches({ state, memory }: MatchList, change: (matches: Matches) => Matches): void {
  const before = state.getState().matches;
  const changed = change(before);
  const { isTouched, isScrolled } = memory.hold;
  const isHeld = isTouched || (isScrolled && !memory.wasAway);
  const matches = isHeld ? changed : inListOrder(changed);
  const isSame = matches.length === before.length && matches.every((match, place) => match === before[place]);
  if (!isSame) state.setState({ matches });
}

/** Once the list rests at its top again, every row takes its place. */
export function holdRows(list: MatchList, change: Partial<MatchListMemory['hold']>): void {
  const { hold } = list.memory;
  const wasHeld = hold.isTouched || hold.isScrolled;
  Object.assign(hold, change);
  if (wasHeld && !hold.isTouched && !hold.isScrolled) changeMatches(list, (matches) => matches);
}

/** Nobody looks: what is new goes to the top, however far down the list was left. */
export function letRowsGo(list: MatchList): void {
  list.memory.wasAway = true;
  list.memory.hold.isTouched = false;
  changeMatches(list, (matches) => matches);
}

/** Removes requests for good, whatever an answer says that is still on its way. */
export function dropRequests({ state, memory }: MatchList, isOver: (request: IncomingDailyRequest) => boolean): void {
  const { requests } = state.getState();
  const over = requests.filter(isOver);
  if (over.length === 0) return;
  for (const { id } of over) memory.settledRequests.add(id);
  state.setState({ requests: requests.filter((request) => !over.includes(request)) });
}

/** One that is being turned down is back when the service refuses. */
export const waitingRequests = ({ requests, answers }: Pick<MatchListState, 'requests' | 'answers'>) =>
  requests.filter(({ id }) => answers[id] !== 'reject');

/** The faces that the member sees first are there before their rows. */
export function keepPhotosAhead({ state }: MatchList): () => void {
  let ahead = '';
  const fetchAhead = ({ matches, requests }: MatchListState) => {
    const photos = [...requests.map(requestPhoto), ...matches.slice(0, PHOTOS_AHEAD).map(({ photo_url }) => photo_url)];
    const urls = photos.filter((url) => url !== null).slice(0, PHOTOS_AHEAD);
    if (urls.join() === ahead) return;
    ahead = urls.join();
    prefetchImages(urls, { limit: PHOTOS_AHEAD, concurrency: 2 }).catch(() => {});
  };
  fetchAhead(state.getState());
  return state.subscribe(fetchAhead);
}
