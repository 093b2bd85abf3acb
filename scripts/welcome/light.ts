import { between, randomFrom } from '../../standin/portraits/brush';

/** Low, behind the two people. */
export const SUN = { x: 452, y: 1010 };

/** Of all that stands against the light. */
export const SHADE = '#24122c';

export const random = randomFrom('welcome');
export const pick = <Item>(items: readonly [Item, ...Item[]]): Item =>
  items[Math.floor(random() * items.length)] ?? items[0];
export const near = (value: number, spread: number): number => value + between(random, -spread, spread);
export const soft = (size: number): string => `filter="url(#soft${size})"`;

/** 1 at the sun, 0 where its light no longer reaches. */
export const sunlight = (x: number, y: number, reach: number): number =>
  Math.max(0, 1 - Math.hypot(x - SUN.x, (y - SUN.y) * 0.9) / reach);
