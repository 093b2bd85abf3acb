import { useNavigation } from '@react-navigation/native';
import type { ComponentProps, ReactNode } from 'react';
import { FlatList, type FlatListProps, StyleSheet, View } from 'react-native';
import { showAlert } from '../../device/alert';
import type { DateSlot, DateSlotsState, WaitingTime, WeeklyTime } from '../../services/api/dateRecords';
import { leaveDateTime, stopWeeklyDateTime } from '../../services/api/datesApi';
import { getErrorMessage } from '../../services/requests/errorText';
import { settle } from '../../services/session/sameMember';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { EmptyState } from '../../ui/EmptyState';
import { Icon, type IconName } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Notice } from '../../ui/Notice';
import { SectionLabel } from '../../ui/SectionLabel';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../../ui/tokens';
import { useOneAtATime } from '../../ui/useOneAtATime';
import { DatePick } from '../asks/DatePick';
import { useAskAnswer } from '../asks/useAskAnswer';
import { YesOrNo } from '../asks/YesOrNo';
import { DateNote, DateTitle } from '../DateTexts';
import { whenAndCity } from '../dateRules';
import { DateCard } from './DateCard';
import { arrangedDate, hasNoDates, listedDates, nextDate } from './datePanelRules';

interface DateSlotsPanelProps
  extends Pick<FlatListProps<DateSlot>, 'onScroll' | 'scrollEventThrottle' | 'refreshControl'> {
  state: DateSlotsState;
  accountKey: string;
  paddingBottom: number;
  /** The member did something. Null when the service did not say how their dates stand now. */
  onChange: (state: DateSlotsState | null) => void;
}

/** All about the member's dates: what they are asked, what they have ahead, and the way to another one. */
export function DateSlotsPanel({ state, accountKey, paddingBottom, onChange, ...scroll }: DateSlotsPanelProps) {
  const navigation = useNavigation();
  const { ask, waiting, weekly } = state;
  const dates = listedDates(state);
  const openDate = (dateId: number) => navigation.navigate('DateSlot', { dateId });

  const failed = (error: unknown) => {
    showAlert({ title: 'Dates', message: getErrorMessage(error) || "That didn't save. Try again." });
    // The service may have it although its answer was lost.
    onChange(null);
  };
  const { running, answer } = useAskAnswer(accountKey, {
    done(result, given) {
      onChange(result.state);
      const dateId = arrangedDate(result, given);
      // Whoever has gone elsewhere finds the date here later.
      if (dateId !== null) {
        if (navigation.isFocused()) openDate(dateId);
      } else if (given !== 'no' && result.message) showAlert({ title: 'Dates', message: result.message });
    },
    failed,
  });

  const isNew = !ask && hasNoDates(state);
  return (
    <FlatList
      {...scroll}
      data={dates}
      keyExtractor={({ id }) => String(id)}
      renderItem={({ item }) => <DateCard date={item} onPress={() => openDate(item.id)} />}
      ItemSeparatorComponent={Gap}
      initialNumToRender={6}
      windowSize={7}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.content, { paddingBottom }]}
      ListHeaderComponentStyle={isNew && styles.alone}
      ListHeaderComponent={
        <>
          {ask && (
            <View style={styles.ask}>
              {ask.people.length > 0 ? (
                <DatePick
                  ask={ask}
                  running={running}
                  onAnswer={(given) => answer(ask, given)}
                  heightShare={1.18}
                  roomAround={ROOM_AROUND_PHOTO}
                />
              ) : (
                <Question ask={ask} running={running} onAnswer={(given) => answer(ask, given)} />
              )}
            </View>
          )}
          {isNew && (
            <EmptyState
              icon="heart-outline"
              title="Go on a date"
              text="Pick a time you're free. We find you one person for it."
            />
          )}
          {dates.length > 0 && <SectionLabel style={styles.label}>{OWN_DATES}</SectionLabel>}
        </>
      }
      ListFooterComponentStyle={[styles.end, dates.length > 0 && styles.belowDates]}
      ListFooterComponent={
        <>
          {(waiting.length > 0 || weekly.length > 0) && (
            <FreeTimes
              waiting={waiting}
              weekly={weekly}
              accountKey={accountKey}
              onChange={onChange}
              onFailed={failed}
            />
          )}
          <WayOn state={state} />
        </>
      }
    />
  );
}

const Gap = () => <View style={styles.gap} />;

