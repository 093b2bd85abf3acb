/*
 * Shows times as pills grouped by day and passes a press on to its parent. It keeps no choice of
 * its own: the parent's functions tell for each time whether it is chosen or suggested, and what a
 * press leads to is the parent's affair.
 */
import { StyleSheet, View } from 'react-native';
import type { DateTimeOption } from '../../services/api/dateRecords';
import { ChoiceChip } from '../../ui/ChoiceChip';
import { haptic } from '../../ui/haptic';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { timesByDay } from '../dateRules';

interface TimePillsProps {
  times: readonly DateTimeOption[];
  isChosen: (time: DateTimeOption) => boolean;
  /**
   * Asked only for times that are not chosen, so a pill does not carry both marks. Left out, no
   * time is suggested.
   */
  isSuggested?: (time: DateTimeOption) => boolean;
  /** The time whose choice is being saved; no other can be chosen meanwhile. */
  savingAt?: string | null;
  onPick: (time: DateTimeOption) => void;
}

/** Times to choose from, under their days. */
export function TimePills({ times, isChosen, isSuggested, savingAt = null, onPick }: TimePillsProps) {
  const { colors } = useAppTheme();
  // The first time of a day is also the key of that day, so the instants in the list must differ
  // from each other.
  return (
    <>
      {timesByDay(times).map(({ day, times: offered }) => (
        <View key={offered[0]?.at} style={styles.day}>
          <Text style={[type.labelStrong, { color: colors.textMuted }]}>{day}</Text>
          <View style={styles.times}>
            {offered.map((time) => (
              <ChoiceChip
                key={time.at}
                role="button"
                aria-label={`${day} ${time.time_label}`}
                aria-selected={isChosen(time)}
                aria-busy={savingAt === time.at}
                label={time.time_label}
                isChosen={isChosen(time)}
                isSuggested={!isChosen(time) && isSuggested?.(time)}
                isBusy={savingAt === time.at}
                disabled={savingAt !== null}
                onPress={() => {
                  haptic.select();
                  onPick(time);
                }}
              />
            ))}
          </View>
        </View>
      ))}
    </>
  );
}

const styles = StyleSheet.create({
  day: { gap: space.sm },
  times: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
});
