import { steerPhone } from '../../device/steering';
import { FOREGROUND_SETTLE_MS } from '../../services/lifecycleBus';
import { restartShell, setShell } from '../shellState';
import { type Duty, runDuties } from './dutyRunner';

let log: string[] = [];
const note = (entry: string) => () => {
  log.push(entry);
};
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

/** What was done since the last look. */
const news = () => log.splice(0);

const fail = () => {
  throw new Error('faulty');
};

const DUTIES: Duty[] = [
  { start: fail, onForeground: fail, onBackground: () => Promise.reject(new Error('faulty')) },
  {
    runsWhile: ({ signedIn, maxDistance }) => signedIn && [maxDistance],
    start() {
      log.push('start');
      return note('end');
    },
    every: { ms: 1000, work: note('tick') },
    onForeground: note('second'),
  },
  { start: note('always'), onForeground: note('third'), onBackground: note('away'), onNetworkRegained: note('online') },
];

beforeEach(() => {
  jest.useFakeTimers();
  restartShell();
  log = [];
});

afterEach(() => {
  steerPhone('appState', 'active');
  jest.useRealTimers();
});

test('a duty runs while its condition holds, and starts afresh with a new value', async () => {
  const stop = runDuties(DUTIES);
  expect(news()).toEqual(['always']);
  setShell({ signedIn: true, maxDistance: 5 });
  // The screens are drawn first.
  expect(news()).toEqual([]);
  await pass(1500);
  expect(news()).toEqual(['start', 'tick']);
  setShell({ landingTab: 'Daily' });
  await pass(500);
  expect(news()).toEqual(['tick']);
  setShell({ maxDistance: 6 });
  await pass(999);
  expect(news()).toEqual(['end', 'start']);
  setShell({ signedIn: false });
  await pass(5000);
  expect(news()).toEqual(['end']);

  stop();
  setShell({ signedIn: true });
  await pass(5000);
  expect(news()).toEqual([]);
  const stopAgain = runDuties(DUTIES);
  expect(news()).toEqual(['start', 'always']);
  stopAgain();
  expect(news()).toEqual(['end']);
});

test('the background, the way back and the network are told in the order of the table, whoever fails', async () => {
  const stop = runDuties(DUTIES);
  setShell({ signedIn: true });
  await pass();
  news();
  steerPhone('appState', 'background');
  await pass(3000);
  expect(news()).toEqual(['away']);
  steerPhone('appState', 'active');
  await pass(FOREGROUND_SETTLE_MS);
  expect(news().filter((entry) => entry !== 'tick')).toEqual(['second', 'third']);
  window.dispatchEvent(new Event('online'));
  expect(news()).toEqual(['online']);
  stop();
  window.dispatchEvent(new Event('online'));
  expect(news()).toEqual(['end']);
});
