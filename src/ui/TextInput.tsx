import type { ComponentProps, Ref } from 'react';
import { TextInput as NativeTextInput } from 'react-native';
import { MAX_FONT_SCALE } from './fonts';

const unstyled = { fontFamily: 'Roboto' };

type TextInputProps = ComponentProps<typeof NativeTextInput> & { ref?: Ref<NativeTextInput> };

export function TextInput({ style = unstyled, ...rest }: TextInputProps) {
  return <NativeTextInput maxFontSizeMultiplier={MAX_FONT_SCALE} style={style} {...rest} />;
}
