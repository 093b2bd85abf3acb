import { type ComponentProps, useState } from 'react';
import { StyleSheet } from 'react-native';
import { GROWING_FIELD } from '../device/growingField';
import { TextInput } from './TextInput';
import { useAppTheme } from './ThemeProvider';
import { INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from './tokens';

type TextAreaProps = Pick<
  ComponentProps<typeof TextInput>,
  'value' | 'onChangeText' | 'placeholder' | 'autoFocus' | 'maxLength'
> & { label: string };

/** A field for a few sentences. */
export function TextArea({ label, ...input }: TextAreaProps) {
  const { colors } = useAppTheme();
  const [focused, setFocused] = useState(false);
  return (
    <TextInput
      {...input}
      aria-label={label}
      multiline
      placeholderTextColor={colors.textMuted}
      cursorColor={INPUT_CURSOR}
      selectionColor={INPUT_SELECTION}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[
        styles.area,
        GROWING_FIELD,
        { color: colors.text, backgroundColor: colors.inputBg, borderColor: focused ? colors.accent : colors.border },
      ]}
    />
  );
}

const styles = StyleSheet.create({
  area: {
    ...type.body,
    fontSize: 16,
    minHeight: 88,
    maxHeight: 200,
    padding: space.lg,
    borderWidth: 1.5,
    borderRadius: radius.control,
    textAlignVertical: 'top',
    // The browser's own ring: the field has one.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
});
