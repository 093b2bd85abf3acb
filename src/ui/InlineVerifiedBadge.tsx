import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { FONT } from './fonts';
import { Icon } from './Icon';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space } from './tokens';

interface InlineVerifiedBadgeProps {
  /** A circle for the narrow place beside a name; never with the label. */
  compact?: boolean;
  showLabel?: boolean;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
}

export function InlineVerifiedBadge({
  compact = false,
  showLabel = false,
  style,
  textStyle,
}: InlineVerifiedBadgeProps) {
  const { colors, isDark } = useAppTheme();
  const tint = isDark
    ? { backgroundColor: 'rgba(212,175,55,0.16)', borderColor: 'rgba(212,175,55,0.26)' }
    : { backgroundColor: 'rgba(198,154,48,0.14)', borderColor: 'rgba(198,154,48,0.22)' };
  return (
    <View
      accessible
      role="img"
      aria-label="Verified profile"
      style={[styles.pill, compact && styles.compact, tint, style]}
    >
      <Icon name="checkmark-circle" size={compact ? 16 : 18} color={colors.gold} />
      {showLabel && !compact && <Text style={[styles.label, { color: colors.gold }, textStyle]}>Verified</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.xs,
    height: 24,
    paddingHorizontal: space.sm,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  compact: { width: 24, paddingHorizontal: 0, justifyContent: 'center' },
  label: { fontFamily: FONT.bold, fontSize: 12, lineHeight: 16 },
});
