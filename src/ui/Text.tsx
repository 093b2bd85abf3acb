import type { ComponentProps } from 'react';
import { Text as NativeText } from 'react-native';
import { MAX_FONT_SCALE } from './fonts';

// The padding keeps some phones from cutting off the last letter.
const unstyled = { fontFamily: 'Roboto', paddingRight: 0.001 };

export function Text({ style = unstyled, ...rest }: ComponentProps<typeof NativeText>) {
  return <NativeText maxFontSizeMultiplier={MAX_FONT_SCALE} style={style} {...rest} />;
}
