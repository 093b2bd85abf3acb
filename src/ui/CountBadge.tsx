/*
 * Draws a number in an accent-coloured pill that grows wider with its digits but stays 20 high,
 * which is why its text ignores the system's font scaling. 99 is written out, 100 becomes 99+, and
 * 0 is drawn too, so the caller decides when to leave the badge out.
 */
import { StyleSheet, View } from 'react-native';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, type } from './tokens';

/** How many wait for the member. */
export function CountBadge({ count }: { count: number }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.badge, { backgroundColor: colors.accent }]}>
      <Text allowFontScaling={false} style={[styles.count, { color: colors.onAccent }]}>
        {count > 99 ? '99+' : count}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: {
    minWidth: 20,
    height: 20,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: radius.pill,
  },
  count: { ...type.labelStrong, fontSize: 12, lineHeight: 16 },
});
