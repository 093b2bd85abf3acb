import { Dimensions } from 'react-native';

export interface Size {
  width: number;
  height: number;
}

interface FrameLimits {
  widest: number;
  highest: number;
}

const SMALLEST_SIDE = 96;

export const frameLimits = (window: Size): FrameLimits => ({
  widest: Math.min(228, Math.round(0.62 * window.width)),
  highest: Math.min(300, Math.round(0.38 * window.height)),
});

/** The frame in which a picture stands before it has loaded, and after. */
export function imageFrame(size: Partial<Record<keyof Size, number | null>>, limits: FrameLimits): Size {
  const { widest, highest } = limits;
  const ratio = (size.width ?? 0) / (size.height ?? 0);
  if (!Number.isFinite(ratio) || ratio <= 0) {
    return { width: Math.max(160, widest - 8), height: Math.max(180, Math.min(highest, widest + 8)) };
  }
  let width = Math.min(widest, Math.round(highest * ratio));
  let height = Math.round(width / ratio);
  if (height > highest) {
    width = Math.round(highest * ratio);
    height = highest;
  }
  return { width: Math.max(SMALLEST_SIDE, width), height: Math.max(SMALLEST_SIDE, height) };
}

// Read once, as `scaling` does: a turned phone keeps the frames that the list was measured with.
const window = Dimensions.get('window');

export const FRAME_LIMITS = frameLimits(window);
export const BUBBLE_WIDTH = Math.round(0.78 * window.width);
