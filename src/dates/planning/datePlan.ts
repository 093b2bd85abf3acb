import { createStore, type StoreApi } from 'zustand/vanilla';
import { showAlert } from '../../device/alert';
import { quietly } from '../../device/localStore';
import {
  type DatePlace,
  type DateSlot,
  type DateTimeOption,
  NO_PLACE,
  type PlaceChoice,
} from '../../services/api/dateRecords';
import {
  fetchDateInviteOptions,
  fetchDateSlot,
  fetchDateSlots,
  planSecondDate,
  sendDateInvite,
} from '../../services/api/datesApi';
import { type Draft, openDraft } from '../../services/draft';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { textsByName } from '../../services/requests/replyShapes';
import { settle } from '../../services/session/sameMember';
import { placeChoiceReady } from '../dateRules';
import { addDate, loadDates, refreshDates } from '../datesStore';

/** A match is asked on a date, or the second date of two who have met is planned. */
export type PlanPurpose = { mode: 'invite'; userId: number } | { mode: 'second'; dateId: number };

/** What the member can choose from. */
export interface PlanOffer {
  name: string;
  cities: readonly string[];
  slots: readonly DateTimeOption[];
  places: Readonly<Record<string, readonly DatePlace[]>>;
  /** The city to begin with. */
  city: string | null;
}

/** The offer, or why there is none any more. */
export async function fetchPlanOffer(purpose: PlanPurpose, accountKey: string): Promise<PlanOffer | string> {
  if (purpose.mode === 'invite') {
    // What this phone has never heard of would pass for a question whose answer was lost.
    if (!quietly(() => loadDates(accountKey))) refreshDates(accountKey).catch(() => {});
    const options = await fetchDateInviteOptions(purpose.userId, accountKey);
    // It may as well be the network: this can be tried again.
    if (!options) throw new Error("You can't ask them on a date right now.");
    const { name, cities, default_city, slots, places } = options;
    const only = cities.length === 1 ? cities[0] : undefined;
    return { name: name || 'them', cities, slots, places, city: default_city || (only ?? null) };
  }
  const { stage, them, city, plan_slots, places } = await fetchDateSlot(purpose.dateId, accountKey);
  if (stage !== 'plan') return 'This second date is already planned.';
  return { name: them?.name || 'them', cities: [city], slots: plan_slots, places: { [city]: places }, city };
}

const PLAN_STEPS = ['when', 'where', 'confirm'] as const;

interface DatePlanState {
  step: (typeof PLAN_STEPS)[number];
  time: DateTimeOption | null;
  city: string | null;
  /** Asked for once, they stay in sight. */
  showsAllCities: boolean;
  place: PlaceChoice;
  isSending: boolean;
}

export interface DatePlan {
  purpose: PlanPurpose;
  accountKey: string;
  state: StoreApi<DatePlanState>;
  /**
   * The time and the place that were sent without a clear answer: the service may have them, also when the app ended
   * meanwhile. With the ids of the dates that were there before: any other one came of it.
   */
  inDoubt: Draft<{ at: string; where: string; known: string }>;
}

export const openDatePlan = (purpose: PlanPurpose, accountKey: string, city: string | null): DatePlan => ({
  purpose,
  accountKey,
  state: createStore<DatePlanState>(() => ({
    step: 'when',
    time: null,
    city,
    showsAllCities: false,
    place: NO_PLACE,
    isSending: false,
  })),
  inDoubt: openDraft(`livoza_date_plan:${Object.values(purpose).join(':')}:`, {
    read: textsByName,
    blank: () => ({ at: '', where: '', known: '' }),
    isWritten: ({ at }) => at !== '',
  }),
});

/** The places of another city are others. What was typed before there was any city stays. */
export const chooseCity = ({ state }: DatePlan, city: string): void =>
  state.setState(({ city: earlier, place }) => ({
    city,
    place: earlier === null || earlier === city ? place : NO_PLACE,
  }));

/** False when there is no earlier step. */
export function stepBack({ state }: DatePlan): boolean {
  const earlier = PLAN_STEPS[PLAN_STEPS.indexOf(state.getState().step) - 1];
  if (earlier) state.setState({ step: earlier });
  return earlier !== undefined;
}

/** Tells which date came of it. */
export async function sendDatePlan(plan: DatePlan, onPlanned: (dateId: number) => void): Promise<void> {
  const { state } = plan;
  const { time, city, place, isSending } = state.getState();
  if (isSending || !time || city === null || !placeChoiceReady(place)) return;
  state.setState({ isSending: true });
  await settle(deliver(plan, { time, city, place }), {
    done(date) {
      if ('stage' in date) quietly(() => addDate(plan.accountKey, date));
      onPlanned(date.id);
    },
    failed: (error) =>
      showAlert({ title: 'Your date', message: getErrorMessage(error) || "That didn't save. Try again." }),
  });
  state.setState({ isSending: false });
}

interface Chosen {
  time: DateTimeOption;
  city: string;
  place: PlaceChoice;
}

/** The service takes a repeat for a second question to the same person: after an answer that was lost it is asked. */
async function deliver(plan: DatePlan, chosen: Chosen): Promise<DateSlot | { id: number }> {
  const { purpose, accountKey, inDoubt } = plan;
  const { time, city, place } = chosen;
  const where = JSON.stringify([city, place]);
  const earlier = inDoubt.state.getState();
  // After its time it is no longer the date that the member is planning.
  const mayHaveArrived = earlier.at !== '' && !(Date.parse(earlier.at) < Date.now());
  const arrived = mayHaveArrived ? await findPlanned(plan, earlier) : null;
  if (arrived) {
    inDoubt.finish();
    if (earlier.at !== time.at || earlier.where !== where) {
      showAlert({ title: 'Your first choice counts', message: "It got through after all, so this one wasn't sent." });
    }
    return arrived;
  }
  const known = quietly(() => loadDates(accountKey))?.dates ?? [];
  inDoubt.change({ at: time.at, where, known: known.map(({ id }) => id).join() });
  try {
    const planned = await (purpose.mode === 'invite'
      ? sendDateInvite(purpose.userId, time, city, place, accountKey)
      : planSecondDate(purpose.dateId, time, place, accountKey));
    inDoubt.finish();
    return planned;
  } catch (error) {
    if (isRefusal(error)) inDoubt.finish();
    throw error;
  }
}

/** The stages of a date that is over: a question whose time lies ahead can't have come so far. */
const OVER: readonly string[] = ['after', 'again', 'again_wait', 'plan', 'done', 'off'];

async function findPlanned(
  { purpose, accountKey }: DatePlan,
  { known }: { known: string },
): Promise<DateSlot | { id: number } | null> {
  if (purpose.mode === 'second') {
    const { next_date_id } = await fetchDateSlot(purpose.dateId, accountKey);
    return next_date_id === null ? null : { id: next_date_id };
  }
  const { dates } = await fetchDateSlots(accountKey);
  const before = known.split(',');
  // The phone may never have heard of their earlier dates.
  const isNew = ({ id, invited_by_me, them, stage }: DateSlot) =>
    invited_by_me && them?.user_id === purpose.userId && !OVER.includes(stage) && !before.includes(String(id));
  return dates.find(isNew) ?? null;
}

const CITIES_SHOWN = 3;

/** A few cities, and the chosen one. */
export function shownCities(cities: readonly string[], chosen: string | null, showsAll: boolean): readonly string[] {
  // One alone is not hidden behind a chip of its own size.
  if (showsAll || cities.length <= CITIES_SHOWN + 1) return cities;
  return cities.filter((city, index) => index < CITIES_SHOWN || city === chosen);
}
