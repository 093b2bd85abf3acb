/*
 * Checks that texts follow the phone's letter size up to a scale of 1 and no longer above it.
 */
import { PixelRatio } from 'react-native';
import { fontScaling } from './fonts';

test.each([
  { setting: 'small', scale: 0.85, follows: true },
  { setting: 'usual', scale: 1, follows: true },
  { setting: 'large', scale: 1.3, follows: false },
])('with $setting letters, a text follows the phone: $follows', ({ scale, follows }) => {
  // fontScaling asks for the scale at each call, so this must come first.
  jest.spyOn(PixelRatio, 'getFontScale').mockReturnValue(scale);
  expect(fontScaling().allowFontScaling).toBe(follows);
});
