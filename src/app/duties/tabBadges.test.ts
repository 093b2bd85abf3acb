/*
 * Drives the badge refresh on a fake clock and records when each load began and whether the cache
 * was dropped for it. The socket and the badge calls are mocked, while events go through the bus
 * and results are read from the shell. The table covers timing and merging; the tests after it
 * cover failures, a change of member and reads the service hasn't heard of.
 */
import { finishedProfile } from '../../answers/scriptedProfile';
import { markReadsTold, noteReads } from '../../chat/conversation/messagesStore';
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import { fetchMatchingBadgeCounts, invalidateMatchingBadgeCountsCache } from '../../services/api/tabBadgesApi';
import { emitMatchmakingEvent } from '../../services/matchmakingBus';
import { addWsHandler } from '../../services/webSocket';
import { beginSignOut, signInMember } from '../scriptedMember';
import { getShell, NO_BADGES, setShell } from '../shellState';
import { followTabBadges, refreshTabBadges, scheduleTabBadgeRefresh, toTabBadges } from './tabBadges';

jest.mock('../../services/webSocket');
jest.mock('../../services/api/tabBadgesApi');

const COUNTS = { likes_count: 0, unread_count: 3, pending_daily_count: 2, communications_unread_count: 150 };
/**
 * Unread is 3 + 2 = 5, because the pending daily count is added to it.
 */
const BADGES = { likes: 0, unread: 5, communications: 150 };

/** When a load began, and whether it went past the cache. */
let loads: string[] = [];
/**
 * Read when a load begins, whereas isFailing is read only after the wait.
 */
let replyAfterMs = 0;
let isFailing = false;
let startedAt = 0;

/**
 * The async variant also lets promise callbacks run between timers, which the awaited loads need.
 */
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(async () => {
  // Fakes Date.now as well, which the recorded times and the gap between loads go by.
  jest.useFakeTimers();
  await signInMember(finishedProfile());
  let isForced = false;
  // Dropping the cache marks the next load as forced, and that load takes the mark off again.
  jest.mocked(invalidateMatchingBadgeCountsCache).mockImplementation(() => {
    isForced = true;
  });
  jest.mocked(fetchMatchingBadgeCounts).mockImplementation(async () => {
    loads.push(`${Date.now() - startedAt}${isForced ? ' forced' : ''}`);
    isForced = false;
    if (replyAfterMs) await new Promise((resolve) => setTimeout(resolve, replyAfterMs));
    if (isFailing) throw new Error('Failed to load tab badges');
    return COUNTS;
  });
  replyAfterMs = 0;
  isFailing = false;
});

afterEach(() => {
  jest.useRealTimers();
});

/**
 * These give functions, so the table can name an action that runs only at its moment.
 */
const schedule = (delayMs: number, force?: boolean) => () => scheduleTabBadgeRefresh({ delayMs, force });
const refresh = (force?: boolean) => () => void refreshTabBadges({ force });
const frame = (type: string) => () => {
  // No connection exists here, so the frame goes straight to the handlers that were registered.
  for (const [handler] of jest.mocked(addWsHandler).mock.calls) handler({ type });
};

