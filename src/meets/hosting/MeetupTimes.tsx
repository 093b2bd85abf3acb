/*
 * Shows when a suggested meetup starts and ends as four buttons, a day and a time for each edge,
 * and opens one sheet for the button that was pressed. The times live in the form of the
 * suggestion's store; local state holds no more than which button is being answered. A picked
 * value passes through withStart or withEnd into changeSuggestedTimes, and the changed store draws
 * the buttons again.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { DateTimeSheet, formatDay } from '../../ui/DateTimeSheet';
import { Icon, type IconName } from '../../ui/Icon';
import { Labelled } from '../../ui/Labelled';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, radius, space, type } from '../../ui/tokens';
import { formatClock } from '../meetLabels';
import { isOvernight, type TimePart, withEnd, withStart } from './meetupForm';
import { changeSuggestedTimes, type OpenSuggestion } from './meetupSuggestion';

/**
 * The edge is at once the title of the sheet, the key into the times and the choice between
 * withStart and withEnd, so a renamed label has to change in all three uses.
 */
interface Picking {
  edge: 'Starts' | 'Ends';
  part: TimePart;
}

/** Asks when a suggested meetup begins and ends. */
export function MeetupTimes({ view }: { view: OpenSuggestion }) {
  const { colors } = useAppTheme();
  const form = useStore(view.state, (state) => state.form);
  const [picking, setPicking] = useState<Picking | null>(null);
  // The limits hang on the view beside its store, so replacing them would not redraw anything by
  // itself.
  const { limits } = view;
  const times = { Starts: new Date(form.startsAt), Ends: new Date(form.endsAt) };

  // The sheet hands over a whole Date, but the part decides what is taken from it: picking 15:30
  // for a start on the 14th at 10:00 keeps the 14th, and an end at 13:00 moves to 18:30.
  const pick = ({ edge, part }: Picking, picked: Date) => {
    setPicking(null);
    changeSuggestedTimes(view, (edge === 'Starts' ? withStart : withEnd)(form, part, picked));
  };
  const fields = (edge: Picking['edge']) => (
    <Labelled label={edge}>
      <View style={styles.pair}>
        <PickField
          icon="calendar-outline"
          label={formatDay(times[edge])}
          name={`${edge}, day`}
          onPress={() => setPicking({ edge, part: 'date' })}
        />
        <PickField
          icon="time-outline"
          label={formatClock(times[edge])}
          name={`${edge}, time`}
          onPress={() => setPicking({ edge, part: 'time' })}
        />
      </View>
    </Labelled>
  );
  // The sheet is mounted only while something is being picked, so it starts from the current value
  // each time. Its range adds up from the limits: a lead of 60 days and a length of 3 would give
  // 60 + 3 + 1 = 64 days.
  return (
    <>
      {fields('Starts')}
      {fields('Ends')}
      {isOvernight(form) && (
        <Text style={[type.label, { color: colors.textMuted }]}>
          Overnight meetups need room for at least {limits.overnight_min_people} people. Tell someone you trust where
          you're going.
        </Text>
      )}
      {picking && (
        <DateTimeSheet
          title={picking.edge}
          mode={picking.part}
          value={times[picking.edge]}
          // The last evening of a meetup that begins as late as the service allows.
          days={limits.max_lead_days + limits.max_days + 1}
          onPick={(picked) => pick(picking, picked)}
          onClose={() => setPicking(null)}
        />
      )}
    </>
  );
}

interface PickFieldProps {
  icon: IconName;
  label: string;
  /** What is picked, for a screen reader. */
  name: string;
  onPress: () => void;
}

/**
 * The label for screen readers joins the name and the value, as in "Starts, time: …", because the
 * visible text alone doesn't tell the start from the end.
 */
function PickField({ icon, label, name, onPress }: PickFieldProps) {
  const { colors } = useAppTheme();
  return (
    <PressableScale
      role="button"
      aria-label={`${name}: ${label}`}
      onPress={onPress}
      style={[styles.pick, { backgroundColor: colors.inputBg, borderColor: colors.border }]}
    >
      <Icon name={icon} size={18} color={colors.accent} />
      <Text style={[type.bodyStrong, styles.pickLabel, { color: colors.text }]}>{label}</Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', gap: space.sm },
  pick: {
    // The day needs more room than the time.
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: control.height,
    paddingHorizontal: space.md,
    borderWidth: 1.5,
    borderRadius: radius.control,
  },
  pickLabel: { flexShrink: 1 },
});
