/**
 * A password change makes the service send a new pair of tokens and refuse the old one. A refresh that meets such a
 * change waits for it here, and never stores its own pair over the newer one.
 */
const WAIT_MS = 10_000;

let running = 0;
let generation = 0;
let waiters: (() => void)[] = [];
let isInDoubt = false;

export const isTokenReissueRunning = (): boolean => running > 0;

export const getTokenReissueGeneration = (): number => generation;

export function raiseTokenReissueGeneration(): void {
  generation += 1;
  isInDoubt = false;
}

/** Nobody could say whether a new password holds. If it does, the session ends by the member's own doing. */
export function leaveReissueInDoubt(): void {
  isInDoubt = true;
}

/** Asked once: the session that it is about ends then. */
export function takeReissueDoubt(): boolean {
  const wasInDoubt = isInDoubt;
  isInDoubt = false;
  return wasInDoubt;
}

export async function countTokenReissue<Result>(operation: () => Promise<Result>): Promise<Result> {
  running += 1;
  try {
    return await operation();
  } finally {
    running -= 1;
    if (running === 0) {
      const released = waiters;
      waiters = [];
      for (const release of released) release();
    }
  }
}

/** Resolves when no reissue runs, at the latest after ten seconds. */
export function waitForSessionTokenReissue(): Promise<void> {
  if (running === 0) return Promise.resolve();
  return new Promise((resolve) => {
    const release = () => {
      clearTimeout(timer);
      resolve();
    };
    const timer = setTimeout(() => {
      waiters = waiters.filter((waiter) => waiter !== release);
      resolve();
    }, WAIT_MS);
    waiters.push(release);
  });
}
