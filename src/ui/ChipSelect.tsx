/*
 * Offers two rows of chips that wrap: one for several choices, one for a single choice. Both are
 * controlled: a press only reports the new value, and the chips change once the parent passes it
 * back down.
 */
import { StyleSheet, View } from 'react-native';
import { Chip } from './Chip';
import { space } from './tokens';
import { useSteady } from './useSteady';

interface ChipSelectProps {
  /**
   * Each word is also the key of its chip, so none may occur twice.
   */
  options: readonly string[];
  value: readonly string[];
  maximum?: number;
  disabled?: boolean;
  onChange: (value: string[]) => void;
}

/** Several out of many short words; further ones are refused once the maximum is chosen. */
export function ChipSelect({
  options,
  value,
  maximum = Number.POSITIVE_INFINITY,
  disabled = false,
  onChange,
}: ChipSelectProps) {
  // With a maximum of 3 and three chosen, the other chips are disabled. The chosen ones stay
  // pressable, or nobody could make room for another.
  const isFull = value.length >= maximum;
  // Builds a new array and leaves `value` untouched. A new choice goes to the end, so the order is
  // that of choosing: pressing b with [a, c] gives [a, c, b].
  const press = useSteady((option: string) =>
    onChange(value.includes(option) ? value.filter((other) => other !== option) : [...value, option]),
  );
  return (
    <View role="group" style={styles.chips}>
      {options.map((option) => {
        const isChosen = value.includes(option);
        return (
          <Chip
            key={option}
            role="checkbox"
            label={option}
            value={option}
            isChosen={isChosen}
            disabled={disabled || (isFull && !isChosen)}
            onPress={press}
          />
        );
      })}
    </View>
  );
}

interface ChipChoiceProps<Value> {
  label: string;
  options: readonly { value: Value; label: string }[];
  value: Value;
  onChange: (value: Value) => void;
}

/** One out of a few short words. */
export function ChipChoice<Value extends string | number>({ label, options, value, onChange }: ChipChoiceProps<Value>) {
  const press = useSteady(onChange);
  return (
    <View role="radiogroup" aria-label={label} style={styles.chips}>
      {options.map((option) => (
        <Chip key={option.value} role="radio" {...option} isChosen={option.value === value} onPress={press} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm } });
