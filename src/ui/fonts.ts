import { PixelRatio } from 'react-native';

export const FONT = {
  regular: 'DMSans_400Regular',
  medium: 'DMSans_500Medium',
  bold: 'DMSans_700Bold',
  serif: 'InstrumentSerif_400Regular',
  /** The font of the button that leads to Google, whose rules ask for it. The file holds plain English letters. */
  google: 'Roboto_500Medium',
} as const;

/** The phone's font size setting doesn't enlarge the app's texts: its layouts are drawn for these sizes. */
export const MAX_FONT_SCALE = 1;

/**
 * For every text. Beyond the largest factor a phone keeps only the letters small: it goes on stretching the lines, out
 * of their rows, unless it is told to leave the text alone.
 */
export const fontScaling = () => ({
  allowFontScaling: PixelRatio.getFontScale() <= MAX_FONT_SCALE,
  maxFontSizeMultiplier: MAX_FONT_SCALE,
});

export const BRAND_FONT_ASSETS = {
  [FONT.regular]: require('../../assets/fonts/DMSans_400Regular.ttf') as number,
  [FONT.medium]: require('../../assets/fonts/DMSans_500Medium.ttf') as number,
  [FONT.bold]: require('../../assets/fonts/DMSans_700Bold.ttf') as number,
  [FONT.serif]: require('../../assets/fonts/InstrumentSerif_400Regular.ttf') as number,
  [FONT.google]: require('../../assets/fonts/Roboto_500Medium.ttf') as number,
};
