import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { announce } from '../device/accessibility';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useRoom } from '../ui/useRoom';

/** What a step asks, and why. */
export function StepTitle({ title, subtitle }: { title: string; subtitle?: string }) {
  const { colors } = useAppTheme();
  const room = useRoom();
  const isShort = room !== 'full';
  // The button that led here is still the one that a screen reader stands on.
  useEffect(() => announce(title), [title]);
  return (
    <View style={[styles.head, isShort && styles.shortHead, room === 'typing' && styles.closeHead]}>
      <Text role="heading" style={[isShort ? styles.shortTitle : type.display, { color: colors.text }]}>
        {title}
      </Text>
      {subtitle && (
        <Text style={[isShort ? styles.shortSubtitle : type.body, { color: colors.textMuted }]}>{subtitle}</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { gap: space.sm, paddingTop: space.lg, paddingBottom: space.lg },
  shortHead: { gap: space.xs, paddingTop: space.xs, paddingBottom: space.md },
  closeHead: { paddingBottom: 0 },
  shortTitle: { ...type.display, fontSize: 26, lineHeight: 30 },
  shortSubtitle: { ...type.label, lineHeight: 18 },
});
