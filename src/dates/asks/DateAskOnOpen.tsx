/*
 * Brings up a full-screen question about a date that waits for an answer. The watcher supplies the
 * date along with a callback that marks it as dealt with; both are kept together in state and
 * shown in a modal window. "Not this time" is sent to the service from here, whereas "Say yes"
 * closes the window and leaves the rest to the parent. Each way out goes through close, which
 * calls that callback before it hides anything.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { showAlert } from '../../device/alert';
import { quietly } from '../../device/localStore';
import { CachedImage } from '../../media/CachedImage';
import type { PromptNavigation } from '../../prompts/quietTabTurn';
import { usePromptOnScreen } from '../../prompts/usePromptOnScreen';
import type { DateSlot } from '../../services/api/dateRecords';
import { answerDateSlot } from '../../services/api/datesApi';
import { isRefusal } from '../../services/requests/apiErrors';
import { getErrorMessage } from '../../services/requests/errorText';
import { settle } from '../../services/session/sameMember';
import { Button } from '../../ui/Button';
import { ModalWindow } from '../../ui/ModalWindow';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { holdTaps } from '../../ui/tapGuard';
import { GUTTER, radius, space, type } from '../../ui/tokens';
import { useOneAtATime } from '../../ui/useOneAtATime';
import { useClearHeight } from '../../ui/useRoom';
import { nameAndAge, whenAndCity } from '../dateRules';
import { updateDate } from '../datesStore';
import { DATE_ASK_ON_OPEN_NAME, watchForDateAsk } from './dateAskWatch';

interface DateAskOnOpenProps {
  enabled: boolean;
  accountKey: string;
  navigation: PromptNavigation;
  onSayYes: (dateId: number) => void;
}

/** Asks whoever opens the app about a date that waits for their answer. */
export function DateAskOnOpen({ enabled, accountKey, navigation, onSayYes }: DateAskOnOpenProps) {
  const [isUp, show] = usePromptOnScreen(DATE_ASK_ON_OPEN_NAME);
  // The callback is stored with its date, so that a late answer settles the date it was given for
  // and not the one on the screen.
  const [question, setQuestion] = useState<{ date: DateSlot; onDealtWith: () => void } | null>(null);
  // A ref, because close may be called from an older render, where state would still hold the
  // older date.
  const latestId = useRef<number | null>(null);
  useEffect(() => {
    // Without an account there is nobody whose dates could be watched.
    if (!enabled || !accountKey) return;
    const end = watchForDateAsk(accountKey, navigation, (date, onDealtWith) => {
      // Set along with the question, so that from here on a late close of the previous date leaves
      // this one on the screen.
      latestId.current = date.id;
      setQuestion({ date, onDealtWith });
      show(true);
    });
    // Ends the watch before hiding, so that a question for the former account can't come up
    // afterwards.
    return () => {
      end();
      show(false);
    };
  }, [enabled, accountKey, navigation, show]);

  if (!question) return null;
  const { date, onDealtWith } = question;
  const close = () => {
    onDealtWith();
    // An answer can arrive when another date is asked about already.
    if (latestId.current === date.id) show(false);
  };
  // Sends nothing: the parent gets the id and takes the member on from there.
  const sayYes = () => {
    close();
    onSayYes(date.id);
  };
  // The key gives each date a fresh Question, which holds taps anew and has no answer under way.
  // The back button on Android closes the window like an answer does, and marks the date as dealt
  // with too.
  return (
    <ModalWindow visible={isUp} animationType="fade" onRequestClose={close}>
      <Question key={date.id} date={date} accountKey={accountKey} onSayYes={sayYes} onAnswered={close} />
    </ModalWindow>
  );
}

interface QuestionProps {
  date: DateSlot;
  accountKey: string;
  onSayYes: () => void;
  onAnswered: () => void;
}

