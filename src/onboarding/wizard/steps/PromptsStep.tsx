/*
 * Switches between a pool of prompts and an editor for one of them. The switch is the question
 * kept in the wizard's store under writing: openPrompt is called when a prompt is chosen, and the
 * editor shows for as long as a question is set there. Text being written stays in writing, apart
 * from the finished prompts that the pool lists from the answers.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { OpenPrompts, useOpenPrompts } from '../../../answers/OpenPrompts';
import { PROFILE_MAX_PROMPTS, PROFILE_MIN_PROMPTS } from '../../../answers/profileCompletion';
import { StepTitle } from '../../../answers/StepTitle';
import { Card } from '../../../ui/Card';
import { IconButton } from '../../../ui/IconButton';
import { Text } from '../../../ui/Text';
import { TextArea } from '../../../ui/TextArea';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { space, type } from '../../../ui/tokens';
import type { Wizard } from '../wizard';
import { stepMessage } from '../wizardMoves';
import { openPrompt, removePrompt, writePrompt, writtenPrompt } from '../wizardPrompts';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

/**
 * The question sits in the store and not in local state, so code outside this step can open or
 * close the editor as well. An empty question counts as none and shows the pool.
 */
export function PromptsStep({ wizard }: StepProps) {
  const question = useStore(wizard.state, (state) => state.writing.question);
  return question ? <PromptEditor wizard={wizard} question={question} /> : <PromptPool wizard={wizard} />;
}

/** The buttons below it lead back to the prompts, or save the answer. */
function PromptEditor({ wizard, question }: { wizard: Wizard; question: string }) {
  // The text is worked out from writing inside the selector, and each keystroke goes back through
  // writePrompt together with the question it belongs to. Nothing here touches the list of
  // finished prompts.
  const text = useStore(wizard.state, (state) => writtenPrompt(state.writing));
  return (
    <View style={styles.step}>
      <StepTitle title={question} subtitle="Your answer" />
      <TextArea
        label="Your answer"
        placeholder="Write your answer…"
        autoFocus
        value={text}
        onChangeText={(written) => writePrompt(wizard, question, written)}
      />
    </View>
  );
}

/**
 * Lists the answered prompts, each with a remove button, and below them the ones still open. The
 * open ones disappear once PROFILE_MAX_PROMPTS is reached, so another can't be chosen until one is
 * removed.
 */
function PromptPool({ wizard }: { wizard: Wizard }) {
  const { colors } = useAppTheme();
  // The question serves as the React key and as the handle for removal, so two entries with the
  // same question would clash.
  const prompts = useAnswer(wizard, 'prompts');
  // The selector gives a boolean, so this value redraws the pool when a message appears or goes,
  // not when its wording changes. While a message stands, the "Prompt ready!" line is held back so
  // that the two don't contradict each other.
  const isRefused = useStore(wizard.state, (state) => stepMessage(state) !== '');
  // Worked out from the answered prompts, so the offer follows each answer or removal.
  const open = useOpenPrompts(prompts);
  return (
    <View style={styles.step}>
      <StepTitle
        title="Choose your prompts"
        subtitle={`Select at least ${PROFILE_MIN_PROMPTS} prompt for your profile.`}
      />
      {prompts.map(({ question, answer }) => (
        <Card key={question} style={styles.answered}>
          <View style={styles.texts}>
            <Text style={[type.label, { color: colors.textMuted }]}>{question}</Text>
            <Text style={[styles.answer, { color: colors.text }]}>{answer}</Text>
          </View>
          <IconButton
            name="close"
            variant="plain"
            accessibilityLabel={`Remove prompt: ${question}`}
            onPress={() => removePrompt(wizard, question)}
          />
        </Card>
      ))}
      {prompts.length >= PROFILE_MIN_PROMPTS && !isRefused && (
        <Text role="status" style={[type.labelStrong, { color: colors.success }]}>
          Prompt ready! Tap Continue to move on.
        </Text>
      )}
      {prompts.length < PROFILE_MAX_PROMPTS && (
        <>
          <Text style={[type.labelStrong, { color: colors.textMuted }]}>Tap a prompt to answer it</Text>
          <OpenPrompts questions={open} onChoose={(question) => openPrompt(wizard, question)} />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  answered: { flexDirection: 'row', paddingRight: space.sm },
  texts: { flex: 1, gap: space.xs },
  answer: { ...type.display, fontSize: 22, lineHeight: 27 },
});
