import { clearTables, createTable, localStore, parseJson, putRows } from '../device/localStore';
import { isJsonRecord } from '../services/jsonRecord';
import { toAccountKey } from '../services/session/authScope';
import type { MeetEvent } from './meetEvent';
import { bumpAllMeetDataGenerations } from './meetGenerations';

/** A list as the service last gave it. */
interface MeetEventsSnapshot {
  events: MeetEvent[];
  syncedAt: string;
}

const columns = { owner_key: 'TEXT PRIMARY KEY NOT NULL', payload_json: 'TEXT NOT NULL', synced_at: 'TEXT NOT NULL' };
const upcoming = { name: 'meet_event_snapshots', columns };
const mine = { name: 'meet_my_event_snapshots', columns };

const meetsDatabase = localStore('livoza_meets_events.db', (database) => {
  database.exec('PRAGMA journal_mode = WAL');
  createTable(database, upcoming);
  createTable(database, mine);
});

export function initMeetsDb(): void {
  meetsDatabase();
}

const isMeetEvent = (value: unknown) =>
  isJsonRecord(value) && typeof value.id === 'number' && typeof value.title === 'string';

function loadSnapshot(table: typeof upcoming, owner: string): MeetEventsSnapshot | null {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return null;
  const database = meetsDatabase();
  const row = database.first<{ payload_json: string; synced_at: string }>(
    `SELECT payload_json, synced_at FROM ${table.name} WHERE owner_key = ?`,
    [ownerKey],
  );
  if (!row) return null;
  const events = parseJson(row.payload_json);
  if (Array.isArray(events) && events.every(isMeetEvent)) return { events, syncedAt: row.synced_at };
  database.run(`DELETE FROM ${table.name} WHERE owner_key = ?`, [ownerKey]);
  return null;
}

function saveSnapshot(table: typeof upcoming, owner: string, events: readonly MeetEvent[]): void {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return;
  const row = { owner_key: ownerKey, payload_json: JSON.stringify(events), synced_at: new Date().toISOString() };
  putRows(meetsDatabase(), table, [row]);
}

export const loadMeetEvents = (owner: string): MeetEventsSnapshot | null => loadSnapshot(upcoming, owner);

export const saveMeetEvents = (owner: string, events: readonly MeetEvent[]): void =>
  saveSnapshot(upcoming, owner, events);

export const loadMyMeetEvents = (owner: string): MeetEventsSnapshot | null => loadSnapshot(mine, owner);

export const saveMyMeetEvents = (owner: string, events: readonly MeetEvent[]): void =>
  saveSnapshot(mine, owner, events);

/** The event as the newer of the two lists has it. */
export function loadMeetEvent(owner: string, eventId: number): MeetEvent | null {
  const isWanted = ({ id }: MeetEvent) => id === eventId;
  const listed = loadMeetEvents(owner);
  const own = loadMyMeetEvents(owner);
  const listedEvent = listed?.events.find(isWanted);
  const ownEvent = own?.events.find(isWanted);
  const ownIsNewer = own !== null && listed !== null && own.syncedAt > listed.syncedAt;
  return (ownIsNewer ? (ownEvent ?? listedEvent) : (listedEvent ?? ownEvent)) ?? null;
}

const withFresherCopy = (events: readonly MeetEvent[], event: MeetEvent) =>
  events.map((known) => (known.id === event.id ? event : known));

/** An event joins the member's own list with a registration; it never joins the upcoming list here. */
export function upsertMeetEvent(owner: string, event: MeetEvent): void {
  const isSame = ({ id }: MeetEvent) => id === event.id;
  const listed = loadMeetEvents(owner)?.events ?? [];
  if (listed.some(isSame)) saveMeetEvents(owner, withFresherCopy(listed, event));
  if (!event.registration) return;
  const own = loadMyMeetEvents(owner)?.events ?? [];
  saveMyMeetEvents(owner, own.some(isSame) ? withFresherCopy(own, event) : [event, ...own]);
}

/** The generations come first: an answer that is under way must not fill the tables again. */
export function clearMeetData(): void {
  bumpAllMeetDataGenerations();
  clearTables(meetsDatabase(), [upcoming, mine]);
}
