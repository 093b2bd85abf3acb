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

const isSize = (value: number | null | undefined): value is number => Number.isFinite(value) && Number(value) > 0;

/** A photo far from the frame's shape shows whole: cropped to the frame, hardly anything of it would be left. */
export function showsWhole(width: number | null | undefined, height: number | null | undefined): boolean {
  if (!isSize(width) || !isSize(height)) return false;
  const aspect = width / height;
  return aspect < NARROWEST_COVERED || aspect > WIDEST_COVERED;
}

/** Null when the distance is unknown, which profiles also write as -1. */
export function distanceLabel(kilometres: number | null | undefined): string | null {
  if (typeof kilometres !== 'number' || !Number.isFinite(kilometres) || kilometres < 0) return null;
  return kilometres < 1 ? 'Less than 1 km away' : `About ${Math.round(kilometres)} km away`;
}
