import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

interface LabelledProps {
  label: string;
  /** A line below the field. */
  hint?: string;
  children: ReactNode;
}

/** A field whose label stands above it. Screen readers hear the field's own. */
export function Labelled({ label, hint, children }: LabelledProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.part}>
      <Text aria-hidden style={[styles.label, { color: colors.textMuted }]}>
        {label}
      </Text>
      {children}
      {hint && <Text style={[styles.hint, { color: colors.textMuted }]}>{hint}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  part: { gap: space.sm },
  hint: { ...type.caption, marginLeft: space.xs },
  label: { ...type.labelStrong, marginLeft: space.xs },
});