// Moments are milliseconds from the start. A later wish restarts the wait: 100 + 600 = 700. A
// forced one due at 250 ignores the wish at 50, while a forced one at 50 replaces a wish and loads
// at 50 + 250 = 300. The unforced refresh at 1000 falls within the 2500 gap and is skipped.
// Requests during a load share one follow-up, which starts when the load ends at 1000. The event's
// forced 250 replaces the 600 of the chat frame.
test.each<{ name: string; replyAfterMs?: number; moments: [number, () => void][]; loads: string[] }>([
  {
    name: 'two wishes: the later one counts',
    moments: [
      [0, schedule(600)],
      [100, schedule(600)],
    ],
    loads: ['700'],
  },
  {
    name: 'a forced one outlives a later wish',
    moments: [
      [0, schedule(250, true)],
      [50, schedule(600)],
    ],
    loads: ['250 forced'],
  },
  {
    name: 'a forced one replaces a wish',
    moments: [
      [0, schedule(600)],
      [50, schedule(250, true)],
    ],
    loads: ['300 forced'],
  },
  {
    name: 'just loaded: only a forced one loads',
    moments: [
      [0, refresh()],
      [1000, refresh()],
      [2000, refresh(true)],
    ],
    loads: ['0', '2000 forced'],
  },
  {
    name: 'three during a load: one more follows, forced as one of them was',
    replyAfterMs: 1000,
    moments: [
      [0, refresh(true)],
      [100, refresh()],
      [200, refresh(true)],
      [300, refresh()],
    ],
    loads: ['0 forced', '1000 forced'],
  },
  {
    name: 'a chat frame and its event',
    moments: [
      [0, frame('message')],
      [0, () => emitMatchmakingEvent({ type: 'unread_changed' })],
    ],
    loads: ['250 forced'],
  },
  { name: 'an inbox frame comes alone', moments: [[0, frame('communications_changed')]], loads: ['600 forced'] },
  { name: 'a new connection', moments: [[0, frame('ws_open')]], loads: ['600 forced'] },
  {
    name: 'a swipe and a typing member',
    moments: [
      [0, frame('typing')],
      [0, () => emitMatchmakingEvent({ type: 'swipe_submitted' })],
    ],
    loads: [],
  },
])('$name', async ({ moments, loads: expected, ...reply }) => {
  const stop = followTabBadges();
  // Lets the first load finish and the gap run out, or an unforced refresh at 0 would be skipped.
  await pass(10_000);
  loads = [];
  startedAt = Date.now();
  replyAfterMs = reply.replyAfterMs ?? 0;
  for (const [at, act] of moments) {
    // Waits only for what is left until the moment, since earlier ones have already moved the
    // clock.
    await pass(startedAt + at - Date.now());
    act();
  }
  // Long enough for any load too many to show up in the list.
  await pass(10_000);
  expect(loads).toEqual(expected);
  expect(getShell().tabBadges).toEqual(BADGES);
  stop();
});

test('badges stay over a failure, and go with the member, late answers included', async () => {
  const stop = followTabBadges();
  await pass(0);
  isFailing = true;
  // Forced, because the load just before would otherwise make it return without trying.
  await refreshTabBadges({ force: true });
  expect(getShell().tabBadges).toEqual(BADGES);

  isFailing = false;
  replyAfterMs = 10_000;
  refresh(true)();
  // Queued behind the running load; it must not follow once the member has gone.
  refresh(true)();
  beginSignOut();
  setShell({ signedIn: false });
  stop();
  loads = [];
  // The next member's badges don't wait for the first one's answer.
  await signInMember(finishedProfile({ accountKey: 'farai@x.example' }));
  // Twice the first member's delay, so the old answer arrives while this load is still out.
  replyAfterMs = 20_000;
  const stopNext = followTabBadges();
  await pass(10_000);
  // One load: the new member didn't wait, and the old queue was dropped. The old answer has come
  // by now and shows nothing.
  expect([loads.length, getShell().tabBadges]).toEqual([1, NO_BADGES]);
  await pass(10_000);
  expect(getShell().tabBadges).toEqual(BADGES);
  stopNext();
  expect(getShell().tabBadges).toEqual(NO_BADGES);
});

test('what was read counts no more, though the service can’t be told yet', async () => {
  await startPhoneWith();
  const stop = followTabBadges();
  await pass(0);
  isFailing = true;
  noteReads(12, [7, 8]);
  emitMatchmakingEvent({ type: 'unread_changed', matchId: 12 });
  // The event loads after 250 ms, so the failure has happened by now.
  await pass(300);
  // Worked out from the counts last loaded: 3 less the 2 read is 1, and the 2 pending make 3.
  expect(getShell().tabBadges).toEqual({ ...BADGES, unread: 3 });
  isFailing = false;
  await refreshTabBadges({ force: true });
  // The service still answers 3 unread, so the same two reads are taken off again.
  expect(getShell().tabBadges).toEqual({ ...BADGES, unread: 3 });
  markReadsTold(12, [7, 8]);
  stop();
});

test('a negative count is none', () => {
  const counts = { ...COUNTS, pending_daily_count: -4, communications_unread_count: -1 };
  // The -4 counts as 0. Added as it is, it would turn 3 unread into -1.
  expect(toTabBadges(counts)).toEqual({ likes: 0, unread: 3, communications: 0 });
});
