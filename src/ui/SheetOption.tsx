/*
 * Draws a pressable line with an icon and a label for an action in a sheet. The press goes through
 * PressableScale, which also hands the label to its tap guard.
 */
import { StyleSheet } from 'react-native';
import { Icon, type IconName } from './Icon';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

interface SheetOptionProps {
  icon: IconName;
  label: string;
  /**
   * Colours the icon and the label alike; what the press does is up to onPress.
   */
  tone?: 'default' | 'danger';
  /**
   * Stops the press and dims the whole option, which keeps its place in the sheet.
   */
  disabled?: boolean;
  onPress: () => void;
}

/** One of the things that a sheet offers to do. */
export function SheetOption({ icon, label, tone = 'default', disabled = false, onPress }: SheetOptionProps) {
  const { colors } = useAppTheme();
  const color = tone === 'danger' ? colors.danger : colors.text;
  return (
    <PressableScale
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      pressScale={0.985}
      onPress={onPress}
      style={[styles.option, disabled && styles.disabled]}
    >
      <Icon name={icon} size={22} color={color} />
      <Text style={[styles.label, { color }]}>{label}</Text>
    </PressableScale>
  );
}

/**
 * The label may shrink, so a long one wraps beside the icon instead of running out of the row.
 */
const styles = StyleSheet.create({
  option: { flexDirection: 'row', alignItems: 'center', gap: space.lg, minHeight: 52 },
  disabled: { opacity: 0.45 },
  label: { ...type.button, flexShrink: 1 },
});
