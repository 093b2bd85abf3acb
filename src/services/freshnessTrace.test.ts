/*
 * Exercises the trace through its real global flag and buffer with console.log silenced, and
 * resets all three at the end so that later tests start with tracing off.
 */
import {
  beginFreshnessMeasure,
  clearFreshnessTraceBuffer,
  getFreshnessTraceBuffer,
  traceFreshness,
} from './freshnessTrace';

test('traces only when switched on, and keeps the last 400', () => {
  const log = jest.spyOn(console, 'log').mockImplementation(() => {});
  traceFreshness('app', 'unheard');
  globalThis.__LIVOZA_DEBUG_FRESHNESS__ = true;
  const end = beginFreshnessMeasure('likes', 'load', { from: 'cache' });
  end('failed', { from: 'service' });
  expect(getFreshnessTraceBuffer()).toMatchObject([
    { domain: 'likes', event: 'load:start', payload: { from: 'cache' } },
    { event: 'load:failed', payload: { duration_ms: expect.any(Number), from: 'service' } },
  ]);
  // These 400 entries push out the two of the measure, which leaves events 0 to 399.
  for (let index = 0; index < 400; index += 1) traceFreshness('app', `${index}`);
  expect(getFreshnessTraceBuffer().map(({ event }) => event)).toEqual(Array.from({ length: 400 }, (_, i) => `${i}`));
  // Two entries of the measure plus 400 of the loop.
  expect(log).toHaveBeenCalledTimes(402);
  clearFreshnessTraceBuffer();
  globalThis.__LIVOZA_DEBUG_FRESHNESS__ = undefined;
  log.mockRestore();
});
