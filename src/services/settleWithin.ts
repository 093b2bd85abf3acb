/** Waits for the promise, but not for ever: undefined when the time is up first, or when it fails. */
export async function settleWithin<Result>(promise: Promise<Result>, limitMs: number): Promise<Result | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), Math.max(0, limitMs));
  });
  try {
    return await Promise.race([promise.catch(() => undefined), timeUp]);
  } finally {
    clearTimeout(timer);
  }
}
