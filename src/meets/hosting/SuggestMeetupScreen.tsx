/*
 * Draws the form in which a member describes a meetup, and sends it to the team. One view from
 * openSuggestion is shared by all the fields: they read its store and write back through
 * changeSuggestion or, for the times, changeSuggestedTimes. Sending goes through useSend, which
 * reports the outcome even if the member has left the screen by then. A refusal shows up as the
 * problem above the button while the form is open.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { showAlert } from '../../device/alert';
import { Button } from '../../ui/Button';
import { FormScroll } from '../../ui/FormScroll';
import { haptic } from '../../ui/haptic';
import { IconButton } from '../../ui/IconButton';
import { Labelled } from '../../ui/Labelled';
import { Notice } from '../../ui/Notice';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Text } from '../../ui/Text';
import { TextArea } from '../../ui/TextArea';
import { TextField } from '../../ui/TextField';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { useCloseScreen } from '../../ui/useCloseScreen';
import { MeetupTimes } from './MeetupTimes';
import { isReady, peopleOf, withPeopleStep } from './meetupForm';
import { changeSuggestion, type OpenSuggestion, openSuggestion, sendSuggestion } from './meetupSuggestion';
import { DEFAULT_MEETUP_LIMITS, type MeetupLimits } from './meetupsApi';

/**
 * These two lengths are fixed here, while those of the title and the description come with the
 * limits.
 */
const LONGEST_CITY = 120;
const LONGEST_PLACE = 200;

/**
 * The screen can be opened without params; DEFAULT_MEETUP_LIMITS then apply.
 */
type SuggestParams = { limits?: MeetupLimits } | undefined;

/** Members invite others to something of their own; the team looks at it before it is listed. */
export function SuggestMeetupScreen({ accountKey }: { accountKey: string }) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  const { params } = useRoute<RouteProp<{ SuggestMeetup: SuggestParams }>>();
  const close = useCloseScreen('Meets');
  // The initializer runs once per mount, so the fields keep one and the same view through every
  // redraw. Params or an account key that change later don't open another one.
  const [view] = useState(() => openSuggestion(accountKey, params?.limits ?? DEFAULT_MEETUP_LIMITS));
  // Without a selector this follows the whole state, so each typed letter redraws the screen and
  // isReady is asked again for the button.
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
        <Line
          view={view}
          name="title"
          label="Name"
          placeholder="Saturday hike at Domboshava"
          maxLength={limits.title_max}
        />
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
        <Line view={view} name="city" label="Town or city" placeholder="Harare" maxLength={LONGEST_CITY} />
        <Line
          view={view}
          name="place"
          label="Where everyone meets"
          hint="Only people who join see where you meet."
          placeholder="Like a café or a park gate"
          maxLength={LONGEST_PLACE}
        />
        <MeetupTimes view={view} />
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

interface LineProps {
  view: OpenSuggestion;
  /**
   * These names are keys of the form whose values are plain text; Line uses them both to read and
   * to write.
   */
  name: 'title' | 'city' | 'place';
  label: string;
  hint?: string;
  placeholder: string;
  maxLength: number;
}

/**
 * What is left in field, the placeholder and the length, goes straight to the TextField. The name
 * becomes the key of the change: typing "Harare" under city writes { city: 'Harare' } and leaves
 * the other answers alone.
 */
function Line({ view, name, label, hint, ...field }: LineProps) {
  const text = useStore(view.state, ({ form }) => form[name]);
  return (
    <Labelled label={label} hint={hint}>
      <TextField
        {...field}
        label={label}
        value={text}
        returnKeyType="done"
        onChangeText={(changed) => changeSuggestion(view, { [name]: changed })}
      />
    </Labelled>
  );
}

/**
 * Gives back a function that sends and then tells the member how it went. Success is told by an
 * alert wherever the member is by then; a failure needs an alert only when the form that would
 * show it is gone.
 */
function useSend(view: OpenSuggestion, close: () => void): () => Promise<void> {
  // A ref, because the function below looks at it after a wait: a state value would still be the
  // one from the draw in which the button was pressed.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set again here and not only at the start: in development, React's strict mode runs the
    // cleanup and then the effect once more, and the ref would otherwise stay false on an open
    // screen.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return async () => {
    haptic.soft();
    // False doesn't always come with a problem: a second call while the first is under way gives
    // false too, and then there may be nothing to tell.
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

/**
 * The number shown comes from peopleOf and can differ from form.people: an overnight meetup with 3
 * in the form shows 4 under the default limits.
 */
function People({ view }: { view: OpenSuggestion }) {
  const { colors } = useAppTheme();
  const form = useStore(view.state, (state) => state.form);
  // The step counts from the shown number and stops at the bounds. With the default limits, one
  // more than 20 stays 20 and one fewer than 3 stays 3 for a meetup within a day, so the buttons
  // need no disabled state.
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

/**
 * The count has a least width so that the buttons beside it stay in place when 9 becomes 10.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  form: { gap: space.xl },
  problem: { textAlign: 'center' },
  people: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  count: { minWidth: 40, textAlign: 'center' },
});
