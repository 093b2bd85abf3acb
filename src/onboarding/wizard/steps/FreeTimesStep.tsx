/*
 * Lays out the offered weekly times as a grid, with a row for each day and a column for each time
 * of day, and sums up the chosen ones below. The question and the chosen keys both come from the
 * wizard's store; a press sends the cell's key to toggleFreeTime, and the grid redraws from the
 * changed store. While the question loads a spinner stands here, and without a question to ask
 * nothing does.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { StepTitle } from '../../../answers/StepTitle';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { control, radius, space, type } from '../../../ui/tokens';
import { useRoom } from '../../../ui/useRoom';
import { type FreeTimeChoice, freeTimeKey, freeTimesByDay } from '../freeTimes';
import { StepLoading } from '../StepLoading';
import { toggleFreeTime } from '../wizardQuestions';
import type { StepProps } from './stepProps';

/** Belongs to the cells around it, so that each can be hit and a whole week fits. */
const GAP = 6;

/**
 * Leaves out the weekday, so the same time on different days falls into one column: 18:30 gives 18
 * × 60 + 30 = 1110.
 */
const minuteOfDay = ({ hour, minute }: FreeTimeChoice): number => hour * 60 + minute;

export function FreeTimesStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  const isShort = useRoom() !== 'full';
  const question = useStore(wizard.state, (state) => state.freeTimes);
  const chosen = useStore(wizard.state, (state) => state.chosenTimes);
  // The early returns come after the hooks, which have to run in the same order on each render.
  if (question === 'loading') return <StepLoading />;
  if (!question?.ask) return null;

  const { choices } = question;
  const cell = isShort ? styles.shortCell : styles.cell;
  // The map merges equal times: 19:00 on Monday and on Tuesday share the key 1140 and give one
  // column, labelled by the later of the two.
  const times = new Map(choices.map((choice) => [minuteOfDay(choice), choice.time]));
  // Sorted by minute as a number, so the columns don't depend on the order of the choices: 1080
  // (18:00) comes before 1170 (19:30).
  const columns = [...times].sort(([one], [other]) => one - other);
  // Names follow the order in which the keys are stored. A key that matches no offered choice is
  // left out of the summary instead of breaking it.
  const chosenNames = chosen.flatMap((key) => {
    const choice = choices.find((one) => freeTimeKey(one) === key);
    return choice ? [`${choice.day} ${choice.time}`] : [];
  });
  return (
    <View style={styles.step}>
      <StepTitle title={question.title || 'When are you usually free?'} subtitle={question.body} />
      <View style={styles.row}>
        <View style={styles.day} />
        {columns.map(([minute, time]) => (
          <Text key={minute} style={[styles.time, { color: colors.textMuted }]}>
            {time}
          </Text>
        ))}
      </View>
      {freeTimesByDay(choices).map(({ day, times: offered }) => (
        <View key={freeTimeKey(offered[0] as FreeTimeChoice)} style={styles.row}>
          <Text style={[styles.day, type.labelStrong, { color: colors.text }]}>{day.slice(0, 3)}</Text>
          {columns.map(([minute]) => {
            const choice = offered.find((one) => minuteOfDay(one) === minute);
            // A time not offered on this day still takes up an empty cell, or the cells after it
            // would slide under the wrong heading.
            if (!choice) return <View key={minute} style={cell} />;
            // Has to be built by the same function as the stored keys, since being chosen is a
            // plain comparison of strings.
            const key = freeTimeKey(choice);
            const isChosen = chosen.includes(key);
            // Half the gap on each side, 3 of 6, makes neighbouring touch areas meet without
            // overlapping.
            return (
              <PressableScale
                key={minute}
                hitSlop={GAP / 2}
                role="checkbox"
                aria-label={`${choice.day} ${choice.time}`}
                aria-checked={isChosen}
                onPress={() => toggleFreeTime(wizard, key)}
                style={[
                  cell,
                  styles.offered,
                  isChosen
                    ? { backgroundColor: colors.accent, borderColor: colors.accent }
                    : { backgroundColor: colors.surface, borderColor: colors.border },
                ]}
              >
                {isChosen && <Icon name="checkmark" size={20} color={colors.onAccent} />}
              </PressableScale>
            );
          })}
        </View>
      ))}
      {chosenNames.length > 0 && (
        <Text role="status" style={[styles.summary, isShort && type.labelStrong, { color: colors.text }]}>
          {`Every ${chosenNames.join(' and ')}`}
        </Text>
      )}
    </View>
  );
}

/**
 * Cells are lower than the compact control height by one gap because hitSlop gives it back, 3
 * above and 3 below; a short cell of 34 can thus be hit over 40. The day width also applies to the
 * blank corner above, which keeps headings and cells in line.
 */
const styles = StyleSheet.create({
  step: { gap: GAP },
  row: { flexDirection: 'row', alignItems: 'center', gap: GAP },
  day: { width: 36 },
  time: { ...type.caption, flex: 1, textAlign: 'center' },
  cell: { flex: 1, height: control.heightCompact - GAP, alignItems: 'center', justifyContent: 'center' },
  // So that the whole week and what was chosen of it are seen at once.
  shortCell: { flex: 1, height: 34, alignItems: 'center', justifyContent: 'center' },
  offered: { borderWidth: 1, borderRadius: radius.chip },
  summary: { ...type.bodyStrong, marginTop: space.sm, textAlign: 'center' },
});
