import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GROWING_FIELD } from '../device/growingField';
import { TextInput } from './TextInput';
import { useAppTheme } from './ThemeProvider';
import { control, INPUT_CURSOR, INPUT_SELECTION, space, type } from './tokens';

interface MessageFieldProps extends Omit<ComponentProps<typeof TextInput>, 'style' | 'multiline'> {
  label: string;
  /** Lies in the field, at its end. */
  right?: ReactNode;
}

/** Grows with the message that is written in it; a send button stands beside it. */
export function MessageField({ label, right, ...input }: MessageFieldProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.field, { backgroundColor: colors.inputBg, borderColor: colors.border }]}>
      <TextInput
        {...input}
        aria-label={label}
        placeholderTextColor={colors.textMuted}
        multiline
        cursorColor={INPUT_CURSOR}
        selectionColor={INPUT_SELECTION}
        style={[styles.input, Boolean(right) && styles.inputBeside, GROWING_FIELD, { color: colors.text }]}
      />
      {right}
    </View>
  );
}

const styles = StyleSheet.create({
  field: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'flex-end',
    marginRight: space.xs,
    borderWidth: 1,
    borderRadius: 22,
  },
  input: {
    ...type.body,
    flex: 1,
    minHeight: control.icon - 2,
    maxHeight: 120,
    paddingVertical: 10,
    paddingHorizontal: space.lg,
    textAlignVertical: 'center',
    // The field around it shows the focus.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  inputBeside: { paddingRight: space.xs },
});
