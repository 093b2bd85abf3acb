import { formatLastActiveLabel } from './lastActiveLabel';
import {
  formatCalendarDate,
  formatCalendarDateTime,
  formatConversationTime,
  formatMessageTime,
  phoneFormat,
} from './timeFormats';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** A time on the phone's own clock, as the service would write it. */
const local = (...parts: [year: number, month: number, day: number, hour: number, minute: number]): string =>
  new Date(parts[0], parts[1] - 1, parts[2], parts[3], parts[4]).toISOString();

beforeAll(() => jest.useFakeTimers());
afterAll(() => jest.useRealTimers());

test('the clock has twelve hours', () => {
  const shown = [0, 9, 12, 23].map((hour) => formatMessageTime(local(2026, 3, 5, hour, 5)));
  expect(shown).toEqual(['12:05 AM', '9:05 AM', '12:05 PM', '11:05 PM']);
  expect(formatCalendarDate(local(2026, 3, 5, 9, 5))).toBe('5 Mar');
  expect(formatCalendarDate(local(2026, 1, 1, 9, 5), { includeYear: true })).toBe('1 Jan 2026');
  expect(formatCalendarDateTime(local(2026, 3, 5, 9, 5))).toBe('5 Mar · 9:05 AM');
});

test('a time without a zone is UTC, however the service writes it', () => {
  const shown = formatCalendarDateTime('2026-03-05T07:05:00Z');
  const sameTime = [
    '2026-03-05 07:05:00',
    ' 2026-03-05T07:05 ',
    '2026-03-05T07:05:00.123456',
    '2026-03-05t07:05:00z',
    '2026-03-05T09:05:00+02:00',
  ];
  expect(sameTime.map((text) => formatCalendarDateTime(text))).toEqual(sameTime.map(() => shown));
});

test('a missing or unreadable time shows nothing', () => {
  const unreadable = [
    null,
    undefined,
    '',
    ' ',
    'soon',
    '2026-03-05T07:05:00+0200',
    '2026-03-05T07:05:00+02',
    '2026-13-05T07:05',
  ];
  const formats = [
    formatMessageTime,
    formatCalendarDate,
    formatCalendarDateTime,
    formatConversationTime,
    formatLastActiveLabel,
  ];
  for (const format of formats) {
    expect(unreadable.map((text) => format(text))).toEqual(unreadable.map(() => ''));
  }
});

test.each([
  { name: 'today', now: local(2026, 3, 11, 20, 0), time: local(2026, 3, 11, 9, 5), shown: '9:05 AM' },
  {
    name: 'two minutes and a midnight ago',
    now: local(2026, 3, 11, 0, 1),
    time: local(2026, 3, 10, 23, 59),
    shown: 'Yesterday',
  },
  { name: 'six and a half days ago', now: local(2026, 3, 11, 20, 0), time: local(2026, 3, 5, 8, 0), shown: 'Thu' },
  {
    name: 'seven days ago to the minute',
    now: local(2026, 3, 11, 20, 0),
    time: local(2026, 3, 4, 20, 0),
    shown: '4 Mar',
  },
  {
    name: 'tomorrow, by a phone that runs late',
    now: local(2026, 3, 11, 23, 59),
    time: local(2026, 3, 12, 0, 1),
    shown: 'Thu',
  },
  { name: 'a year ago', now: local(2026, 3, 11, 20, 0), time: local(2025, 3, 11, 20, 0), shown: '11 Mar' },
])('a conversation from $name', ({ now, time, shown }) => {
  jest.setSystemTime(new Date(now));
  expect(formatConversationTime(time)).toBe(shown);
});

test.each([
  { name: 'in the future', now: [12, 0], ago: -MINUTE, label: 'Active now' },
  { name: 'just under 15 minutes', now: [12, 0], ago: 15 * MINUTE - 1, label: 'Active now' },
  { name: '15 minutes', now: [12, 0], ago: 15 * MINUTE, label: 'Active recently' },
  { name: '40 minutes and a midnight', now: [0, 30], ago: 40 * MINUTE, label: 'Active recently' },
  { name: '2 hours', now: [12, 0], ago: 120 * MINUTE, label: 'Active today' },
  { name: '13 hours and a midnight', now: [12, 0], ago: 13 * 60 * MINUTE, label: 'Active yesterday' },
  { name: 'six days', now: [12, 0], ago: 6 * DAY, label: 'Active this week' },
  { name: 'a week', now: [12, 0], ago: 7 * DAY, label: '' },
] as const)('last active: $name', ({ now: [hour, minute], ago, label }) => {
  const now = new Date(local(2026, 3, 11, hour, minute)).getTime();
  jest.setSystemTime(now);
  expect(formatLastActiveLabel(new Date(now - ago).toISOString())).toBe(label);
});

test('a format of the phone is made when it is first needed, and anew in another time zone', () => {
  const made = jest.spyOn(Intl, 'DateTimeFormat');
  const offset = jest.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-120);
  const month = phoneFormat({ month: 'short' });
  expect(made).not.toHaveBeenCalled();
  expect([new Date(2026, 2, 5), new Date(2026, 11, 5)].map(month)).toEqual(['Mar', 'Dec']);
  expect(made).toHaveBeenCalledTimes(1);
  offset.mockReturnValue(60);
  month(new Date(2026, 2, 5));
  expect(made).toHaveBeenCalledTimes(2);
  jest.restoreAllMocks();
});
