import type { StoreApi } from 'zustand/vanilla';
import { onUsableNetwork } from '../device/backOnline';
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

/** An open screen that has one load for all it shows. */
export interface LoadedScreen {
  state: StoreApi<LoadState>;
  memory: { load: Promise<void> | null };
  /** Asks the service, and shows what it says. Rejects when that fails. */
  ask: () => Promise<void>;
  /** For errors without words of their own. */
  failure: string;
}

/** One load at a time: whoever asks for another while it runs waits for the same. */
export function startLoad(screen: LoadedScreen): Promise<void> {
  screen.memory.load ??= runLoad(screen);
  return screen.memory.load;
}

async function runLoad({ state, memory, ask, failure }: LoadedScreen): Promise<void> {
  const isSame = whileSameMember();
  try {
    await ask();
  } catch (error) {
    if (isSame()) state.setState({ problem: getErrorMessage(error) || failure });
  }
  memory.load = null;
  // Each call draws the screen again, also one that changes nothing.
  if (state.getState().isRefreshing) state.setState({ isRefreshing: false });
}

/** The member asks for it. */
export const refreshLoad = (screen: LoadedScreen): Promise<void> =>
  tryAnew({
    isRunning: screen.memory.load !== null,
    load() {
      screen.state.setState({ isRefreshing: true });
      return startLoad(screen);
    },
    hasFailed: () => screen.state.getState().problem !== null,
  });

/** Tries a failed load again over the next network, until the returned function is called. */
export const retryOverNetwork = (screen: LoadedScreen): (() => void) =>
  onUsableNetwork(() => {
    if (screen.state.getState().problem !== null) void startLoad(screen);
  });

/** Something has changed: an answer that is on its way may not know of it. */
export async function loadAfterNews(screen: LoadedScreen): Promise<void> {
  const isSame = whileSameMember();
  await screen.memory.load;
  // The next member's answer would be taken for this one's.
  if (isSame()) await startLoad(screen);
}