function Question(answers: ComponentProps<typeof YesOrNo>) {
  const { colors } = useAppTheme();
  const { title, body } = answers.ask;
  return (
    <Card>
      <DateTitle text={title} />
      {body !== '' && <Text style={[type.body, { color: colors.textSoft }]}>{body}</Text>}
      <YesOrNo {...answers} />
    </Card>
  );
}

interface FreeTimesProps extends Pick<DateSlotsState, 'waiting' | 'weekly'> {
  accountKey: string;
  onChange: (state: DateSlotsState) => void;
  onFailed: (error: unknown) => void;
}

/** Times for which nobody has been found yet, and those that come back each week. */
function FreeTimes({ waiting, weekly, accountKey, onChange, onFailed }: FreeTimesProps) {
  const { running, run } = useOneAtATime<number>();
  const outcome = { done: onChange, failed: onFailed };
  const takeOff = (time: WaitingTime) =>
    showAlert({
      title: 'Take this time off?',
      message: whenAndCity(time),
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        {
          text: 'Take it off',
          style: 'destructive',
          onPress: () => run(time.entry_id, () => settle(leaveDateTime(time.entry_id, accountKey), outcome)),
        },
      ],
    });
  const stop = ({ id, label }: WeeklyTime) =>
    showAlert({
      title: `Stop "${label}"?`,
      message: 'Times already picked stay.',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        {
          text: 'Stop',
          style: 'destructive',
          onPress: () => void settle(stopWeeklyDateTime(id, accountKey), outcome),
        },
      ],
    });
  return (
    <View style={styles.list}>
      {waiting.map((time) => (
        <FreeTime
          key={time.entry_id}
          icon={time.status === 'no_match' ? 'time-outline' : 'search'}
          title={whenAndCity(time)}
          text={time.status === 'no_match' ? NO_MATCH_LINE : LOOKING_LINE}
        >
          {time.status === 'waiting' && (
            <IconButton
              name="close"
              variant="plain"
              accessibilityLabel="Take this time off"
              busy={running === time.entry_id}
              disabled={running !== null}
              onPress={() => takeOff(time)}
            />
          )}
        </FreeTime>
      ))}
      {weekly.map((time) => (
        <FreeTime key={`weekly ${time.id}`} icon="repeat" title={time.label} text={time.city}>
          <IconButton
            name="close"
            variant="plain"
            accessibilityLabel={`Stop ${time.label}`}
            onPress={() => stop(time)}
          />
        </FreeTime>
      ))}
    </View>
  );
}

interface FreeTimeProps {
  icon: IconName;
  title: string;
  text: string;
  children: ReactNode;
}

function FreeTime({ icon, title, text, children }: FreeTimeProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.time, { backgroundColor: colors.surface, borderColor: colors.border }]}>
      <Icon name={icon} size={20} color={colors.accent} />
      <View style={styles.words}>
        <Text style={[type.bodyStrong, { color: colors.text }]}>{title}</Text>
        <DateNote text={text} />
      </View>
      {children}
    </View>
  );
}

function WayOn({ state }: { state: DateSlotsState }) {
  const navigation = useNavigation();
  const next = nextDate(state);
  switch (next.way) {
    case 'find':
      return <Button label={next.label} onPress={() => navigation.navigate('DateFind')} />;
    case 'verify':
      return (
        <Card>
          <DateNote text={next.message} />
          <Button compact label="Get verified" onPress={() => navigation.navigate('Verification')} />
        </Card>
      );
    case 'wait':
      return <Notice icon="information-circle-outline" text={next.message} />;
    case 'answer':
      return null;
  }
}

const OWN_DATES = 'Your dates';
/** The tab's title and surfaces, the answers and the tab bar. */
const ROOM_AROUND_PHOTO = 366;

const LOOKING_LINE = "We're looking. We'll tell you when we find someone. You can close the app.";
const NO_MATCH_LINE = "No date this time. You're first in line next time.";

const styles = StyleSheet.create({
  content: { flexGrow: 1, paddingHorizontal: GUTTER, paddingTop: space.sm },
  /** Nothing else is there: it stands in the middle. */
  alone: { flexGrow: 1 },
  ask: { marginBottom: space.xxl },
  label: { marginTop: 0 },
  gap: { height: space.md },
  end: { gap: space.xxl },
  belowDates: { marginTop: space.xxl },
  list: { gap: space.md },
  time: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingVertical: space.md,
    paddingLeft: space.lg,
    paddingRight: space.xs,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  words: { flex: 1, gap: 2 },
});
