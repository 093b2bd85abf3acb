const ROUNDS = 15;

/** Prints the middle and the slowest of several rounds; `prepare` runs before each and isn't counted. */
export function measure(name: string, work: () => void, prepare: () => void = () => {}): void {
  const times = Array.from({ length: ROUNDS }, () => {
    prepare();
    const start = performance.now();
    work();
    return performance.now() - start;
  }).sort((one, other) => one - other);
  const shown = (time = 0) => `${time.toFixed(1)} ms`.padStart(9);
  console.log(`${name.padEnd(64)}${shown(times[ROUNDS >> 1])}  slowest${shown(times.at(-1))}`);
}
