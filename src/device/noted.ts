/** Whoever writes to the phone mostly works on when that fails: it would show nowhere. */
export function noted<Result>(writing: Promise<Result>): Promise<Result> {
  writing.catch((error: unknown) => console.warn('[key-value-store] failed', error));
  return writing;
}
