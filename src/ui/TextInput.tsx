import type { ComponentProps, Ref } from 'react';
import { TextInput as NativeTextInput } from 'react-native';
import { fontScaling } from './fonts';
import { INPUT_CURSOR } from './tokens';

const unstyled = { fontFamily: 'Roboto' };

type TextInputProps = ComponentProps<typeof NativeTextInput> & { ref?: Ref<NativeTextInput> };

export function TextInput({ style = unstyled, ...rest }: TextInputProps) {
  return (
    <NativeTextInput
      {...fontScaling()}
      // Of a field that is filled in, a phone reads the text in the label's place.
      accessibilityHint={rest.value ? rest['aria-label'] : undefined}
      // Left out, the handles get the colour of the selected text's ground, too pale to find.
      selectionHandleColor={INPUT_CURSOR}
      style={style}
      {...rest}
    />
  );
}
