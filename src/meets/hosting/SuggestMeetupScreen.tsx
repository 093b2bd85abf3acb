import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { showAlert } from '../../device/alert';
import { Button } from '../../ui/Button';
import { DateTimeSheet, formatDay } from '../../ui/DateTimeSheet';
import { FormScroll } from '../../ui/FormScroll';
import { haptic } from '../../ui/haptic';
import { Icon, type IconName } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Labelled } from '../../ui/Labelled';
import { Notice } from '../../ui/Notice';
import { PressableScale } from '../../ui/PressableScale';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Text } from '../../ui/Text';
import { TextArea } from '../../ui/TextArea';
import { TextField } from '../../ui/TextField';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, radius, space, type } from '../../ui/tokens';
import { useCloseScreen } from '../../ui/useCloseScreen';
import { formatClock } from '../meetLabels';
import { isOvernight, isReady, peopleOf, type TimePart, withEnd, withPeopleStep, withStart } from './meetupForm';
import {
  changeSuggestedTimes,
  changeSuggestion,
  type OpenSuggestion,
  openSuggestion,
  sendSuggestion,
} from './meetupSuggestion';
import { DEFAULT_MEETUP_LIMITS, type MeetupLimits } from './meetupsApi';

const LONGEST_CITY = 120;
const LONGEST_PLACE = 200;

type SuggestParams = { limits?: MeetupLimits } | undefined;

/** Members invite others to something of their own; the team looks at it before it is listed. */
export function SuggestMeetupScreen({ accountKey }: { accountKey: string }) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  const { params } = useRoute<RouteProp<{ SuggestMeetup: SuggestParams }>>();
  const close = useCloseScreen('Meets');
  const [view] = useState(() => openSuggestion(accountKey, params?.limits ?? DEFAULT_MEETUP_LIMITS));
  const { form, isSending, problem } = useStore(view.state);
  const send = useSend(view, close);
  const { limits } = view;
  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: top }]}>
      <ScreenHeader title="Suggest a meetup" onBack={close} />
      <FormScroll style={styles.form}>
        <Text style={[type.body, { color: colors.textMuted }]}>
          Invite people to do something together: a hike, a braai, a game of football. Our team looks at every meetup
          before it's listed. Meetups are free.
        </Text>
        <Labelled label="Name">
          <TextField
            label="Name"
            placeholder="Saturday hike at Domboshava"
            value={form.title}
            maxLength={limits.title_max}
            returnKeyType="done"
            onChangeText={(title) => changeSuggestion(view, { title })}
          />
        </Labelled>
        <Labelled label="What you'll do">
          <TextArea
            label="What you'll do"
            placeholder="An easy morning walk up the rock, then tea at the bottom. Bring water."
            lines={4}
            limit={limits.description_max}
            value={form.description}
            onChangeText={(description) => changeSuggestion(view, { description })}
          />
        </Labelled>
        <Labelled label="Town or city">
          <TextField
            label="Town or city"
            placeholder="Harare"
            value={form.city}
            maxLength={LONGEST_CITY}
            returnKeyType="done"
            onChangeText={(city) => changeSuggestion(view, { city })}
          />
        </Labelled>
        <Labelled label="Where everyone meets" hint="Only people who join see where you meet.">
          <TextField
            label="Where everyone meets"
            placeholder="Like a café or a park gate"
            value={form.place}
            maxLength={LONGEST_PLACE}
            returnKeyType="done"
            onChangeText={(place) => changeSuggestion(view, { place })}
          />
        </Labelled>
        <Times view={view} />
        <Labelled label="How many people, you included">
          <People view={view} />
        </Labelled>
        <Notice
          icon="shield-checkmark-outline"
          text="Meet somewhere public. Don't ask anyone for money, and keep phone numbers and links out: everyone who joins gets the meetup's group chat."
        />
        {problem && (
          <Text role="alert" style={[type.label, styles.problem, { color: colors.danger }]}>
            {problem}
          </Text>
        )}
        <Button
          label={isSending ? 'Sending…' : 'Send to our team'}
          disabled={isSending || !isReady(form)}
          onPress={() => void send()}
        />
      </FormScroll>
    </View>
  );
}

function useSend(view: OpenSuggestion, close: () => void): () => Promise<void> {
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return async () => {
    haptic.soft();
    if (await sendSuggestion(view)) {
      showAlert({
        title: 'Sent to our team',
        message: "We'll look at your meetup and tell you in your Inbox when it's listed.",
        buttons: [{ text: 'OK', onPress: close }],
      });
      return;
    }
    // Who has left the form believes that it is on its way.
    const { problem } = view.state.getState();
    if (!isOpen.current && problem) showAlert({ title: "Your meetup wasn't sent", message: problem });
  };
}

interface Picking {
  edge: 'Starts' | 'Ends';
  part: TimePart;
}

function Times({ view }: { view: OpenSuggestion }) {
  const { colors } = useAppTheme();
  const form = useStore(view.state, (state) => state.form);
  const [picking, setPicking] = useState<Picking | null>(null);
  const { limits } = view;
  const times = { Starts: new Date(form.startsAt), Ends: new Date(form.endsAt) };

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

function People({ view }: { view: OpenSuggestion }) {
  const { colors } = useAppTheme();
  const form = useStore(view.state, (state) => state.form);
  const step = (by: 1 | -1) => {
    haptic.select();
    changeSuggestion(view, withPeopleStep(form, view.limits, by));
  };
  return (
    <View style={styles.people}>
      <IconButton name="remove" accessibilityLabel="Fewer people" onPress={() => step(-1)} />
      <Text aria-live="polite" style={[type.heading, styles.count, { color: colors.text }]}>
        {peopleOf(form, view.limits)}
      </Text>
      <IconButton name="add" accessibilityLabel="More people" onPress={() => step(1)} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  form: { gap: space.xl },
  problem: { textAlign: 'center' },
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
  people: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  count: { minWidth: 40, textAlign: 'center' },
});
