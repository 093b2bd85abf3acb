import { computeCropRect, coverLayout, cropFrame, outputWidth } from './cropGeometry';

const FRAME = { width: 358, height: 448 };
const CENTRED = { x: 0, y: 0 };

test.each([
  { window: { width: 390, height: 844 }, frame: FRAME },
  { window: { width: 320, height: 480 }, frame: { width: 256, height: 320 } },
  { window: { width: 800, height: 1280 }, frame: { width: 430, height: 538 } },
])('a window of $window.width × $window.height gets a frame of $frame.width × $frame.height', ({ window, frame }) => {
  expect(cropFrame(window)).toEqual(frame);
});

test.each([
  { name: 'upright, centred', width: 3000, height: 4000, offset: CENTRED, rect: [0, 125, 3000, 3750] },
  {
    name: 'dragged down past its edge',
    width: 3000,
    height: 4000,
    offset: { x: 50, y: 900 },
    rect: [0, 2, 3000, 3750],
  },
  {
    name: "the frame's own shape, which its rounding trims",
    width: 1080,
    height: 1350,
    offset: CENTRED,
    rect: [2, 3, 1076, 1345],
  },
  { name: 'tiny', width: 3, height: 3, offset: CENTRED, rect: [1, 0, 2, 3] },
])('the cut of a photo: $name', ({ width, height, offset, rect: [originX, originY, cutWidth, cutHeight] }) => {
  const cut = computeCropRect({ width, height }, FRAME, offset);
  expect(cut).toEqual({ originX, originY, width: cutWidth, height: cutHeight });
});

test('a wide photo moves only sideways, and its cut is nearly as high as the photo', () => {
  const wide = { width: 4000, height: 3000 };
  const dragged = coverLayout(wide, FRAME, { x: -9999, y: 50 });
  expect(dragged.offset.y).toBeCloseTo(0);
  expect(dragged.left + dragged.width).toBeCloseTo(FRAME.width);
  const cut = computeCropRect(wide, FRAME, CENTRED);
  expect(cut.height).toBeGreaterThan(2980);
  expect(outputWidth(cut.width)).toBe(1080);
});

test('every cut lies inside its photo, in the shape of a profile photo', () => {
  for (let sample = 0; sample < 3000; sample += 1) {
    // Spread without chance, so that a failure comes back.
    const source = { width: 8 + ((sample * 7919) % 10_000), height: 10 + ((sample * 104_729) % 10_000) };
    const frame = cropFrame({ width: 280 + (sample % 600), height: 480 + ((sample * 13) % 900) });
    const cut = computeCropRect(source, frame, { x: (sample % 41) * 40 - 800, y: (sample % 37) * 40 - 720 });
    const inside =
      cut.originX >= 0 &&
      cut.originY >= 0 &&
      cut.originX + cut.width <= source.width &&
      cut.originY + cut.height <= source.height;
    const shaped = cut.width < 8 || (cut.width % 4 === 0 && cut.height === cut.width * 1.25);
    if (!inside || !shaped || outputWidth(cut.width) > 1080) throw new Error(JSON.stringify({ source, frame, cut }));
  }
});
