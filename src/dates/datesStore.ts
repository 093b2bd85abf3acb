import { clearTables, createTable, localStore, parseJson, putRows } from '../device/localStore';
import { type DateSlot, type DateSlotsState, dateSlotsState } from '../services/api/dateRecords';
import { toAccountKey } from '../services/session/authScope';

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

export function saveDates(owner: string, state: DateSlotsState): void {
  const ownerKey = toAccountKey(owner);
  if (ownerKey) putRows(datesDatabase(), states, [{ owner_key: ownerKey, payload_json: JSON.stringify(state) }]);
}

export const loadDate = (owner: string, dateId: number): DateSlot | null =>
  loadDates(owner)?.dates.find(({ id }) => id === dateId) ?? null;

/** News of one date; it joins no list that the service gave without it. */
export function updateDate(owner: string, date: DateSlot): void {
  const state = loadDates(owner);
  if (!state) return;
  saveDates(owner, { ...state, dates: state.dates.map((known) => (known.id === date.id ? date : known)) });
}

/** One that the member has just arranged. */
export function addDate(owner: string, date: DateSlot): void {
  const state = loadDates(owner);
  if (state) saveDates(owner, { ...state, dates: [...state.dates.filter(({ id }) => id !== date.id), date] });
}

/** One that the service no longer tells of. */
export function forgetDate(owner: string, dateId: number): void {
  const state = loadDates(owner);
  if (state) saveDates(owner, { ...state, dates: state.dates.filter(({ id }) => id !== dateId) });
}

export const clearDates = (): void => clearTables(datesDatabase(), [states]);
