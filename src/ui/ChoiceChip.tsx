import { ActivityIndicator, StyleSheet } from 'react-native';
import { PressableScale, type PressableScaleProps } from './PressableScale';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { control, radius, space, type } from './tokens';

interface ChoiceChipProps extends Omit<PressableScaleProps, 'style' | 'children' | 'disabled'> {
  disabled?: boolean;
  label: string;
  isChosen: boolean;
  /** Outlined, as the one to look at first. */
  isSuggested?: boolean;
  /** What the press began is still under way. */
  isBusy?: boolean;
}

/** One of several short answers. Its role, and how it tells that it is chosen, depend on the others beside it. */
export function ChoiceChip({
  label,
  isChosen,
  isSuggested = false,
  isBusy = false,
  disabled = false,
  ...press
}: ChoiceChipProps) {
  const { colors } = useAppTheme();
  const color = isChosen ? colors.onAccent : isSuggested ? colors.accent : colors.text;
  return (
    <PressableScale
      {...press}
      disabled={disabled}
      aria-disabled={disabled}
      style={[
        styles.chip,
        isChosen
          ? { backgroundColor: colors.accent, borderColor: colors.accent }
          : { backgroundColor: colors.surface, borderColor: isSuggested ? colors.accent : colors.border },
        isSuggested && styles.suggested,
        disabled && !isBusy && styles.disabled,
      ]}
    >
      <Text style={[type.label, styles.label, { color }, isBusy && styles.hidden]}>{label}</Text>
      {isBusy && <ActivityIndicator size="small" color={color} style={StyleSheet.absoluteFill} />}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  chip: {
    maxWidth: '100%',
    minHeight: control.heightCompact,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  suggested: { borderWidth: 2, paddingHorizontal: space.lg - 1 },
  disabled: { opacity: 0.45 },
  label: { textAlign: 'center' },
  /** Keeps its room: the chips beside it stay where they are. */
  hidden: { opacity: 0 },
});
