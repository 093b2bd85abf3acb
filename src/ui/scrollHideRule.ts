const HIDE_AFTER = 28;
const SHOW_AFTER = 10;
const EDGE_ZONE = 48;
const MIN_RANGE = 240;
const MIN_LEFT_TO_HIDE = 160;

/** What a list remembers between two scroll events. */
interface ScrollTrail {
  offset: number;
  /** Distance covered since the last turn; negative on the way up. */
  travelled: number;
}

export const AT_TOP: ScrollTrail = { offset: 0, travelled: 0 };

interface ScrollPosition {
  offset: number;
  /** How far the whole content can scroll. */
  range: number;
}

/** Whether a bar that gives way to the reader shows, hides or stays as it is after a scroll event. */
export function followScroll(
  trail: ScrollTrail,
  { offset, range }: ScrollPosition,
): { trail: ScrollTrail; bar: 'show' | 'hide' | 'stay' } {
  const show = { trail: { offset, travelled: 0 }, bar: 'show' } as const;
  if (range < MIN_RANGE || offset <= EDGE_ZONE || offset >= range - EDGE_ZONE) return show;

  const step = offset - trail.offset;
  if (step === 0) return { trail, bar: 'stay' };
  const turned = step > 0 ? trail.travelled <= 0 : trail.travelled > 0;
  const travelled = step + (turned ? 0 : trail.travelled);
  if (travelled < -SHOW_AFTER) return show;
  const hides = travelled > HIDE_AFTER && range - offset > MIN_LEFT_TO_HIDE;
  return { trail: { offset, travelled }, bar: hides ? 'hide' : 'stay' };
}
