import { ScrollView, StyleSheet } from 'react-native';
import { ChoiceChip } from '../../ui/ChoiceChip';
import { haptic } from '../../ui/haptic';
import { GUTTER, space } from '../../ui/tokens';

interface CityFilterProps {
  cities: readonly string[];
  /** Null for all of them. */
  city: string | null;
  onChange: (city: string | null) => void;
}

export function CityFilter({ cities, city, onChange }: CityFilterProps) {
  return (
    <ScrollView
      horizontal
      role="radiogroup"
      accessibilityLabel="City"
      showsHorizontalScrollIndicator={false}
      style={styles.row}
      contentContainerStyle={styles.chips}
    >
      {[null, ...cities].map((option) => {
        const isChosen = option === city;
        return (
          <ChoiceChip
            key={option ?? ''}
            label={option ?? 'All'}
            isChosen={isChosen}
            role="radio"
            aria-checked={isChosen}
            onPress={() => {
              haptic.select();
              onChange(option);
            }}
          />
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  /** Chips glide to the screen's edge, past the list's gutter. */
  row: { flexGrow: 0, marginHorizontal: -GUTTER, marginBottom: space.lg },
  chips: { gap: space.sm, paddingHorizontal: GUTTER },
});
