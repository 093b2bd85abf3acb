/*
 * Draws a sideways row of chips, one for all cities and one for each city given. It keeps no
 * choice of its own: a press hands the option to onChange, and the row looks different only once
 * the parent passes the new city back.
 */
import { ScrollView, StyleSheet } from 'react-native';
import { haptic } from '../ui/haptic';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, radius, space, type } from '../ui/tokens';

interface CityFilterProps {
  /**
   * Each name is also its chip's key, so names must not repeat.
   */
  cities: readonly string[];
  /** Null for all of them. */
  city: string | null;
  /**
   * Called on every press, with the same value again when the chosen chip is pressed.
   */
  onChange: (city: string | null) => void;
}

export function CityFilter({ cities, city, onChange }: CityFilterProps) {
  const { colors } = useAppTheme();
  return (
    <ScrollView
      horizontal
      role="radiogroup"
      aria-label="City"
      showsHorizontalScrollIndicator={false}
      style={styles.row}
      contentContainerStyle={styles.chips}
    >
      {[null, ...cities].map((option) => {
        // Null stands in the list as an option, so one comparison serves all chips. A city that
        // isn't among them leaves every chip unchosen.
        const isChosen = option === city;
        return (
          <PressableScale
            key={option ?? ''}
            role="radio"
            aria-checked={isChosen}
            onPress={() => {
              haptic.select();
              onChange(option);
            }}
            style={[
              styles.chip,
              isChosen
                ? { backgroundColor: colors.accent, borderColor: colors.accent }
                : { backgroundColor: colors.surface, borderColor: colors.border },
            ]}
          >
            <Text style={[type.label, { color: isChosen ? colors.onAccent : colors.text }]}>{option ?? 'All'}</Text>
          </PressableScale>
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  /** Chips glide to the screen's edge, past the list's gutter. */
  row: { flexGrow: 0, marginHorizontal: -GUTTER, marginBottom: space.lg },
  chips: { gap: space.sm, paddingHorizontal: GUTTER },
  chip: {
    minHeight: control.heightCompact,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
});
