/*
 * Drives the notice on a fake clock and checks when its banner shows: after two misses in a row,
 * and again once a dismissal runs out or a good check has ended it.
 */
import { createOfflineNotice } from './offlineNotice';

let online = true;
const notice = () => {
  const created = createOfflineNotice();
  const stop = created.start();
  const isShown = () => {
    const { offline, dismissedAt } = created.connection.getState();
    return offline && dismissedAt === null;
  };
  return { ...created, stop, isShown };
};

beforeEach(() => {
  online = true;
  jest.useFakeTimers();
  jest.spyOn(navigator, 'onLine', 'get').mockImplementation(() => online);
});
afterEach(() => jest.useRealTimers());

/**
 * The async form also lets promises settle between timers, so each awaited check can reach the
 * store.
 */
const pass = (seconds: number) => jest.advanceTimersByTimeAsync(seconds * 1000);

test('two missed checks in a row show the banner, one never does', async () => {
  const { isShown, stop } = notice();
  online = false;
  await pass(2);
  online = true;
  await pass(5);
  online = false;
  // Checks came at 1.5, 6.5 and 11.5 seconds. The good one at 6.5 cleared the first miss, so the
  // second in a row is due at 16.5; it's now 16.4.
  await pass(9.4);
  expect(isShown()).toBe(false);
  await pass(0.2);
  expect(isShown()).toBe(true);
  online = true;
  await pass(5);
  expect(isShown()).toBe(false);
  stop();
});

test('dismissed, it comes back after half a minute, or with the next loss', async () => {
  const { isShown, dismiss, stop } = notice();
  online = false;
  await pass(7);
  dismiss();
  // Dismissed at 7, with checks from 8.5 on: the one at 33.5 falls within the 30 seconds, the one
  // at 38.5 doesn't.
  await pass(31.4);
  expect(isShown()).toBe(false);
  await pass(0.2);
  expect(isShown()).toBe(true);

  dismiss();
  online = true;
  await pass(2);
  online = false;
  // The good check has ended the dismissal, so two new misses are enough, well before its 30
  // seconds are over.
  await pass(12);
  expect(isShown()).toBe(true);
  stop();
});
