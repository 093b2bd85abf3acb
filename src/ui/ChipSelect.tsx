import { StyleSheet, View } from 'react-native';
import { haptic } from './haptic';
import { PressableScale } from './PressableScale';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { control, radius, space, type } from './tokens';

interface ChipSelectProps {
  options: readonly string[];
  value: readonly string[];
  maximum: number;
  onChange: (value: string[]) => void;
}

/** Several out of many short words; further ones are refused once the maximum is chosen. */
export function ChipSelect({ options, value, maximum, onChange }: ChipSelectProps) {
  const { colors } = useAppTheme();
  const isFull = value.length >= maximum;
  return (
    <View role="group" style={styles.chips}>
      {options.map((option) => {
        const isChosen = value.includes(option);
        const isRefused = isFull && !isChosen;
        const look = isChosen
          ? { backgroundColor: colors.accent, borderColor: colors.accent }
          : { backgroundColor: colors.surface, borderColor: colors.border };
        return (
          <PressableScale
            key={option}
            role="checkbox"
            aria-checked={isChosen}
            aria-disabled={isRefused}
            disabled={isRefused}
            onPress={() => {
              haptic.select();
              onChange(isChosen ? value.filter((other) => other !== option) : [...value, option]);
            }}
            style={[styles.chip, look, isRefused && styles.refused]}
          >
            <Text style={[type.label, { color: isChosen ? colors.onAccent : colors.text }]}>{option}</Text>
          </PressableScale>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  chip: {
    minHeight: control.heightCompact,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  refused: { opacity: 0.45 },
});
