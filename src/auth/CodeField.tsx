import { StyleSheet, type TextInputProps } from 'react-native';
import { FONT } from '../ui/fonts';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { INPUT_CURSOR, INPUT_SELECTION, radius } from '../ui/tokens';

interface CodeFieldProps extends Pick<TextInputProps, 'placeholder' | 'autoFocus'> {
  value: string;
  onChange: (text: string) => void;
  onSubmit: () => void;
}

/** For the six digits of a mail, which the keyboard may offer by itself. */
export function CodeField({ value, placeholder = '000000', autoFocus, onChange, onSubmit }: CodeFieldProps) {
  const { colors } = useAppTheme();
  const isWide = value !== '' || /^\d/.test(placeholder);
  return (
    <TextInput
      aria-label="6-digit code"
      autoFocus={autoFocus}
      value={value}
      onChangeText={onChange}
      onSubmitEditing={onSubmit}
      placeholder={placeholder}
      placeholderTextColor={colors.textMuted}
      keyboardType="number-pad"
      inputMode="numeric"
      autoComplete="one-time-code"
      cursorColor={INPUT_CURSOR}
      selectionColor={INPUT_SELECTION}
      style={[styles.field, { color: colors.text, backgroundColor: colors.inputBg }, isWide && styles.digits]}
    />
  );
}

const styles = StyleSheet.create({
  field: {
    fontFamily: FONT.medium,
    fontSize: 16,
    height: 68,
    paddingVertical: 0,
    borderRadius: radius.control,
    textAlign: 'center',
  },
  // The last digit brings its gap as well: the padding keeps the row in the middle.
  digits: { fontSize: 30, letterSpacing: 12, paddingLeft: 12 },
});
