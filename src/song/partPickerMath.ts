/** The waveform's sizes, in pixels. */
export const WAVE_HEIGHT = 96;
export const BAR_PITCH = 4.5;
export const BAR_WIDTH = 2.5;
const BAR_GAP = 2;
const TALLEST_BAR = 76;
const SHORTEST_BAR = 4;
const FEWEST_BARS = 16;
const LEVEL_OF_SILENCE = 30;
const NARROWEST_WINDOW = 28;

/** How far a screen reader's step moves the window. */
const STEP_MS = 5000;

interface SongPart {
  /** The length of the whole song; 0 when unknown. */
  durationMs: number;
  clipMs: number;
}

export interface PickerLayout extends SongPart {
  bars: number;
  /** The width from the first bar's left edge to the last one's right edge. */
  canvasWidth: number;
  /** The whole song plays: there is nothing to choose. */
  isWhole: boolean;
  windowWidth: number;
  furthest: number;
  msPerPixel: number;
  latestStartMs: number;
}

export function layOutPicker(measuredWidth: number, { durationMs, clipMs }: SongPart): PickerLayout {
  const width = Math.floor(measuredWidth);
  const bars = width > 0 ? Math.max(FEWEST_BARS, Math.floor((width + BAR_GAP) / BAR_PITCH)) : 0;
  const canvasWidth = bars > 0 ? bars * BAR_PITCH - BAR_GAP : 0;
  const isWhole = durationMs <= clipMs;
  const share = isWhole ? 1 : clipMs / durationMs;
  const windowWidth = isWhole || canvasWidth === 0 ? canvasWidth : Math.max(NARROWEST_WINDOW, canvasWidth * share);
  const furthest = Math.max(0, canvasWidth - windowWidth);
  return {
    durationMs,
    clipMs,
    bars,
    canvasWidth,
    isWhole,
    windowWidth,
    furthest,
    msPerPixel: furthest > 0 ? (durationMs - clipMs) / furthest : 0,
    latestStartMs: Math.max(0, durationMs - clipMs),
  };
}

/** The loudness of each bar, from 0 to 100: each stands for its slice of the song. */
export function barLevels(waveform: readonly number[], bars: number): number[] {
  const { length } = waveform;
  return Array.from({ length: Math.max(0, bars) }, (_, bar) => {
    if (length === 0) return LEVEL_OF_SILENCE;
    const from = Math.floor((bar * length) / bars);
    const slice = waveform.slice(from, Math.max(from + 1, Math.floor(((bar + 1) * length) / bars)));
    return slice.reduce((sum, level) => sum + level, 0) / slice.length;
  });
}

export const barHeight = (level: number): number => Math.max(SHORTEST_BAR, (Math.min(100, level) / 100) * TALLEST_BAR);

export const windowPosition = (startMs: number, { isWhole, furthest, msPerPixel }: PickerLayout): number =>
  isWhole || msPerPixel <= 0 ? 0 : Math.min(furthest, startMs / msPerPixel);

/** Starts lie on whole seconds, but for the last possible one. */
export function startAt(position: number, { isWhole, msPerPixel, latestStartMs }: PickerLayout): number {
  const seconds = isWhole ? 0 : Math.round((position * msPerPixel) / 1000);
  return Math.min(latestStartMs, Math.max(0, seconds * 1000));
}

export const steppedStart = (startMs: number, steps: 1 | -1, { latestStartMs }: PickerLayout): number =>
  Math.min(latestStartMs, Math.max(0, startMs + steps * STEP_MS));

export const partEnd = (startMs: number, { durationMs, clipMs }: SongPart): number =>
  Math.min(durationMs || clipMs, startMs + clipMs);
