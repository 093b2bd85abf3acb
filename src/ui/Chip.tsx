/*
 * Draws a pill with a word in it that hands its own `value` back when pressed. It keeps no state:
 * whether it is chosen comes from the parent, which has to pass a new `isChosen` after a press.
 */
import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { haptic } from './haptic';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { control, radius, space, type } from './tokens';

interface ChipProps<Value> {
  label: string;
  /**
   * Passed to `onPress`, so that one function can serve a whole row of chips. A closure for each
   * chip would be a new prop at each render and defeat the `memo` below.
   */
  value: Value;
  /** One of several, one at a time, or simply pressed. */
  role: 'checkbox' | 'radio' | 'button';
  /**
   * With the role `button` this changes only the colours: no checked state is announced.
   */
  isChosen?: boolean;
  disabled?: boolean;
  onPress: (value: Value) => void;
}

function PlainChip<Value>({ label, value, role, isChosen = false, disabled = false, onPress }: ChipProps<Value>) {
  const { colors } = useAppTheme();
  const look = isChosen
    ? { backgroundColor: colors.accent, borderColor: colors.accent }
    : { backgroundColor: colors.surface, borderColor: colors.border };
  return (
    <PressableScale
      role={role}
      aria-checked={role === 'button' ? undefined : isChosen}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => {
        haptic.select();
        onPress(value);
      }}
      style={[styles.chip, look, disabled && styles.disabled]}
    >
      <Text style={[type.label, { color: isChosen ? colors.onAccent : colors.text }]}>{label}</Text>
    </PressableScale>
  );
}

/** A short word to press. Given a steady `onPress`, a choice draws only the chips that it changes. */
export const Chip = memo(PlainChip) as typeof PlainChip;

const styles = StyleSheet.create({
  chip: {
    minHeight: control.heightCompact,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  disabled: { opacity: 0.45 },
});
