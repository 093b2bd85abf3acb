import type { ComponentProps, Ref } from 'react';
import { TextInput as NativeTextInput } from 'react-native';
import { fontScaling } from './fonts';

const unstyled = { fontFamily: 'Roboto' };

type TextInputProps = ComponentProps<typeof NativeTextInput> & { ref?: Ref<NativeTextInput> };

export function TextInput({ style = unstyled, ...rest }: TextInputProps) {
  return (
    <NativeTextInput
      {...fontScaling()}
      // Of a field that is filled in, a phone reads the text in the label's place.
      accessibilityHint={rest.value ? rest['aria-label'] : undefined}
      style={style}
      {...rest}
    />
  );
}
