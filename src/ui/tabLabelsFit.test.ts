import { tabLabelsFit } from './tabLabelsFit';

test('six labels on a window 360 wide have 46 each', () => {
  expect(tabLabelsFit([40, 46, 30, 20, 10, 46], 360)).toBe(true);
  expect(tabLabelsFit([40, 46.5, 30, 20, 10, 46], 360)).toBe(false);
  expect(tabLabelsFit([40, undefined, 30, 20, 10, 46], 360)).toBe(null);
});
