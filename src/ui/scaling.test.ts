/*
 * Checks sizes for given window widths against the design's 390, where they stay as drawn.
 */
import { scalePartly, scaleToWidth } from './scaling';

test('sizes follow the width of the window, texts only part of the way', () => {
  expect([360, 390, 428].map((width) => scaleToWidth(48, width))).toEqual([44, 48, 53]);
  // At 360 the full scale gives 17; half of the way there is 17.5, which rounds back to 18.
  expect([360, 390, 428].map((width) => scalePartly(18, width, 0.5))).toEqual([18, 18, 19]);
  expect(scalePartly(48, 360, 0)).toBe(48);
  expect(scalePartly(48, 360, 1)).toBe(44);
  // Halves go up, also below zero.
  expect(scaleToWidth(-2.5, 390)).toBe(-2);
});
