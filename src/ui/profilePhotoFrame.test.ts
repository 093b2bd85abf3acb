import { distanceLabel, profilePhotoFrameHeight, showsWhole } from './profilePhotoFrame';

test('the frame is 4:5, and no narrower than a small phone allows', () => {
  expect([360, 240].map(profilePhotoFrameHeight)).toEqual([435, 325]);
});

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

test('a distance is rounded, and never made up', () => {
  const labels = [0.4, 1, 12.5, -1, Number.NaN, null].map(distanceLabel);
  expect(labels).toEqual(['Less than 1 km away', 'About 1 km away', 'About 13 km away', null, null, null]);
});
