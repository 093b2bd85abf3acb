import type { StoreApi } from 'zustand/vanilla';
import { getErrorMessage } from './requests/errorText';
import { whileSameMember } from './session/sameMember';
import { tryAnew } from './tryAnew';

/** What a screen shows of its load. */
export interface LoadState {
  /** The member asked for it. */
  isRefreshing: boolean;
  /** Why the last load failed. */
  problem: string | null;
}

export interface SharedLoad {
  start: () => Promise<void>;
  /** The member asks for it. */
  refresh: () => Promise<void>;
  /** Something has changed: an answer that is on its way may not know of it. */
  startAfterNews: () => Promise<void>;
}

/**
 * One load at a time: whoever asks for another while it runs waits for the same. `load` rejects when it fails; `failure`
 * is for errors without words of their own.
 */
export function shareLoad(
  state: StoreApi<LoadState>,
  { load, failure }: { load: () => Promise<void>; failure: string },
): SharedLoad {
  let running: Promise<void> | null = null;

  async function run(): Promise<void> {
    const isSame = whileSameMember();
    try {
      await load();
    } catch (error) {
      if (isSame()) state.setState({ problem: getErrorMessage(error) || failure });
    }
    running = null;
    state.setState({ isRefreshing: false });
  }

  function start(): Promise<void> {
    running ??= run();
    return running;
  }

  return {
    start,
    refresh: () =>
      tryAnew({
        isRunning: running !== null,
        load() {
          state.setState({ isRefreshing: true });
          return start();
        },
        hasFailed: () => state.getState().problem !== null,
      }),
    startAfterNews: () => Promise.resolve(running).then(start),
  };
}
