import { ApiError } from './apiErrors';
import { askWhatHolds } from './askWhatHolds';

test.each([
  { name: 'nothing was taken: nobody asks', status: 429, state: 'on', now: undefined },
  { name: 'it was taken already, from the phone’s own first attempt', status: 409, state: 'on', now: 'on' },
  { name: 'the answer was lost: the service says how it is', status: 503, state: 'on', now: 'on' },
  { name: 'the service hangs: the member hears of the failure all the same', status: 503, state: null, now: undefined },
  { name: 'there is no network: nobody could say', isOnline: false, status: 503, state: 'on', now: undefined },
])('$name', async ({ status, state, now, isOnline = true }) => {
  jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline);
  jest.useFakeTimers();
  const answer = askWhatHolds(new ApiError('No.', status), () =>
    state ? Promise.resolve(state) : new Promise<never>(() => {}),
  );
  await jest.advanceTimersByTimeAsync(15_000);
  expect(await answer).toBe(now);
  jest.useRealTimers();
});
