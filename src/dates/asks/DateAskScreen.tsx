import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { showAlert } from '../../device/alert';
import { quietly } from '../../device/localStore';
import type { DateAsk } from '../../services/api/dateRecords';
import { fetchDateAsk } from '../../services/api/datesApi';
import { EmptyState } from '../../ui/EmptyState';
import { HeadedScreen } from '../../ui/HeadedScreen';
import { GUTTER, space } from '../../ui/tokens';
import { useCloseScreen, useReplaceScreen } from '../../ui/useCloseScreen';
import { saveDates } from '../datesStore';
import { arrangedDate } from '../panel/datePanelRules';
import { useDateProblem } from '../useDateProblem';
import { NotYetThere, useNeeded } from '../useNeeded';
import { DatePick } from './DatePick';
import { type AskAnswer, useAskAnswer } from './useAskAnswer';
import { YesOrNo } from './YesOrNo';

interface DateAskScreenProps {
  accountKey: string;
}

type AskParams = { askId?: unknown; ask?: DateAsk };

/** A question of the service: is the member free then, or whom of these people would they like to meet. */
export function DateAskScreen({ accountKey }: DateAskScreenProps) {
  const { params = {} } = useRoute<RouteProp<{ DateAsk: AskParams | undefined }>>();
  const close = useCloseScreen('Meets');
  const askId = typeof params.askId === 'number' ? params.askId : null;
  return (
    <HeadedScreen title="Dates" icon="close" onBack={close}>
      {askId === null ? (
        <Closed text="That time has gone. Pick a time you're free and we'll find someone." onDone={close} />
      ) : (
        // Another question may be opened in the place of this one.
        <OpenAsk
          key={`${accountKey}:${askId}`}
          accountKey={accountKey}
          askId={askId}
          given={params.ask ?? null}
          onClose={close}
        />
      )}
    </HeadedScreen>
  );
}

/** The question, or why there is none any more. */
type Lookup = DateAsk | string;

const lookUp = (askId: number, accountKey: string): Promise<Lookup> =>
  fetchDateAsk(askId, accountKey).then(({ open, ask, message }) =>
    open && ask ? ask : message || 'That time has gone.',
  );

interface OpenAskProps extends DateAskScreenProps {
  askId: number;
  given: DateAsk | null;
  onClose: () => void;
}

function OpenAsk({ accountKey, askId, given, onClose }: OpenAskProps) {
  const replace = useReplaceScreen();
  const tellProblem = useDateProblem("That didn't save. Try again.");
  const { value: found, ...needed } = useNeeded<Lookup>(() => lookUp(askId, accountKey), given);
  const [thanks, setThanks] = useState<string | null>(null);
  const { running, answer } = useAskAnswer(accountKey, {
    done(result, answered) {
      const { state } = result;
      if (state) quietly(() => saveDates(accountKey, state));
      const dateId = arrangedDate(result, answered);
      if (dateId !== null) return replace('DateSlot', { dateId });
      if (answered === 'no') return onClose();
      if (answered === 'yes') {
        return setThanks(result.message || "You're down for it. We'll tell you when you're paired.");
      }
      if (result.message) showAlert({ title: 'Dates', message: result.message });
      // Whoever was picked may be gone.
      needed.load();
    },
    failed(error) {
      tellProblem(error);
      // It may be answered all the same, here or on another phone.
      needed.load();
    },
  });

  if (thanks !== null || typeof found === 'string') return <Closed text={thanks ?? String(found)} onDone={onClose} />;
  if (!found) return <NotYetThere {...needed} />;
  return <Question ask={found} running={running} onAnswer={(given) => answer(found, given)} />;
}

const Closed = ({ text, onDone }: { text: string; onDone: () => void }) => (
  <EmptyState icon="calendar-outline" title={text} action={{ label: 'Done', onPress: onDone }} />
);

interface QuestionProps {
  ask: DateAsk;
  running: AskAnswer | null;
  onAnswer: (answer: AskAnswer) => void;
}

function Question({ ask, running, onAnswer }: QuestionProps) {
  const { bottom } = useSafeAreaInsets();
  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.content, { paddingBottom: bottom + space.lg }]}
    >
      {ask.people.length > 0 ? (
        <DatePick ask={ask} running={running} onAnswer={onAnswer} heightShare={1.25} roomAround={ROOM_AROUND_PHOTO} />
      ) : (
        <>
          <EmptyState
            icon={ask.kind === 'nearby' ? 'time-outline' : 'heart-outline'}
            title={ask.title}
            text={ask.body}
          />
          <YesOrNo ask={ask} running={running} onAnswer={onAnswer} />
        </>
      )}
    </ScrollView>
  );
}

/** The screen's title and the answers. */
const ROOM_AROUND_PHOTO = 246;

const styles = StyleSheet.create({ content: { flexGrow: 1, paddingHorizontal: GUTTER, paddingTop: space.sm } });
