import { setImmediate as nextTurn, setTimeout as pause } from 'node:timers/promises';

/**
 * Lets everything end that a test has set going, and that the given time has made due. The played service, disk and
 * database answer in turns of the event loop: those are counted, since a busy machine needs as many of them, but longer.
 */
export async function settle(milliseconds = 0): Promise<void> {
  await pause(milliseconds);
  for (let round = 0; round < 10; round += 1) {
    await pause(1);
    for (let turn = 0; turn < 30; turn += 1) await nextTurn();
  }
}
