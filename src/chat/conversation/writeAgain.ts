const WRITE_AGAIN_MS = 2000;

/**
 * For what the disk refused. Gives the function that asks for another write; whoever asks while one is due waits for
 * the same.
 */
export function writeAgainSoon(write: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return () => {
    if (timer) return;
    timer = setTimeout(() => {
      timer = undefined;
      write();
    }, WRITE_AGAIN_MS);
  };
}
