/*
 * Polls the network and keeps in a store whether the connection counts as lost and when the member
 * dismissed the banner. Each check gives an outcome, from which afterCheck makes the next state.
 * Starting, dismissing and the end of a dismissal set the schedule anew: a check after 1.5
 * seconds, then one every 5.
 */
import { createStore } from 'zustand/vanilla';
import { getNetworkState } from '../device/network';
import { isOffline } from '../device/networkTypes';

const FIRST_CHECK_MS = 1500;
const CHECK_EVERY_MS = 5000;
const MISSES_TO_GO_OFFLINE = 2;
const DISMISSAL_HOLD_MS = 30_000;

interface Connection {
  offline: boolean;
  /** Failed checks in a row. */
  misses: number;
  dismissedAt: number | null;
}

type Outcome = 'reached' | 'unreached' | 'unknown';

async function checkNetwork(): Promise<Outcome> {
  try {
    return isOffline(await getNetworkState()) ? 'unreached' : 'reached';
  } catch {
    return 'unknown';
  }
}

function afterCheck(before: Connection, outcome: Outcome, now: number): Connection {
  if (outcome === 'reached') return { offline: false, misses: 0, dismissedAt: null };
  const misses = before.misses + 1;
  if (misses < MISSES_TO_GO_OFFLINE) return { ...before, misses };
  const { dismissedAt } = before;
  // An unknown outcome counts as a miss but never ends a dismissal. A plain miss ends it once more
  // than 30 seconds have passed.
  const held = outcome === 'unknown' || (dismissedAt !== null && now - dismissedAt <= DISMISSAL_HOLD_MS);
  return { offline: true, misses, dismissedAt: held ? dismissedAt : null };
}

/** Watches the connection for one banner. */
export function createOfflineNotice() {
  const connection = createStore<Connection>(() => ({ offline: false, misses: 0, dismissedAt: null }));
  let timer: ReturnType<typeof setTimeout> | undefined;
  let schedule = 0;

  const stop = () => {
    clearTimeout(timer);
    // clearTimeout can't call back a check that is already waiting for its answer; the changed
    // number makes it drop the result.
    schedule += 1;
  };

  const check = async () => {
    const mine = schedule;
    const outcome = await checkNetwork();
    if (mine !== schedule) return;
    const before = connection.getState();
    const after = afterCheck(before, outcome, Date.now());
    connection.setState(after, true);
    if (before.dismissedAt !== null && after.dismissedAt === null) start();
  };

  const checkIn = (delay: number) => {
    timer = setTimeout(() => {
      // Set before the check begins, so a slow answer doesn't delay the next one.
      checkIn(CHECK_EVERY_MS);
      void check();
    }, delay);
  };

  const start = () => {
    stop();
    checkIn(FIRST_CHECK_MS);
    return stop;
  };

  const dismiss = () => {
    connection.setState({ dismissedAt: Date.now() });
    start();
  };

  return { connection, start, dismiss };
}
