import { StyleSheet } from 'react-native';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, radius, space, type } from '../ui/tokens';
import { useProfileOptions } from './useProfileOptions';

/** What the member hasn't answered yet. */
export function useOpenPrompts(answered: readonly { question: string }[]): string[] {
  const { prompts } = useProfileOptions();
  const used = answered.map(({ question }) => question);
  return prompts.filter((question) => !used.includes(question));
}

interface OpenPromptsProps {
  questions: readonly string[];
  onChoose: (question: string) => void;
}

export function OpenPrompts({ questions, onChoose }: OpenPromptsProps) {
  const { colors } = useAppTheme();
  return questions.map((question) => (
    <PressableScale
      key={question}
      role="button"
      aria-label={question}
      pressScale={0.985}
      onPress={() => onChoose(question)}
      style={[styles.row, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <Text style={[styles.question, { color: colors.text }]}>{question}</Text>
      <Icon name="add" size={20} color={colors.accent} />
    </PressableScale>
  ));
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: control.height,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  question: { ...type.body, flex: 1 },
});
