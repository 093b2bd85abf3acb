import { Dimensions } from 'react-native';

const DESIGN_WIDTH = 390;

// Read once: a turned phone or a split screen keeps the sizes that the app started with.
const { width: windowWidth } = Dimensions.get('window');

export const scaleToWidth = (size: number, width: number): number => Math.round((size * width) / DESIGN_WIDTH);

export const scalePartly = (size: number, width: number, factor: number): number =>
  Math.round(size + (scaleToWidth(size, width) - size) * factor);

/** A size drawn for a window 390 wide, in proportion to this phone's window. */
export const s = (size: number): number => scaleToWidth(size, windowWidth);

/** Like `s`, but only part of the way: for texts, which should grow less than boxes. */
export const ms = (size: number, factor = 0.5): number => scalePartly(size, windowWidth, factor);
