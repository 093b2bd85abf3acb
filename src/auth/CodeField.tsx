import { useState } from 'react';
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
  const [focused, setFocused] = useState(false);
  const isWide = value !== '' || /^\d+$/.test(placeholder);
  return (
    <TextInput
      aria-label="6-digit code"
      autoFocus={autoFocus}
      value={value}
      onChangeText={onChange}
      onSubmitEditing={onSubmit}
      placeholder={placeholder}
      // Zeros as dark as a code would look like one.
      placeholderTextColor={isWide ? `${colors.textMuted}59` : colors.textMuted}
      keyboardType="number-pad"
      inputMode="numeric"
      autoComplete="one-time-code"
      cursorColor={INPUT_CURSOR}
      selectionColor={INPUT_SELECTION}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[
        styles.field,
        { color: colors.text, backgroundColor: colors.inputBg, borderColor: focused ? colors.accent : colors.inputBg },
        isWide && styles.digits,
      ]}
    />
  );
}

const styles = StyleSheet.create({
  field: {
    fontFamily: FONT.medium,
    fontSize: 16,
    height: 68,
    paddingVertical: 0,
    borderWidth: 1.5,
    borderRadius: radius.control,
    outlineStyle: 'solid',
    outlineWidth: 0,
    textAlign: 'center',
  },
  // The last digit brings its gap as well: the padding keeps the row in the middle.
  digits: { fontSize: 30, letterSpacing: 12, paddingLeft: 12 },
});
