import { restartApp, startPhoneWith } from '../device/scriptedDatabase.web';
import { openDatabase } from '../device/sqlite';
import type { MeetEvent } from './meetEvent';
import {
  bumpMeetDataGeneration,
  captureMeetDataGeneration,
  isMeetDataGenerationCurrent,
  type MeetDataGeneration,
} from './meetGenerations';
import {
  clearMeetData,
  loadMeetEvent,
  loadMeetEvents,
  loadMyMeetEvents,
  saveMeetEvents,
  saveMyMeetEvents,
  upsertMeetEvent,
} from './meetsStore';

const OWNER = 'rudo';
const event = (id: number, title: string, registration: MeetEvent['registration'] = null) =>
  ({ id, title, registration }) as MeetEvent;
const going = { status: 'confirmed' };
const titles = (snapshot: { events: MeetEvent[] } | null) => snapshot?.events.map(({ title }) => title);

const HOUR = 3_600_000;
const START = Date.parse('2026-03-01T12:00:00Z');

beforeEach(() => startPhoneWith());
afterEach(() => jest.useRealTimers());

test('lists are kept for each account; one that can not be read is dropped', async () => {
  saveMeetEvents(' Rudo ', [event(1, 'Hike')]);
  saveMyMeetEvents(OWNER, []);
  saveMeetEvents(' ', [event(2, 'Lost')]);
  await restartApp();
  expect([titles(loadMeetEvents(OWNER)), titles(loadMyMeetEvents(OWNER))]).toEqual([['Hike'], []]);
  expect([loadMeetEvents('tendai'), loadMeetEvents('')]).toEqual([null, null]);

  const database = openDatabase('livoza_meets_events.db');
  for (const payload of ['{}', '[{"id":1,"title":"Hike"},{"id":2}]', '[{"id":']) {
    database.run('UPDATE meet_event_snapshots SET payload_json = ?', [payload]);
    expect(loadMeetEvents(OWNER)).toBeNull();
    expect(database.all('SELECT * FROM meet_event_snapshots')).toEqual([]);
    saveMeetEvents(OWNER, []);
  }
});

test('an event opens from the list that was stored last, the upcoming one at equal times', () => {
  jest.useFakeTimers({ now: START, doNotFake: ['setImmediate', 'queueMicrotask', 'nextTick'] });
  saveMyMeetEvents(OWNER, [event(1, 'own'), event(2, 'only own')]);
  saveMeetEvents(OWNER, [event(1, 'listed'), event(4, 'only listed')]);
  expect([1, 2, 3].map((id) => loadMeetEvent(OWNER, id)?.title)).toEqual(['listed', 'only own', undefined]);
  jest.setSystemTime(START + HOUR);
  saveMyMeetEvents(OWNER, [event(1, 'own')]);
  expect([1, 4].map((id) => loadMeetEvent(OWNER, id)?.title)).toEqual(['own', 'only listed']);
});

test('a fresher copy takes its place in both lists', () => {
  saveMeetEvents(OWNER, [event(1, 'a'), event(2, 'b')]);
  upsertMeetEvent(OWNER, event(2, 'b2', going));
  upsertMeetEvent(OWNER, event(3, 'c', going));
  upsertMeetEvent(OWNER, event(2, 'b3', going));
  upsertMeetEvent(OWNER, event(3, 'left'));
  expect([titles(loadMeetEvents(OWNER)), titles(loadMyMeetEvents(OWNER))]).toEqual([
    ['a', 'b3'],
    ['c', 'b3'],
  ]);
  upsertMeetEvent('tendai', event(1, 'a'));
  expect(loadMeetEvents('tendai')).toBeNull();
});

test('an answer asked for before a change no longer counts', () => {
  const stamps = {
    event: captureMeetDataGeneration(' Rudo', 7),
    account: captureMeetDataGeneration(OWNER, Number.NaN),
    other: captureMeetDataGeneration('tendai', 7),
  };
  const current = () =>
    Object.entries<MeetDataGeneration>(stamps)
      .filter(([, stamp]) => isMeetDataGenerationCurrent(stamp))
      .map(([name]) => name);
  bumpMeetDataGeneration('', 7);
  expect(current()).toEqual(['event', 'account', 'other']);
  bumpMeetDataGeneration('RUDO', 9);
  expect(current()).toEqual(['other']);

  const beforeSignOut = captureMeetDataGeneration(OWNER, 9);
  saveMeetEvents(OWNER, [event(1, 'a')]);
  saveMyMeetEvents(OWNER, [event(1, 'a')]);
  expect(isMeetDataGenerationCurrent(beforeSignOut)).toBe(true);
  clearMeetData();
  expect([loadMeetEvents(OWNER), loadMyMeetEvents(OWNER)]).toEqual([null, null]);
  expect(isMeetDataGenerationCurrent(beforeSignOut)).toBe(false);
  // The account's own count is now what it was when the stamp was taken.
  bumpMeetDataGeneration(OWNER, 9);
  expect([isMeetDataGenerationCurrent(beforeSignOut), isMeetDataGenerationCurrent(null)]).toEqual([false, false]);
});
