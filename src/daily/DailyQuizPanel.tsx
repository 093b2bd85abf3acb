import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { ReduceMotion, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { announce } from '../device/accessibility';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, radius, space, type } from '../ui/tokens';
import { useReducedMotion } from '../ui/useReducedMotion';
import { useIsShort } from '../ui/useRoom';
import { canSubmitDailyQuizAnswers, clampQuizIndex } from './dailyQuizRules';
import type { DailyState } from './dailyState';

const TURN_MS = 220;
const TURN_DISTANCE = 36;

type Question = NonNullable<DailyState['quiz']>['questions'][number];

interface DailyQuizPanelProps extends Pick<DailyState, 'progress' | 'quizPhase' | 'quizTurn'> {
  quiz: NonNullable<DailyState['quiz']>;
  onChoose: (questionId: string, option: string) => void;
  onBack: () => void;
}

/** One question at a time; the last answer sends them all. */
export function DailyQuizPanel({ quiz, progress, quizPhase, quizTurn, onChoose, onBack }: DailyQuizPanelProps) {
  const { colors } = useAppTheme();
  const isShort = useIsShort();
  const { questions } = quiz;
  const index = clampQuizIndex(quiz, progress.index);
  const question = questions[index];
  const isLast = index === questions.length - 1;
  const isUnsent = isLast && quizPhase === 'answering' && canSubmitDailyQuizAnswers(quiz, progress.answers);
  const isFirst = index === 0;
  const canGoBack = !isFirst && quizPhase !== 'submitting';
  return (
    <View style={[styles.panel, isShort && styles.tightPanel]}>
      {isFirst && (
        <View style={!isShort && styles.introduction}>
          <Text role="heading" style={[isShort ? type.labelStrong : type.subheading, { color: colors.text }]}>
            How Daily works
          </Text>
          <Text style={[type.label, { color: colors.textMuted }]}>
            A few questions, then we hand-pick a small set of people each day based on what you both want and how you
            both think.
          </Text>
        </View>
      )}
      <View style={styles.progress}>
        <PressableScale
          accessibilityRole="button"
          aria-disabled={!canGoBack}
          disabled={!canGoBack}
          onPress={onBack}
          style={[styles.back, !canGoBack && styles.faded, isFirst && isShort && styles.lowBack]}
        >
          <Icon name="chevron-back" size={18} color={colors.accent} />
          <Text style={[type.labelStrong, { color: colors.accent }]}>Back</Text>
        </PressableScale>
        <ProgressBar position={index + 1} total={questions.length} />
      </View>
      {question && (
        <TurningQuestion key={question.id} question={question} from={quizTurn}>
          {question.options.map((option) => (
            <Option
              key={option}
              label={option}
              isChosen={progress.answers[question.id] === option}
              isDisabled={quizPhase !== 'answering'}
              onPress={() => {
                haptic.select();
                onChoose(question.id, option);
              }}
            />
          ))}
        </TurningQuestion>
      )}
      {(quizPhase === 'submitting' || isUnsent) && (
        <Text role="status" style={[styles.hint, { color: colors.textMuted }]}>
          {isUnsent ? 'Your answers are kept. Tap one to send them.' : 'Saving your answers…'}
        </Text>
      )}
    </View>
  );
}

function ProgressBar({ position, total }: { position: number; total: number }) {
  const { colors } = useAppTheme();
  const share = useSharedValue(total > 0 ? position / total : 0);
  useEffect(() => {
    share.set(withTiming(total > 0 ? position / total : 0, { duration: TURN_MS }));
  }, [share, position, total]);
  const filled = useAnimatedStyle(() => ({ transform: [{ scaleX: share.get() }] }));
  return (
    <>
      <View
        accessible
        role="progressbar"
        aria-label={`Question ${position} of ${total}`}
        aria-valuenow={position}
        aria-valuemin={0}
        aria-valuemax={total}
        style={[styles.track, { backgroundColor: colors.surfaceMuted }]}
      >
        <Animated.View style={[styles.bar, { backgroundColor: colors.accent }, filled]} />
      </View>
      <Text aria-hidden style={[type.label, { color: colors.textMuted }]}>{`${position} of ${total}`}</Text>
    </>
  );
}

interface TurningQuestionProps {
  question: Question;
  /** The side from which it comes, if the member moved. */
  from: DailyState['quizTurn'];
  children: React.ReactNode;
}

function TurningQuestion({ question, from, children }: TurningQuestionProps) {
  const { colors } = useAppTheme();
  const reducedMotion = useReducedMotion();
  const isShort = useIsShort();
  const [origin] = useState(from);
  const away = useSharedValue(origin);
  useEffect(() => {
    if (origin !== 0) away.set(withTiming(0, { duration: TURN_MS, reduceMotion: ReduceMotion.Never }));
  }, [away, origin]);
  useEffect(() => {
    if (origin !== 0) announce(question.prompt);
  }, [origin, question.prompt]);
  const turned = useAnimatedStyle(() => ({
    opacity: 1 - Math.abs(away.get()),
    transform: [{ translateX: reducedMotion ? 0 : away.get() * TURN_DISTANCE }],
  }));
  return (
    <Animated.View style={[styles.question, isShort && styles.tightQuestion, turned]}>
      <Text role="heading" style={[isShort ? styles.shortPrompt : type.name, { color: colors.text }]}>
        {question.prompt}
      </Text>
      <View role="radiogroup" aria-label={question.prompt} style={styles.options}>
        {children}
      </View>
    </Animated.View>
  );
}

interface OptionProps {
  label: string;
  isChosen: boolean;
  isDisabled: boolean;
  onPress: () => void;
}

function Option({ label, isChosen, isDisabled, onPress }: OptionProps) {
  const { colors } = useAppTheme();
  const isShort = useIsShort();
  const look = isChosen
    ? { backgroundColor: colors.accentSoft, borderColor: colors.accent }
    : { backgroundColor: colors.surface, borderColor: colors.border };
  return (
    <PressableScale
      role="radio"
      aria-checked={isChosen}
      aria-disabled={isDisabled}
      disabled={isDisabled}
      onPress={onPress}
      style={[styles.option, !isShort && styles.tallOption, look]}
    >
      <Text style={[type.bodyStrong, styles.label, { color: colors.text }]}>{label}</Text>
      {isChosen && <Icon name="checkmark-circle" size={20} color={colors.accent} />}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  panel: { flexGrow: 1, gap: space.lg, paddingHorizontal: GUTTER, paddingTop: space.sm },
  tightPanel: { gap: space.sm, paddingTop: 0 },
  introduction: { gap: space.xs },
  progress: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  back: { flexDirection: 'row', alignItems: 'center', gap: 2, minHeight: control.icon, marginLeft: -space.xs },
  faded: { opacity: 0.35 },
  // Nobody has to hit it yet.
  lowBack: { minHeight: space.xxl },
  track: { flex: 1, height: 6, borderRadius: 3, overflow: 'hidden' },
  bar: { flex: 1, borderRadius: 3, transformOrigin: 'left' },
  // In the middle of what is left, near the thumb.
  question: { flexGrow: 1, justifyContent: 'center', gap: space.xxl },
  tightQuestion: { justifyContent: 'flex-start', gap: space.sm },
  shortPrompt: { ...type.name, fontSize: 24, lineHeight: 29 },
  options: { gap: space.sm },
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: control.heightCompact,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  tallOption: { minHeight: control.height },
  label: { flex: 1 },
  hint: { ...type.label, textAlign: 'center' },
});
