/** Small tools that every part of a picture is drawn with. */

export type Random = () => number;

/** The same numbers for the same name, so that a picture never changes by itself. */
export function randomFrom(name: string): Random {
  // Folds the letters into one 32-bit seed. Math.imul keeps the product within 32 bits, where a
  // plain multiplication would round off the low ones.
  let state = [...name].reduce((sum, letter) => Math.imul(sum ^ letter.charCodeAt(0), 0x01000193), 0x811c9dc5);
  return () => {
    // The state moves on with each call, so adding or dropping a draw changes the numbers that
    // come after it.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift by 0 makes the value unsigned, so the result runs from 0 up to, but not including,
    // 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}

export const between = (random: Random, low: number, high: number): number => low + random() * (high - low);

export const times = (count: number, draw: (index: number) => string): string =>
  Array.from({ length: count }, (_, index) => draw(index)).join('');

/** A colour on the way from one to another. */
export function mix(from: string, to: string, share: number): string {
  // Reads '#rrggbb' only; a short form or a colour name would end in NaN. Halfway from '#000000'
  // to '#ffffff' is 127.5, rounded to 128, which gives '#808080'.
  const channels = (colour: string) => [1, 3, 5].map((start) => Number.parseInt(colour.slice(start, start + 2), 16));
  const [one, other] = [channels(from), channels(to)];
  // Channels are padded to two digits: 5 must become '05', or the colour would come out too short.
  return `#${one
    .map((value, index) => Math.round(value + ((other[index] ?? 0) - value) * share))
    .map((value) => value.toString(16).padStart(2, '0'))
    .join('')}`;
}

export const path = (d: string, fill: string, more = ''): string => `<path d="${d}" fill="${fill}" ${more}/>`;

export const line = (d: string, colour: string, width: number, more = ''): string =>
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`;

export const oval = (x: number, y: number, rx: number, ry: number, fill: string, more = ''): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}" ${more}/>`;

export const box = (x: number, y: number, width: number, height: number, fill: string, more = ''): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}" ${more}/>`;

export const group = (content: string, more = ''): string => `<g ${more}>${content}</g>`;

/**
 * Runs from top to bottom unless `more` says otherwise, and a stop without an opacity is solid.
 */
export const fade = (
  id: string,
  stops: readonly (readonly [number, string, number?])[],
  more = 'x2="0" y2="1"',
): string =>
  `<linearGradient id="${id}" ${more}>${stops
    .map(([at, colour, opacity = 1]) => `<stop offset="${at}" stop-color="${colour}" stop-opacity="${opacity}"/>`)
    .join('')}</linearGradient>`;
