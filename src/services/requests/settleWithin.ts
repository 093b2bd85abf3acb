import { RequestTimeout } from './apiAttempt';

/** Fails like a request without an answer when the time is up first. */
export function endWithin<Result>(promise: Promise<Result>, limitMs: number): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new RequestTimeout()), Math.max(0, limitMs));
  });
  return Promise.race([promise, timeUp]).finally(() => clearTimeout(timer));
}

/** Waits for the promise, but not for ever: undefined when the time is up first, or when it fails. */
export const settleWithin = <Result>(promise: Promise<Result>, limitMs: number): Promise<Result | undefined> =>
  endWithin(promise, limitMs).catch(() => undefined);
