export interface DayOfTimes<Time> {
  day: string;
  times: Time[];
}

/** Neighbours of the same day stand together; a day that comes back after another one is a day of its own. */
export function groupByDay<Time>(times: readonly Time[], dayOf: (time: Time) => string): DayOfTimes<Time>[] {
  const days: DayOfTimes<Time>[] = [];
  for (const time of times) {
    const day = dayOf(time);
    const last = days.at(-1);
    if (last?.day === day) last.times.push(time);
    else days.push({ day, times: [time] });
  }
  return days;
}
