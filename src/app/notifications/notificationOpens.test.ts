import { keyValueStore } from '../../device/keyValueStore';
import { type AskedCall, makeSession, playService, reply } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { flushNotificationOpens, reportNotificationOpen } from './notificationOpens';

const KEY = 'livoza_notification_opens_v1';
const DAY_MS = 24 * 60 * 60 * 1000;

const nidOf = (number: number) => number.toString(16).padStart(32, '0');
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

/** The service's next answers; the last one stays. None: the network is gone. */
let statuses: number[] = [];
let sent: number[] = [];
let asked: AskedCall[] = [];

beforeEach(() => {
  jest.useFakeTimers();
  localStorage.clear();
  sent = [];
  asked = playService(({ body }) => {
    const status = statuses.length > 1 ? statuses.shift() : statuses[0];
    if (!status) throw new Error('Network request failed');
    sent.push(Number.parseInt(JSON.parse(String(body)).nid, 16));
    return reply(status);
  });
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

async function tap(...numbers: number[]): Promise<void> {
  for (const number of numbers) reportNotificationOpen({ nid: nidOf(number) }, 'warm');
  await pass();
}

test('what was opened without a network is sent later: the newest 20, oldest first, each once', async () => {
  statuses = [];
  await tap(...Array.from({ length: 25 }, (_, index) => index + 1));
  statuses = [200];
  await flushNotificationOpens();
  expect(sent).toEqual(Array.from({ length: 20 }, (_, index) => index + 6));
  await tap(25);
  await flushNotificationOpens();
  expect(sent).toHaveLength(20);
});

test.each([
  { name: 'refused for good: the next one follows', answers: [404, 200], sentAtOnce: [1, 2], sentLater: [] },
  { name: 'out of order: all wait', answers: [503], sentAtOnce: [1], sentLater: [1, 2] },
  { name: 'signed out: all wait', answers: [401], sentAtOnce: [1], sentLater: [1, 2] },
])('$name', async ({ answers, sentAtOnce, sentLater }) => {
  statuses = [];
  await tap(1, 2);
  statuses = answers;
  // The second wish during a flush must not try again what the service just turned away.
  await Promise.all([flushNotificationOpens(), flushNotificationOpens()]);
  expect(sent.splice(0)).toEqual(sentAtOnce);
  statuses = [200];
  await flushNotificationOpens();
  expect(sent).toEqual(sentLater);
});

test('an open during a flush is sent by that flush', async () => {
  statuses = [200];
  reportNotificationOpen({ nid: nidOf(1) }, 'cold');
  const flush = flushNotificationOpens();
  reportNotificationOpen({ nid: nidOf(2) }, 'warm');
  await flush;
  await pass();
  expect(sent).toEqual([1, 2]);
});

test('nobody reports what is a week old, what has no proper name, or what lies damaged in the store', async () => {
  await keyValueStore.setItem(KEY, '{"pending":');
  statuses = [];
  await tap(1);
  reportNotificationOpen({ nid: 'ABC' }, 'warm');
  reportNotificationOpen('text', 'warm');
  await pass(8 * DAY_MS);
  await tap(2);
  const stored = JSON.parse((await keyValueStore.getItem(KEY)) ?? '');
  expect(stored).toEqual({ pending: [{ nid: nidOf(2), launch: 'warm', account: '', at: Date.now() }], done: [] });
  statuses = [200];
  await flushNotificationOpens();
  expect(sent).toEqual([2]);
});

test('what a guest opened, or an earlier version of the app kept, is reported once somebody is signed in', async () => {
  statuses = [];
  await tap(1);
  const { pending } = JSON.parse((await keyValueStore.getItem(KEY)) ?? '');
  await keyValueStore.setItem(KEY, JSON.stringify({ pending: [...pending, { nid: nidOf(2), at: Date.now() }] }));
  await saveSession(makeSession('rudo@x.example'));
  statuses = [200];
  await flushNotificationOpens();
  expect(sent).toEqual([1, 2]);
  await clearSession();
});

test('what one member opened waits for them, and never goes out in the name of the next', async () => {
  const rudo = makeSession('rudo@x.example');
  await saveSession(rudo);
  statuses = [];
  await tap(1);
  statuses = [200];
  for (const session of [makeSession('farai@x.example'), null, rudo]) {
    await (session ? saveSession(session) : clearSession());
    await flushNotificationOpens();
    expect(sent).toEqual(session === rudo ? [1] : []);
  }
  expect(asked.at(-1)?.headers.Authorization).toBe(`Bearer ${rudo.accessToken}`);
  await clearSession();
});
