import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

/** A field whose label stands above it. Screen readers hear the field's own. */
export function Labelled({ label, children }: { label: string; children: ReactNode }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.part}>
      <Text aria-hidden style={[styles.label, { color: colors.textMuted }]}>
        {label}
      </Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  part: { gap: space.sm },
  label: { ...type.labelStrong, marginLeft: space.xs },
});
