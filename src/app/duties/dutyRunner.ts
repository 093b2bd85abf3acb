import { getAppState } from '../../device/appState';
import { subscribeToNetwork } from '../../device/network';
import { subscribeToAppLifecycle } from '../../services/lifecycleBus';
import { getShell, type ShellState, shellState } from '../shellState';

type Work = () => unknown;

/** Work that the shell does in the background for as long as something holds. */
export interface Duty {
  /** False while the duty rests. With values, a change of one starts it afresh. */
  runsWhile?: (shell: ShellState) => boolean | readonly unknown[];
  /** May give the function that ends what it began. */
  start?: Work;
  every?: { ms: number; work: Work };
  onNetworkRegained?: Work;
  onForeground?: Work;
  onBackground?: Work;
}

interface RunningDuty {
  values: readonly unknown[];
  stop: () => void;
}

/** No duty's failure keeps the others from their work; the next occasion tries again. */
async function quietly(work: Work): Promise<void> {
  try {
    await work();
  } catch (error) {
    console.warn('[duties] one failed', error);
  }
}

function begin({ start, every }: Duty, values: readonly unknown[]): RunningDuty {
  const timer =
    every &&
    setInterval(() => {
      if (getAppState() === 'active') void quietly(every.work);
    }, every.ms);
  let end: unknown;
  void quietly(() => {
    end = start?.();
    return end;
  });
  return {
    values,
    stop() {
      clearInterval(timer);
      if (typeof end === 'function') void quietly(end as Work);
    },
  };
}

const NO_VALUES: readonly unknown[] = [];

function valuesOf({ runsWhile }: Duty, shell: ShellState): readonly unknown[] | null {
  const answer = runsWhile ? runsWhile(shell) : true;
  if (typeof answer === 'boolean') return answer ? NO_VALUES : null;
  return answer;
}

const areEqual = (one: readonly unknown[], other: readonly unknown[]): boolean =>
  one.length === other.length && one.every((value, index) => Object.is(value, other[index]));

/**
 * Keeps each duty running while its condition holds. On a return to the foreground, and when the network is back, they
 * do their work in the order of the table. Gives the function that stops them all.
 */
export function runDuties(duties: readonly Duty[]): () => void {
  const running = new Map<Duty, RunningDuty>();
  let soon: ReturnType<typeof setTimeout> | undefined;

  const stop = (duty: Duty) => {
    const own = running.get(duty);
    running.delete(duty);
    own?.stop();
  };

  const adjust = () => {
    soon = undefined;
    const shell = getShell();
    const wanted = duties.map((duty) => ({ duty, values: valuesOf(duty, shell) }));
    // All that must end ends before anything new begins.
    for (const { duty, values } of wanted) {
      const own = running.get(duty);
      if (own && !(values && areEqual(own.values, values))) stop(duty);
    }
    for (const { duty, values } of wanted) {
      if (values && !running.has(duty)) running.set(duty, begin(duty, values));
    }
  };

  const tell = (occasion: 'onNetworkRegained' | 'onForeground' | 'onBackground') => {
    for (const duty of duties) {
      const work = running.has(duty) && duty[occasion];
      if (work) void quietly(work);
    }
  };

  let isFirstReport = true;
  const stops = [
    // After the screens have drawn the change: the member waits for them, and for nothing here.
    shellState.subscribe(() => {
      soon ??= setTimeout(adjust);
    }),
    subscribeToAppLifecycle({ onForeground: () => tell('onForeground'), onBackground: () => tell('onBackground') }),
    subscribeToNetwork(({ isConnected, isInternetReachable }) => {
      // The first report tells how things stand, not that they changed.
      if (!isFirstReport && isConnected && isInternetReachable !== false) tell('onNetworkRegained');
      isFirstReport = false;
    }),
  ];
  adjust();
  return () => {
    for (const end of stops) end();
    clearTimeout(soon);
    for (const duty of duties) stop(duty);
  };
}
