import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { ChoiceChip } from './ChoiceChip';
import { haptic } from './haptic';
import { space } from './tokens';
import { useSteady } from './useSteady';

interface ChipSelectProps {
  options: readonly string[];
  value: readonly string[];
  maximum: number;
  onChange: (value: string[]) => void;
}

/** Several out of many short words; further ones are refused once the maximum is chosen. */
export function ChipSelect({ options, value, maximum, onChange }: ChipSelectProps) {
  const isFull = value.length >= maximum;
  const press = useSteady((option: string) => {
    haptic.select();
    onChange(value.includes(option) ? value.filter((other) => other !== option) : [...value, option]);
  });
  return (
    <View role="group" style={styles.chips}>
      {options.map((option) => {
        const isChosen = value.includes(option);
        return (
          <Chip key={option} option={option} isChosen={isChosen} isRefused={isFull && !isChosen} onPress={press} />
        );
      })}
    </View>
  );
}

interface ChipProps {
  option: string;
  isChosen: boolean;
  isRefused: boolean;
  onPress: (option: string) => void;
}

/** A choice draws only the chips that it changes. */
const Chip = memo(function Chip({ option, isChosen, isRefused, onPress }: ChipProps) {
  return (
    <ChoiceChip
      role="checkbox"
      aria-checked={isChosen}
      label={option}
      isChosen={isChosen}
      disabled={isRefused}
      onPress={() => onPress(option)}
    />
  );
});

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
});
