/** A profile photo's width divided by its height. */
export const PROFILE_PHOTO_ASPECT = 0.8;
/** The width, in pixels, beyond which a profile photo is made smaller. */
export const PROFILE_PHOTO_MAX_WIDTH = 1080;
/** Encoders cut a width that is no multiple of this. */
const WIDTH_STEP = 4;

export interface Size {
  width: number;
  height: number;
}

export interface Offset {
  x: number;
  y: number;
}

interface CoverLayout extends Size {
  scale: number;
  left: number;
  top: number;
  /** How far the photo is dragged from its centred place, held to what still covers the frame. */
  offset: Offset;
  maxX: number;
  maxY: number;
}

interface CropRect extends Size {
  originX: number;
  originY: number;
}

/** Keeps a value within bounds. It runs on the animation thread too, for each movement of the finger. */
export function clamp(value: number, least: number, most: number): number {
  'worklet';
  return Math.min(Math.max(value, least), most);
}

/** The box on the screen in which a photo is cropped. */
export function cropFrame(window: Size): Size {
  const widthLimit = Math.max(260, Math.min(window.width - 32, 430));
  const heightLimit = Math.max(320, window.height - 250);
  const width = Math.round(Math.min(widthLimit, heightLimit * PROFILE_PHOTO_ASPECT));
  return { width, height: Math.round(width / PROFILE_PHOTO_ASPECT) };
}

/** The place and size of a photo that covers the frame. */
export function coverLayout(source: Size, frame: Size, offset: Offset): CoverLayout {
  const scale = Math.max(frame.width / source.width, frame.height / source.height);
  const width = source.width * scale;
  const height = source.height * scale;
  const maxX = Math.max(0, (width - frame.width) / 2);
  const maxY = Math.max(0, (height - frame.height) / 2);
  const x = clamp(offset.x, -maxX, maxX);
  const y = clamp(offset.y, -maxY, maxY);
  const left = (frame.width - width) / 2 + x;
  const top = (frame.height - height) / 2 + y;
  return { scale, width, height, left, top, offset: { x, y }, maxX, maxY };
}

/** The part of the photo that the frame shows, in the photo's own whole pixels. */
export function computeCropRect(source: Size, frame: Size, offset: Offset): CropRect {
  const { scale, left, top } = coverLayout(source, frame, offset);
  const centreX = clamp((frame.width / 2 - left) / scale, 0, source.width);
  const centreY = clamp((frame.height / 2 - top) / scale, 0, source.height);

  const { width, height } = cropSize(source, { width: frame.width / scale, height: frame.height / scale });
  return {
    originX: Math.round(clamp(centreX - width / 2, 0, Math.max(0, source.width - width))),
    originY: Math.round(clamp(centreY - height / 2, 0, Math.max(0, source.height - height))),
    width,
    height,
  };
}

function cropSize(source: Size, visible: Size): Size {
  const targetWidth = Math.min(
    visible.width,
    visible.height * PROFILE_PHOTO_ASPECT,
    source.width,
    source.height * PROFILE_PHOTO_ASPECT,
  );
  const targetHeight = targetWidth / PROFILE_PHOTO_ASPECT;
  const heightFor = (width: number) => Math.max(1, Math.round(width / PROFILE_PHOTO_ASPECT));

  let width = wholeSteps(Math.max(1, Math.floor(targetWidth)));
  while (heightFor(width) > targetHeight && width > WIDTH_STEP) width -= WIDTH_STEP;
  return {
    width: Math.max(1, Math.min(width, Math.floor(source.width))),
    height: Math.max(1, Math.min(heightFor(width), Math.floor(source.height))),
  };
}

const wholeSteps = (width: number): number => (width < WIDTH_STEP ? width : width - (width % WIDTH_STEP));

/** The width to which a cut photo is reduced; its own where it needs none. */
export const outputWidth = (cutWidth: number): number => wholeSteps(Math.min(PROFILE_PHOTO_MAX_WIDTH, cutWidth));
