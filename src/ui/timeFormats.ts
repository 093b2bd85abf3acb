import { readServiceTime, type ServiceTime } from '../services/serviceTime';

const DAY_MS = 86_400_000;
export const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

/** How many midnights of the phone's own calendar lie between the two; negative when `time` is later. */
export const localDaysBetween = (time: Date, now: Date): number =>
  // Rounded: a day on which the clocks change is not 24 hours long.
  Math.round((startOfLocalDay(now) - startOfLocalDay(time)) / DAY_MS);

const startOfLocalDay = (time: Date): number => new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime();

function clockTime(time: Date): string {
  const hours = time.getHours();
  return `${hours % 12 || 12}:${String(time.getMinutes()).padStart(2, '0')} ${hours < 12 ? 'AM' : 'PM'}`;
}

/**
 * Writes times in the phone's own way. On a slow phone, a new format costs as much as the drawing of a card: it is made
 * when it is first needed, and anew only where the phone has come to another time zone.
 */
export function phoneFormat(parts: Intl.DateTimeFormatOptions): (time: Date) => string {
  let format: Intl.DateTimeFormat | null = null;
  let zone = 0;
  return (time) => {
    const zoneNow = new Date().getTimezoneOffset();
    if (!format || zone !== zoneNow) format = new Intl.DateTimeFormat(undefined, parts);
    zone = zoneNow;
    return format.format(time);
  };
}

interface DateOptions {
  includeYear?: boolean;
}

const calendarDate = (time: Date, { includeYear = false }: DateOptions = {}): string =>
  `${time.getDate()} ${MONTHS[time.getMonth()]}${includeYear ? ` ${time.getFullYear()}` : ''}`;

/** 9:05 AM */
export function formatMessageTime(text: ServiceTime): string {
  const time = readServiceTime(text);
  return time ? clockTime(time) : '';
}

/** 5 Mar, or 5 Mar 2026 */
export function formatCalendarDate(text: ServiceTime, options?: DateOptions): string {
  const time = readServiceTime(text);
  return time ? calendarDate(time, options) : '';
}

/** 5 Mar · 9:05 AM */
export function formatCalendarDateTime(text: ServiceTime, options?: DateOptions): string {
  const time = readServiceTime(text);
  return time ? `${calendarDate(time, options)} · ${clockTime(time)}` : '';
}

/** The time column of a list of conversations: 9:05 AM, Yesterday, Tue, 5 Mar. */
export function formatConversationTime(text: ServiceTime): string {
  const time = readServiceTime(text);
  if (!time) return '';
  const now = new Date();
  const daysAgo = localDaysBetween(time, now);
  if (daysAgo === 0) return clockTime(time);
  if (daysAgo === 1) return 'Yesterday';
  const wholeDays = Math.floor((now.getTime() - time.getTime()) / DAY_MS);
  return wholeDays < 7 ? (WEEKDAYS[time.getDay()] ?? '') : calendarDate(time);
}
