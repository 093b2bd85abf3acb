import { getServiceNow, noteAnswerTime } from './serviceClock';

const NOW = Date.UTC(2026, 2, 1, 10);

beforeEach(() => jest.useFakeTimers({ now: NOW }));
afterEach(() => jest.useRealTimers());

/** An answer that was given this long ago and took a second, by a service whose clock shows the given time now. */
const hear = (serviceNow: number, ago = 0): void =>
  noteAnswerTime(new Date(serviceNow - ago).toUTCString(), performance.now() - ago - 1000);

test.each([
  { clock: 'an hour ahead', ahead: 3_600_000 },
  { clock: 'two hours behind', ahead: -7_200_000 },
])('a phone that is $clock tells the service’s time from its answers, however slow some are', ({ ahead }) => {
  hear(NOW - ahead, 9000);
  hear(NOW - ahead);
  hear(NOW - ahead, 9000);
  noteAnswerTime(null, 0);
  jest.advanceTimersByTime(5000);
  expect(getServiceNow()).toBe(NOW - ahead + 5000);
});

test('a clock that may be right counts, and so does the newer of two answers that contradict each other', () => {
  hear(NOW - 3_600_000);
  hear(NOW - 800);
  expect(getServiceNow()).toBe(NOW);
});
