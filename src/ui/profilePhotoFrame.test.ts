/*
 * Checks the frame's size, the choice between whole and cropped photos, the place of the crop and
 * the distance text, with sizes and distances that are missing or senseless among them.
 */
import { cropPosition, distanceLabel, profilePhotoFrameHeight, showsWhole } from './profilePhotoFrame';

test('the frame is 4:5, and no narrower than a small phone allows', () => {
  // 360 less two gutters of 6 is 348, and 348 / 0.8 is 435. 240 would leave 228, so the least
  // width of 260 counts: 325.
  expect([360, 240].map(profilePhotoFrameHeight)).toEqual([435, 325]);
});

// The limits themselves still fill the frame: 2200 / 1000 is exactly 2.2. A height of 0 makes the
// shape unknown, which also means not whole.
test.each([
  { name: 'portrait', size: [1080, 1350], whole: false },
  { name: 'panorama', size: [3000, 1000], whole: true },
  { name: 'strip', size: [300, 1200], whole: true },
  { name: 'just wide enough to fill', size: [2200, 1000], whole: false },
  { name: 'unknown', size: [null, undefined], whole: false },
  { name: 'nonsense', size: [3000, 0], whole: false },
])('a photo of size $name', ({ size: [width, height], whole }) => {
  expect(showsWhole(width, height)).toBe(whole);
});

// At 1600 by 900 the frame shows 0.45 of the width, so a focus of 0.4 gives (0.4 - 0.225) / 0.55,
// or 32%. The height is in full view, so its focus is ignored and it stays at 50%.
test.each([
  { name: 'a wide photo moves sideways', size: [1600, 900], focus: [0.4, 0.1], left: '32%', top: '50%' },
  { name: 'a face at the edge: the photo ends there', size: [1600, 900], focus: [0.1, 0.5], left: '0%', top: '50%' },
  { name: 'a tall photo moves up and down', size: [900, 1600], focus: [0.1, 0.9], left: '50%', top: '100%' },
  { name: 'no focus point', size: [1600, 900], focus: [null, null], left: '50%', top: '50%' },
  { name: 'unknown size', size: [null, null], focus: [0.1, 0.1], left: '50%', top: '50%' },
])('crop: $name', ({ size: [photoWidth, photoHeight], focus: [focusX, focusY], left, top }) => {
  expect(cropPosition({ photoWidth, photoHeight, focusX, focusY })).toEqual({ left, top });
});

test('a distance is rounded, and never made up', () => {
  const labels = [0.4, 1, 12.5, -1, Number.NaN, null].map(distanceLabel);
  expect(labels).toEqual(['Less than 1 km away', 'About 1 km away', 'About 13 km away', null, null, null]);
});
