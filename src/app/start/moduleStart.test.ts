/*
 * Checks with fake timers when the local stores open: none while the shell is booting, none at the
 * moment it stops, and all of them in order after the pause for the first screen. The feed store
 * is made to fail, which must cost one warning and hold up none of the stores behind it.
 */
import { startPhoneWith } from '../../device/scriptedDatabase.web';
import * as sqlite from '../../device/sqlite';
import { restartShell, setShell } from '../shellState';
import { moduleStart } from './moduleStart';

const { openDatabase } = sqlite;

test('no store opens before the first screen; then all do, one after another, also beside a broken one', async () => {
  await startPhoneWith();
  jest.useFakeTimers();
  restartShell();
  const opened: string[] = [];
  jest.spyOn(sqlite, 'openDatabase').mockImplementation((fileName) => {
    // Leaves the bare name, so "livoza_feed.db" is noted as "feed", and notes it before the
    // failure so that the broken store is counted too.
    opened.push(fileName.replace(/^livoza_|\.db$/g, ''));
    if (fileName === 'livoza_feed.db') throw new Error('malformed');
    return openDatabase(fileName);
  });
  const warn = jest.spyOn(console, 'warn').mockImplementation(() => {});
  moduleStart();
  await jest.advanceTimersByTimeAsync(10_000);
  expect(opened).toEqual([]);
  setShell({ booting: false });
  expect(opened).toEqual([]);
  // Covers the pause of 1,000 ms and the zero-length pauses between stores.
  await jest.advanceTimersByTimeAsync(2_000);
  const rest = ['likes', 'matches', 'communications', 'daily', 'meets_events', 'dates', 'profile_photo_queue'];
  expect(opened).toEqual(['messages', 'feed', ...rest]);
  expect(warn).toHaveBeenCalledTimes(1);
  expect(warn.mock.lastCall?.[0]).toBe('[local-store] feed initialization failed; continuing without cache');
  jest.useRealTimers();
});
