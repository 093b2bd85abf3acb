/*
 * Shows a small muted title above a group of content and marks it as a header for screen readers.
 */
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

interface SectionLabelProps {
  children: string;
  /**
   * Applied last, so it can undo the label's margins, as Section does with marginTop.
   */
  style?: StyleProp<TextStyle>;
}

export function SectionLabel({ children, style }: SectionLabelProps) {
  const { colors } = useAppTheme();
  return (
    <Text accessibilityRole="header" style={[styles.label, { color: colors.textMuted }, style]}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({
  label: { ...type.eyebrow, marginTop: space.xl, marginBottom: space.sm, marginLeft: space.xs },
});
