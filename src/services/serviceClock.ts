import { getSteadyTime } from '../device/steadyClock';

/** What the service's clock showed when the phone's steady one stood at 0: something between these two. */
let steadyStart = { least: -Infinity, most: Infinity };

/** An answer tells the second in which it was given, which was after it had been asked for and before it came. */
export function noteAnswerTime(date: string | null, askedAt: number): void {
  const second = Date.parse(date ?? '');
  if (Number.isNaN(second)) return;
  const told = { least: second - getSteadyTime(), most: second + 1000 - askedAt };
  const least = Math.max(steadyStart.least, told.least);
  const most = Math.min(steadyStart.most, told.most);
  // One that doesn't fit the earlier ones shows that a clock was set.
  steadyStart = least <= most ? { least, most } : told;
}

/** Now, by the service's clock: many phones are set to another time. Their own counts where it may be right. */
export function getServiceNow(): number {
  const phoneNow = Date.now();
  const steady = getSteadyTime();
  const isPossible = phoneNow >= steady + steadyStart.least && phoneNow <= steady + steadyStart.most;
  return isPossible ? phoneNow : steady + steadyStart.least;
}