function Question({ date, accountKey, onSayYes, onAnswered }: QuestionProps) {
  const { colors } = useAppTheme();
  const { top, bottom } = useSafeAreaInsets();
  const { width } = useWindowDimensions();
  // It comes by itself.
  useLayoutEffect(holdTaps, []);
  // While a "no" is on its way, this disables both buttons, so that a "yes" can't overtake it.
  const { running, run } = useOneAtATime<'no'>();
  // Undefined when there is no person or no photo; the frame then stays as a plain coloured area.
  const photo = date.them?.photos[0];
  // Gives way on a low screen, so that the answers stay in sight.
  const room = useClearHeight() - AROUND_PHOTO;
  // The frame is 0.8 times as wide as high, so 1.25 times the free width is the greatest height
  // that fits. With 350 between the gutters that is 437.5, just below the upper limit. If only 300
  // are free in height, it becomes 300; if only 100 are, the lower limit of 160 wins and the
  // screen scrolls.
  const photoHeight = Math.max(PHOTO.least, Math.min(PHOTO.most, (width - 2 * GUTTER) * 1.25, room));
  // The account key goes along with the request, so the answer is tied to the member who was
  // asked, even if another signs in meanwhile.
  const sayNo = () =>
    run('no', () =>
      settle(answerDateSlot(date.id, false, null, accountKey), {
        done(answered) {
          // The store gets the date as the service returned it, before the question goes away.
          quietly(() => updateDate(accountKey, answered));
          onAnswered();
        },
        failed(error) {
          // After a failure that is no refusal, such as a lost connection, the question stays up
          // and the member can answer again.
          showAlert({ title: "That didn't save", message: getErrorMessage(error) || 'Try again in a moment.' });
          // The date no longer waits for this answer; an earlier one may have arrived.
          if (isRefusal(error)) onAnswered();
        },
      }),
    );
  // The modal marks keep screen readers from wandering to what lies behind. It scrolls because
  // large text or a low screen can need more height than there is.
  return (
    <ScrollView
      aria-modal
      accessibilityViewIsModal
      style={{ backgroundColor: colors.background }}
      contentContainerStyle={[styles.content, { paddingTop: top + space.xl, paddingBottom: bottom + space.lg }]}
    >
      <Text role="heading" style={[styles.kicker, { color: colors.accent }]}>
        Are you free?
      </Text>
      <View
        style={[
          styles.frame,
          { width: photoHeight * 0.8, height: photoHeight, backgroundColor: colors.surfaceElevated },
        ]}
      >
        {photo && (
          <CachedImage
            uri={photo}
            cachePolicy="memory-disk"
            contentFit="cover"
            transition={200}
            style={StyleSheet.absoluteFill}
          />
        )}
      </View>
      <View style={styles.facts}>
        <Text style={[styles.name, { color: colors.text }]}>{nameAndAge(date)}</Text>
        <Text style={[styles.when, { color: colors.textMuted }]}>{whenAndCity(date)}</Text>
        {date.answer_by_label && (
          <Text style={[type.label, { color: colors.textMuted }]}>{`Answer by ${date.answer_by_label}`}</Text>
        )}
      </View>
      <View style={styles.buttons}>
        <Button label="Say yes" disabled={running !== null} onPress={onSayYes} />
        <Button variant="ghost" label="Not this time" disabled={running !== null} onPress={sayNo} />
      </View>
    </ScrollView>
  );
}

/**
 * Limits for the height of the photo; its width follows from the height.
 */
const PHOTO = { least: 160, most: 450 };
/** What else is on the screen, and the room between. */
const AROUND_PHOTO = 310;

/**
 * With flexGrow the content fills at least the whole screen, which is what lets it be centred when
 * it is short and still scroll when it is long.
 */
const styles = StyleSheet.create({
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.lg, paddingHorizontal: GUTTER },
  kicker: { ...type.display, fontSize: 30, lineHeight: 36 },
  frame: { borderRadius: radius.card, overflow: 'hidden' },
  facts: { alignItems: 'center', gap: space.xs },
  name: { ...type.heading, textAlign: 'center' },
  when: { ...type.body, textAlign: 'center' },
  buttons: { alignSelf: 'stretch', gap: space.xs },
});
