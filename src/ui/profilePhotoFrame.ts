/** Side gutter of the screens that show a whole profile. */
export const PROFILE_SIDE_GUTTER = 6;

const MIN_FRAME_WIDTH = 260;
const FRAME_ASPECT = 0.8;
const NARROWEST_COVERED = 0.32;
const WIDEST_COVERED = 2.2;

export const profilePhotoFrameWidth = (windowWidth: number): number =>
  Math.max(MIN_FRAME_WIDTH, windowWidth - 2 * PROFILE_SIDE_GUTTER);

export const profilePhotoFrameHeight = (windowWidth: number): number =>
  profilePhotoFrameWidth(windowWidth) / FRAME_ASPECT;

type Unsure<Value> = Value | null | undefined;

const isSize = (value: Unsure<number>): value is number => Number.isFinite(value) && Number(value) > 0;

/** Null when the photo's size is unknown. */
const photoAspect = (width: Unsure<number>, height: Unsure<number>): number | null =>
  isSize(width) && isSize(height) ? width / height : null;

/** A photo far from the frame's shape shows whole: cropped to the frame, hardly anything of it would be left. */
export function showsWhole(width: Unsure<number>, height: Unsure<number>): boolean {
  const aspect = photoAspect(width, height);
  return aspect !== null && (aspect < NARROWEST_COVERED || aspect > WIDEST_COVERED);
}

export interface PhotoFocus {
  photoWidth?: number | null;
  photoHeight?: number | null;
  /** The point of interest, as fractions of width and height. */
  focusX?: number | null;
  focusY?: number | null;
}

/** How a photo that fills the frame lies in it: the point of interest as near to the middle as the photo's edges allow. */
export function cropPosition({ photoWidth, photoHeight, focusX, focusY }: PhotoFocus) {
  const aspect = photoAspect(photoWidth, photoHeight) ?? FRAME_ASPECT;
  return { left: cropOffset(focusX, FRAME_ASPECT / aspect), top: cropOffset(focusY, aspect / FRAME_ASPECT) };
}

/** The part of the hidden length that lies before the frame, when the frame shows `share` of the photo. */
function cropOffset(focus: Unsure<number>, share: number): `${number}%` {
  if (share >= 1) return '50%';
  const before = ((focus ?? 0.5) - share / 2) / (1 - share);
  return `${Math.round(100 * Math.min(1, Math.max(0, before)))}%`;
}

/** Null when the distance is unknown, which profiles also write as -1. */
export function distanceLabel(kilometres: Unsure<number>): string | null {
  if (typeof kilometres !== 'number' || !Number.isFinite(kilometres) || kilometres < 0) return null;
  return kilometres < 1 ? 'Less than 1 km away' : `About ${Math.round(kilometres)} km away`;
}
