import type { ComponentProps } from 'react';
import { TextInput as NativeTextInput } from 'react-native';
import { MAX_FONT_SCALE } from './fonts';

const unstyled = { fontFamily: 'Roboto' };

export function TextInput({ style = unstyled, ...rest }: ComponentProps<typeof NativeTextInput>) {
  return <NativeTextInput maxFontSizeMultiplier={MAX_FONT_SCALE} style={style} {...rest} />;
}
