import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';

/** Below it, or above an open keyboard, the words stand closer. */
const SHORT_WINDOW = 640;

export function useShortScreen(): boolean {
  const isTyping = useKeyboardVisible();
  return useWindowDimensions().height < SHORT_WINDOW || isTyping;
}

/** What a step asks, and why. */
export function StepTitle({ title, subtitle }: { title: string; subtitle?: string }) {
  const { colors } = useAppTheme();
  const isShort = useShortScreen();
  return (
    <View style={[styles.head, isShort && styles.shortHead]}>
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
  shortTitle: { ...type.display, fontSize: 26, lineHeight: 30 },
  shortSubtitle: { ...type.label, lineHeight: 18 },
});
