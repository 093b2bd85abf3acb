import { AT_TOP, followScroll } from './scrollHideRule';

/** What the bar does at each of the offsets, scrolled through one after the other. */
function barAlong(offsets: readonly number[], range: number): string {
  let trail = AT_TOP;
  return offsets
    .map((offset) => {
      const next = followScroll(trail, { offset, range });
      trail = next.trail;
      return next.bar;
    })
    .join(' ');
}

test.each([
  // The first offset lies in the top zone, so that the count starts at nothing.
  { name: 'hides after more than 28 down', range: 2000, offsets: [48, 76, 77], bars: 'show stay hide' },
  {
    name: 'a turn starts the count anew',
    range: 2000,
    offsets: [48, 68, 63, 91, 92],
    bars: 'show stay stay stay hide',
  },
  { name: 'shows after more than 10 up', range: 2000, offsets: [48, 500, 490, 489], bars: 'show hide stay show' },
  { name: 'standing still changes nothing', range: 2000, offsets: [48, 68, 68, 77], bars: 'show stay stay hide' },
  {
    name: 'near the end: no hiding, then the end shows',
    range: 600,
    offsets: [48, 440, 551, 552],
    bars: 'show stay stay show',
  },
  { name: 'a short list never hides', range: 239, offsets: [48, 100, 180], bars: 'show show show' },
])('$name', ({ offsets, range, bars }) => {
  expect(barAlong(offsets, range)).toBe(bars);
});
