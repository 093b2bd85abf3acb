/*
 * Works out the times that a date can have and writes them as a clock in Harare shows them.
 * timesOnOffer builds the list from timeAhead, and requireTime accepts a chosen time by comparing
 * its ISO text with the offered ones. The same moment written in another form is therefore
 * refused, so callers must send back `at` unchanged.
 */
import type { DateTimeOption } from '../src/services/api/dateRecords';
import type { JsonRecord } from '../src/services/jsonRecord';
import { textField } from './fields';
import { Refusal } from './http';

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
/** Harare keeps the same time all year. */
const ZONE_MS = 2 * HOUR_MS;
const HOURS = [13, 16, 18];
const DAYS_AHEAD = 6;

const inHarare = (at: string, options: Intl.DateTimeFormatOptions): string =>
  new Intl.DateTimeFormat('en-GB', { timeZone: 'Africa/Harare', ...options }).format(new Date(at));

export const dayLabel = (at: string): string => inHarare(at, { weekday: 'short', day: 'numeric', month: 'short' });

export const hourLabel = (at: string): string => inHarare(at, { hour: 'numeric', minute: '2-digit', hour12: true });

export const slotLabel = (at: string): string => `${dayLabel(at)}, ${hourLabel(at)}`;

/** An hour of the day in Harare, so many days from today. */
export function timeAhead(days: number, hour: number): string {
  // Shifts the clock to Harare, cuts it to a whole day and shifts it back, so that days turn at
  // local midnight. At 23:30 UTC on the 9th it is already 01:30 on the 10th there: midnight is
  // 22:00 UTC on the 9th, and hour 13 becomes 11:00 UTC on the 10th.
  const midnight = Math.floor((Date.now() + ZONE_MS) / DAY_MS) * DAY_MS - ZONE_MS;
  return new Date(midnight + days * DAY_MS + hour * HOUR_MS).toISOString();
}

/** What members can choose from tomorrow on. */
export const timesOnOffer = (): DateTimeOption[] =>
  Array.from({ length: DAYS_AHEAD }, (_, day) => HOURS.map((hour) => timeAhead(day + 1, hour)))
    .flat()
    .map((at) => ({
      at,
      label: slotLabel(at),
      day_label: dayLabel(at),
      time_label: hourLabel(at),
      entry_id: null,
    }));

export function requireTime(body: JsonRecord, offered: readonly DateTimeOption[]): string {
  const at = textField(body, 'slot_at');
  if (!offered.some((time) => time.at === at)) throw new Refusal(422, 'This time is taken. Pick another one.');
  return at;
}
