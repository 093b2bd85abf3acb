export interface FlushOptions {
  /** What waits for its next attempt is tried at once. */
  resetBackoff?: boolean;
}

export type Flush = (options?: FlushOptions) => Promise<void>;

/** One run at a time; whoever asks meanwhile has one more run follow. The flush never rejects. */
export function oneRunAtATime(run: (options: FlushOptions) => Promise<void>): Flush {
  let running: Promise<void> | null = null;
  let next: FlushOptions | null = null;
  return function flush(options = {}) {
    if (running) {
      next = { resetBackoff: options.resetBackoff || next?.resetBackoff };
      return running;
    }
    running = run(options)
      .catch(() => {})
      .then(() => {
        running = null;
        const following = next;
        next = null;
        if (following) void flush(following);
      });
    return running;
  };
}
