/*
 * Checks how a deadline is found and how the time left is worded, judged urgent and judged
 * expired. The cases sit on both sides of each limit, where rounding up to whole minutes matters.
 * The current time is passed in wherever a deadline exists, so the results don't depend on the
 * clock.
 */
import {
  getIncomingDailyRequestExpiresAtMs,
  getIncomingDailyRequestExpiryStatus,
  isActiveIncomingDailyRequest,
} from './incomingRequestExpiry';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DEADLINE = '2026-03-02T06:00:00Z';
/**
 * Exactly 20 hours before DEADLINE, so a deadline that is told and one that is derived give the
 * same expected value.
 */
const REACHED_OUT = '2026-03-01T10:00:00Z';

test.each([
  { expires_at: DEADLINE, reached_out_at: '2020-01-01T00:00:00Z', expected: DEADLINE },
  { expires_at: DEADLINE.replace('Z', ''), reached_out_at: null, expected: DEADLINE },
  { expires_at: null, reached_out_at: REACHED_OUT, expected: DEADLINE },
  { expires_at: 'tomorrow', reached_out_at: REACHED_OUT, expected: DEADLINE },
])('the deadline is the one told, else 20 hours after reaching out: $expires_at', ({ expected, ...request }) => {
  expect(getIncomingDailyRequestExpiresAtMs(request)).toBe(Date.parse(expected));
});

// Minutes are rounded up before the label is chosen: 59 minutes and 1 second become 60 and read
// "1h". Urgency uses the exact milliseconds, so 2 hours and 1 ms isn't urgent though its label is
// "2h".
test.each([
  { left: 8 * HOUR - MINUTE, label: 'Expires in 7h', urgent: false },
  { left: 2 * HOUR + 1, label: 'Expires in 2h', urgent: false },
  { left: 2 * HOUR, label: 'Expires in 2h', urgent: true },
  { left: 2 * HOUR - 59_000, label: 'Expires in 2h', urgent: true },
  { left: 2 * HOUR - MINUTE, label: 'Expires in 1h 59m', urgent: true },
  { left: HOUR + 1, label: 'Expires in 1h 1m', urgent: true },
  { left: 59 * MINUTE + 1000, label: 'Expires in 1h', urgent: true },
  { left: 1, label: 'Expires in 1m', urgent: true },
  { left: 0, label: 'Expired', urgent: true },
])('$left ms before the deadline: "$label"', ({ left, label, urgent }) => {
  const request = { status: 'reached_out', match_id: null, reached_out_at: null, expires_at: DEADLINE };
  const now = Date.parse(DEADLINE) - left;
  expect(getIncomingDailyRequestExpiryStatus(request, now)).toMatchObject({ label, urgent, expired: left === 0 });
  expect(isActiveIncomingDailyRequest(request, now)).toBe(left > 0);
});

test('a request without times never expires; one that was answered is over', () => {
  // A match_id of 0 counts as no match, just as null does.
  const request = { status: 'reached_out', match_id: 0, reached_out_at: null, expires_at: null };
  expect(getIncomingDailyRequestExpiryStatus(request)).toMatchObject({ expired: false, urgent: false, label: null });
  expect(isActiveIncomingDailyRequest(request)).toBe(true);
  expect(isActiveIncomingDailyRequest({ ...request, match_id: 5 })).toBe(false);
  expect(isActiveIncomingDailyRequest({ ...request, status: 'closed' })).toBe(false);
});
