/*
 * Draws a bordered row with a label and a switch mark, pressable over its whole surface. It stores
 * nothing, so the mark moves only after the caller has passed the new isOn.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { PressableScale } from './PressableScale';
import { SwitchMark } from './SwitchMark';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

interface SwitchRowProps {
  label: string;
  isOn: boolean;
  disabled?: boolean;
  /**
   * Gets the state that is asked for, the opposite of isOn: a press on a row that is off calls it
   * with true.
   */
  onChange: (isOn: boolean) => void;
  style?: StyleProp<ViewStyle>;
}

export function SwitchRow({ label, isOn, disabled = false, onChange, style }: SwitchRowProps) {
  const { colors } = useAppTheme();
  return (
    <PressableScale
      accessibilityRole="switch"
      aria-label={label}
      aria-checked={isOn}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onChange(!isOn)}
      pressScale={0.985}
      style={[styles.row, { backgroundColor: colors.surface, borderColor: colors.border }, style]}
    >
      <Text style={[styles.label, { color: colors.text }]}>{label}</Text>
      <SwitchMark isOn={isOn} />
    </PressableScale>
  );
}

/**
 * The label takes all the room that is left, which keeps the mark at the row's end and lets a long
 * label wrap.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingLeft: space.lg,
    paddingRight: space.md,
    paddingVertical: space.md,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  label: { ...type.bodyStrong, flex: 1 },
});
