import { StyleSheet, type TextInputProps } from 'react-native';
import { FONT } from '../ui/fonts';
import { TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';

interface CodeFieldProps extends Pick<TextInputProps, 'placeholder' | 'autoFocus'> {
  value: string;
  onChange: (text: string) => void;
  onSubmit: () => void;
}

/** Takes the six digits of a mail, which the keyboard may offer by itself. */
export function CodeField({ value, placeholder = '000000', autoFocus, onChange, onSubmit }: CodeFieldProps) {
  const { colors } = useAppTheme();
  const isWide = value !== '' || /^\d+$/.test(placeholder);
  return (
    <TextField
      label="6-digit code"
      autoFocus={autoFocus}
      value={value}
      onChangeText={onChange}
      onSubmit={onSubmit}
      placeholder={placeholder}
      // Zeros as dark as a code would look like one.
      placeholderTextColor={isWide ? `${colors.textMuted}59` : colors.textMuted}
      keyboardType="number-pad"
      inputMode="numeric"
      autoComplete="one-time-code"
      style={[styles.field, isWide && styles.digits]}
    />
  );
}

const styles = StyleSheet.create({
  field: { fontFamily: FONT.medium, height: 68, textAlign: 'center' },
  // The last digit brings its gap as well: the padding keeps the row in the middle.
  digits: { fontSize: 30, letterSpacing: 12, paddingLeft: 28 },
});
