/*
 * Shows a row of options of which one is chosen, as tabs for a screen reader. The choice belongs
 * to the caller: a press on another option reports its value through onChange, and the raised
 * segment moves only when the new value comes back as a prop. A press on the chosen option goes to
 * onPressAgain instead.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { CountBadge } from './CountBadge';
import { FONT } from './fonts';
import { haptic } from './haptic';
import { Icon, type IconName } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

export interface SegmentedOption<Value extends string = string> {
  /**
   * Identifies the option and is its key, so it must be unique among the options.
   */
  value: Value;
  label: string;
  icon?: IconName;
  /** How much waits there; nothing for none. */
  count?: number;
}

interface SegmentedProps<Value extends string> {
  options: readonly SegmentedOption<Value>[];
  value: Value;
  onChange: (value: Value) => void;
  /** The member presses what they have chosen already. */
  onPressAgain?: () => void;
  style?: StyleProp<ViewStyle>;
}

export function Segmented<Value extends string>({
  options,
  value,
  onChange,
  onPressAgain,
  style,
}: SegmentedProps<Value>) {
  // The suffixes below are a hex alpha, 59 for about 35% and 66 for 40%, so textMuted has to be a
  // six-digit hex colour.
  const { isDark, colors } = useAppTheme();
  // In the dark, what lies higher is lighter.
  const raised = isDark
    ? { backgroundColor: `${colors.textMuted}59`, borderColor: `${colors.textMuted}66` }
    : { backgroundColor: colors.surface, borderColor: colors.border };
  return (
    <View accessibilityRole="tablist" style={[styles.track, { backgroundColor: colors.surfaceMuted }, style]}>
      {options.map((option) => {
        const selected = option.value === value;
        const color = selected ? colors.text : colors.textMuted;
        // The label includes the count when there is one, such as "Chats, 3". A count of 0 is
        // treated like a missing one, in the label and in the badge.
        return (
          <PressableScale
            key={option.value}
            accessibilityRole="tab"
            aria-label={option.count ? `${option.label}, ${option.count}` : option.label}
            aria-selected={selected}
            hitSlop={{ top: space.xs, bottom: space.xs }}
            onPress={() => {
              // Returns before the haptic and onChange, so onChange hears only of a value that
              // differs from the current one.
              if (selected) return onPressAgain?.();
              haptic.select();
              onChange(option.value);
            }}
            style={[styles.segment, selected && raised]}
          >
            {option.icon && <Icon name={option.icon} size={16} color={color} />}
            <Text numberOfLines={2} style={[styles.label, selected && styles.selectedLabel, { color }]}>
              {option.label}
            </Text>
            {option.count ? <CountBadge count={option.count} /> : null}
          </PressableScale>
        );
      })}
    </View>
  );
}

/**
 * Each segment has a transparent border from the start, so raising one changes its colour but not
 * its size.
 */
const styles = StyleSheet.create({
  track: { flexDirection: 'row', gap: space.xs, padding: space.xs, borderRadius: radius.row },
  segment: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    minHeight: 40,
    paddingHorizontal: space.sm,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: radius.chip,
  },
  label: { ...type.label, flexShrink: 1, textAlign: 'center' },
  selectedLabel: { fontFamily: FONT.bold },
});
