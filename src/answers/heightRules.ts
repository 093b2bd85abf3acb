/**
 * Sets which heights in centimetres count as valid, reads typed ones and writes them out in metres
 * or feet. The input parser, the type guard and both messages draw on the same two bounds, so a
 * change here moves them all together.
 */
export const HEIGHT_MIN_CM = 120;
export const HEIGHT_MAX_CM = 220;

export const isHeightInRange = (heightCm: unknown): heightCm is number =>
  typeof heightCm === 'number' && heightCm >= HEIGHT_MIN_CM && heightCm <= HEIGHT_MAX_CM;

export const HEIGHT_RANGE = `Allowed range: ${HEIGHT_MIN_CM}-${HEIGHT_MAX_CM} cm`;
export const HEIGHT_WARNING = `Enter a height between ${HEIGHT_MIN_CM} and ${HEIGHT_MAX_CM} cm.`;

export function parseHeightCmInput(text: string): number | null {
  const height = Number(text.trim());
  return Number.isInteger(height) && isHeightInRange(height) ? height : null;
}

export interface FeetAndInches {
  feet: number;
  inches: number;
}

export function convertCmToFeetAndInches(heightCm: number): FeetAndInches {
  // Rounding the total before splitting it keeps 12 inches from appearing: 152 / 2.54 = 59.8
  // rounds to 60, which gives 5 ft 0 in.
  const inches = Math.round(heightCm / 2.54);
  return { feet: Math.floor(inches / 12), inches: inches % 12 };
}

/** Empty for a height that isn't known. */
export function formatHeightFromCm(heightCm: unknown, unit: 'ft' | 'm' = 'm'): string {
  if (typeof heightCm !== 'number' || !Number.isFinite(heightCm)) return '';
  if (unit === 'm') return `${(heightCm / 100).toFixed(2)} m`;
  const { feet, inches } = convertCmToFeetAndInches(heightCm);
  return `${feet}'${inches}"`;
}
