import { StyleSheet, View } from 'react-native';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';

/** Stands beside the name of somebody whom Daily introduced. */
export function DailyMark({ label }: { label: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.mark, { backgroundColor: colors.accentSoft }]}>
      <Icon name="calendar-outline" size={11} color={colors.accent} />
      <Text allowFontScaling={false} style={[styles.label, { color: colors.info }]}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  mark: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.sm,
    paddingVertical: 1,
    borderRadius: radius.pill,
  },
  label: { ...type.label, fontSize: 11, lineHeight: 16 },
});
