/*
 * Draws a line with an icon chip, a title, an optional subtitle and something at its end. The
 * props decide which of three kinds it is: plain without onPress, a switch when isOn is given, and
 * otherwise a button with a chevron. One content element serves them all; only the wrapper around
 * it and what a screen reader hears differ. The row keeps no state, so a switch turns only when
 * the caller passes a new isOn.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Icon, type IconName } from './Icon';
import { PressableScale } from './PressableScale';
import { SwitchMark } from './SwitchMark';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

export interface RowProps {
  icon: IconName;
  title: string;
  subtitle?: string;
  /**
   * Without it the row is a plain View, and disabled, accessibilityHint and the spoken selection
   * have no effect.
   */
  onPress?: () => void;
  /** Makes the row a switch, which a press turns over. */
  isOn?: boolean;
  disabled?: boolean;
  /** Outlined, and called selected by a screen reader. */
  isSelected?: boolean;
  /** Stands in the chevron's place. */
  right?: ReactNode;
  tone?: 'default' | 'danger';
  style?: StyleProp<ViewStyle>;
  accessibilityHint?: string;
  testID?: string;
}

/**
 * Fixed for both themes, unlike the other colours of the row.
 */
const DANGER_CHIP = 'rgba(208,48,48,0.10)';

export function Row({
  icon,
  title,
  subtitle,
  onPress,
  isOn,
  disabled = false,
  isSelected,
  right,
  tone = 'default',
  style,
  accessibilityHint,
  testID,
}: RowProps) {
  const { colors } = useAppTheme();
  const danger = tone === 'danger';
  // Compared with undefined, because false is a switch that is off and not a missing one.
  const isSwitch = isOn !== undefined;
  // The caller's style comes last, which lets RowGroup take away the border and the corners.
  const box = [
    styles.row,
    { backgroundColor: colors.surface, borderColor: isSelected ? colors.accent : colors.border },
    style,
  ];
  // Null or undefined in right falls through to the switch mark or the chevron; false does not,
  // and leaves the end of the row empty.
  const content = (
    <>
      <View style={[styles.chip, { backgroundColor: danger ? DANGER_CHIP : colors.accentSoft }]}>
        <Icon name={icon} size={18} color={danger ? colors.danger : colors.accent} />
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={2} style={[type.bodyStrong, { color: danger ? colors.danger : colors.text }]}>
          {title}
        </Text>
        {subtitle && (
          // Only what a press opens can be read there in full.
          <Text
            numberOfLines={onPress && !isSwitch ? 2 : undefined}
            style={[type.caption, { color: colors.textMuted }]}
          >
            {subtitle}
          </Text>
        )}
      </View>
      {right ??
        (isSwitch ? (
          <SwitchMark isOn={isOn} />
        ) : (
          onPress && <Icon name="chevron-forward" size={16} color={colors.textMuted} />
        ))}
    </>
  );

  if (!onPress) {
    return (
      <View style={box} testID={testID}>
        {content}
      </View>
    );
  }
  // A button reads both texts as its label, so "Language" with "English" becomes "Language.
  // English". A switch is called by its title alone and has the subtitle as its hint, so an
  // accessibilityHint passed to a switch is not used.
  return (
    <PressableScale
      accessibilityRole={isSwitch ? 'switch' : 'button'}
      accessibilityHint={isSwitch ? subtitle : accessibilityHint}
      aria-label={subtitle && !isSwitch ? `${title}. ${subtitle}` : title}
      aria-checked={isOn}
      aria-selected={isSelected}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      pressScale={0.985}
      style={box}
      testID={testID}
    >
      {content}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: 62,
    padding: space.md,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  chip: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1 },
});
