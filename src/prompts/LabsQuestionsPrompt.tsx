import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import {
  getLabsPrompt,
  LABS_SEND_FAILED,
  type LabsAnswers,
  type LabsQuestionSet,
  type LabsThanks,
  markLabsPromptSeen,
  sendLabsAnswers,
} from './labsApi';
import { PromptCloseButton } from './PromptCloseButton';
import { PromptWords } from './PromptWords';
import { othersGoFirst } from './promptCoordinator';
import { type PromptNavigation, startActiveClock, takeQuietTabTurn } from './quietTabTurn';
import { usePromptOnScreen } from './usePromptOnScreen';
import { useRunning } from './useRunning';

const NAME = 'labs-questions';
const SETTLE_MS = 3000;

interface LabsQuestionsPromptProps {
  enabled: boolean;
  navigation: PromptNavigation;
}

/** Puts a few questions of the service, and asks for them once at the most each time that prompts may show. */
export function LabsQuestionsPrompt({ enabled, navigation }: LabsQuestionsPromptProps) {
  const [isUp, show] = usePromptOnScreen(NAME);
  const [set, setSet] = useState<LabsQuestionSet | null>(null);
  const clock = useRunning(startActiveClock);
  useEffect(() => {
    if (!enabled || !clock) return;
    let isAsked = false;
    let found: LabsQuestionSet | null = null;
    const end = takeQuietTabTurn({
      name: NAME,
      navigation,
      settleMs: SETTLE_MS,
      clock,
      decide: async () => {
        if (isAsked || othersGoFirst(NAME)) return 'never';
        isAsked = true;
        found = await getLabsPrompt().catch(() => null);
        return found && !othersGoFirst(NAME) ? 'show' : 'never';
      },
      show: () => {
        markLabsPromptSeen().catch(() => {});
        setSet(found);
        show(true);
      },
    });
    return () => {
      end();
      show(false);
    };
  }, [enabled, navigation, clock, show]);

  if (!isUp || !set) return null;
  return <LabsSheet set={set} onClose={() => show(false)} />;
}

interface LabsSheetProps {
  set: LabsQuestionSet;
  onClose: () => void;
}

/** Each showing has its own: an answer of the service that comes after the end of one never meets the next. */
function LabsSheet({ set, onClose }: LabsSheetProps) {
  const { colors } = useAppTheme();
  const [page, setPage] = useState<number | null>(null);
  const [answers, setAnswers] = useState<LabsAnswers>({});
  const [sending, setSending] = useState<'no' | 'running' | 'failed'>('no');
  const [thanks, setThanks] = useState<LabsThanks | null>(null);

  const send = (chosen: LabsAnswers) => {
    setSending('running');
    sendLabsAnswers(chosen).then(
      (reply) => (reply ? setThanks(reply) : onClose()),
      () => setSending('failed'),
    );
  };
  const question = page === null ? undefined : set.questions[page];
  const choose = (optionId: string | number) => {
    if (page === null || !question) return;
    const chosen = { ...answers, [question.id]: optionId };
    setAnswers(chosen);
    if (page + 1 < set.questions.length) setPage(page + 1);
    else send(chosen);
  };

  const content = () => {
    if (thanks) {
      return (
        <>
          <PromptWords icon="heart" title={thanks.title} body={thanks.body} />
          <Button label="Done" onPress={onClose} />
        </>
      );
    }
    if (sending === 'failed') {
      return (
        <>
          <PromptWords icon="cloud-offline" body={LABS_SEND_FAILED} />
          <Button label="Try again" onPress={() => send(answers)} />
        </>
      );
    }
    if (sending === 'running') return <Button label="Sending" loading />;
    if (page !== null && question) {
      return (
        <>
          <Text style={[type.label, { color: colors.textMuted }]}>{`${page + 1} of ${set.questions.length}`}</Text>
          <Text role="heading" aria-live="polite" style={[type.heading, { color: colors.text }]}>
            {question.text}
          </Text>
          {question.options.map(({ id, label }) => (
            <Button key={id} variant="secondary" label={label} onPress={() => choose(id)} />
          ))}
        </>
      );
    }
    return (
      <>
        <PromptWords icon="chatbubbles" title={set.title} body={set.body} />
        {set.highlight !== '' && <Text style={[styles.highlight, { color: colors.text }]}>{set.highlight}</Text>}
        <Button label={set.start_label} onPress={() => setPage(0)} />
        <Button variant="ghost" label={set.later_label} onPress={onClose} />
      </>
    );
  };
  const hasWayOut = !thanks && (sending === 'failed' || (sending === 'no' && page !== null));
  return (
    <BottomSheet visible onClose={onClose} closesBeside={false} page={question?.id}>
      {hasWayOut && <PromptCloseButton label={set.later_label || 'Close'} onPress={onClose} />}
      <View style={styles.content}>{content()}</View>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  content: { gap: space.md },
  highlight: { ...type.bodyStrong, textAlign: 'center' },
});
