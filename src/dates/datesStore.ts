import { clearTables, createTable, localStore, parseJson, putRows } from '../device/localStore';
import { type DateSlot, type DateSlotsState, dateSlotsState } from '../services/api/dateRecords';
import { fetchDateSlots, whileDatesUnchanged } from '../services/api/datesApi';
import { toAccountKey } from '../services/session/authScope';
import { forSameMember } from '../services/session/sameMember';

/** The dates of an account as the service last told of them: whoever is on the way to one may have no network. */
const states = {
  name: 'date_states',
  columns: { owner_key: 'TEXT PRIMARY KEY NOT NULL', payload_json: 'TEXT NOT NULL' },
};

const datesDatabase = localStore('livoza_dates.db', (database) => {
  database.exec('PRAGMA journal_mode = WAL');
  createTable(database, states);
});

export function initDatesDb(): void {
  datesDatabase();
}

export function loadDates(owner: string): DateSlotsState | null {
  const row = datesDatabase().first<{ payload_json: string }>(
    `SELECT payload_json FROM ${states.name} WHERE owner_key = ?`,
    [toAccountKey(owner)],
  );
  return dateSlotsState(parseJson(row?.payload_json)) ?? null;
}

/** How often the phone has heard of dates. */
let news = 0;

export function saveDates(owner: string, state: DateSlotsState): void {
  news += 1;
  const ownerKey = toAccountKey(owner);
  if (ownerKey) putRows(datesDatabase(), states, [{ owner_key: ownerKey, payload_json: JSON.stringify(state) }]);
}

/** Asks for the dates, and keeps them unless the phone has heard of others meanwhile. */
export async function refreshDates(owner: string): Promise<DateSlotsState> {
  const keep = forSameMember();
  const isUnchanged = whileDatesUnchanged();
  const newsBefore = news;
  const told = await fetchDateSlots(owner);
  // The member may have answered one meanwhile.
  if (!isUnchanged()) return refreshDates(owner);
  keep(() => {
    if (news === newsBefore) saveDates(owner, told);
  });
  return told;
}

export const loadDate = (owner: string, dateId: number): DateSlot | null =>
  loadDates(owner)?.dates.find(({ id }) => id === dateId) ?? null;

/** Before the service has given a list there is none to change. */
function changeDates(owner: string, change: (dates: DateSlot[]) => DateSlot[]): void {
  news += 1;
  const state = loadDates(owner);
  if (state) saveDates(owner, { ...state, dates: change(state.dates) });
}

/** News of one date; it joins no list that the service gave without it. */
export const updateDate = (owner: string, date: DateSlot): void =>
  changeDates(owner, (dates) => dates.map((known) => (known.id === date.id ? date : known)));

/** One that the member has just arranged. */
export const addDate = (owner: string, date: DateSlot): void =>
  changeDates(owner, (dates) => [...dates.filter(({ id }) => id !== date.id), date]);

/** One that the service no longer tells of. */
export const forgetDate = (owner: string, dateId: number): void =>
  changeDates(owner, (dates) => dates.filter(({ id }) => id !== dateId));

export const clearDates = (): void => clearTables(datesDatabase(), [states]);
