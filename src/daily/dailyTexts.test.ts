/*
 * Pins the words that Daily puts on the screen: two countdowns measured against one fixed time,
 * the line of facts about a person, and the message that is sent when little or nothing was typed.
 */
import { messageToSend } from '../discovery/introductionTexts';
import type { DailyIntroduction } from '../services/api/dailyApi';
import { formatNextBatchCountdown, formatTimeLeft, introductionFacts } from './dailyTexts';

const NOW = Date.parse('2026-03-01T12:00:00Z');

// Both functions get the same time in each row. The second row names no zone and must be read as
// UTC: 2 h 0 min 30 s are left, and the begun minute makes that 2h 1m.
test.each([
  { time: '2026-03-01T15:00:00Z', batch: 'New picks in 3h 0m', left: '3h left' },
  { time: '2026-03-01T14:00:30', batch: 'New picks in 2h 1m', left: '2h 1m left' },
  { time: '2026-03-01T12:45:00Z', batch: 'New picks in 45m', left: '45m left' },
  { time: '2026-03-01T12:00:30Z', batch: 'New picks in 1m', left: '1m left' },
  { time: '2026-03-01T12:00:00Z', batch: 'New picks any moment', left: 'Expired' },
  { time: 'soon', batch: null, left: 'Today' },
  { time: null, batch: null, left: 'Today' },
])('until $time: "$batch", "$left"', ({ time, batch, left }) => {
  expect(formatNextBatchCountdown(time, NOW)).toBe(batch);
  expect(formatTimeLeft(time, NOW)).toBe(left);
});

// A distance of 0 is a fact, whereas an age of 0 or a distance below 0 is left out.
test.each([
  { age: 29, height_cm: 165, distance_km: 3.6, facts: '29 · 1.65 m · 4 km' },
  { age: null, height_cm: null, distance_km: 0, facts: '0 km' },
  { age: 0, height_cm: null, distance_km: -1, facts: '' },
])('of somebody: "$facts"', ({ facts, ...profile }) => {
  expect(introductionFacts(profile as DailyIntroduction['profile'], 'm')).toBe(facts);
});

test.each([
  [undefined, 'Hey'],
  [' \n ', 'Hey'],
  [' Mhoro! ', 'Mhoro!'],
])('typed %j, sent %j', (typed, sent) => {
  expect(messageToSend(typed)).toBe(sent);
});
